// Titans with more than one kind of attack, or more than one head.
#pragma once

#include <array>

#include "battle/presentation/units/unit_visualizer.h"
#include "engine/figure/chains.h"

// Taunts, eats, leaps, pulls titans in, and spins from enemy to enemy. When it dies, its cloud carries it away.
class MonkeyKingUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int) override { ResetAttackVisuals(); }
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateDeath() override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

  void StartCloudEffect();
  void StopCloudEffect();

 private:
  void EachFrame() override;
  enum Move { Blow, HeavyBlow, Taunt, Heal, Line, Push, Spin, PulledTitan, SpunInto };
  void ResetAttackVisuals();
  void PullTitan(const ISceneUnitVisualizer& titan);
  void SparkOn(const ISceneUnitVisualizer& struck);
  Routine MoveOffScreen();
  bool stretchStaff = false;
  Ref<art::effects::Effect> cloudEffect, spinEffect, staffSpinEffect;
};

// Swings wrecking balls on chains. When it dies they sink with it.
class TolvarkBruteUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleUnspawn() override;
  void RunDeathSequence() override;

 private:
  void EachFrame() override;
  Ref<Chains> chains;
  bool gathered = false;
};

// The middle head spits. The two others, which freeze and burn, can be lost and grow back.
class HydraUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void UpdateHeadLivelyness(bool freezeHeadAlive, bool burnHeadAlive) override;
  void RunDeathSequence() override;

 private:
  struct Head {
    const char *lost, *regen;
    float side;
    art::effects::Feat breathFeat;
    bool alive = true;
    Ref<art::effects::Effect> breath = {};
    RoutineHandle regrow = {};
  };
  void EachFrameLate() override;
  Pose MouthOf(const Head& head) const;
  void Breathe(Head& head);
  void SetAlive(int head, bool alive);
  Routine Regrow(int head);
  std::array<Head, 2> heads{{{"Lost0", "Regen0", -1, art::effects::Feat::FrostBreath},
                             {"Lost2", "Regen2", 1, art::effects::Feat::FireBreath}}};
};

// Each of its three eyes has a beam.
class OrbOfEyesUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void UpdateHeadLivelyness(bool rightEyeAlive, bool leftEyeAlive) override;
  void RunDeathSequence() override;

 private:
  struct Eye {
    Part part;
    Vec3 place;  // in the model's space
    Ref<TargetedLineRenderer> beam = {};
    Ref<Speaker> sound = {};
    bool alive = true;
  };
  void EachFrame() override;
  void EachFrameLate() override;
  void ApplyTeamColor() override;
  void StopBeam(Eye& eye);
  void StopAllBeams();
  Routine DeathSequence();
  std::array<Eye, 3> eyes{{{Role::Head, {0, 0.94f, 0.9f}},  // main, right, left
                           {Right(Role::Loose), {1.12f, 2.44f, 0.3f}},
                           {Left(Role::Loose), {-1.12f, 2.44f, 0.3f}}}};
};

// Throws from a distance, and knocks back those around a target that it strikes.
class PhantomUnitVisualizer final : public UnitVisualizer {
 public:
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
};

// Fights in the air, lands among its enemies, and takes off again.
class ValkyrieUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void SetAnimationMode(int mode) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  enum { TakeOff = 4, Landing = 5 };
  float OwnHeight() const { return modelAnimator->Number("AnimMode") > 0.5f ? 0 : flyingHeight; }
  Routine MoveTo(float height, float duration);
  float flyingHeight = 0;
  RoutineHandle move;
};

// Pulls troops in and whirls them around. When it dies, debris flies in all directions.
class WindElementalUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  enum Move { Ranged, PullIn, Strike };
  void ThrowDebris();
  Ref<art::effects::Effect> spinAttackEffect;
};
