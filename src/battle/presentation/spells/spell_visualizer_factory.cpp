/*
 * Makes pictures, owns them in one list and updates them through another. The owning list never
 * shrinks, so the plain pointers in the second list and those handed to spells stay valid.
 */
#include "battle/presentation/spells/spell_visualizer_factory.h"

#include "catalogue/cards.h"
#include "core/format.h"
#include "core/log.h"

battle::ISpellVisualizer* SpellVisualizerFactory::CreateVisualizer(int cardId, Spell& spell) {
  std::unique_ptr<RadiusSpellVisualization> made = RadiusSpellVisualization::Make(*this, cardId, spell);
  if (!made) {
    core::LogError(Format("No effect for the spell of card {0}", cardId));
    return nullptr;
  }
  atWork.push_back(made.get());
  return all.emplace_back(std::move(made)).get();
}

Ref<Object> SpellVisualizerFactory::CreateDummyVisualizer(int cardId) {
  using art::effects::Spell;
  const auto& known = art::effects::AllSpells();
  const Spell spell = Spell(cardId);
  if (spell == Spell::FireStorm || spell == Spell::Blizzard || std::ranges::find(known, spell) == known.end())
    return {};
  return art::effects::StartSpell(*lane, spell, {}, 0, art::effects::UsualCast(spell))->object;
}

void SpellVisualizerFactory::EachFrame() {
  // Clears finished pictures first; one that finishes during the loop below leaves on the next
  // frame.
  std::erase_if(atWork, [](const RadiusSpellVisualization* visual) { return visual->Over(); });
  for (size_t i = 0; i < atWork.size(); ++i) atWork[i]->EachFrame();
}
