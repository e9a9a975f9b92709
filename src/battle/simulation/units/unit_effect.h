// Something that acts on one unit while it is attached to it.
#pragma once

#include <cstdint>

#include "battle/simulation/names.h"

namespace battle {

class IUnitEffect {
 public:
  virtual ~IUnitEffect() = default;
  virtual bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) = 0;  // false: it has ended
  virtual void EffectAdded(Unit& unit) = 0;
  virtual void EffectRemoved(Unit& unit) = 0;
};

// These two are added to an effect. The first marks effects of spells, which anything that repels spells removes. Of
// the second kind, the strongest on a unit weakens all healing that it receives.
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
