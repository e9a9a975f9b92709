// Spells that freeze units: the cold snap immediately, the blizzard gradually, while it moves around.
#pragma once

#include "battle/spells/cards/spell.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

struct ColdsnapCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
};

class ColdsnapCard final : public InstantSpell<ColdsnapCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void ApplyTo(Unit& unit) override;
};

struct BlizzardCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  // This and the next value are per second inside the storm.
  int moveSpeedMultiplierDecrease = Read("moveSpeedMultiplierDecrease");
  int attackSpeedMultiplierDecrease = Read("attackSpeedMultiplierDecrease");
  // A unit that has been slowed this much freezes.
  int maxMoveSpeedMultiplierDecrease = Read("maxMoveSpeedMultiplierDecrease");
  int freezeDuration = Read("freezeDuration");
  int freezeDamage = Read("freezeDamage");
  int freezeDamageVsTitans = Read("freezeDamageVsTitans");
  int speed = Read("speed");
  int turnSpeed = Read("turnSpeed");
  int maxMoveDuration = Read("maxMoveDuration");  // how long it moves towards one destination
  int moveRadius = Read("moveRadius");            // the range of destinations around the cast point
};

class BlizzardCard final : public RadiusSpell<BlizzardCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

  Vector2Fixed blizzardCenter;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void SetDestination();
  void Wander(int64_t elapsedMilliseconds);
  void SlowUnitsInRadius();

  int64_t moveElapsedMilliseconds = 0;
  Vector2Fixed moveDestination;
  int64_t moveRotation = 0;
};

// Gradually slows its unit inside the storm, and gradually restores its speed outside. The unit freezes once it has
// been slowed enough. The place where the storm ended keeps slowing units.
class BlizzardEffect : public IUnitEffect, public IUnitSpellEffect {
 public:
  BlizzardEffect(const BlizzardCard& blizzardCard, const BlizzardCardStat& blizzardStats)
      : blizzardStats(blizzardStats), blizzardCard(blizzardCard) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override { picture.Open(UnitEffectId::Blizzard, unit); }
  void EffectRemoved(Unit& unit) override;

  const BlizzardCardStat& blizzardStats;
  int accumulatedMoveSpeedMultiplier = 0;  // the speed that the unit has lost so far

 private:
  bool InStorm(const Unit& unit) const;
  void Slow(Unit& unit, int attackSpeed, int moveSpeed);

  const BlizzardCard& blizzardCard;
  int accumulatedAttackSpeedMultiplier = 0;
  bool updatedAtLeaseOnce = false;
  EffectPicture picture;
};

}  // namespace battle
