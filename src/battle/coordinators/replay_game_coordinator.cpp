/*
 * Plays a recorded battle back. SetupReplay leaves the log in a room of the engine,
 * BeforeFirstFrame fetches it from there and finds the matching ruleset, and StartBattle builds
 * the battle. From then on EachFrame feeds the simulation one recorded turn whenever it asks for
 * the next, along with the connection events and emotes of that turn. The viewpoint affects what
 * is shown, not what is simulated.
 */
#include "battle/coordinators/replay_game_coordinator.h"

#include "app/game_ui.h"
#include "core/format.h"
#include "core/log.h"
#include "core/texts.h"
#include "replies/reward_payloads.h"
#include "session/session.h"
#include "webapi/ruleset_requests.h"

namespace {

// Chosen before the battle's scene is loaded.
struct NextReplay final : Room {
  explicit NextReplay(Engine&) {}
  BattleLog log;
  int viewpoint = 0;
};
NextReplay& Next() { return Session::Now()->TheEngine().Use<NextReplay>(); }

// Calls `apply` for each entry up to this turn, in log order. An entry that is out of order is applied late, not
// skipped.
template <class Entry, class Action>
void TakeTurn(const std::vector<Entry>& entries, size_t& next, int turn, Action apply) {
  while (next < entries.size() && entries[next].lockstepFrameNumber <= turn) apply(entries[next++]);
}

}  // namespace

void ReplayGameCoordinator::SetupReplay(BattleLog log, int viewpointPlayerIndex) {
  Next().log = std::move(log);
  // Any index other than 1 becomes 0, so the viewpoint can be used as an array index.
  Next().viewpoint = viewpointPlayerIndex == 1;
}

void ReplayGameCoordinator::BeforeFirstFrame() {
  battleLog = std::move(Next().log);
  viewpoint = messenger.player = Next().viewpoint;
  replayRuleset = Session::Now()->battleRuleset;
  // The session's ruleset will do if its version is that of the log. Otherwise the right one is
  // requested, and its version is checked again on arrival, because recorded actions fit only the
  // rules they were played under.
  if (replayRuleset && replayRuleset->RulesetVersion == battleLog.rulesetId) return StartBattle();
  LoadBattleRulesetWebRequest::Send(battleLog.rulesetId, WhileAlive([this](std::unique_ptr<BattleRuleset> ruleset) {
                                      ruleset->FillOutRuleStats();
                                      replayRuleset = std::move(ruleset);
                                      replayRuleset->RulesetVersion == battleLog.rulesetId ? StartBattle()
                                                                                           : CannotBegin();
                                    }),
                                    WhileAlive([this] { CannotBegin(); }));
}

void ReplayGameCoordinator::CannotBegin() {
  Session::Now()->notices.Raise(Localised("ReplayUnavailable"));
  LeaveBattle();
}

void ReplayGameCoordinator::StartBattle() {
  if (!battleLog.IsPlayable()) return CannotBegin();
  if (!BuildBattle({.ruleset = *replayRuleset, .log = battleLog, .networkMessenger = messenger, .blue = viewpoint}))
    return;
  playerCommandForwarder.ChangePlayerIndex(viewpoint);
  ShowBattle(playerCommandForwarder, viewpoint);
  LoadKingdoms();
}

void ReplayGameCoordinator::KingdomsLoaded() {
  GameCoordinator::KingdomsLoaded();
  if (Context()) Start(OpenGates());
}

// ---- Turns

void ReplayGameCoordinator::EachFrame() {
  GameCoordinator::EachFrame();
  if (!Context() || !Context()->gameRunning) return;
  // The counter is one ahead after the handover, so this stays false until the simulation reaches
  // the next turn.
  if (currentCommandLockstepTurnId == Context()->simulationManager->LockStepTurnID) HandOverTurn();
  // The last recorded frame is still played: if it is 3000, the battle ends at frame 3001, for the
  // reason in the log.
  if (Context()->lockstepSimulation->SimulationFrame() > battleLog.lastSimulationFrame)
    Context()->EndGameSimulation(battleLog.header.completionReason);
}

void ReplayGameCoordinator::HandOverTurn() {
  const int turn = currentCommandLockstepTurnId++;
  auto command = std::make_shared<ComboCommand>();
  // A turn without recorded actions still gets its command, since the simulation is given one for
  // each turn.
  command->gameActions = battleLog.ActionsOf(turn, nextActions);
  DropForeignCards(*command, *Context());
  Context()->simulationManager->OtherPlayerSentCommand(command, 0, turn);
  TakeTurn(battleLog.playerConnectionEvents, nextConnectionEvent, turn, [this](const auto& event) { Apply(event); });
  TakeTurn(battleLog.playerEmoteEvents, nextEmote, turn,
           [this](const auto& emote) { Context()->ShowPlayerEmote(emote.playerIndex, emote.emoteIndex); });
}

void ReplayGameCoordinator::Apply(const BattleLog::PlayerConnectionEvent& event) {
  LogInfo(Format("Player event: player index {0}, disconnected {1}", event.playerIndex, int(event.disconnect)));
  if (event.playerIndex != 0 && event.playerIndex != 1) return;
  const bool was = std::exchange(isDisconnected[size_t(event.playerIndex)], event.disconnect);
  // The state is stored even for the viewer's own player, so that a change of viewpoint can show
  // it later. A reconnection without an earlier disconnection raises nothing.
  if (event.playerIndex == viewpoint || (!was && !event.disconnect)) return;
  (event.disconnect ? onOpponentDisconnect : onOpponentReconnect).Raise();
}

// ---- Viewpoint

void ReplayGameCoordinator::ChangeViewpointPlayer() {
  if (!Context()) return;
  viewpoint = 1 - viewpoint;
  playerCommandForwarder.ChangePlayerIndex(viewpoint);
  // The screens have to let go of the battle before ShowBattle connects them again from the other
  // side.
  Tell(&IGameplayUI::OnContextRemoved);
  ShowBattle(playerCommandForwarder, viewpoint);
  onViewpointChanged.Raise();
  if (ViewpointOpponentIsDisconnected()) onOpponentDisconnect.Raise();
}

void ReplayGameCoordinator::OnShowPlayerEmote(int playerIndex, int emoteIndex) {
  Tell(&IGameplayUI::ShowEmote, playerIndex == viewpoint, emoteIndex);
}

void ReplayGameCoordinator::OnBattleCompleted() {
  GameCoordinator::OnBattleCompleted();
  PlayerBattleRewardPayload reward;
  // The points are those of the side being watched at the end. A replay earns nothing, so the
  // other rewards keep their defaults.
  reward.DestructionPoints = Context()->playerDestructionPoints[size_t(viewpoint)];
  Tell(&IGameplayUI::EndGame, *Context(), int(Context()->winner) - 1 == viewpoint, BattleSeconds(), reward);
}
