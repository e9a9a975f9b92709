/*
 * Takes a spell from cast to removal. Initialize stores the cast and registers the spell, the
 * first pre-update calls CardStart, and End clears the visuals before the spell leaves the
 * simulation.
 */
#include "battle/spells/cards/spell.h"

#include <algorithm>

namespace battle {

void Spell::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint, const CardStat& stats) {
  Enter(context, playerIndex, castPoint, stats);
  // Has to follow Enter, which sets the context and cardStats that the factory call needs.
  visualization = CreateVisualizer();
}

void Spell::Enter(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint, const CardStat& stats) {
  this->context = &context;
  ownerIndex = playerIndex;
  position = castPoint;
  cardStats = &stats;
  context.lockstepSimulation->AddSimulant(this);
}

ISpellVisualizer* Spell::CreateVisualizer() {
  // Stands in, shared by all spells, when the factory makes no visualizer, so callers need no null
  // check.
  static ISpellVisualizer unseen;
  ISpellVisualizer* made = context->spellVisualizerFactory->CreateVisualizer(cardStats->cardId, *this);
  return made ? made : &unseen;
}

void Spell::SimulationPreUpdate(int64_t) {
  // The time only advances in SimulationPostUpdate, so it is still zero in the first frame.
  if (accumulatedMilliseconds == 0) CardStart();
}

void Spell::ShowOn(Unit& unit) {
  if (std::find(unitsShown.begin(), unitsShown.end(), &unit) != unitsShown.end()) return;
  visualization->InitializeUnitEffect(unit);
  unitsShown.push_back(&unit);
}

void Spell::End() {
  for (Unit* unit : unitsShown) visualization->RemoveUnitEffectNow(*unit);
  visualization->RemoveFieldEffectNow();
  DestroyCard();
}

}  // namespace battle
