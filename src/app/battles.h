// How the shell, the battle coordinators and the pictures of a battle talk to each other. battle/coordinators
// implements IBattleSetup and IGameCoordinator, battle/presentation the rest.
#pragma once

#include <array>
#include <string>

#include "core/only_one.h"
#include "engine/geometry/geometry.h"
#include "engine/object/ref.h"

struct BattleTokenPayload;
struct PlayerProfile;
namespace battle {
class GameSimulationContext;
class Projectile;
class Unit;
struct BattleLog;
}  // namespace battle

// The scenes of the client, by name. The program registers their layouts with the engine.
namespace scene {
inline constexpr const char *Boot = "Boot", *Menu = "Menu", *RelayBattle = "Relay battle",
                            *TrainerBattle = "Trainer battle", *Replay = "Replay", *MiddleGround = "Middle ground";
std::string Kingdom(int kingdomId);  // "Kingdom 3"
}  // namespace scene

// Prepares a battle before its scene is loaded. It belongs to no scene, and exists for the whole run.
class IBattleSetup : public OnlyOne<IBattleSetup> {
 public:
  virtual void SetupTrainerFight(const PlayerProfile& player, int trainerIndex) = 0;
  virtual void SetupTutorialFight(const PlayerProfile& player, int tutorialIndex) = 0;
  virtual void SetupReplay(const battle::BattleLog& log, int viewpointPlayerIndex) = 0;
  virtual void RelayTokenReceived(const BattleTokenPayload& token) = 0;  // may be called before the scene exists
  // The player and the opponent of the battle that was prepared last.
  virtual const std::array<PlayerProfile, 2>& PlayerProfiles() const = 0;
};

enum class CoordinatorState {
  StartingUp,
  GettingTokenFromWeb,
  ConnectingToRelay,
  GettingBattleRuleset,
  WaitingForOpponent,
  PreparingForBattle,
  ReadyForBattle,
  Battling,
  HandlingBattleResults,
  LeavingBattle,
  DisconnectedDuringPrepare,
  ReconnectingToRelay
};

// One player's land, in a scene of its own.
class IKingdomAssetTracker {
 public:
  virtual ~IKingdomAssetTracker() = default;
  virtual void Initialize(int playerIndex) = 0;  // player 0's land is turned by half a circle
};

// The complete picture of a battle, in its scene.
class IBattleView : public OnlyOne<IBattleView> {
 public:
  // Gives the battle its visualizer factories, before it is initialised.
  virtual void Attach(battle::GameSimulationContext& context) = 0;
  // Moves the battle's camera to this player's end of the lane, and returns it.
  virtual Ref<Camera> LookFrom(int playerIndex) = 0;
  // A unit or spell as it will appear, created in advance so that its first use costs no time. None if it has no
  // picture.
  virtual Ref<Object> CreateUnitDummy(int unitId) = 0;
  virtual Ref<Object> CreateSpellDummy(int cardId) = 0;
};

// What pictures need to know about the current battle. It runs in steps of 50 ms; the picture is interpolated between
// them, one step behind.
class IBattleMotion : public OnlyOne<IBattleMotion> {
 public:
  // By player: 0 is red, 1 is blue. Blue is the player on this device, or the one being watched.
  std::array<int, 2> teamMaterialIndex{0, 1};
  virtual battle::GameSimulationContext* Context() const = 0;  // null before and after the battle
  virtual Vec3 GetInterpolatedUnitPosition(const battle::Unit& unit) const = 0;
  virtual float GetInterpolatedUnitRotation(const battle::Unit& unit) const = 0;  // degrees
  virtual Vec3 GetInterpolatedProjectilePosition(const battle::Projectile& projectile) const = 0;
};

// Drives the battle whose scene is loaded.
class IGameCoordinator : public OnlyOne<IGameCoordinator> {
 public:
  std::array<Ref<IKingdomAssetTracker>, 2> kingdomAssetTrackers;  // by player; the kingdom loader fills them in

  virtual std::string MatchGUID() const { return {}; }  // empty if the servers don't know the battle
  virtual void StartBattle() = 0;
  virtual void KingdomsLoaded() = 0;
  virtual void LeaveBattle() = 0;  // ends in GameMaster::GoBackToMenuScene

  // For battles through the relay.
  virtual CoordinatorState State() const { return CoordinatorState::Battling; }
  virtual bool BattleJoinIsCancelable() const { return false; }
  virtual bool IsRejoining() const { return false; }  // after the connection was lost
  virtual bool ReadyToDisplayBattle() const { return true; }
  virtual void CancelMatchmaking() {}
  virtual bool IsCancelling() const { return false; }  // until the server has confirmed it
};
