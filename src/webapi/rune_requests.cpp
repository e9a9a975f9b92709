#include "webapi/rune_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

void UpgradeRuneWebRequest::Send(int runeId, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("upgraderune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .asker = std::move(asker)});
}

void BoostRuneWebRequest::Send(int runeId, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("boostrune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .asker = std::move(asker)});
}

void CollectRuneRankAwardWebRequest::Send(int runeRank, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/collectrunerankaward/{1}", runeRank),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [asker](const HttpReply& r) { TakeReward(ReadGoodPayload<GenericRewardPayload>(r), asker); },
       .asker = asker});
}
