// Effects that take control of a unit: stun immobilises it, fear makes it flee home, confusion makes it wander.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

class StunEffect : public ShownEffect {
 public:
  explicit StunEffect(UnitEffectId id = UnitEffectId::Stun) : ShownEffect(id) {}  // or Frozen, Petrify
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;
};

class SpellStunEffect : public StunEffect, public IUnitSpellEffect {
 public:
  using StunEffect::StunEffect;
};

// Base class for fear and confusion. Both end with a braking phase, in which the unit slows down on its way home,
// without the visual. If the effect is refreshed during that phase, the unit starts running again.
class FleeingEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  int64_t stopDuration = 1000;

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectRemoved(Unit& unit) override;

 protected:
  virtual void Flee(Unit& unit) = 0;  // at full speed

  void PauseAttack(Unit& unit);

 private:
  void Brake(Unit& unit);

  NoAttack attack;
  bool stopping = false;
};

class FearEffect : public FleeingEffect {
 public:
  FearEffect() : FleeingEffect(UnitEffectId::Fear) {}
  void EffectAdded(Unit& unit) override;

 protected:
  void Flee(Unit& unit) override;
};

class ConfusionUnitEffect : public FleeingEffect {
 public:
  ConfusionUnitEffect() : FleeingEffect(UnitEffectId::Confusion) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;

 protected:
  void Flee(Unit& unit) override;

 private:
  void Wander(Unit& unit);  // chooses another random point on the field

  int64_t millisecondsTillNextTarget = 0;
};

}  // namespace battle
