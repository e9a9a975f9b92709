// The hooks through which a battle is displayed. The simulation never reads anything back from them, so its results are
// the same with and without visuals. All operations do nothing by default: a visual overrides what it shows. Factories
// may be left unset, and may return null.
//
// The code that creates a visual also owns it, and must keep it alive until the battle's context is destroyed. Only the
// visual of a unit gets no more calls after HandleDeath or HandleUnspawn.
#pragma once

#include <cstdint>
#include <vector>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "catalogue/catalogue.h"

namespace battle {

// Notifications from a unit's attacks. `attackIndex` says which of them; `otherUnit` may be null.
class IUnitAttackVisualizer {
 public:
  virtual ~IUnitAttackVisualizer() = default;
  virtual void AttackStarted(int /*attackIndex*/, IUnitVisualizer* /*otherUnit*/) {}
  virtual void AttackHitTarget(int /*attackIndex*/, IUnitVisualizer* /*otherUnit*/) {}
  virtual void AttackInterrupted(int /*attackIndex*/) {}
};

class IUnitMovementVisualizer {
 public:
  virtual ~IUnitMovementVisualizer() = default;
  virtual void AnimateIdle() {}  // this and AnimateRun are called every frame
  virtual void AnimateRun() {}
  virtual void ApplyVisualizerKnockback(Vector2Fixed /*direction*/, int /*duration*/, int /*speed*/) {}
};

class IHydraUnitVisualizer {
 public:
  virtual ~IHydraUnitVisualizer() = default;
  virtual void UpdateHeadLivelyness(bool /*freezeHeadAlive*/, bool /*burnHeadAlive*/) {}
};

// Where projectiles leave and hit the body, in world units. Only used by projectile visuals.
class IProjectileUnitVisualizer {
 public:
  struct Offset {
    float x = 0, y = 0, z = 0;
  };
  virtual ~IProjectileUnitVisualizer() = default;
  virtual Offset GetProjectileOffset(int /*damageIndex*/) const { return {}; }
  virtual Offset GetProjectileTargetOffset() const { return {}; }
};

class IUnitVisualizer : public IUnitAttackVisualizer,
                        public IUnitMovementVisualizer,
                        public IHydraUnitVisualizer,
                        public IProjectileUnitVisualizer {
 public:
  virtual void HandleDeath() {}
  virtual void HandleUnspawn() {}
  virtual void HandleDamage() {}  // not for the health that a building loses with time
  virtual void HandleHealthChange() {}
  virtual void HandleTeamChange(int /*newTeamIndex*/) {}
  virtual void HandleForcedMovement(int64_t /*duration*/) {}
  virtual void HandleAttackSpeedChange(int64_t /*multiplier*/) {}
  virtual void PlayCelebration(bool /*winner*/) {}  // called after the battle, by the code that runs it
  virtual void HandleBerserk(bool /*begins*/) {}
  virtual void HandleRelease() {}  // a building has just released a unit
  virtual void SetAnimationMode(int /*mode*/) {}  // means something different for each kind of unit
};

class IGrowSpellVisualizer {
 public:
  virtual ~IGrowSpellVisualizer() = default;
  virtual void StartEnlargeVisualizer(int64_t /*growFactor*/, Unit& /*target*/) {}  // growFactor is in thousandths
  virtual void ShrinkVisualizer(Unit& /*unit*/) {}
};

class IUnitEffectVisualizer : public IGrowSpellVisualizer {
 public:
  virtual void RemoveEffect() {}
  virtual void UpdateEffect(Unit& /*unit*/, int64_t /*accumulatedMilliseconds*/) {}
  virtual void TickEffect() {}  // one pulse of the effect, such as a tick of damage
  virtual void InitializeBuildingEffect(Unit& /*building*/) {}
  virtual void RemoveBuildingEffect() {}
};

class IProjectileVisualizer {
 public:
  virtual ~IProjectileVisualizer() = default;
  virtual void ProjectileLaunched() {}
  virtual void ApplyHitEffect() {}
  virtual void DestroyVisualizer() {}
};

class IArrowStormSpellVisualizer {
 public:
  virtual ~IArrowStormSpellVisualizer() = default;
  virtual void LaunchArrows(const CardStat& /*cardStats*/) {}
  virtual void CleanUpArrows() {}
};

class IBuildingSpellVisualizer {
 public:
  virtual ~IBuildingSpellVisualizer() = default;
  virtual void InitializeBuildingEffect(Unit& /*building*/) {}
  virtual void RemoveBuildingEffect() {}
};

class LightningFork;
class IChainLightningSpellVisualizer {
 public:
  virtual ~IChainLightningSpellVisualizer() = default;
  virtual void InitializeForkEffect(LightningFork& /*fork*/, const std::vector<Unit*>& /*targets*/) {}
  virtual void RemoveForkEffect(LightningFork& /*fork*/) {}
};

class ISpellVisualizer : public IArrowStormSpellVisualizer,
                         public IBuildingSpellVisualizer,
                         public IChainLightningSpellVisualizer {
 public:
  virtual void InitializeFieldEffect(const CardStat& /*cardStats*/, Vector2Fixed /*origin*/) {}
  virtual void InitializeUnitEffect(Unit& /*unit*/) {}
  virtual void RemoveFieldEffectNow() {}
  virtual void RemoveUnitEffectNow(Unit& /*unit*/) {}
};

class IUnitVisualizerFactory {
 public:
  virtual ~IUnitVisualizerFactory() = default;
  virtual IUnitVisualizer* CreateVisualizer(int /*unitIdentifier*/, Unit&, int /*playerIndex*/) { return nullptr; }
  virtual IUnitEffectVisualizer* CreateEffectVisualizer(UnitEffectId, Unit&) { return nullptr; }
  virtual void LoadUnitResources(int /*unitIdentifier*/) {}  // called for each unit that may appear in the battle
};

class IProjectileVisualizerFactory {
 public:
  virtual ~IProjectileVisualizerFactory() = default;
  virtual IProjectileVisualizer* CreateVisualizer(int /*unitIdentifier*/, Projectile&) { return nullptr; }
};

class ISpellVisualizerFactory {
 public:
  virtual ~ISpellVisualizerFactory() = default;
  virtual ISpellVisualizer* CreateVisualizer(int /*cardId*/, Spell&) { return nullptr; }
};

}  // namespace battle
