// Fighters that differ from the others in a move or two.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

// Strikes, or turns those before her to stone.
class GorgonUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
};

// Rolls while it charges.
class ArmadilloUnitVisualizer final : public UnitVisualizer {
 public:
  void SetAnimationMode(int mode) override;

 private:
  void EachFrame() override;
  bool charges = false;
};

// Scrapes the ground, charges, and breaks on what he hits.
class RageOrcRamUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void AnimateRun() override;
  void HandleDeath() override;

 private:
  enum Interruption { BrokenOff, Struck };
  Ref<art::effects::Effect> peelOutEffect, chargeEffect;
};

// Shows whom he aims at, and where that one stood.
class SniperUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;

 private:
  void WearTeamColor() override;
  Ref<TargetedLineRenderer> attackLineRenderer;
};

// Its launchers fire one after the other.
class GyrocopterUnitVisualizer final : public UnitVisualizer {
 public:
  float SecondsUntilDamage(int attackIndex) const override;
};

class TrebuchetUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
};

// Only titans feel his claws.
class WerewolfUnitVisualizer final : public UnitVisualizer {
 public:
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
};

// Throws her hoop, or whirls with it.
class HuntressUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int) override { StopSpinning(); }
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateDeath() override;

 private:
  static constexpr int Spin = 1;
  void StopSpinning();
  Ref<art::effects::Effect> spinEffect;
};

// Throws his axe at titans, fights on with a knife, and forges another.
class TitanKillerUnitVisualizer final : public UnitVisualizer {
 public:
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  enum { Throw = 2, Forge = 3 };
};

// His fists glow while he rages.
class OrcBerserkerUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void SetAnimationMode(int mode) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateDeath() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  static constexpr int Jump = 1;
  void EachFrameLate() override;
  void WearTeamColor() override;
  void SetRaging(bool rages);
  Routine BlendTo(float rage);
  Ref<Decal> handEffects[2];
  RoutineHandle blending;
};

// Lights his fuse, flies in a high arc, and blows up, wherever that is.
class SapperUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void PlayCelebration(bool winner) override;
  void RunDeathSequence() override;

 private:
  void EachFrameLate() override;
  Routine Explode();
  bool flying = false;
  float flightDuration = 0, flightProgress = 0, flightHeight = 0;
  Vec3 flightStartPos;
  Ref<art::effects::Effect> fuseEffect, rocketEffect;
};
