// Base classes of temporary effects: a countdown, a purely visual effect, and an aura. If the unit already has an
// effect, the code that applies a new one decides what happens. Each effect reverts exactly its own change.
#pragma once

#include <functional>
#include <vector>

#include "battle/simulation/context/hooks.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/states.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

// The visual of an effect on its unit. Does nothing while no visual is open, so that a battle also runs without
// visuals.
class EffectPicture {
 public:
  void Open(UnitEffectId id, Unit& unit);
  void Close();
  void Tick();                             // one pulse of the effect
  void Update(Unit& unit, int64_t value);  // `value` is a time or a signal, depending on the effect
  IUnitEffectVisualizer* visualizer = nullptr;
};

class TimeLimitedEffect : public IUnitEffect {
 public:
  // Set by the code that applies the effect; set it again to refresh the effect.
  int64_t millisecondsTillEffectExpires = 0;

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
};

// Shows a visual for as long as it lasts.
class ShownEffect : public TimeLimitedEffect {
 public:
  explicit ShownEffect(UnitEffectId id = UnitEffectId::None) : effectId(id) {}
  void EffectAdded(Unit& unit) override { picture.Open(effectId, unit); }
  void EffectRemoved(Unit&) override { picture.Close(); }

  UnitEffectId effectId;
  EffectPicture picture;
};

// An effect that only shows a visual. GetShownEffect finds it by that visual.
class VisualizerEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
};

// The unit's first effect of that type with that visual.
template <class Effect>
Effect* GetShownEffect(const Unit& unit, UnitEffectId id) {
  for (IUnitEffect* effect : unit.unitEffects)
    if (auto* shown = dynamic_cast<Effect*>(effect); shown && shown->effectId == id) return shown;
  return nullptr;
}
// Shows the visual for the given time, starting now. If it is already visible, it pulses.
void ShowVisualizerEffect(Unit& unit, UnitEffectId id, int64_t milliseconds);

// Scans the units around its unit at each tick, and reports which ones have entered, stayed or left. Never ends by
// itself.
class AuraEffect : public IUnitEffect {
 public:
  int64_t tickDuration = 0;
  int64_t effectRadius = 0;
  bool targetsSelf = false;
  UnitEffectId effectId = UnitEffectId::None;
  FlagCheck FlagValidityCheck;
  std::function<bool(const Unit&)> UnitValidityCheck;

  bool UpdateEffect(Unit& carrier, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override { picture.Close(); }
  virtual void TargetAddedToRadius(Unit&) {}
  virtual void TargetTickUpdateInRadius(Unit&) {}
  virtual void TargetRemovedFromRadius(Unit&) {}

  EffectPicture picture;

 protected:
  bool tickedThisFrame = false;
  std::vector<Unit*> previousTickTargets;  // the targets of the latest scan

 private:
  std::vector<Unit*> thisTickTargets;
  OverlapCircle overlapCircle;
  int64_t accumulatedTickMilliseconds = 0;
};

}  // namespace battle
