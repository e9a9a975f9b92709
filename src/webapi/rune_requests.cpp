#include "webapi/rune_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

// The rune's popup is told first: taking up the record makes it show what it was told.
void TakePlayerAfter(const HttpReply& reply, void (*tell)(IRuneInfoUI&)) {
  const std::shared_ptr<Player> player = ReadPlayer(reply);
  if (IRuneInfoUI* popup = IRuneInfoUI::Now()) tell(*popup);
  TakePlayer(player);
}

}  // namespace

void UpgradeRuneWebRequest::Send(int runeId) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("upgraderune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               TakePlayerAfter(reply, [](IRuneInfoUI& popup) {
                                 popup.pendingUpgradeAnimation = true;
                                 popup.ShowUpgradeRunePoints();
                               });
                             }});
}

void BoostRuneWebRequest::Send(int runeId) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("boostrune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               TakePlayerAfter(reply, [](IRuneInfoUI& popup) { popup.showCooldownBoost = true; });
                             }});
}

void CollectRuneRankAwardWebRequest::Send(int runeRank) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/collectrunerankaward/{1}", runeRank),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               const auto award =
                                   std::make_shared<GenericRewardPayload>(ReadGoodPayload<GenericRewardPayload>(reply));
                               HandOutReward(award);
                               TakePlayer(award->Player);
                               TakeAchievements(award->AchievementPayloads);
                             }});
}
