// The running online battle: turns, pacing, reconnecting, and the end.
#include <algorithm>
#include <cmath>

#include "app/clan_connection.h"
#include "app/game_ui.h"
#include "app/parts/network_issue_display.h"
#include "app/social_manager.h"
#include "app/sound/audio_manager.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "battle/simulation/context/game_constants.h"
#include "core/format.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "replies/reward_payloads.h"
#include "shared_data/player/player.h"
#include "webapi/battle_requests.h"
#include "webapi/replay_requests.h"
#include "webapi/report_requests.h"
#include "webapi/web_api_request.h"

namespace {

using enum CoordinatorState;

constexpr double FrameSeconds = GameConstants::GameFrameTurnLength / 1000.0;
constexpr double SlightNudge = 0.005, StrongNudge = 0.025;  // seconds by which the next step is moved
constexpr int FarBehind = 7;                                // frames
constexpr double LongestCatchUp = 0.5;      // seconds of a battle; cards that are played meanwhile come that much later
constexpr double MostSecondsAtOnce = 0.25;  // a device that cannot keep up must still draw a frame now and then
constexpr int MostReconnects = 11;
constexpr double ReconnectPause = 0.25;  // seconds; grows by this much with each attempt
// For the relay, and then for the server, before the player is told that the results are late.
constexpr double ResultSeconds = 5;
constexpr double MuteSeconds = 3600;

// Mean and standard deviation of the time between turn commands, without the intervals in which the connection was
// lost.
void MeasureIntervals(const std::vector<double>& commands, const std::vector<double>& losses, float& mean,
                      float& deviation) {
  std::vector<double> intervals;
  auto loss = losses.begin();
  for (size_t i = 1; i < commands.size(); ++i) {
    if (loss != losses.end() && *loss < commands[i])
      ++loss;
    else
      intervals.push_back(commands[i] - commands[i - 1]);
  }
  if (intervals.empty()) return;
  double sum = 0, squares = 0;
  for (const double interval : intervals) sum += interval;
  const double middle = sum / double(intervals.size());
  for (const double interval : intervals) squares += (interval - middle) * (interval - middle);
  mean = float(middle);
  deviation = float(std::sqrt(squares / double(intervals.size())));
}

// Shares it with the clan, if both players are members.
void ShareFriendlyBattle(const std::string& matchGUID, const std::array<PlayerProfile, 2>& players) {
  const Session& session = *Session::Now();
  const auto isMember = [&](const PlayerProfile& player) { return player.ClanID == session.playerClan->id; };
  if (session.battle.kind == BattleKind::Friendly && session.playerClan && isMember(players[0]) && isMember(players[1]))
    ClanConnection::Now()->SendFriendlyBattleReplay(matchGUID, players);
}

}  // namespace

void BattleRelayGameCoordinator::EachFrame() {
  battleRelayConnector.Process();
  HurryThroughLastTurns();
  if (state == ConnectingToRelay || state == ReconnectingToRelay)
    WaitForRelay();
  else if (state == CoordinatorState::WaitingForOpponent)
    WaitForOpponent();
  else if (state == CoordinatorState::Battling)
    BattleStep();
  else if (Time().unscaled > gotBattleResultsTimeLimit)
    ShowNetworkIssue(true);
  ShowStep((Time().Real() - latestStepTime) / latestStepLength);
}

// A picture that begins in the middle of a battle misses all but its last seconds. These run in fast motion before it
// is shown, so that towers that fell are down, and spells are as old as in the simulation. On a slow device each
// picture takes longer, so the motion is slower: what happens within one picture would be shown from its beginning.
void BattleRelayGameCoordinator::HurryThroughLastTurns() {
  constexpr double Pace = 20, LongestStep = 1;  // the latter in seconds of the battle
  if (!hurries || state < CoordinatorState::Battling) return;
  const Clock& now = Time();
  if (state == CoordinatorState::Battling && now.gameStep > now.unscaledStep)
    ProcessElapsedTime(int64_t((now.gameStep - now.unscaledStep) * 1000));
  const int behind = catchUpToLockstepTurn - simulationManager->LockStepTurnID;
  hurries = state == CoordinatorState::Battling && !Context()->gameComplete && behind > 0;
  const bool runs = hurries && behind <= LastTurns;
  engine.clock.scale = runs ? std::clamp(LongestStep / now.unscaledStep, 1.0, Pace) : 1;
  if (hurries) Tell(&AudioManager::FadeBattleIn);
}

