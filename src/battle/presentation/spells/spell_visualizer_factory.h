// Gives each spell of a battle its picture, and keeps them all: a spell may speak to its own long after it was seen.
#pragma once

#include <functional>
#include <vector>

#include "battle/presentation/spells/spell_visualizers.h"
#include "engine/time/routine.h"

class SpellVisualizerFactory final : public Component, public battle::ISpellVisualizerFactory {
 public:
  Ref<Object> lane;
  float laneHalf = 10;

  battle::ISpellVisualizer* CreateVisualizer(int cardId, Spell& spell) override;
  // What the battle screen asks of a card's picture before it is cast.
  const battle::ISpellVisualizer& GetSpellVisualizer(int cardId) const;
  Ref<Object> CreateDummyVisualizer(int cardId);  // none for cards that call units, and for storms

  void After(float seconds, std::function<void()> action) { Start(Wait(seconds, std::move(action))); }

 private:
  void EachFrame() override;
  Routine Wait(float seconds, std::function<void()> action);

  std::vector<std::unique_ptr<RadiusSpellVisualization>> all;
  std::vector<RadiusSpellVisualization*> atWork;
};
