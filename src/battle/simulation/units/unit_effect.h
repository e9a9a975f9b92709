// A temporary or permanent effect on one unit.
#pragma once

#include <cstdint>

#include "battle/simulation/names.h"

namespace battle {

class IUnitEffect {
 public:
  virtual ~IUnitEffect() = default;
  virtual bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) = 0;  // false once the effect has ended
  virtual void EffectAdded(Unit& unit) = 0;
  virtual void EffectRemoved(Unit& unit) = 0;
};

// Additional interfaces of an effect. The first marks effects of spells, which spell immunity removes. The second
// reduces all healing of the unit; only the strongest such effect counts.
class IUnitSpellEffect {
 public:
  virtual ~IUnitSpellEffect() = default;
};

class IUnitHealDampenEffect {
 public:
  virtual ~IUnitHealDampenEffect() = default;
  virtual int64_t GetPercentHealingReduced() const = 0;  // in thousandths
};

}  // namespace battle
