// Spells that freeze: the cold snap at once, the blizzard little by little while it wanders about the place.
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
  int moveSpeedMultiplierDecrease = Read("moveSpeedMultiplierDecrease");  // these two per second in the storm
  int attackSpeedMultiplierDecrease = Read("attackSpeedMultiplierDecrease");
  int maxMoveSpeedMultiplierDecrease = Read("maxMoveSpeedMultiplierDecrease");  // at which a unit freezes
  int freezeDuration = Read("freezeDuration");
  int freezeDamage = Read("freezeDamage");
  int freezeDamageVsTitans = Read("freezeDamageVsTitans");
  int speed = Read("speed");
  int turnSpeed = Read("turnSpeed");
  int maxMoveDuration = Read("maxMoveDuration");  // toward one destination
  int moveRadius = Read("moveRadius");            // of the destinations, around the cast point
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

// Slows its unit step by step in the storm, and gives back step by step outside. A unit that has been slowed enough
// freezes. The place where the storm ended stays cold.
class BlizzardEffect : public IUnitEffect, public IUnitSpellEffect {
 public:
  BlizzardEffect(const BlizzardCard& blizzardCard, const BlizzardCardStat& blizzardStats)
      : blizzardStats(blizzardStats), blizzardCard(blizzardCard) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override { picture.Open(UnitEffectId::Blizzard, unit); }
  void EffectRemoved(Unit& unit) override;

  const BlizzardCardStat& blizzardStats;
  int accumulatedMoveSpeedMultiplier = 0;  // taken from the unit by now

 private:
  bool InStorm(const Unit& unit) const;
  void Slow(Unit& unit, int attackSpeed, int moveSpeed);

  const BlizzardCard& blizzardCard;
  int accumulatedAttackSpeedMultiplier = 0;
  bool updatedAtLeaseOnce = false;
  EffectPicture picture;
};

}  // namespace battle
