/*
 * Carries a battle from its plan to the return to the menu. BuildBattle creates the simulation,
 * which then advances in steps of fixed length while the picture is blended between the last two
 * steps. The pointer gameSimulationContext doubles as the sign that a battle is present: it is
 * cleared on leaving, while ownContext keeps the object alive. Code that can run after a wait or a
 * step therefore checks the pointer again.
 */
#include "battle/coordinators/game_coordinator.h"

#include <algorithm>

#include "app/battle_positions.h"
#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/screens.h"
#include "battle/session/battle_log.h"
#include "battle/session/extensions.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/units/unit.h"
#include "core/format.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/geometry/rotation.h"
#include "session/tutorial_actions.h"

namespace {

constexpr double GateSeconds = 4.8;

}  // namespace

bool GameCoordinator::BuildBattle(const Plan& plan) {
  // A copy, because the plan only refers to the caller's ruleset while the context keeps a pointer
  // to it for the whole battle.
  ruleset = std::make_unique<BattleRuleset>(plan.ruleset);
  ownContext = std::make_unique<GameSimulationContext>();
  gameSimulationContext = ownContext.get();
  // The watched player gets 1 and the other 0: blue = 1 gives {0, 1}.
  teamMaterialIndex = {plan.blue == 0, plan.blue == 1};
  GameSimulationContext& context = *gameSimulationContext;
  context.log = this;
  context.extensions = AllBattleExtensions();
  context.ruleset = ruleset.get();
  context.playerProfiles = plan.log.header.players;
  context.boostedCard = plan.log.header.boostedCard;
  Tell(&IBattleView::Attach, context);
  const bool playable = Guard("cannot start a battle with this ruleset", [&] {
    context.InitializeSimulationContext(
        {.networkMessenger = &plan.networkMessenger,
         .playerCount = plan.playerCount,
         .playerIndex = plan.networkMessenger.localPlayerIndex(),
         .randomSeed = plan.log.gameSeed,
         .battleCompletedAction = [this] { OnBattleCompleted(); },
         .showPlayerEmoteAction = [this](int player, int emote) { OnShowPlayerEmote(player, emote); }});
    MatchIdentity identity(plan.log.header);
    context.lockstepSimulation->ApplyHashContribution(&identity);
  });
  if (playable) return true;
  // Cleared before leaving, so that LeaveBattle does not try to pause a simulation that was not
  // fully set up.
  gameSimulationContext = nullptr;
  CannotBegin();
  return false;
}

void GameCoordinator::CannotBegin() {
  Session::Now()->notices.Raise(Localised("BattleUnreachable"));
  LeaveBattle();
}

void GameCoordinator::ShowBattle(ICommandForwarder& forwarder, int playerIndex) {
  IBattleView* view = IBattleView::Now();
  const Ref<Camera> camera = view ? view->LookFrom(playerIndex) : Ref<Camera>();
  if (IGameplayUI* screen = engine.Use<UIFactory>().FactoryGameUI())
    screen->InitializeGameUI(forwarder, camera, *gameSimulationContext);
  Tell(&Session::BattleBegins);
}

void GameCoordinator::LoadKingdoms() {
  if (GameMaster* root = GameMaster::Now()) root->hideHealthBars = false;
  // Without a loader nobody would report back, so the next stage is called directly.
  if (!kingdomLoader) return KingdomsLoaded();
  const auto& profiles = gameSimulationContext->playerProfiles;
  kingdomLoader->LoadKingdoms(int(profiles[0].CurrentKingdom), int(profiles[1].CurrentKingdom));
}

void GameCoordinator::KingdomsLoaded() {
  // The player may have left while the kingdoms were loading; then there is nothing to build on.
  if (gameSimulationContext) gameSimulationContext->CreateCastlesAndTowers();
}

std::vector<IGameplayUI*> GameCoordinator::Screens() const {
  IGameplayUI* screen = IGameplayUI::Now();
  return screen ? std::vector{screen} : std::vector<IGameplayUI*>();
}

Routine GameCoordinator::OpenGates() {
  for (IGameplayUI* screen : Screens()) screen->StartGameGates(), screen->UpdateManaUI();
  co_await RealSeconds(GateSeconds);
  // The battle can be left during the countdown. The qualified call below runs this class's
  // StartBattle, even if a derived class overrides it.
  if (!gameSimulationContext) co_return;
  for (IGameplayUI* screen : Screens()) screen->RemoveGameGates();
  GameCoordinator::StartBattle();
}

void GameCoordinator::StartBattle() {
  // A repeated call must not start a running battle again.
  if (!gameSimulationContext || gameSimulationContext->gameRunning) return;
  gameSimulationContext->StartGame();
  TriggerTutorialEvent(TutorialAction::None);
}

// ---- Time

