/*
 * Creates the services of a battle, places its buildings, and keeps its score and result.
 * InitializeSimulationContext has to run first: CreateCastlesAndTowers spawns through unitFactory
 * and StartGame calls simulationManager, and both are null until then. During play, TowerDestroyed
 * and CastleDestroyed only update points, tower counts and mana. GameTimeFrameHandler reads the
 * points at the end of a frame and calls EndGameSimulation, which picks the winner, pauses the
 * turn driver and then notifies the owner through the callback in the setup.
 */
#include "battle/simulation/context/game_simulation_context.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_action_executor.h"
#include "battle/simulation/context/game_time_frame_handler.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/navigation_blocker.h"
#include "battle/simulation/context/rehearsal.h"
#include "battle/simulation/context/target_search_limiter.h"
#include "battle/simulation/context/tolvark_log.h"
#include "battle/simulation/context/turn_drivers.h"
#include "battle/simulation/context/unit_bounds.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_factory.h"
#include "lockstep/spatial/spatial_partition.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

constexpr int framesPerSecond = GameConstants::GameFramesPerSecond;
constexpr int frameLength = GameConstants::GameFrameTurnLength;
// GameTimeFrameHandler::FrameEnd ends the battle once a score is above 2, so a change to this
// limit has to be made there too.
constexpr int mostPoints = 3;

// These are stateless, so all battles share them.
TolvarkLog diagnosticLog;
IUnitVisualizerFactory noUnitPictures;
IProjectileVisualizerFactory noProjectilePictures;
ISpellVisualizerFactory noSpellPictures;

}  // namespace

// The factories start as do-nothing objects instead of null, so a battle without visuals can still
// call them; the visuals they return are null.
GameSimulationContext::GameSimulationContext()
    : unitVisualizerFactory(&noUnitPictures),
      projectileVisualizerFactory(&noProjectilePictures),
      spellVisualizerFactory(&noSpellPictures) {
  log = &diagnosticLog;
}

void GameSimulationContext::InitializeSimulationContext(Setup newSetup) {
  // At this point the context holds only its inputs: the setup is not stored and no service has
  // been created. A setup marked as a rehearsal skips the call, so a rehearsal that initialises a
  // context of its own does not start another.
  if (!newSetup.isRehearsal) RehearseBattle(*this);
  setup = std::move(newSetup);
  networkMessenger = setup.networkMessenger;

  // Do not reorder what follows: it determines the order of events within a frame, and the state hash.
  lockstepSimulation = Make<LockstepSimulation>();
  // Converts a time to whole frames, rounding down: with frames of 50 ms, a target of 520 ms would
  // give 10.
  gameActionFrameOffset = ruleset->MatchRuleset.ClientCommandFutureTarget / frameLength;
  if (setup.playerCount == GameConstants::playerCount) {
    simulationManager = Make<GameSimulationManager>();
    simulationManager->InitializeSimulationManager(
        {.GameFrameTurnLength = frameLength,
         .GameFramesPerLockstepTurn = GameConstants::RelayGameFramesPerLockstepTurn,
         .GameFramesPerSecond = framesPerSecond},
        *this, setup.playerCount, setup.playerIndex);
  } else {
    simulationManager = Make<SideBySideSimulationManager>();
    simulationManager->InitializeSimulationManager(
        {.LockstepTurnLength = GameConstants::LockstepTurnLength,
         .GameFrameTurnLength = frameLength,
         .GameFramesPerLockstepTurn = GameConstants::GameFramesPerLockstepTurn,
         .LockstepsPerSecond = GameConstants::LockstepsPerSecond,
         .GameFramesPerSecond = framesPerSecond},
        *this, setup.playerCount, setup.playerIndex);
  }
  spatialPartition = Make<SpatialPartition>();
  spatialPartition->InitializePartition({.boxDimension = GameConstants::boxDimension,
                                         .boxesPerRow = GameConstants::boxesPerRow,
                                         .boxesPerColumn = GameConstants::boxesPerColumn,
                                         .xCoordinateOffset = GameConstants::xCoordinateOffset,
                                         .yCoordinateOffset = GameConstants::yCoordinateOffset,
                                         .maximumSmallObjectRadius = GameConstants::maximumSmallObjectRadius,
                                         .minimumHugeObjectRadius = GameConstants::minimumHugeObjectRadius,
                                         .doDistanceCheckForNeighbors = GameConstants::doDistanceCheckForNeighbors},
                                        *lockstepSimulation);
  // ManaManager registers itself with the simulation in its constructor, as GameTimeFrameHandler
  // does further down. Creating them is therefore an ordered step in itself, and
  // lockstepSimulation must exist by now.
  manaManager = Make<ManaManager>(*this);
  unitBounds = Make<UnitBounds>(*lockstepSimulation);
  // Seeded before the deck dealer and the factories exist, so that whatever they draw follows from
  // the seed in the setup.
  randomSystem.init_genrand(setup.randomSeed);
  deckDealer = Make<DeckDealer>(*this);
  deckDealer->Initialize();
  gameActionExecutor = Make<GameActionExecutor>(*this);
  unitTracker = Make<UnitTracker>();
  unitFactory = Make<UnitFactory>(*this);
  unitFactory->Initialize();
  projectileFactory = Make<ProjectileFactory>(*this);
  cardFactory = Make<CardFactory>(*this);
  cardFactory->Initialize();
  runeFactory = Make<RuneFactory>(*this);
  runeFactory->Initialize();
  targetSearchLimiter = Make<TargetSearchLimiter>(*this);
  gameTimeFrameHandler = Make<GameTimeFrameHandler>(*this);
  lockstepSimulation->ApplyHashContribution(deckDealer);
  lockstepSimulation->AddHashContributor(this);
  // Both players get a bonus handler even if setup.playerCount is 1, because the bound is the
  // constant and not the setup.
  for (int player = 0; player < GameConstants::playerCount; ++player)
    kingdomBonusFrameHandlers[player] =
        extensions.kingdomBonuses->CreateKingdomBonusHandler(*this, playerProfiles[player].CurrentKingdom, player);
  unitFactory->LoadRequiredUnits();
}

