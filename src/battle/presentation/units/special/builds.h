// Buildings, plants and traps.
#pragma once

#include "art/parts/particle_modifiers.h"
#include "battle/presentation/units/unit_visualizer.h"
#include "engine/time/tween.h"

// Jolts whenever it releases a unit.
class SpawnerUnitVisualizer : public UnitVisualizer {
 public:
  void HandleRelease() override;
};

// Fades in when it appears, and out when it dies.
class CorruptedPoolUnitVisualizer final : public SpawnerUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleRelease() override;
  void RunDeathSequence() override;

 private:
  static constexpr float FadeSeconds = 1;
  Routine SeepAway();
  Tween seepsIn;
};

// Turns its weapon towards the target, and sweeps from side to side while it has none.
class AimingUnitVisualizer : public UnitVisualizer {
 protected:
  void EachFrameLate() override;

 private:
  float aim = 0;  // degrees, relative to straight ahead
  const float scanTimeOffset = chance.Real(0, 6.28f);
};

// The beam grows for as long as it stays on one target.
class ManaCannonUnitVisualizer final : public AimingUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int) override { StopBeamEffects(); }
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;

 private:
  void EachFrame() override;
  void EachFrameLate() override;
  void StopBeamEffects();
  float Growth() const;  // of its damage, 0..1
  Routine BeamAudioWindDown();
  Ref<TargetedLineRenderer> beamLine;
  Ref<art::ParticleEmissionModifier> emissionModifier;  // controls the sparks at the end of the beam
  Ref<art::ParticleStartSizeModifier> sizeModifier;
  Ref<Speaker> beamAudioSource;
  RoutineHandle beamAudioWindDownSequence;
  bool beamEffectsActive = false;
};

// A missile pod with an armoured shell, which closes when ground units attack it.
class AntiAirUnitVisualizer final : public AimingUnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void SetAnimationMode(int mode) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackStarted(int, IUnitVisualizer*) override {}  // it attacks without a windup
};

// A segment at the edge of the field ends in a bastion.
class WallSegmentUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
};

// Rises, spins faster and trembles as it fills with souls.
class HarbingerObeliskUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RunDeathSequence() override;
  float obeliskRiseValue = 0;  // 0..1

 private:
  void EachFrame() override;
  void ApplyTeamColor() override;
  void ShowCharge(float fill);
  Ref<Speaker> rotateAudioSource;
  Ref<Beam> lightBeam;                          // rises from its top, and gets longer as it fills
  std::vector<Ref<Decal>> baseShineEffects;     // on its claws, lit one after the other
  std::vector<Ref<Beam>> baseLightRaysEffects;  // from each claw to the stone
};

// Bursts out of broken ground, which does not turn with the tentacle.
class TentacleUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RunDeathSequence() override;
  void HandleUnspawn() override;

 private:
  Ref<Place> brokenGround;
  Ref<art::effects::Effect> groundCracks;
};

// Patches grow from the middle outward. Each bramble gets thinner as it loses health.
class BrambleUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleHealthChange() override;
  void RunDeathSequence() override;

 private:
  void BeforeFirstFrame() override;
  Routine Grow(float delay);
  RoutineHandle growing;
  int thickest = 2;  // index into the models, from bare to thick; lower near the edge of a patch
};

// Its owner always sees it. Opponents see it briefly when it is laid or hit, and for good once it is triggered.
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

// Two units: the warrior that dies, and the zombie that takes its place and rises.
class CorruptedWarriorUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void SetAnimationMode(int mode) override;
  void RunDeathSequence() override;

 private:
  bool IsZombie() const { return artName == "CorruptedZombie"; }
  Routine Resurrect(float delay, float duration);
  Ref<art::effects::Effect> corruptEffect;
};