void GameCoordinator::EachFrame() {
  constexpr int StepMilliseconds = GameConstants::GameFrameTurnLength;
  constexpr double StepSeconds = StepMilliseconds / 1000.0;
  const auto runs = [this] { return gameSimulationContext && gameSimulationContext->gameRunning; };
  if (!runs()) return;
  // The multiplier is in thousandths: at 2000, a frame of 0.02 seconds adds 0.04 seconds of
  // battle.
  sinceLastStep += double(Time().gameStep) * gameSimulationContext->ruleset->MatchRuleset.GameSpeedMultiplier / 1000;
  // A step may end the battle, hence the new check before the next one. The remainder is carried
  // over: with steps of 0.1 seconds, 0.25 would run two steps and leave 0.05, so half of the
  // latest step's way is shown.
  for (; runs() && sinceLastStep >= StepSeconds; sinceLastStep -= StepSeconds) ProcessElapsedTime(StepMilliseconds);
  ShowStep(sinceLastStep / StepSeconds);
}

void GameCoordinator::ProcessElapsedTime(int64_t milliseconds) {
  // Stays valid until the scene ends, whatever happens in this step.
  GameSimulationContext& context = *gameSimulationContext;
  Guard("a battle", [&] { context.simulationManager->ProcessElapsedTime(milliseconds); });
  // The check of gameRunning keeps a battle that this step has already finished from being ended a
  // second time.
  if (context.simulationManager->badStateDetected && context.gameRunning)
    context.EndGameSimulation(BattleCompletedReason::BadState);
}

// When the next step is late, part exceeds 1; the clamp then holds things at their latest position
// instead of letting them overshoot.
void GameCoordinator::ShowStep(double part) { stepShown = doPositionSmoothing ? float(std::clamp(part, 0.0, 1.0)) : 1; }

double GameCoordinator::BattleSeconds() const {
  const ILockstepSimulation& simulation = *gameSimulationContext->lockstepSimulation;
  // Converted before dividing, so that fractions survive: 50 frames at 20 per second would be 2.5
  // seconds. Needs a context.
  return double(simulation.SimulationFrame()) / simulation.SimulationFramesPerSecond();
}

Vec3 GameCoordinator::GetInterpolatedUnitPosition(const battle::Unit& unit) const {
  const Vec3 now = ToVector3(unit.Position);
  // The picture trails the simulation by up to one step: at 0.25 the unit has covered a quarter of
  // the way from its previous position to the current one.
  return Mix(ToVector3(unit.lastSimulationPosition), now, stepShown);
}

float GameCoordinator::GetInterpolatedUnitRotation(const battle::Unit& unit) const {
  // Rotations are stored in thousandths, so 90500 becomes 90.5.
  const float now = float(unit.Rotation) / 1000, before = float(unit.lastSimulationRotation) / 1000;
  return AngleBetween(before, now, stepShown);
}

Vec3 GameCoordinator::GetInterpolatedProjectilePosition(const Projectile& projectile) const {
  const Vec3 now = ToVector3(projectile.Position);
  return Mix(ToVector3(projectile.lastSimulationPosition), now, stepShown);
}

// ---- The end

void GameCoordinator::OnBattleCompleted() {
  for (IGameplayUI* screen : Screens()) screen->OnContextRemoved();
  // The context counts winners from 1, units count players from 0: 2 becomes player 1. In a draw
  // no unit matches -1, so the survivors are all told that they did not win.
  const int winner = int(gameSimulationContext->winner) - 1;  // -1: draw
  gameSimulationContext->lockstepSimulation->Process([winner](ILockstepSimulant* simulant) {
    const battle::Unit* unit = AsUnit(simulant);
    if (unit && unit->Alive && unit->unitVisualizer)
      unit->unitVisualizer->PlayCelebration(unit->playerIndex() == winner);
  });
}

void GameCoordinator::LeaveBattle() {
  // The flag is set by the first call, so GoBack is started once even if several causes for
  // leaving coincide.
  if (std::exchange(leaving, true)) return;
  Tell(&IBattleTransitionUI::Cover);
  if (GameMaster* root = GameMaster::Now()) root->hideHealthBars = true;
  if (gameSimulationContext) gameSimulationContext->simulationManager->PauseGame();
  // From here on Context() returns null and EachFrame stops stepping. A step in progress can still
  // finish, as the object itself remains.
  gameSimulationContext = nullptr;
  Tell(&IGameplayUI::OnContextRemoved);
  Start(GoBack());
}

Routine GameCoordinator::GoBack() {
  if (kingdomLoader) co_await kingdomLoader->UnloadKingdoms();
  // Waits for a running load to end before asking for the menu scene. The wait also ends if the
  // GameMaster disappears, which is why it is fetched anew and checked below.
  co_await Until([] { return !GameMaster::Now() || !GameMaster::Now()->loadInProgress; });
  GameMaster* root = GameMaster::Now();
  if (!root) co_return;
  root->GoBackToMenuScene();
  LogInfo(Format("**Loading Main Menu: {0}", Time().game));
}