// The simulation has its own clock, which is adjusted slightly to stay a fixed time behind the relay.
void BattleRelayGameCoordinator::BattleStep() {
  if (!Context() || Context()->gameComplete) return;
  const ILockstepSimulation& simulation = *Context()->lockstepSimulation;
  const double begun = SecondsSinceStart();
  if (Time().Real() < nextGameSimulationFrameTime) return;
  while (state == CoordinatorState::Battling && Time().Real() > nextGameSimulationFrameTime &&
         SecondsSinceStart() - begun < MostSecondsAtOnce) {
    const double due = nextGameSimulationFrameTime;
    const int64_t before = simulation.SimulationFrame();
    // Time that was lost to a late turn is made up at double speed. The troops only leap over what exceeds the limit.
    const bool late = simulationManager->blockedOnLockstep && lostTime < LongestCatchUp;
    ProcessElapsedTime(late ? 0 : GameConstants::GameFrameTurnLength);
    if (late) lostTime += FrameSeconds;
    if (!simulationManager->blockedOnLockstep && simulationManager->CommandQueueLength() == 0) lostTime = 0;
    nextGameSimulationFrameTime += FrameSeconds;
    const int completable = simulationManager->simulationFramesCompletable();
    const int ahead = completable - maximumTargetFramesCompletable;
    if (completable < minimumTargetFramesCompletable) {
      ++experience.slowerFrames;
      nextGameSimulationFrameTime += SlightNudge;
    } else if (ahead > 0 || lostTime > 0) {
      const double nudge = ahead > FarBehind || lostTime > 0 ? StrongNudge : SlightNudge;
      ++experience.fasterFrames;
      nextGameSimulationFrameTime -= nudge;
      lostTime = std::max(0.0, lostTime - nudge);
    }
    if (simulation.SimulationFrame() != before)
      latestStepTime = due, latestStepLength = nextGameSimulationFrameTime - due;
  }
  if (state != CoordinatorState::Battling) return;
  RemoveGatesWhenCaughtUp();
  const bool waiting = simulationManager->blockedOnLockstep;
  experience.blockedFrames += waiting;
  experience.networkIssueFrames += waiting && !simulationManager->paused;
  ShowNetworkIssue(waiting && !simulationManager->paused);
}

void BattleRelayGameCoordinator::RemoveGatesWhenCaughtUp() {
  if (openedGates || !ReadyToDisplayBattle()) return;
  openedGates = true;
  Tell(&IGameplayUI::RemoveGameGates);
}

void BattleRelayGameCoordinator::ShowNetworkIssue(bool shown) {
  if (shown == issueShown) return;
  issueShown = shown;
  Tell(&NetworkIssueDisplay::SetBattleStalled, shown);
  if (shown) {
    ++experience.networkIssueInstances;
    blockedFrameStartTime = Time().Real();
  } else {
    experience.blockedDuration += float(Time().Real() - blockedFrameStartTime);
  }
}

// ---- Messages from the relay

void BattleRelayGameCoordinator::CommandReceived(const std::shared_ptr<ComboCommand>& command, int playerIndex,
                                                 int lockStepTurnID, bool byUdp) {
  ++(byUdp ? experience.udpCommandCount : experience.tcpCommandCount);
  if (!Context() || lockStepTurnID != lastFrameCommandNumber) return;  // a duplicate, or too early
  frameCommandTimes.push_back(Time().Real());
  ++experience.frameCommandCount;
  ++(byUdp ? experience.udpCommandsUsed : experience.tcpCommandsUsed);
  DropForeignCards(*command, *Context());
  simulationManager->OtherPlayerSentCommand(command, playerIndex, lockStepTurnID);
  currentBattleLog.AddActions(lockStepTurnID, command->gameActions);
  ++lastFrameCommandNumber;
  Context()->networkMessenger->NotifyPlayersOfConfirmation(lockStepTurnID);
}

void BattleRelayGameCoordinator::NotifyConfirmCommand(int playerIndex, int lockStepTurnID) {
  if (Context()) simulationManager->OtherPlayerConfirmedCommand(playerIndex, lockStepTurnID);
}

