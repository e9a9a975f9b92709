// Fighters with one or two moves of their own.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

// Strikes, or turns the enemies in front of it to stone.
class GorgonUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
};

// Rolls up while it charges.
class ArmadilloUnitVisualizer final : public UnitVisualizer {
 public:
  void SetAnimationMode(int mode) override;

 private:
  void EachFrame() override;
  bool charges = false;
};

// Scrapes the ground, then charges until it hits something.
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

// Draws a line to the position at which its target stood when it took aim.
class SniperUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;

 private:
  void ApplyTeamColor() override;
  Ref<TargetedLineRenderer> attackLineRenderer;
};

// Fires its launchers one after the other.
class GyrocopterUnitVisualizer final : public UnitVisualizer {
 public:
  float SecondsUntilDamage(int attackIndex) const override;
  bool Shoots(int) const override { return true; }
};

class TrebuchetUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
};

// Is set up before it shoots, and packed up before it moves on.
class MortarUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  bool Shoots(int) const override { return true; }
};

// Its claws only show an effect on titans.
class WerewolfUnitVisualizer final : public UnitVisualizer {
 public:
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
};

// Throws its hoop, or spins with it.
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

// Throws its axe at titans, then fights with a knife until it has forged a new one.
class TitanKillerUnitVisualizer final : public UnitVisualizer {
 public:
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  float SecondsUntilDamage(int attackIndex) const override;
  bool Shoots(int attackIndex) const override { return attackIndex == Throw; }

 private:
  enum { Throw = 2, Forge = 3 };
};

// Its fists glow while it rages.
class OrcBerserkerUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void HandleBerserk(bool begins) override;
  void SetAnimationMode(int mode) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateDeath() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  static constexpr int Jump = 1;
  void EachFrameLate() override;
  void ApplyTeamColor() override;
  void SetRaging(bool rages);
  Routine BlendTo(float rage);
  Ref<Decal> handEffects[2];
  RoutineHandle blending;
  int rages = 0;  // its own, and those of runes
};

// Lights its fuse, flies in a high arc, and explodes wherever it lands.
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
