// A boulder that drops in its player's own half and rolls towards the enemy end, pushing and damaging everything in its
// way. It explodes when its time is over or, if the card says so, close to a building or titan.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

struct BoulderCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  Vector2Fixed moveVector = playerIndex == 0 ? Vector2Fixed::Up : Vector2Fixed::Down;
  int speed = Read("speed");
  int knockbackFactor = Read("knockbackFactor");
  int titanKnockbackFactor = Read("titanKnockbackFactor");
  int damageTickDuration = Read("damageTickDuration");
  int damage = Read("damage");
  int damageVsTitan = Read("damageVsTitan");
  int damageVsBuilding = Read("damageVsBuilding");
  int explosionDamage = Read("explosionDamage");
  int explosionDamageVsTitan = Read("explosionDamageVsTitan");
  int explosionDamageVsBuilding = Read("explosionDamageVsBuilding");
  int explosionTriggerRadius = Read("explosionTriggerRadius");  // distance to a building
  int titanTriggerRadius = Read("titanTriggerRadius");
  int impactDelay = Read("impactDelay");
  int knockbackDuration = Read("knockbackDuration");  // for both the landing and the explosion
  int knockbackSpeed = Read("knockbackSpeed");
  bool explodeOnBuilding = Is("explodeOnBuilding");
  bool explodeOnTitan = Is("explodeOnTitan");
};

class BoulderCard final : public RadiusSpell<BoulderCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void Land();
  void Roll(int64_t elapsedMilliseconds);
  void KnockbackUnitsInRadius(int64_t elapsedMilliseconds);
  void DamageUnitsInRadius(bool shouldKnockback);
  void Explode();
  bool IsSetOffBy(const Unit& unit) const;
  void Strike(Unit& unit, int64_t damage, bool shouldKnockback);

  Vector2Fixed centerPoint;
  int64_t accumulatedTickMilliseconds = 0;
  bool falling = true;
  bool exploded = false;
};

}  // namespace battle
