// Buildings, growing things, and things that lie in wait.
#pragma once

#include "art/parts/particle_modifiers.h"
#include "battle/presentation/units/unit_visualizer.h"
#include "engine/time/tween.h"

// Gives a jolt for each unit that comes out of it.
class SpawnerUnitVisualizer : public UnitVisualizer {
 public:
  void HandleAttackSpeedChange(int64_t multiplier) final;

 protected:
  virtual void ReleaseUnit();

 private:
  bool knowsItsSpeed = false;
};

// Seeps in, and away again.
class CorruptedPoolUnitVisualizer final : public SpawnerUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RunDeathSequence() override;

 private:
  void ReleaseUnit() override;
  static constexpr float FadeSeconds = 1;
  Routine SeepAway();
  Tween seepsIn;
};

// Turns what it shoots with toward its target, and looks about while it has none.
class AimingUnitVisualizer : public UnitVisualizer {
 protected:
  void EachFrameLate() override;

 private:
  float aim = 0;  // degrees from where it stands ahead
  const float scanTimeOffset = chance.Real(0, 6.28f);
};

// Its beam grows the longer it holds one target.
class ManaCannonUnitVisualizer final : public AimingUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int) override { StopBeamEffects(); }
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;

 private:
  void EachFrame() override;
  void EachFrameLate() override;
  void StopBeamEffects();
  float Growth() const;  // of its damage, from 0 to 1
  Routine BeamAudioWindDown();
  Ref<TargetedLineRenderer> beamLine;
  Ref<art::ParticleEmissionModifier> emissionModifier;  // of the sparks at its end
  Ref<art::ParticleStartSizeModifier> sizeModifier;
  Ref<Speaker> beamAudioSource;
  RoutineHandle beamAudioWindDownSequence;
  const battle::Unit* prevTarget = nullptr;
  bool beamEffectsActive = false;
};

// A pod of missiles within a shell, which shuts when it is struck from the ground.
class AntiAirUnitVisualizer final : public AimingUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void SetAnimationMode(int mode) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackStarted(int, IUnitVisualizer*) override {}  // it strikes at once
};

// Where a wall ends at the edge of the field, it ends in a bastion.
class WallSegmentUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
};

// Fills with souls: rises, turns faster, trembles.
class HarbingerObeliskUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RunDeathSequence() override;
  float obeliskRiseValue = 0;  // from 0 to 1

 private:
  void EachFrame() override;
  void WearTeamColor() override;
  void ShowCharge(float fill);
  Ref<Speaker> rotateAudioSource;
  Ref<Beam> lightBeam;                          // out of its top: the fuller, the longer
  std::vector<Ref<Decal>> baseShineEffects;     // on its claws, lit one by one
  std::vector<Ref<Beam>> baseLightRaysEffects;  // from each of them to the stone
};

// Bursts out of broken ground, which does not turn with it.
class TentacleUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RunDeathSequence() override;
  void HandleUnspawn() override;

 private:
  Ref<Place> brokenGround;
  Ref<art::effects::Effect> groundCracks;
};

// Grows from the middle of its patch outward, and thins out as it loses health.
class BrambleUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleHealthChange() override;
  void RunDeathSequence() override;

 private:
  void BeforeFirstFrame() override;
  Routine Grow(float delay);
  RoutineHandle growing;
  int thickest = 2;  // less at the edge of a patch
};

// His foes see it when it is laid or struck, and once it has been stepped on; whoever laid it always does.
class LandmineUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleDamage() override { Show(0.8f); }
  void SetAnimationMode(int mode) override;
  void PlayCelebration(bool winner) override;
  void RunDeathSequence() override;
  void HideUnit() override;
  void UnhideUnit() override { teamRenderer->layer = 0; }

 private:
  void Show(float seconds);
  Routine ShowAndFade(float seconds);
  RoutineHandle showing;
  bool activated = false;
};

// One dies, the other lies in his place, and rises.
class CorruptedWarriorUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void SetAnimationMode(int mode) override;
  void RunDeathSequence() override;

 private:
  Routine Resurrect(float delay, float duration);
  Ref<art::effects::Effect> corruptEffect;
};
