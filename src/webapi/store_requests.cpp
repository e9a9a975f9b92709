#include "webapi/store_requests.h"

#include "replies/store_payloads.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

bool GotGold(const HttpReply& reply, GoldStoreItemId item, const Asker& asker) {
  const auto purchase = ReadPayload<PurchaseGoldPayload>(reply);
  const bool bought = reply.Good() && purchase.Succeeded;
  if (bought) {
    TheSession().gained.Raise({.gold = purchase.GoldAmount, .from = asker.from, .shown = asker.shown});
    const int number = int(item);
    WebAPIRequest::PurchaseTracking("GoldStoreItem" + std::to_string(number), "Gold", number, purchase.gemsSpent, 0,
                                    purchase.GoldAmount, 1);
  }
  TakePlayer(purchase.Player);
  return bought || Refuse(asker, reply.Good() ? "NotEnoughGems" : "");
}

bool GotChest(const HttpReply& reply, int chestId, const Asker& asker) {
  auto chest = ReadPayload<ChestOpenPayload>(reply);
  if (!reply.Good() || !chest.Succeeded) chest.Reward.reset();
  if (!TakeChest(chest, asker)) return false;
  WebAPIRequest::PurchaseTracking(ChestName(chestId) + " Chest", "Chest", chestId, chest.gemsSpent, 0, 0, 1);
  WebAPIRequest::OpenChestTracking("Purchase", chest.ChestId, chest.Tier);
  return true;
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
ReplyAction Buys(const Asker& asker, void (*track)(const Payload&) = nullptr) {
  return [=](const HttpReply& reply) {
    const auto purchase = ReadPayload<Payload>(reply);
    if (reply.Good() && purchase.Succeeded) {
      if (track) track(purchase);
      TakeReward(purchase, asker);
      return true;
    }
    TakePlayer(purchase.Player);
    TheSession().ReportAchievements(purchase.AchievementPayloads);
    return Refuse(asker, purchase.ErrorMessage, "IAPErrorTitle");
  };
}

}  // namespace

void PurchaseGoldWebRequest::Send(GoldStoreItemId item, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasegold/{0}/{1}", int(item)),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotGold(reply, item, asker); },
                             .asker = asker});
}

void PurchaseChestWebRequest::Send(int chestId, Asker asker) {
  ShowChest(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasechest/{0}/{1}", chestId),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotChest(reply, chestId, asker); },
                             .unanswered = ClosesChest(),
                             .asker = asker});
}

void PurchaseDailyDealWebRequest::Send(int slot, int rotation, bool useGems, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasedailydeal/{0}/{1}/{2}/{3}", slot, useGems, rotation),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseDailyDealPayload>(asker, TrackDeal),
                             .asker = asker});
}

void PurchaseOfferWebRequest::Send(const std::string& track, const std::string& offer,
                                   const std::string& verificationData, bool spendGems, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchaseoffer/{0}/{1}/{2}/{3}", track, offer, spendGems),
                             .method = HttpMethod::Post,
                             .form = {{"verificationData", verificationData}},
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseOfferPayload>(asker),
                             .asker = asker});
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
