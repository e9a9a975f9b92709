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

  Ref<KingdomLoader> kingdomLoader;  // in the same scene; without one the battle has no ground, and begins at once
  bool doPositionSmoothing = true;   // else all stand where the latest step has put them

  Event<> onOpponentDisconnect, onOpponentReconnect;  // of the opponent of the player shown as blue
  Event<> onViewpointChanged;                         // a replay is watched from the other side

  void StartBattle() override;
  void KingdomsLoaded() override;
  void LeaveBattle() override;  // the first call counts

  GameSimulationContext* Context() const override { return gameSimulationContext; }
  Vec3 GetInterpolatedUnitPosition(const battle::Unit& unit) const override;
  float GetInterpolatedUnitRotation(const battle::Unit& unit) const override;
  Vec3 GetInterpolatedProjectilePosition(const Projectile& projectile) const override;

 protected:
  struct Plan {
    const BattleRuleset& ruleset;
    const battle::BattleLog& log;  // names the match, both players and the seed
    INetworkMessenger& networkMessenger;
    int playerCount = 2;  // 1: two on one device
    int blue = 0;         // the player who sits here, or is being watched
  };
  virtual void CannotBegin();          // says so, and leaves
  bool BuildBattle(const Plan& plan);  // false if it cannot be played by these rules: then it is left
  void ShowBattle(ICommandForwarder& forwarder, int playerIndex);
  void LoadKingdoms();
  Routine OpenGates();  // the count, and then StartBattle

  virtual std::vector<IGameplayUI*> Screens() const;  // that show this battle
  virtual void OnBattleCompleted();
  virtual void OnShowPlayerEmote(int /*playerIndex*/, int /*emoteIndex*/) {}

  // One step of the turn driver. A fault in it ends the battle.
  void ProcessElapsedTime(int64_t milliseconds);
  float StepShown() const { return doPositionSmoothing ? currentFrameInterpolationT : 1; }
  void Interpolate();       // before the steps of a frame
  void NoteFrameAdvance();  // after them
  double BattleSeconds() const;

  void EachFrame() override;

  GameSimulationContext* gameSimulationContext = nullptr;

 private:
  Routine GoBack();

  // Both outlive the battle: until the scene ends, pictures may still ask about its units.
  std::unique_ptr<BattleRuleset> ruleset;
  std::unique_ptr<GameSimulationContext> ownContext;

  bool leaving = false;
  double lastFrameFraction = 0;  // seconds of scaled time that the simulation has yet to get
  float currentFrameInterpolationT = 1;
  int64_t lastFrameNumber = 0;
  double lastFrameAdvanceTime = 0, beforeLastFrameAdvanceTime = 0;  // real time; 0: never
};
