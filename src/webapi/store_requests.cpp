/*
 * Sends the shop's purchases and fetches its contents. Each purchase carries a recover step for a
 * lost reply: the request then fetches the player record, and a predicate from here compares it
 * with the earlier one to decide whether the purchase took place. Calls paid in gems are marked as
 * priced, and a request refuses to be built with that mark but without a recover step. The two
 * fetches cost nothing and have no such step.
 */
#include "webapi/store_requests.h"

#include "replies/store_payloads.h"
#include "shared_data/rules/find.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

// Expires when the last check for new offers is finished, which lets CheckNewOffersRequest skip
// overlapping checks.
WebAPIRequest::UnderWay newOffers;

// The gain is raised before the new record is handed over, and the record is handed over after a
// refusal too.
bool GotGold(const HttpReply& reply, const Asker& asker) {
  const auto purchase = ReadPayload<PurchaseGoldPayload>(reply);
  const bool bought = reply.Good() && purchase.Succeeded;
  if (bought) TheSession().gained.Raise({.gold = purchase.GoldAmount, .from = asker.from, .shown = asker.shown});
  TakePlayer(purchase.Player);
  // A good reply without a purchase is reported as too few gems, while a failed reply gives no
  // reason. Refuse is not called after a success.
  return bought || Refuse(asker, reply.Good() ? "NotEnoughGems" : "");
}

bool GotChest(const HttpReply& reply, const Asker& asker) {
  auto chest = ReadPayload<ChestOpenPayload>(reply);
  // Without the reward, TakeChest cannot hand out anything for a failed or refused purchase.
  if (!reply.Good() || !chest.Succeeded) chest.Reward.reset();
  return TakeChest(chest, asker);
}

// For deals and offers. A refused purchase brings no rewards, but its player record is still applied.
template <class Payload>
ReplyAction Buys(const Asker& asker) {
  // Captures by value, because the reply arrives after the sending function has returned.
  return [=](const HttpReply& reply) {
    const auto purchase = ReadPayload<Payload>(reply);
    if (reply.Good() && purchase.Succeeded) {
      TakeReward(purchase, asker);
      return true;
    }
    TakePlayer(purchase.Player);
    TheSession().ReportAchievements(purchase.AchievementPayloads);
    return Refuse(asker, purchase.ErrorMessage, "IAPErrorTitle");
  };
}

// Only a fall counts: 100 gems before and 80 now means paid, 100 and 100 means not paid. This
// relies on the record being fetched ahead of the other queued calls, whose costs would otherwise
// show up here.
bool PaidGems(const Player& before, const Player& now) { return now.PlayerProgress.Gems < before.PlayerProgress.Gems; }

}  // namespace

void PurchaseGoldWebRequest::Send(GoldStoreItemId item, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasegold/{0}/{1}", int(item)),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotGold(reply, asker); },
                             .recover = RecoversReward(asker, PaidGems),
                             .asker = asker,
                             .priced = true});
}

void PurchaseChestWebRequest::Send(int chestId, Asker asker) {
  // The chest appears before the server has answered, so a request that ends without a usable
  // reply must close it again through ClosesChest.
  ShowChest(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasechest/{0}/{1}", chestId),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotChest(reply, asker); },
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(chestId, asker, PaidGems),
                             .asker = asker,
                             .priced = true});
}

void PurchaseDailyDealWebRequest::Send(int slot, int rotation, bool useGems, Asker asker) {
  // Bought means that the slot went from not purchased to purchased. A slot absent from either
  // record counts as not bought.
  const auto bought = [=](const Player& before, const Player& now) {
    const DailyDeal *was = EntryAt(before.StoreContents.DailyDeals, slot),
                    *is = EntryAt(now.StoreContents.DailyDeals, slot);
    return was && is && !was->Purchased && is->Purchased;
  };
  // The address takes useGems before rotation, unlike the parameter list.
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchasedailydeal/{0}/{1}/{2}/{3}", slot, useGems, rotation),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseDailyDealPayload>(asker),
                             .recover = RecoversReward(asker, bought),
                             .asker = asker,
                             .refusalTitle = "IAPErrorTitle",
                             .priced = useGems});
}

void PurchaseOfferWebRequest::Send(const std::string& track, const std::string& offer,
                                   const std::string& verificationData, bool spendGems, Asker asker) {
  // The offer is copied, since the predicate runs only after a lost reply, when the caller's
  // string may be gone.
  const auto bought = [offer](const Player& before, const Player& now) {
    const auto times = [&](const Player& player) {
      const OfferHistory* past = FindBy(player.OfferState.OfferHistory, &OfferHistory::Offer, {offer});
      // An offer without a history entry counts as bought 0 times, so a first purchase shows as 0
      // to 1 and a repeated one as, say, 2 to 3.
      return past ? past->Bought : 0;
    };
    return times(now) > times(before);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("purchaseoffer/{0}/{1}/{2}/{3}", track, offer, spendGems),
                             .method = HttpMethod::Post,
                             .form = {{"verificationData", verificationData}},
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = Buys<PurchaseOfferPayload>(asker),
                             .recover = RecoversReward(asker, bought),
                             .asker = asker,
                             .refusalTitle = "IAPErrorTitle",
                             .priced = spendGems});
}

void FetchStoreContentsWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("fetchstorecontents/{0}"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               const auto contents = ReadGoodPayload<StoreContentsPayload>(reply);
                               // The deals are not new to the server if its first reply was lost.
                               const bool missed = contents.Player && Mine().StoreContents.RotationCount <
                                                                          contents.Player->StoreContents.RotationCount;
                               // With rotation 4 on this device and 5 in the reply, the record is
                               // taken even if the server reports nothing new. Otherwise the
                               // current record stays.
                               if (contents.NewStoreContent || missed) TakePlayer(contents.Player);
                             }});
}

void CheckNewOffersRequest::Send() {
  // While the earlier check is waiting or under way, another would add nothing. The empty
  // unanswered handler below makes TellIfNobodyWaits treat the call as awaited, so that step
  // raises no alert.
  if (!newOffers.expired()) return;
  newOffers = QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/checknewoffers"),
                                         .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                                         .answered = TakesNewPlayer(),
                                         .unanswered = [] {}});  // a failure needs no message
}