// With the generator's state in the hash, devices that have drawn different amounts of random
// numbers can be told apart even while their units still agree.
uint64_t GameSimulationContext::ContributeToHash(uint64_t hashValue) {
  return FNVIncrementalHash::CalculateIncrementalHash(int64_t{randomSystem.peek_state()}, hashValue);
}

// Red is built first whichever player is local, so the spawn order does not depend on
// setup.playerIndex.
void GameSimulationContext::CreateCastlesAndTowers() {
  const MatchRuleset& rules = ruleset->MatchRuleset;
  const auto build = [this](int playerIndex, int unitId, Vector2Fixed position) {
    return &unitFactory->SpawnUnitOnFieldUnrestricted(playerIndex, unitId, position);
  };
  redCastleUnit = build(0, rules.CastleUnit, GameConstants::redCastlePosition);
  redBackTowerUnit = build(0, rules.TowerUnit, GameConstants::redBackTowerPosition);
  redForeTowerUnit = build(0, rules.TowerUnit, GameConstants::redFrontTowerPosition);
  redTowerCount = GameConstants::towerCount;
  blueCastleUnit = build(1, rules.CastleUnit, GameConstants::blueCastlePosition);
  blueBackTowerUnit = build(1, rules.TowerUnit, GameConstants::blueBackTowerPosition);
  blueForeTowerUnit = build(1, rules.TowerUnit, GameConstants::blueFrontTowerPosition);
  blueTowerCount = GameConstants::towerCount;
  // The returned pointers can be dropped: the arena keeps each blocker alive, and its constructor
  // adds it to the simulation.
  for (const auto& [position, radius] : GameConstants::navigationBlockerDetails)
    Make<NavigationBlocker>(*this, position, radius);
}

void GameSimulationContext::StartGame() {
  gameRunning = true;
  simulationManager->PlayersAreReady();
}

// Only a completed game with unequal points has a winner. A score of 3 to 1 makes player 0 the
// winner if the reason is GameComplete, but counts as a draw for every other reason.
void GameSimulationContext::EndGameSimulation(BattleCompletedReason reason) {
  const auto [red, blue] = playerDestructionPoints;
  const bool isDecided = reason == BattleCompletedReason::GameComplete && red != blue;
  winner = !isDecided ? WinningPlayer::Draw : red > blue ? WinningPlayer::Player0 : WinningPlayer::Player1;
  gameCompletedReason = reason;
  gameRunning = false;
  gameComplete = true;
  // The turn driver is null if the battle is ended before it was initialised.
  if (simulationManager) simulationManager->PauseGame();
  // Called last, so that the callback already finds the winner, the reason and the flags in their
  // final state.
  if (setup.battleCompletedAction) setup.battleCompletedAction();
}

// Derived from the frame count and not from a clock, so it is the same on both devices in the same
// frame. It is 0 before initialisation.
int64_t GameSimulationContext::GameTimeMilliseconds() const {
  return lockstepSimulation ? lockstepSimulation->SimulationFrame() * frameLength : 0;
}

// Needs an initialised context, since it reads the played runes from runeFactory without a null
// check.
CompletionInfo GameSimulationContext::GetCompletionInfo() const {
  return {.completedReason = gameCompletedReason,
          .winner = winner,
          .playerDestructionPoints = {playerDestructionPoints[0], playerDestructionPoints[1]},
          .playerUsedRune = {runeFactory->runePlayed[0], runeFactory->runePlayed[1]}};
}

void GameSimulationContext::ShowPlayerEmote(int playerIndex, int emoteIndex) const {
  if (setup.showPlayerEmoteAction) setup.showPlayerEmoteAction(playerIndex, emoteIndex);
}

// A player exactly at the minimum level already gets the boost.
bool GameSimulationContext::IsCardBoosted(int playerIndex, int cardId) const {
  return cardId == boostedCard &&
         playerProfiles.at(playerIndex).DisplayLevel() >= ruleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel;
}

int GameSimulationContext::GetCardBoostedLevel(int playerIndex, int cardId, int baseCardLevel) const {
  return baseCardLevel + (IsCardBoosted(playerIndex, cardId) ? ruleset->MatchRuleset.CardOfTheDayLevelBoost : 0);
}

void GameSimulationContext::TowerDestroyed(int playerIndex) {
  int& points = playerDestructionPoints.at(1 - playerIndex);
  // The cap matters when a tower falls after the castle in the same frame: the score is already 3
  // and stays there.
  points = std::min(mostPoints, points + 1);
  int& towersLeft = playerIndex == GameConstants::player0Index ? redTowerCount : blueTowerCount;
  // Lowered before the lookup, because the boost is indexed by the towers that remain. Starting
  // from two towers, the first loss reads entry 1 and the second entry 0. The mana goes to the
  // player who lost the tower, not to the one who scored.
  --towersLeft;
  manaManager->AddMana(playerIndex, ruleset->MatchRuleset.TowerDestroyedManaBoost.at(towersLeft));
}

// Sets the full score whatever it was before, so a side with 1 point jumps to 3 and the battle
// ends at the next FrameEnd.
void GameSimulationContext::CastleDestroyed(int playerIndex) {
  playerDestructionPoints.at(1 - playerIndex) = mostPoints;
}

}  // namespace battle
