// Runs the battle in a battle scene: owns it, turns time into simulation steps, and leads back to the menu. There is a
// derived class for each kind of battle: through the relay, against a trainer, on one device, or replayed from a log.
//
//   BuildBattle({...});               // once players and rules are known
//   ShowBattle(forwarder, 0);         // camera and screen for player 0
//   LoadKingdoms();                   // calls KingdomsLoaded when done
//   Start(OpenGates());               // ... and then StartBattle
#pragma once

#include <memory>

#include "app/battles.h"
#include "app/kingdom_loader.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/tolvark_log.h"
#include "engine/object/component.h"
#include "engine/time/routine.h"
#include "shared_data/rules/battle_ruleset.h"

class IGameplayUI;
namespace battle {
struct BattleLog;
class ICommandForwarder;
}  // namespace battle

class GameCoordinator : public Component, public IGameCoordinator, public IBattleMotion, protected battle::TolvarkLog {
 public:
  static GameCoordinator* Now() { return static_cast<GameCoordinator*>(IGameCoordinator::Now()); }

  Ref<KingdomLoader> kingdomLoader;  // in the same scene; if null, the battle has no kingdoms and starts immediately
  bool doPositionSmoothing = true;   // if false, everything is shown at its position in the latest step

  Event<> onOpponentDisconnect, onOpponentReconnect;  // the opponent of the player shown as blue
  Event<> onViewpointChanged;                         // the viewer of a replay has changed sides

  void StartBattle() override;
  void KingdomsLoaded() override;
  void LeaveBattle() override;  // later calls have no effect

  GameSimulationContext* Context() const override { return gameSimulationContext; }
  Vec3 GetInterpolatedUnitPosition(const battle::Unit& unit) const override;
  float GetInterpolatedUnitRotation(const battle::Unit& unit) const override;
  Vec3 GetInterpolatedProjectilePosition(const Projectile& projectile) const override;

 protected:
  struct Plan {
    const BattleRuleset& ruleset;
    const battle::BattleLog& log;  // with the match id, both players and the seed
    INetworkMessenger& networkMessenger;
    int playerCount = 2;  // 1 if both players share this device
    int blue = 0;         // index of the player who sits here or is being watched
  };
  virtual void CannotBegin();          // informs the player, and leaves
  bool BuildBattle(const Plan& plan);  // returns false, and leaves, if the ruleset does not allow it
  void ShowBattle(ICommandForwarder& forwarder, int playerIndex);
  void LoadKingdoms();
  Routine OpenGates();  // plays the countdown, then calls StartBattle

  virtual std::vector<IGameplayUI*> Screens() const;  // the screens that show this battle
  virtual void OnBattleCompleted();
  virtual void OnShowPlayerEmote(int /*playerIndex*/, int /*emoteIndex*/) {}

  // Advances the simulation by one step. An exception ends the battle.
  void ProcessElapsedTime(int64_t milliseconds);
  // Sets how much of the latest step's way is shown, from 0 to 1. For even motion, count from when the step was due,
  // not from the frame in which it ran.
  void ShowStep(double part);
  double BattleSeconds() const;

  void EachFrame() override;

  GameSimulationContext* gameSimulationContext = nullptr;

 private:
  Routine GoBack();

  // Kept until the scene ends, since visuals may still ask about units after the battle.
  std::unique_ptr<BattleRuleset> ruleset;
  std::unique_ptr<GameSimulationContext> ownContext;

  bool leaving = false;
  double sinceLastStep = 0;  // in seconds of the battle
  float stepShown = 1;
};
