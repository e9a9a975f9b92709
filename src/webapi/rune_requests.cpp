#include "webapi/rune_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

// He who asked is told first: the new record makes his screen show what he was told.
std::function<void(const HttpReply&)> TakesPlayerAfter(std::function<void()> answered) {
  return [answered = std::move(answered)](const HttpReply& reply) {
    const std::shared_ptr<Player> player = ReadPlayer(reply);
    if (answered) answered();
    TakePlayer(player);
  };
}

}  // namespace

void UpgradeRuneWebRequest::Send(int runeId, std::function<void()> answered) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("upgraderune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayerAfter(std::move(answered))});
}

void BoostRuneWebRequest::Send(int runeId, std::function<void()> answered) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("boostrune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayerAfter(std::move(answered))});
}

void CollectRuneRankAwardWebRequest::Send(int runeRank, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/collectrunerankaward/{1}", runeRank),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [asker](const HttpReply& r) { TakeReward(ReadGoodPayload<GenericRewardPayload>(r), asker); },
       .unanswered = TellsThatNothingCame(asker)});
}
