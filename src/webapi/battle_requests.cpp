/*
 * Sends the requests around an online battle: finding an opponent, friendly battles, profiles and
 * the reward. Callbacks are stored in the request and run later, so they hold copies of what they
 * need. Requests that open or join a match also take a number from ReplacedByNextMatch, which
 * makes an earlier one give way to a later one. When the battle is over, GotMatchReward hands out
 * the reward and then updates the player's record.
 */
#include "webapi/battle_requests.h"

#include "replies/battle_payloads.h"
#include "replies/reward_payloads.h"
#include "webapi/answers.h"
#include "webapi/report_requests.h"
#include "webapi/reward_hand_out.h"

namespace {

// The server keeps one open match for each player. Repeating an earlier request would take it from a later one.
std::function<bool()> ReplacedByNextMatch() {
  // One counter serves all callers, so a friendly battle also replaces an ordinary one. If the
  // first request gets 1 and the next gets 2, the first now finds that 1 differs from the latest
  // number and counts as replaced.
  static int latest = 0;
  // The number is taken when the function is created, not when it is called; its copies therefore
  // share the same number.
  return [number = ++latest] { return number != latest; };
}

// The battle's scene loads meanwhile and waits for the token, so `action` must be called even if there is none. The
// player is then told why.
void Join(const char* path, const GotRelayServerToken& action, int runeId) {
  // Made once and used twice below. A second call would take a new number and make this request
  // look replaced by itself.
  const auto replaced = ReplacedByNextMatch();
  QueuedWebAPIRequest::Send({.address = SessionAddress(path, runeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [action](const HttpReply& reply) {
                                   // An error reply is not parsed but becomes a payload with an
                                   // empty token, so it takes the same path as a reply without a
                                   // match.
                                   const auto answer =
                                       reply.Good() ? ReadPayload<BattleTokenPayload>(reply) : BattleTokenPayload();
                                   if (answer.battleToken.empty())
                                     TheSession().notices.Raise(Localised("BattleUnreachable"));
                                   action(answer);
                                 },
                             .unanswered = InThisSession([action, replaced](Session&) {
                               // A replaced request stays silent, since an empty token from it
                               // could be taken for the failure of the later match. InThisSession
                               // likewise keeps it from reaching a battle of another session.
                               if (!replaced()) action({});
                             }),
                             .asker = Asker(),
                             .failureText = "BattleUnreachable",
                             .persistent = true,
                             .replaced = replaced});
}

void GotMatchReward(const PlayerBattleRewardPayload& reward, const FoughtMatch& match,
                    const std::function<void(const PlayerBattleRewardPayload&)>& got) {
  Session& session = TheSession();
  // Only relay battles are traced here, when this client's idea of the result and the server's
  // points disagree. The reward is still processed as usual.
  if (match.won && reward.VictoryPoints == 0 && session.battle.kind == BattleKind::Relay)
    WebTraceMessage::Send("Client: Empty Match Rewards",
                          Format("Client thought they won match {0} but got 0 victory points.", match.guid));
  if (reward.ChallengeRewards) session.battle.oneTimeReward = GainOf(*reward.ChallengeRewards);
  // This runs before TakePlayer, so the receiver can still compare the reward with the old record.
  got(reward);
  // The old tier has to be saved before the record is replaced. When a player moves from tier 3 to
  // tier 4, formerTier keeps the 3, which could no longer be read afterwards.
  if (reward.TierChanged && session.player) session.battle.formerTier = session.Seen().PlayerProgress.Tier;
  // A missing or incomplete record is ignored by TakePlayer, and the achievements below are still
  // reported.
  TakePlayer(reward.Player);
  session.ReportAchievements(reward.achievementPayloads);
  if (reward.ChallengeRewards) session.ReportAchievements(reward.ChallengeRewards->AchievementPayloads);
}

}  // namespace

void JoinBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  // The session token fills {0}, so the rune's id is the first value given but goes into {1}.
  Join("player/{0}/joinbattle/{1}", action, runeId);
}
void JoinChallengeBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  Join("player/{0}/joinchallengebattle/{1}", action, runeId);
}

void IncreaseMatchmakingWebRequest::Send(const std::string& battleToken, int increaseCount, Got<BattleTokenPayload> got,
                                         Asker asker) {
  WebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/increasematchmaking/{1}/{2}", Secret{battleToken}, increaseCount),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = HandsOn(std::move(got)),
       .asker = std::move(asker)});
}

// A failure is not reported: the search simply goes on.
void CancelMatchmakingWebRequest::Send(const std::string& battleToken, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/cancelbattle/{1}", Secret{battleToken}),
       .answered = [](const HttpReply& reply) { return ReadGoodPayload<GenericResultPayload>(reply).Succeeded; },
       .asker = std::move(asker),
       .failureText = ""});
}

void CreateFriendlyBattleQueuedWebRequest::Send(Got<std::string> gotToken, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/createfriendlybattle"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [=](const HttpReply& reply) {
                                   const auto answer = ReadGoodPayload<BattleTokenPayload>(reply);
                                   // A good reply can still lack a token. Refuse then informs the
                                   // asker and returns false, and gotToken is not called.
                                   if (answer.battleToken.empty()) return Refuse(asker);
                                   gotToken(answer.battleToken);
                                   return true;
                                 },
                             .asker = asker,
                             .replaced = ReplacedByNextMatch()});
}

void JoinFriendlyBattleQueuedWebRequest::Send(const std::string& existingBattleToken, int runeId,
                                              Got<BattleTokenPayload> got, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/joinfriendlybattle/{1}", runeId),
                             .method = HttpMethod::Post,
                             .form = {{"token", existingBattleToken}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [=](const HttpReply& reply) {
                                   const auto answer = ReadGoodPayload<BattleTokenPayload>(reply);
                                   // The text key gives the reason, which reaches the asker's own
                                   // handler if there is one and is otherwise shown as a message,
                                   // unless the asker is quiet.
                                   if (answer.battleToken.empty()) return Refuse(asker, "FriendlyBattleGone");
                                   got(answer);
                                   return true;
                                 },
                             .asker = asker,
                             .replaced = ReplacedByNextMatch()});
}

void BattleProfileWebRequest::Send(const std::string& playerId, std::function<void(const PlayerProfile&)> got,
                                   std::function<void()> failed) {
  // This address is built without the session token, so here {0} is the id of the player whose
  // profile is wanted.
  WebAPIRequest::Send({.address = ApiAddress("getbattleprofile/{0}", playerId),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered = [got](const HttpReply& reply) { got(ReadGoodPayload<PlayerProfile>(reply)); },
                       .unanswered = std::move(failed),
                       .persistent = true});
}

// The battle ends when this is answered, or when all attempts have failed. The next player record then has the reward.
void MatchRewardWebRequest::Send(const FoughtMatch& match, std::function<void(const PlayerBattleRewardPayload&)> got,
                                 std::function<void()> failed) {
  // The bracket and guid identify the match to the server, while `won` stays on this device and is
  // only compared with the reward.
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/getmatchreward/{1}/{2}", match.bracket, match.guid),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered =
                           [match, got](const HttpReply& reply) {
                             GotMatchReward(ReadGoodPayload<PlayerBattleRewardPayload>(reply), match, got);
                           },
                       .unanswered = std::move(failed),
                       .persistent = true});
}
