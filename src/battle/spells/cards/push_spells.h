// Spells that move units by force: a wave that crosses the field, a gravity well that pulls units in, and a repulsion
// storm that pushes them away.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

struct TidalWaveCardStat : RectSpellCardStat {
  using RectSpellCardStat::RectSpellCardStat;
  Vector2Fixed knockbackVector = playerIndex == 0 ? Vector2Fixed::Up : Vector2Fixed::Down;
  int speed = Read("speed");
  int knockbackFactor = Read("knockbackFactor");
  int titanKnockbackFactor = Read("titanKnockbackFactor");
};

class TidalWaveCard final : public SpellOf<TidalWaveCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }
};

struct GravityWellCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int knockbackSpeed = Read("knockbackSpeed");  // for a unit with a radius of 1000; negative values push outwards
  int swirlMagnitude = Read("swirlMagnitude");  // the weaker the pull, the stronger the swirl
};

template <class StatType>
class GravitySpell : public RadiusSpell<StatType> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { this->ShowField(this->position); }
  virtual void ApplyGravitation(Unit& unit, Vector2Fixed moveVector, int64_t elapsedMilliseconds) = 0;
};

class GravityWellCard final : public GravitySpell<GravityWellCardStat> {
 protected:
  void ApplyGravitation(Unit& unit, Vector2Fixed moveVector, int64_t elapsedMilliseconds) override;
};

struct RepulsionCardStat : GravityWellCardStat {
  using GravityWellCardStat::GravityWellCardStat;
  int damagePerTick = Read("damagePerTick");
  int titanDamagePerTick = Read("titanDamagePerTick");
  int tickDuration = Read("tickDuration");
};

// Also damages all units in range. Titans are not moved.
class RepulsionCard final : public GravitySpell<RepulsionCardStat> {
 protected:
  void ApplyGravitation(Unit& unit, Vector2Fixed moveVector, int64_t elapsedMilliseconds) override;
};

}  // namespace battle
