// Replaces the visual effects of spells with plain shapes: an outline of the area, a ring under each affected unit, a
// line for each jump of lightning. They show what really happens where an effect might hide it.
#pragma once

#include <memory>
#include <vector>

#include "battle/simulation/context/hooks.h"
#include "engine/object/component.h"

class MockSpellVisualizerFactory final : public Component, public battle::ISpellVisualizerFactory {
 public:
  battle::ISpellVisualizer* CreateVisualizer(int cardId, battle::Spell& spell) override;

 private:
  std::vector<std::unique_ptr<battle::ISpellVisualizer>> all;  // a spell may call its own until the battle ends
};
