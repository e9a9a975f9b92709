// Units that heal, summon, or attack from a distance with more than projectiles.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

class TargetedLineRenderer;

// Heals several allies at once, with a beam to each. Attacks only enemies that come close.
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

// Strikes, or rises with its bell, which first heals allies and then makes spears fall.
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

// Launches each spell early enough for it to land when the simulation applies its damage.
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

// Flies from the troll's back to an ally, and is consumed there.
class ManaTrollCrystalVisualizer final : public Prop {
 public:
  Ref<Figure> mesh;
  Ref<Trail> trail;
  Ref<Particles> particles, consumeParticles;  // in flight, and when it is consumed

  void FlyTo(Ref<Place> ally) { Start(Fly(std::move(ally))); }
  void ConsumeCrystal();

 private:
  Routine Fly(Ref<Place> ally);
};

// Its punch sends a shockwave along the ground, its storm grows and leaves patches of mana behind, and the crystals on
// its back protect allies.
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

// One fireball of the ring, with a trail of embers.
class FireElementalFireballVisualizer final : public Prop {
 public:
  Ref<Place> fireballTrans;
  Ref<Particles> mainEffect;
  void Reach(float open, float size);  // 0: in the middle, without a trail; 1: all the way out
};

// Fireballs circle around it, one more for each time it has grown stronger.
class FireElementalUnitVisualizer final : public UnitVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void FireAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void RunDeathSequence() override;
  float SecondsUntilDamage(int attackIndex) const override;

  std::vector<Ref<FireElementalFireballVisualizer>> fireballs;  // oldest first

 private:
  enum Move { Lob, Empower };
  void AddFireball();
  void SetRing(float open, Vec3 middle);
  Vec3 RingRest() const { return {0, Height() * 0.66f, 0}; }
  Routine FireballsReset();   // opens the ring
  Routine FireballsAttack();  // gathers the fireballs where the shot starts
  Routine FireballsLevelUp();
  void EachFrameLate() override;
  Ref<Place> fireballRotator;
  std::array<RoutineHandle, 3> sequences;
};
