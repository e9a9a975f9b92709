// One battle with all its parts, connected in an order that must be the same on both devices. To run a battle, create a
// context, set its inputs, initialise it, and drive its simulationManager.
//
//   GameSimulationContext context;
//   context.extensions = ...;  context.ruleset = &rules;  context.playerProfiles = {red, blue};
//   context.InitializeSimulationContext({.networkMessenger = &messenger, .randomSeed = seed});
//   context.CreateCastlesAndTowers();
//   context.StartGame();
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "battle/simulation/context/arena.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_action.h"
#include "battle/simulation/context/hooks.h"
#include "battle/simulation/names.h"
#include "lockstep/avoidance/avoidance_agent.h"
#include "lockstep/math/random_system.h"
#include "lockstep/simulation/lockstep_simulation.h"
#include "lockstep/simulation/simulation_context.h"
#include "shared_data/player/profile.h"

struct BattleRuleset;

namespace battle {

class GameSimulationContext final : public SimulationContext, private IHashContributor {
 private:
  Arena arena;  // declared first, so it is destroyed last

 public:
  GameSimulationContext();
  GameSimulationContext(const GameSimulationContext&) = delete;
  GameSimulationContext& operator=(const GameSimulationContext&) = delete;

  // The inputs of a battle; set them before initialising it. The profiles are copies, because runes raise card levels
  // in them. The visualizer factories are optional.
  BattleExtensions extensions;
  BattleRuleset* ruleset = nullptr;
  std::array<PlayerProfile, 2> playerProfiles;  // 0 is red, 1 is blue
  int boostedCard = 0;                          // the card of the day
  IUnitVisualizerFactory* unitVisualizerFactory;
  IProjectileVisualizerFactory* projectileVisualizerFactory;
  ISpellVisualizerFactory* spellVisualizerFactory;

  struct Setup {
    INetworkMessenger* networkMessenger = nullptr;
    int playerCount = 2;  // 1: two players on one device, with a separate turn driver
    int playerIndex = 0;
    uint32_t randomSeed = 0;
    bool isRehearsal = false;
    std::function<void()> battleCompletedAction = {};
    std::function<void(int playerIndex, int emoteIndex)> showPlayerEmoteAction = {};
  };
  void InitializeSimulationContext(Setup setup);  // raises an error that explains why if the battle cannot be played
  void CreateCastlesAndTowers();
  void StartGame();
  void EndGameSimulation(BattleCompletedReason reason);

  // Creates an object that lives until the battle ends.
  template <class T, class... Args>
  T* Make(Args&&... args) {
    return arena.Make<T>(std::forward<Args>(args)...);
  }

  // The services, in the order of their creation.
  AvoidanceAgentParameters avoidanceAgentParameters;
  ManaManager* manaManager = nullptr;
  UnitBounds* unitBounds = nullptr;
  RandomSystem randomSystem;  // the only source of random numbers
  DeckDealer* deckDealer = nullptr;
  GameActionExecutor* gameActionExecutor = nullptr;
  UnitTracker* unitTracker = nullptr;
  UnitFactory* unitFactory = nullptr;
  ProjectileFactory* projectileFactory = nullptr;
  CardFactory* cardFactory = nullptr;
  RuneFactory* runeFactory = nullptr;
  TargetSearchLimiter* targetSearchLimiter = nullptr;
  GameTimeFrameHandler* gameTimeFrameHandler = nullptr;
  std::array<IKingdomBonus*, 2> kingdomBonusFrameHandlers{};

  Unit* redCastleUnit = nullptr;  // player 0 is red
  Unit* redBackTowerUnit = nullptr;
  Unit* redForeTowerUnit = nullptr;
  Unit* blueCastleUnit = nullptr;
  Unit* blueBackTowerUnit = nullptr;
  Unit* blueForeTowerUnit = nullptr;
  int redTowerCount = 0;  // towers still standing
  int blueTowerCount = 0;

  int64_t gameActionFrameOffset = 0;  // how many frames ahead actions are scheduled
  bool gameRunning = false;
  bool gameComplete = false;
  BattleCompletedReason gameCompletedReason = {};
  WinningPlayer winner = {};
  std::array<int, 2> playerDestructionPoints{};  // 0 to 3

  int64_t GameTimeMilliseconds() const;
  CompletionInfo GetCompletionInfo() const;
  void ShowPlayerEmote(int playerIndex, int emoteIndex) const;

  // The card of the day counts as a few levels higher, but only for players above a certain level.
  bool IsCardBoosted(int playerIndex, int cardId) const;
  int GetCardBoostedLevel(int playerIndex, int cardId, int baseCardLevel) const;

  void TowerDestroyed(int playerIndex);  // here and below, the player who lost the building
  void CastleDestroyed(int playerIndex);

 private:
  uint64_t ContributeToHash(uint64_t hashValue) override;

  Setup setup;
};

}  // namespace battle
