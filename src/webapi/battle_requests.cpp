#include "webapi/battle_requests.h"

#include "webapi/answers.h"
#include "webapi/battle_payloads.h"
#include "webapi/report_requests.h"
#include "webapi/reward_payloads.h"

namespace {

// The online battle that a request was sent for. It may be gone when the answer comes.
class ThisBattle {
 public:
  IBattleRelayGameCoordinator* StillThere() const {
    return IBattleRelayGameCoordinator::Count() == count ? IBattleRelayGameCoordinator::Now() : nullptr;
  }

 private:
  int count = IBattleRelayGameCoordinator::Count();
};

struct LeaveIt {
  ThisBattle battle;
  void operator()() const {
    if (auto* coordinator = battle.StillThere()) coordinator->LeaveBattle();
  }
};

// The battle's scene loads meanwhile, and waits for the token: it must hear of one, or that there is none.
void Join(const char* path, const GotRelayServerToken& action, int runeId) {
  const BattleTokenPayload noMatch{.battleToken = {}, .isCancelable = true};
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress(path, runeId),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered =
           [=](const HttpReply& reply) { action(reply.Good() ? ReadPayload<BattleTokenPayload>(reply) : noMatch); },
       .unanswered =
           [=, run = IGameMaster::Runs()] {
             if (IGameMaster::Runs() == run) action(noMatch);
           },
       .insists = true});
}

// ---- The reward

void AddPendingCurrencies(const GenericRewardPayload& rewards) {
  for (const ChestOpenPayload& chest : rewards.ChestPayloads) {
    if (!chest.Reward) continue;
    if (chest.Reward->Gold >= 1) Tell(&IHeaderStatAnimationUI::AddGoldDiff, chest.Reward->Gold);
    if (chest.Reward->Gems >= 1) Tell(&IHeaderStatAnimationUI::AddGemDiff, chest.Reward->Gems);
  }
}

void GotMatchReward(const HttpReply& reply, const std::string& matchGUID, const std::vector<PlayerProfile>& profiles) {
  const auto reward = ReadGoodPayload<PlayerBattleRewardPayload>(reply);
  IGameMaster& root = *IGameMaster::Now();
  IPlayerModelCoordinator& session = Session();
  if (auto* battle = IBattleRelayGameCoordinator::Now()) {
    if (battle->ClientWonBattle() && reward.VictoryPoints == 0 && !root.inFriendlyBattle &&
        !root.latestBattleRequestIsChallenge)
      WebTraceMessage::Send("Client: Empty Match Rewards",
                            Format("Client thought they won match {0} but got 0 victory points.", matchGUID));
    battle->BattleResultsFromServer(reward);
    if (reward.ChallengeRewards) AddPendingCurrencies(*reward.ChallengeRewards);
  }
  const Clan* clan = session.playerClan.get();
  if (root.inFriendlyBattle && profiles.size() > 1 && clan && profiles[0].ClanID == clan->id &&
      profiles[1].ClanID == clan->id)
    session.SendFriendlyBattleReplay(matchGUID, profiles);
  root.inFriendlyBattle = false;
  if (reward.TierChanged) {
    ITierUI::tierChangeAnimationPending = true;
    ITierUI::PreviousTier = session.player ? session.player->PlayerProgress.Tier : 0;
  }
  TakePlayer(reward.Player);
  TakeAchievements(reward.achievementPayloads);
}

}  // namespace

void JoinBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  Join("player/{0}/joinbattle/{1}", action, runeId);
}
void JoinChallengeBattleWebRequest::Send(GotRelayServerToken action, int runeId) {
  Join("player/{0}/joinchallengebattle/{1}", action, runeId);
}

void IncreaseMatchmakingWebRequest::Send(const std::string& battleToken, int increaseCount) {
  WebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/increasematchmaking/{1}/{2}", Secret{battleToken}, increaseCount),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [battle = ThisBattle()](const HttpReply& reply) {
         auto* coordinator = battle.StillThere();
         if (!coordinator) return;
         if (!reply.Good()) return coordinator->HandleIncreaseMatchMakingResponse(false, nullptr);
         const auto token = ReadPayload<BattleTokenPayload>(reply);
         coordinator->HandleIncreaseMatchMakingResponse(true, &token);
       }});
}

void CancelMatchmakingWebRequest::Send(const std::string& battleToken) {
  const auto goesOn = [battle = ThisBattle()] {
    if (auto* coordinator = battle.StillThere()) coordinator->MatchmakingIsNotCancelled();
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/cancelbattle/{1}", Secret{battleToken}),
                             .answered =
                                 [goesOn, leave = LeaveIt{}](const HttpReply& reply) {
                                   ReadGoodPayload<GenericResultPayload>(reply).Succeeded ? leave() : goesOn();
                                 },
                             .unanswered = goesOn});
}

void CreateFriendlyBattleQueuedWebRequest::Send(const std::string& chatMessage) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/createfriendlybattle"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [chatMessage](const HttpReply& reply) {
                                   const auto token = ReadGoodPayload<BattleTokenPayload>(reply);
                                   Session().GotCreateFriendlyBattleToken(token.battleToken, chatMessage);
                                 },
                             .unanswered = [] { Tell(&IClanHubUI::OnFriendlyBattleCancel); }});
}

void JoinFriendlyBattleQueuedWebRequest::Send(const std::string& existingBattleToken, int runeId) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/joinfriendlybattle/{1}", runeId),
                             .method = HttpMethod::Post,
                             .form = {{"token", existingBattleToken}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               IGameMaster& root = *IGameMaster::Now();
                               if (!root.ReadyToJoinBattle()) return;
                               const auto token = ReadGoodPayload<BattleTokenPayload>(reply);
                               root.inFriendlyBattle = IVictoryRewardUI::inFriendlyBattle = true;
                               root.LoadBattleRelayScene(false, &token);
                             }});
}

void BattleProfileWebRequest::FetchBattlePlayerProfiles() {
  Send(0);
  Send(1);
}

void BattleProfileWebRequest::Send(int playerIndex) {
  const ThisBattle battle;
  if (!battle.StillThere()) return;
  WebAPIRequest::Send({.address = ApiAddress("getbattleprofile/{0}", battle.StillThere()->PlayerId(playerIndex)),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered =
                           [=](const HttpReply& reply) {
                             const auto profile = ReadGoodPayload<PlayerProfile>(reply);
                             if (auto* coordinator = battle.StillThere())
                               coordinator->SetPlayerProfile(playerIndex, profile);
                           },
                       .unanswered = LeaveIt{},
                       .insists = true});
}

// The battle only ends with its answer. Without one it is left; the reward is in the next player record.
void MatchRewardWebRequest::Send(const std::string& matchBracket, const std::string& matchGUID,
                                 std::vector<PlayerProfile> playerProfiles) {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/getmatchreward/{1}/{2}", matchBracket, matchGUID),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered = [matchGUID, profiles = std::move(playerProfiles)](
                                       const HttpReply& reply) { GotMatchReward(reply, matchGUID, profiles); },
                       .unanswered = LeaveIt{},
                       .insists = true});
}