void BattleRelayGameCoordinator::EmoteReceived(int playerIndex, int emoteID) {
  if (Context()) Context()->ShowPlayerEmote(playerIndex, emoteID);
}

void BattleRelayGameCoordinator::OnShowPlayerEmote(int playerIndex, int emoteIndex) {
  if (playerIndex != battleRelayConnector.localPlayerIndex()) Tell(&IGameplayUI::ShowEmote, false, emoteIndex);
}

void BattleRelayGameCoordinator::NotifyOpponentLeftGame() {
  Log("Opponent has disconnected");
  onOpponentDisconnect.Raise();
}

void BattleRelayGameCoordinator::NotifyOpponentJoinedGame() {
  Log("Opponent has rejoined game");
  onOpponentReconnect.Raise();
}

// ---- Reconnecting

void BattleRelayGameCoordinator::RelayConnectionFailed() {
  ++experience.disconnectCount;
  disconnectTimes.push_back(Time().Real());
  battleRelayConnector.DisconnectFromBattleRelay();
  switch (state) {
    case ConnectingToRelay:
      WebTraceMessage::Send("Relay Server Unresponsive", "Failed connection to relay server.");
      return LeaveBattle();
    case CoordinatorState::WaitingForOpponent:
      return Context() ? Reconnect() : RestartBattle();
    case CoordinatorState::ReadyForBattle:
    case CoordinatorState::Battling:
    case ReconnectingToRelay:
      return Reconnect();
    case PreparingForBattle:
      state = DisconnectedDuringPrepare;  // rejoins once everything is built
      return;
    case HandlingBattleResults:
      return AskForReward();
    case LeavingBattle:
      return;
    default:
      InState({}, "RelayConnectionFailed");
  }
}

void BattleRelayGameCoordinator::Reconnect() {
  if (reconnectCount == MostReconnects) {
    Session::Now()->notices.Raise(Localised("BattleLineLost"));
    return LeaveInSilence();
  }
  state = ReconnectingToRelay;  // set immediately, so that the simulation stops
  ++reconnectCount;
  Start(ConnectAgain());
}

Routine BattleRelayGameCoordinator::ConnectAgain() {
  co_await RealSeconds(reconnectCount * ReconnectPause);
  if (state == ReconnectingToRelay) ConnectToRelay();
}

// ---- The end

void BattleRelayGameCoordinator::OnBattleCompleted() {
  if (!InState({CoordinatorState::Battling}, "OnBattleCompleted")) return;
  const CompletionInfo result = Context()->GetCompletionInfo();
  const int64_t frame = Context()->lockstepSimulation->SimulationFrame();
  winner = result.winner;
  battleRelayConnector.NotifyBattleCompleted(result, int(frame));
  ShowNetworkIssue(false);

  experience.battleDuration = float(Time().Real() - gameStartTime);
  experience.matchGUID = battleRelayConnector.matchGUID();
  experience.relayAddress = battleRelayConnector.relayAddress();
  experience.minPing = battleRelayConnector.minimumPing();
  experience.maxPing = battleRelayConnector.maximumPing();
  experience.avgPing = battleRelayConnector.averagePing();
  MeasureIntervals(frameCommandTimes, disconnectTimes, experience.frameDurationMean, experience.frameDurationDeviation);
  ReportBattleExperience::Send(experience);

  state = HandlingBattleResults;
  gotBattleResultsTimeLimit = Time().unscaled + ResultSeconds;
  Tell(&AudioManager::MuteNonCardAudio, MuteSeconds);
  GameCoordinator::OnBattleCompleted();
  for (const Ref<Object>& dummy : std::exchange(dummyVisualizers, {}))
    if (dummy) dummy->Destroy();
  currentBattleLog.Complete(frame, result);
}

// The battle may have ended while the player was still rejoining.
void BattleRelayGameCoordinator::AwardsAvailable() {
  if (state == LeavingBattle) return;
  if (!Context()) Session::Now()->notices.Raise(Localised("Match Over"));
  AskForReward();
}

