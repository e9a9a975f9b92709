// The harbinger: moves from troop to troop, and damages them only with its aura. Its obelisk does not move. Both
// collect the souls of dead units.
#pragma once

#include "battle/spells/effects/soul_effects.h"
#include "battle/titans/special_attack.h"

namespace battle {

// Never requests a target search, but chooses its destinations itself.
class HarbingerAttack final : public IUnitAttack {
 public:
  AttackPhase CurrentAttackPhase() const override { return AttackPhase::StartTargetSearch; }
  Unit* CurrentTarget() const override { return target; }
  void Initialize(Unit& unit) override;
  void TargetFound(Unit&, int, Unit*) override {}
  void OptionalTargetFound(Unit&, int, Unit*) override {}
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void UnitDied(Unit& unit, Unit& deadUnit) override;

 private:
  bool KeepsApproaching(Unit& unit, int64_t elapsedMilliseconds);
  void GetRandomApproachTarget(Unit& unit);

  Unit* target = nullptr;
  const HarbingerStat* harbingerStat = nullptr;
  SoulDrainRadiusEffect* soulDrainRadiusEffect = nullptr;
  int64_t currentApproachDuration = 0;
  OverlapCircle overlapCircle;
};

class HarbingerObeliskAttack final : public IUnitAttack {
 public:
  AttackPhase CurrentAttackPhase() const override { return AttackPhase::StartTargetSearch; }
  void Initialize(Unit& unit) override;
  void TargetFound(Unit&, int, Unit*) override {}
  void OptionalTargetFound(Unit&, int, Unit*) override {}
  void Attack(Unit&, int64_t) override {}
  void UnitDied(Unit& unit, Unit& deadUnit) override;

 private:
  const HarbingerSpawnStat* harbingerSpawnStat = nullptr;
  HarbingerSpawnAndDieEffect* spawnEffect = nullptr;
};

}  // namespace battle
