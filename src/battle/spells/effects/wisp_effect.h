// Turns a unit into a wisp: untargetable and unarmed, it flies towards the enemy castle until it is within attack
// range.
#pragma once

#include "battle/spells/effects/movement_effects.h"

namespace battle {

class WispEffect;

class WispAttack final : public IUnitAttack {
 public:
  explicit WispAttack(WispEffect& wispEffect) : wispEffect(wispEffect) {}
  void Initialize(Unit&) override {}
  void TargetFound(Unit&, int, Unit*) override {}
  void OptionalTargetFound(Unit&, int, Unit*) override {}
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  WispEffect& wispEffect;
};

class WispEffect : public MoveToEnemyCastleEffect {
 public:
  WispEffect() : MoveToEnemyCastleEffect(UnitEffectId::Wisp) { attackMeanwhile = &wispAttack; }
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

  int moveSpeedMultiplierIncrease = 0;
  int wispBaseMoveSpeed = 0;  // replaces the unit's own speed
  float wispDuration = 0;     // in seconds, for the visual

 private:
  WispAttack wispAttack{*this};
  int baseUnitMoveSpeed = 0;
};

}  // namespace battle