void BattleRelayGameCoordinator::AskForReward() {
  ShowNetworkIssue(false);
  gotBattleResultsTimeLimit = Time().unscaled + ResultSeconds;
  state = LeavingBattle;
  const FoughtMatch match{.bracket = battleRelayConnector.matchBracket(),
                          .guid = battleRelayConnector.matchGUID(),
                          .won = int(winner) - 1 == battleRelayConnector.localPlayerIndex()};
  const auto got = [self = Ref<BattleRelayGameCoordinator>(*this), guid = match.guid,
                    players = currentBattleLog.header.players](const PlayerBattleRewardPayload& reward) {
    if (SocialManager* social = SocialManager::Now(); social && reward.PlayerWon) ++social->GamesWonThisSession;
    if (self) self->BattleResultsFromServer(reward);
    ShareFriendlyBattle(guid, players);
  };
  MatchRewardWebRequest::Send(match, got, WhileAlive([this] { LeaveBattle(); }));
}

void BattleRelayGameCoordinator::StopWaitingForResults() {
  gotBattleResultsTimeLimit = Never;
  ShowNetworkIssue(false);
}

void BattleRelayGameCoordinator::BattleResultsFromServer(const PlayerBattleRewardPayload& reward) {
  if (!Context()) return LeaveBattle();  // the player has already left, or never rejoined
  Log(Format("**Got Battle Results From Server: {0}", Time().game));
  const int own = battleRelayConnector.localPlayerIndex();
  const bool sawTheEnd = Context()->gameComplete && reward.PlayerWon == (int(winner) - 1 == own) &&
                         reward.DestructionPoints == Context()->playerDestructionPoints[size_t(own)];
  sawTheEnd ? ShowResult(reward, BattleSeconds()) : AskForRecord(reward);
  const Session& session = *Session::Now();
  if (session.player->Stats.TotalGames == 4) {  // not counting this one
    Services& services = engine.Use<Services>();
    services.attribution->Tell("played_4_battles");
    services.friends->TellEvent("fb_mobile_achievement_unlocked", "played_4_battles");
  }
  const bool chestRuns = session.playerClan && session.playerClan->ChestEndTime >= session.ClientTimeUTC();
  if (!session.player->ClanID.empty() && chestRuns && reward.DestructionPoints != 0)
    ClanConnection::Now()->SendUpdateScoreMessage();
}

// The simulation has not reached the end, or has reached another one. A reward does not tell a defeat from a draw, nor
// the opponent's shields or the length: only the server's record of the battle does.
void BattleRelayGameCoordinator::AskForRecord(const PlayerBattleRewardPayload& reward) {
  const auto got = [this, reward](const BattleLog& record) {
    if (!Context()) return;
    Context()->winner = record.header.winningPlayer;
    Context()->playerDestructionPoints = record.header.playerDestructionPoints;
    if (!openedGates) Tell(&IGameplayUI::RemoveGameGates);
    GameCoordinator::OnBattleCompleted();
    ShowResult(reward, double(record.lastSimulationFrame) * FrameSeconds);
  };
  const auto answered = [this, reward](bool granted) {
    if (granted || !Context()) return;
    if (Context()->gameComplete) return ShowResult(reward, BattleSeconds());
    Session::Now()->notices.Raise(Localised("Match Over"));
    LeaveBattle();
  };
  FetchBattleLog::Send<BattleLog>(MatchGUID(), WhileAlive(got), {.answered = WhileAlive(answered), .quiet = true});
}

void BattleRelayGameCoordinator::ShowResult(const PlayerBattleRewardPayload& reward, double seconds) {
  StopWaitingForResults();
  Log(Format("**Calling End Game: {0}", Time().game));
  Tell(&IGameplayUI::EndGame, *Context(), reward.PlayerWon, seconds, reward);
}

void BattleRelayGameCoordinator::LeaveInSilence() {
  if (!Context()) Session::Now()->disableCOTDVoteTrigger = true;  // there has been no battle
  state = LeavingBattle;
  LeaveBattle();
}

void BattleRelayGameCoordinator::LeaveBattle() {
  const bool wanted = cancelling || state == LeavingBattle;
  if (!wanted && !WebAPIRequest::HasAlerted()) Session::Now()->notices.Raise(Localised("BattleUnreachable"));
  state = LeavingBattle;
  StopWaitingForResults();
  battleRelayConnector.Destroy();
  GameCoordinator::LeaveBattle();
}
