#include "webapi/store_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"
#include "webapi/store_payloads.h"

namespace {

void TakeRewards(const GenericRewardPayload& reward) {
  TakePlayer(reward.Player);
  TakeAchievements(reward.AchievementPayloads);
}

void GotGold(const HttpReply& reply, GoldStoreItemId item) {
  const auto purchase = ReadPayload<PurchaseGoldPayload>(reply);
  const IShopUI* shop = IShopUI::Now();
  if (reply.Good() && purchase.Succeeded && shop) {
    const int number = int(item);
    const HeaderStats added{.gold = purchase.GoldAmount, .goldOrigin = shop->GoldItemPosition(size_t(number - 1))};
    Tell(&IMainMenuUI::AddHeaderStats, added, nullptr);
    WebAPIRequest::PurchaseTracking("GoldStoreItem" + std::to_string(number), "Gold", number, purchase.gemsSpent, 0,
                                    purchase.GoldAmount, 1);
  }
  TakePlayer(purchase.Player);
}

void GotChest(const HttpReply& reply, int chestId) {
  const auto chest = ReadPayload<ChestOpenPayload>(reply);
  if (!reply.Good() || !chest.Succeeded || !chest.Reward) {
    Tell(&IChestPopupUI::CloseUI);
    if (!chest.Succeeded) return;
  } else {
    Tell(&IChestPopupUI::ReceiveChestReward, *chest.Reward, chest.Player);
  }
  WebAPIRequest::PurchaseTracking(ChestName(chestId) + " Chest", "Chest", chestId, chest.gemsSpent, 0, 0, 1);
  WebAPIRequest::OpenChestTracking("Purchase", chest.ChestId, chest.Tier);
  TakePlayer(chest.Player);
  TakeAchievements(chest.achievementPayloads);
}

void GotDeal(const HttpReply& reply) {
  const auto deal = std::make_shared<PurchaseDailyDealPayload>(ReadPayload<PurchaseDailyDealPayload>(reply));
  if (reply.Good() && deal->Succeeded) {
    HandOutReward(deal, {.always = true, .tutorialMayBlock = true});
    if (!deal->ChestPayloads.empty()) {
      const int chestId = deal->ChestPayloads[0].ChestId;
      WebAPIRequest::PurchaseTracking(ChestName(chestId) + " Chest", "Chest", chestId, deal->gemsSpent, deal->goldSpent,
                                      0, 1);
    }
    if (!deal->CardPayloads.empty()) {
      const CardRewardObject& card = deal->CardPayloads[0];
      WebAPIRequest::PurchaseTracking(std::to_string(card.CardId), "Card", card.CardId, deal->gemsSpent,
                                      deal->goldSpent, 0, card.Quantity);
    }
  } else if (!deal->ErrorMessage.empty()) {
    ShowRefusal(deal->ErrorMessage, "IAPErrorTitle");
  }
  TakeRewards(*deal);
}

void GotOffer(const HttpReply& reply, const Ref<ISpecialOfferUI>& offerSource) {
  const auto offer = std::make_shared<PurchaseOfferPayload>(ReadPayload<PurchaseOfferPayload>(reply));
  if (offerSource) offerSource->SetPurchasePending(false);
  if (reply.Good() && offer->Succeeded) {
    if (offerSource) offerSource->SetRewardAnimating(true);
    HandOutReward(offer, {.always = true, .offerSource = offerSource});
  } else if (!offer->ErrorMessage.empty()) {
    ShowRefusal(offer->ErrorMessage, "IAPErrorTitle");
  }
  TakeRewards(*offer);
}

}  // namespace

void PurchaseGoldWebRequest::Send(GoldStoreItemId item) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasegold/{0}/{1}", int(item)),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [item](const HttpReply& reply) { GotGold(reply, item); }});
}

void PurchaseChestWebRequest::Send(int chestId) {
  Tell(&IChestPopupUI::Initialize, chestId, 0);
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasechest/{0}/{1}", chestId),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [chestId](const HttpReply& reply) { GotChest(reply, chestId); },
                             .unanswered = [] { Tell(&IChestPopupUI::CloseUI); }});
}

void PurchaseDailyDealWebRequest::Send(int slot, int rotation, bool useGems) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasedailydeal/{0}/{1}/{2}/{3}", slot, useGems, rotation),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = GotDeal});
}

void PurchaseOfferWebRequest::Send(const std::string& track, const std::string& offer,
                                   const std::string& verificationData, Ref<ISpecialOfferUI> offerSource,
                                   bool spendGems) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchaseoffer/{0}/{1}/{2}/{3}", track, offer, spendGems),
                             .method = HttpMethod::Post,
                             .form = {{"verificationData", verificationData}},
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { GotOffer(reply, offerSource); },
                             .unanswered =
                                 [=] {
                                   if (offerSource) offerSource->SetPurchasePending(false);
                                 }});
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
  OfferInRoute = true;
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/checknewoffers"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [](const HttpReply& reply) {
                                   if (!reply.body.empty()) TakesPlayer()(reply);
                                 },
                             .unanswered = [] { OfferInRoute = false; }});
}
