// Base classes of effects that act on a unit for a while: the countdown, a purely visual effect, and the aura. Whoever
// applies an effect decides what happens to one that is already there. Each effect undoes exactly its own change.
#pragma once

#include <functional>
#include <vector>

#include "battle/simulation/context/hooks.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/states.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

// An effect's picture on its unit. Silent while none is open, so that a battle runs the same unseen.
class EffectPicture {
 public:
  void Open(UnitEffectId id, Unit& unit);
  void Close();
  void Tick();                             // a pulse
  void Update(Unit& unit, int64_t value);  // a time, or a signal
  IUnitEffectVisualizer* visualizer = nullptr;
};

class TimeLimitedEffect : public IUnitEffect {
 public:
  int64_t millisecondsTillEffectExpires = 0;  // set by the code that applies it, and again to refresh it

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
};

// Shows a picture while it lasts.
class ShownEffect : public TimeLimitedEffect {
 public:
  explicit ShownEffect(UnitEffectId id = UnitEffectId::None) : effectId(id) {}
  void EffectAdded(Unit& unit) override { picture.Open(effectId, unit); }
  void EffectRemoved(Unit&) override { picture.Close(); }

  UnitEffectId effectId;
  EffectPicture picture;
};

// The ones that do nothing else are found again by their picture.
class VisualizerEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
};

// The first of its kind that shows this picture.
template <class Effect>
Effect* GetShownEffect(const Unit& unit, UnitEffectId id) {
  for (IUnitEffect* effect : unit.unitEffects)
    if (auto* shown = dynamic_cast<Effect*>(effect); shown && shown->effectId == id) return shown;
  return nullptr;
}
// Shows the picture for this long from now on, with a pulse if it was there already.
void ShowVisualizerEffect(Unit& unit, UnitEffectId id, int64_t milliseconds);

// Scans the units around its carrier every tick, and reports which have come, stayed or left. Never ends by itself.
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
  std::vector<Unit*> previousTickTargets;  // after a scan: its targets

 private:
  std::vector<Unit*> thisTickTargets;
  OverlapCircle overlapCircle;
  int64_t accumulatedTickMilliseconds = 0;
};

}  // namespace battle
