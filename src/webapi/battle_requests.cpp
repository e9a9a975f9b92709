#include "webapi/battle_requests.h"

#include "replies/battle_payloads.h"
#include "replies/reward_payloads.h"
#include "webapi/answers.h"
#include "webapi/report_requests.h"
#include "webapi/reward_hand_out.h"

namespace {

// The battle's scene loads meanwhile, and waits for the token: it must hear of one, or that there is none.
void Join(const char* path, const GotRelayServerToken& action, int runeId) {
  const BattleTokenPayload noMatch{.battleToken = {}, .isCancelable = true};
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress(path, runeId),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered =
           [=](const HttpReply& reply) { action(reply.Good() ? ReadPayload<BattleTokenPayload>(reply) : noMatch); },
       .unanswered = InThisSession([=](Session&) { action(noMatch); }),
       .insists = true});
}

void GotMatchReward(const PlayerBattleRewardPayload& reward, const FoughtMatch& match,
                    const std::function<void(const PlayerBattleRewardPayload&)>& got) {
  Session& session = TheSession();
  if (match.won && reward.VictoryPoints == 0 && session.battle.kind == BattleKind::Relay)
    WebTraceMessage::Send("Client: Empty Match Rewards",
                          Format("Client thought they won match {0} but got 0 victory points.", match.guid));
  if (reward.ChallengeRewards) session.battle.oneTimeReward = GainOf(*reward.ChallengeRewards);
  got(reward);
  if (reward.TierChanged && session.player) session.battle.formerTier = session.Seen().PlayerProgress.Tier;
  TakePlayer(reward.Player);
  session.ReportAchievements(reward.achievementPayloads);
}

}  // namespace

void JoinBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  Join("player/{0}/joinbattle/{1}", action, runeId);
}
void JoinChallengeBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  Join("player/{0}/joinchallengebattle/{1}", action, runeId);
}

void IncreaseMatchmakingWebRequest::Send(const std::string& battleToken, int increaseCount,
                                         std::function<void(const BattleTokenPayload*)> answered) {
  WebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/increasematchmaking/{1}/{2}", Secret{battleToken}, increaseCount),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [answered = std::move(answered)](const HttpReply& reply) {
         if (!reply.Good()) return answered(nullptr);
         const auto token = ReadPayload<BattleTokenPayload>(reply);
         answered(&token);
       }});
}

void CancelMatchmakingWebRequest::Send(const std::string& battleToken, std::function<void(bool cancelled)> answered) {
  const auto tell = [answered = std::move(answered)](bool cancelled) {
    if (answered) answered(cancelled);
  };
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/cancelbattle/{1}", Secret{battleToken}),
       .answered = [tell](const HttpReply& r) { tell(ReadGoodPayload<GenericResultPayload>(r).Succeeded); },
       .unanswered = [tell] { tell(false); }});
}

void CreateFriendlyBattleQueuedWebRequest::Send(std::function<void(const std::string& battleToken)> answered) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/createfriendlybattle"),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [answered](const HttpReply& r) { answered(ReadGoodPayload<BattleTokenPayload>(r).battleToken); },
       .unanswered = [answered] { answered(""); }});
}

void JoinFriendlyBattleQueuedWebRequest::Send(const std::string& existingBattleToken, int runeId,
                                              GotRelayServerToken action) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/joinfriendlybattle/{1}", runeId),
       .method = HttpMethod::Post,
       .form = {{"token", existingBattleToken}},
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [action](const HttpReply& r) { action(ReadGoodPayload<BattleTokenPayload>(r)); }});
}

void BattleProfileWebRequest::Send(const std::string& playerId, std::function<void(const PlayerProfile&)> got,
                                   std::function<void()> failed) {
  WebAPIRequest::Send({.address = ApiAddress("getbattleprofile/{0}", playerId),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered = [got](const HttpReply& reply) { got(ReadGoodPayload<PlayerProfile>(reply)); },
                       .unanswered = std::move(failed),
                       .insists = true});
}

// The battle only ends with its answer. Without one it is left; the reward is in the next player record.
void MatchRewardWebRequest::Send(const FoughtMatch& match, std::function<void(const PlayerBattleRewardPayload&)> got,
                                 std::function<void()> failed) {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/getmatchreward/{1}/{2}", match.bracket, match.guid),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered =
                           [match, got](const HttpReply& reply) {
                             GotMatchReward(ReadGoodPayload<PlayerBattleRewardPayload>(reply), match, got);
                           },
                       .unanswered = std::move(failed),
                       .insists = true});
}
