// Creates the picture of each spell in a battle, and keeps them all: a spell may still call its picture long after it
// has disappeared.
#pragma once

#include <set>
#include <vector>

#include "battle/presentation/spells/spell_visualizers.h"
#include "engine/object/component.h"

class SpellVisualizerFactory final : public Component, public battle::ISpellVisualizerFactory {
 public:
  Ref<Object> lane;
  float laneHalf = 10;
  // Storms whose embers already fill the lane: all fireballs of a storm share them.
  std::set<const battle::Spell*> stormsSeen;

  battle::ISpellVisualizer* CreateVisualizer(int cardId, Spell& spell) override;
  Ref<Object> CreateDummyVisualizer(int cardId);  // null for cards that summon units, and for storms

 private:
  void EachFrame() override;

  std::vector<std::unique_ptr<RadiusSpellVisualization>> all;
  std::vector<RadiusSpellVisualization*> atWork;
};
