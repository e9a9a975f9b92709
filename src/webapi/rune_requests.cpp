/*
 * Sends the player's rune upgrades, cooldown boosts and rank award claims as queued requests. Each
 * one pairs the handling of its reply with a test for `recover`, which judges from the player's
 * record whether the request took effect. Upgrades and boosts take over the player from the reply,
 * while an award goes through the reward hand-out.
 */
#include "webapi/rune_requests.h"

#include "shared_data/rules/find.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

void UpgradeRuneWebRequest::Send(int runeId, Asker asker) {
  // Going from level 3 to 4 counts as upgraded; 3 and still 3 does not.
  const auto upgraded = [runeId](const Player& before, const std::shared_ptr<Player>& now) {
    return now->GetRuneLevel(runeId) > before.GetRuneLevel(runeId);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("upgraderune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .recover = upgraded,
                             .asker = std::move(asker),
                             .priced = true});
}

void BoostRuneWebRequest::Send(int runeId, Asker asker) {
  // The flag on the rune tells enough, so the earlier record is ignored. A rune missing from the
  // season's list counts as not boosted.
  const auto boosted = [runeId](const Player&, const std::shared_ptr<Player>& now) {
    const RuneStat* rune = FindBy(now->Season.Runes, &RuneStat::RuneId, runeId);
    return rune && rune->CooldownBoosted;
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("boostrune/{0}/{1}", runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .recover = boosted,
                             .asker = std::move(asker),
                             .priced = true});
}

void CollectRuneRankAwardWebRequest::Send(int runeRank, Asker asker) {
  // The list of collected awards must have grown, say from 2 entries to 3.
  const auto collected = [](const Player& before, const Player& now) {
    return now.Season.RankCompleteAwardCollected.size() > before.Season.RankCompleteAwardCollected.size();
  };
  // `asker` is copied here, not moved, because the reply handler, the recovery and the request
  // each need it.
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/collectrunerankaward/{1}", runeRank),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [asker](const HttpReply& r) { TakeReward(ReadGoodPayload<GenericRewardPayload>(r), asker); },
       .recover = RecoversReward(asker, collected),
       .asker = asker});
}
