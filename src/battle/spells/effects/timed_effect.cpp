/*
 * Implements the timing of temporary effects and the scans of auras, and passes their state on to
 * optional visuals. UpdateEffect returns true while an effect is to go on, and false once its time
 * is up. An aura compares the targets of two successive scans to tell its subclasses who has
 * entered, stayed or left.
 */
#include "battle/spells/effects/timed_effect.h"

#include <algorithm>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

// Replaces the pointer without removing a visual that is already open, so code that opens the
// picture during updates checks `visualizer` first.
void EffectPicture::Open(UnitEffectId id, Unit& unit) {
  if (id != UnitEffectId::None) visualizer = unit.context->unitVisualizerFactory->CreateEffectVisualizer(id, unit);
}

void EffectPicture::Close() {
  if (visualizer) visualizer->RemoveEffect();
  visualizer = nullptr;
}

void EffectPicture::Tick() {
  if (visualizer) visualizer->TickEffect();
}

void EffectPicture::Update(Unit& unit, int64_t value) {
  if (visualizer) visualizer->UpdateEffect(unit, value);
}

bool TimeLimitedEffect::UpdateEffect(Unit&, int64_t elapsedMilliseconds) {
  millisecondsTillEffectExpires -= elapsedMilliseconds;
  return millisecondsTillEffectExpires > 0;
}

void ShowVisualizerEffect(Unit& unit, UnitEffectId id, int64_t milliseconds) {
  // The time is replaced, not added: an effect with 1000 left that is shown again for 300 ends
  // after 300.
  if (VisualizerEffect* shown = GetShownEffect<VisualizerEffect>(unit, id)) {
    shown->millisecondsTillEffectExpires = milliseconds;
    shown->picture.Tick();
    return;
  }
  auto* effect = unit.context->Make<VisualizerEffect>(id);
  effect->millisecondsTillEffectExpires = milliseconds;
  unit.AddEffect(effect);
}

bool AuraEffect::UpdateEffect(Unit& carrier, int64_t elapsedMilliseconds) {
  if (!picture.visualizer) picture.Open(effectId, carrier);
  tickedThisFrame = false;
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds < tickDuration) return true;
  tickedThisFrame = true;
  accumulatedTickMilliseconds -= tickDuration;  // at most one scan per frame; the remaining time carries over
  picture.Tick();

  const auto holds = [](const std::vector<Unit*>& units, const Unit* unit) {
    return std::find(units.begin(), units.end(), unit) != units.end();
  };
  thisTickTargets.clear();
  for (Unit& unit : UnitsAround(carrier, overlapCircle, effectRadius, FlagValidityCheck)) {
    if (!UnitValidityCheck(unit) || (&unit == &carrier && !targetsSelf)) continue;
    thisTickTargets.push_back(&unit);
    if (!holds(previousTickTargets, &unit)) TargetAddedToRadius(unit);
  }
  // Newcomers get their first tick in the scan that finds them. If the last scan held A and B and
  // this one holds B and C, C is added, B and C tick, and A is removed.
  for (Unit* target : thisTickTargets) TargetTickUpdateInRadius(*target);
  for (Unit* target : previousTickTargets)
    if (!holds(thisTickTargets, target)) TargetRemovedFromRadius(*target);
  // Swapping keeps the memory of both vectors for later scans; the old list is cleared when the
  // next one starts.
  previousTickTargets.swap(thisTickTargets);
  return true;
}

}  // namespace battle
