// The timed effects that are caused by hits, deaths and spawns.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

// Has no fields: the state of an effect is kept in the effect on the unit, so one object can serve
// many units.
class UnitEffects final : public IUnitEffects {
 public:
  // Durations here and below are in milliseconds.
  void Burn(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick) override;
  void Corrupt(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick,
               int64_t healingReduced) override;
  // The only hit effect here that stacks, and the only one whose picture the caller chooses.
  void DamageOverTime(Unit& victim, UnitEffectId picture, int64_t duration, int64_t tickDuration,
                      int64_t damagePerTick) override;
  void Frighten(Unit& victim, int64_t duration) override;
  void Freeze(Unit& victim, int64_t duration) override;
  void Petrify(Unit& victim, int64_t duration) override;
  void PushAtSpawn(Unit& unit, int64_t duration, int knockbackDuration, Vector2Fixed knockbackVector) override;
  bool HasSpellImmunity(const Unit& unit) const override;
  // Call it once per component, since repeated calls would add the effects again.
  void AddBuiltEffects(Unit& unit, UnitComponent component, std::string_view keyword) override;
};

}  // namespace battle
