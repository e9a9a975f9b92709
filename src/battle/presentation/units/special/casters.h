// Units that heal, summon, or attack from afar with more than a projectile.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

class TargetedLineRenderer;

// Holds one beam for each ally she heals; strikes only who comes too near.
class HealerUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int) override { ClearHealBeams(); }
  void AnimateRun() override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  void EachFrameLate() override;
  struct HealBeam {
    Ref<TargetedLineRenderer> line;
    const battle::Unit* targetUnit = nullptr;
    float timeSinceActivation = 0;
    bool active = false;
  };
  void EachFrame() override;
  void DeactivateHealBeam(HealBeam& beam);
  void ClearHealBeams();
  std::vector<HealBeam> healBeams;
  Ref<art::effects::Effect> healEffect;
};

// Strikes, or rises with his bell: it heals, then spears fall.
class MartyrUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  enum Move { Ground, Tower, Heal, Damage };
};

// Sends each spell flying to where it will strike, so that it lands when it does.
class WarlockUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackInterrupted(int attackIndex) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  Routine SummonMove(int spell, float castTime, Vec3 endPoint);
  void StopSummonMove();
  RoutineHandle summonMove;
  Ref<Place> summonEffectMove;
};

// A crystal off the troll's back, on its way to an ally. It is spent there.
class ManaTrollCrystalVisualizer final : public Prop {
 public:
  Ref<Figure> mesh;
  Ref<Trail> trail;
  Ref<Particles> particles, consumeParticles;  // while it is there, and when it is spent

  void FlyTo(Ref<Place> ally) { Start(Fly(std::move(ally))); }
  void ConsumeCrystal();

 private:
  Routine Fly(Ref<Place> ally);
};

// His fist sends a shock along the ground; his storm grows, and leaves patches of mana behind; what grows on
// his back hardens his allies.
class ManaTrollUnitVisualizer final : public UnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

 private:
  enum Move { Punch, Storm, Crystallize };
  Routine MovePunchEffect(Vec3 destination, Ref<Place> target, float targetRadius);
  Routine ExpandStorm(float duration);
  void SendCrystals();
  RoutineHandle punchEffectMoveSequence;
  Ref<art::effects::Effect> punchEffect, stormEffect;
};

// One ball of his ring, at the end of its spoke. It leaves a trail of embers.
class FireElementalFireballVisualizer final : public Prop {
 public:
  Ref<Place> fireballTrans;
  Ref<Particles> mainEffect;
  void Reach(float open, float size);  // 0: in the middle, and quiet; 1: all the way out
};

// Fireballs circle him, one more for each time that he has grown stronger.
class FireElementalUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

  std::vector<Ref<FireElementalFireballVisualizer>> fireballs;  // in the order of their coming

 private:
  enum Move { Lob, Empower };
  void AddFireball();
  void SetRing(float open, Vec3 middle);
  Vec3 RingRest() const { return {0, Height() * 0.66f, 0}; }
  Routine FireballsReset();   // the ring opens
  Routine FireballsAttack();  // swoops to where the shot begins
  Routine FireballsLevelUp();
  void EachFrameLate() override;
  Ref<Place> fireballRotator;
  std::array<RoutineHandle, 3> sequences;
};
