#include "webapi/store_requests.h"

#include "replies/store_payloads.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

void GotGold(const HttpReply& reply, GoldStoreItemId item, const Asker& asker) {
  const auto purchase = ReadPayload<PurchaseGoldPayload>(reply);
  const bool bought = reply.Good() && purchase.Succeeded;
  if (bought) {
    TheSession().gained.Raise({.gold = purchase.GoldAmount, .from = asker.from, .shown = asker.shown});
    const int number = int(item);
    WebAPIRequest::PurchaseTracking("GoldStoreItem" + std::to_string(number), "Gold", number, purchase.gemsSpent, 0,
                                    purchase.GoldAmount, 1);
  }
  TakePlayer(purchase.Player);
  if (asker.answered) asker.answered(bought);
}

void GotChest(const HttpReply& reply, int chestId) {
  auto chest = ReadPayload<ChestOpenPayload>(reply);
  if (!chest.Succeeded) return TheSession().chestOpened.Raise(nullptr);
  if (!reply.Good()) chest.Reward.reset();
  WebAPIRequest::PurchaseTracking(ChestName(chestId) + " Chest", "Chest", chestId, chest.gemsSpent, 0, 0, 1);
  WebAPIRequest::OpenChestTracking("Purchase", chest.ChestId, chest.Tier);
  TakeChest(chest);
}

void TrackDeal(const PurchaseDailyDealPayload& deal) {
  if (!deal.ChestPayloads.empty()) {
    const int chestId = deal.ChestPayloads[0].ChestId;
    WebAPIRequest::PurchaseTracking(ChestName(chestId) + " Chest", "Chest", chestId, deal.gemsSpent, deal.goldSpent, 0,
                                    1);
  }
  if (!deal.CardPayloads.empty()) {
    const CardRewardObject& card = deal.CardPayloads[0];
    WebAPIRequest::PurchaseTracking(std::to_string(card.CardId), "Card", card.CardId, deal.gemsSpent, deal.goldSpent, 0,
                                    card.Quantity);
  }
}

// Deals and offers. What a refused one brings is no gain, but its record counts.
template <class Payload>
std::function<void(const HttpReply&)> Buys(const Asker& asker, void (*track)(const Payload&) = nullptr) {
  return [=](const HttpReply& reply) {
    const auto purchase = ReadPayload<Payload>(reply);
    if (reply.Good() && purchase.Succeeded) {
      if (track) track(purchase);
      return TakeReward(purchase, asker);
    }
    if (!purchase.ErrorMessage.empty()) ShowRefusal(purchase.ErrorMessage, "IAPErrorTitle");
    TakePlayer(purchase.Player);
    TheSession().ReportAchievements(purchase.AchievementPayloads);
    if (asker.answered) asker.answered(false);
  };
}

}  // namespace

void PurchaseGoldWebRequest::Send(GoldStoreItemId item, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasegold/{0}/{1}", int(item)),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { GotGold(reply, item, asker); },
                             .unanswered = TellsThatNothingCame(asker)});
}

void PurchaseChestWebRequest::Send(int chestId) {
  TheSession().opensChest.Raise(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasechest/{0}/{1}", chestId),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [chestId](const HttpReply& reply) { GotChest(reply, chestId); },
                             .unanswered = ClosesChest()});
}

void PurchaseDailyDealWebRequest::Send(int slot, int rotation, bool useGems, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasedailydeal/{0}/{1}/{2}/{3}", slot, useGems, rotation),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseDailyDealPayload>(asker, TrackDeal),
                             .unanswered = TellsThatNothingCame(asker)});
}

void PurchaseOfferWebRequest::Send(const std::string& track, const std::string& offer,
                                   const std::string& verificationData, bool spendGems, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchaseoffer/{0}/{1}/{2}/{3}", track, offer, spendGems),
                             .method = HttpMethod::Post,
                             .form = {{"verificationData", verificationData}},
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseOfferPayload>(asker),
                             .unanswered = TellsThatNothingCame(asker)});
}

void FetchStoreContentsWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("fetchstorecontents/{0}"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               const auto contents = ReadGoodPayload<StoreContentsPayload>(reply);
                               if (contents.NewStoreContent) TakePlayer(contents.Player);
                             }});
}

void CheckNewOffersRequest::Send() {
  TheSession().offerInRoute = true;
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/checknewoffers"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [](const HttpReply& reply) {
                                   if (!reply.body.empty()) TakesPlayer()(reply);
                                 },
                             .unanswered = InThisSession([](Session& session) { session.offerInRoute = false; })});
}
