// One battle, with everything it consists of, connected in an order that must be the same on both devices. To run a
// battle, create a context, set what it needs, initialise it, and drive its simulationManager.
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
  Arena arena;  // goes last

 public:
  GameSimulationContext();
  GameSimulationContext(const GameSimulationContext&) = delete;
  GameSimulationContext& operator=(const GameSimulationContext&) = delete;

  // Everything a battle needs; set it before initialising. The profiles are the battle's own copies, in which runes
  // raise card levels. Without visualizer factories there is no picture.
  BattleExtensions extensions;
  BattleRuleset* ruleset = nullptr;
  std::array<PlayerProfile, 2> playerProfiles;  // 0 is red, 1 blue
  int boostedCard = 0;                          // the card of the day
  IUnitVisualizerFactory* unitVisualizerFactory;
  IProjectileVisualizerFactory* projectileVisualizerFactory;
  ISpellVisualizerFactory* spellVisualizerFactory;

  struct Setup {
    INetworkMessenger* networkMessenger = nullptr;
    int playerCount = 2;  // 1: two players on one device, with a turn driver of its own
    int playerIndex = 0;
    uint32_t randomSeed = 0;
    bool isRehearsal = false;
    std::function<void()> battleCompletedAction = {};
    std::function<void(int playerIndex, int emoteIndex)> showPlayerEmoteAction = {};
  };
  void InitializeSimulationContext(Setup setup);  // an error that says why, if the battle could not be played
  void CreateCastlesAndTowers();
  void StartGame();
  void EndGameSimulation(BattleCompletedReason reason);

  // Makes something that lives as long as the battle.
  template <class T, class... Args>
  T* Make(Args&&... args) {
    return arena.Make<T>(std::forward<Args>(args)...);
  }

  // The services, in the order in which they are made.
  AvoidanceAgentParameters avoidanceAgentParameters;
  ManaManager* manaManager = nullptr;
  UnitBounds* unitBounds = nullptr;
  RandomSystem randomSystem;  // the only source of chance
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

  Unit* redCastleUnit = nullptr;  // player 0's
  Unit* redBackTowerUnit = nullptr;
  Unit* redForeTowerUnit = nullptr;
  Unit* blueCastleUnit = nullptr;
  Unit* blueBackTowerUnit = nullptr;
  Unit* blueForeTowerUnit = nullptr;
  int redTowerCount = 0;  // still standing
  int blueTowerCount = 0;

  int64_t gameActionFrameOffset = 0;  // how many frames ahead players act
  bool gameRunning = false;
  bool gameComplete = false;
  BattleCompletedReason gameCompletedReason = {};
  WinningPlayer winner = {};
  std::array<int, 2> playerDestructionPoints{};  // 0 to 3

  int64_t GameTimeMilliseconds() const;
  CompletionInfo GetCompletionInfo() const;
  void ShowPlayerEmote(int playerIndex, int emoteIndex) const;

  // The card of the day counts as a few levels higher, for players who have reached a certain level.
  bool IsCardBoosted(int playerIndex, int cardId) const;
  int GetCardBoostedLevel(int playerIndex, int cardId, int baseCardLevel) const;

  void TowerDestroyed(int playerIndex);  // of the player who lost it; so is the next
  void CastleDestroyed(int playerIndex);

 private:
  uint64_t ContributeToHash(uint64_t hashValue) override;

  Setup setup;
  std::array<OrNull<PublicDeck>, 2> decksAtStart;
};

}  // namespace battle
