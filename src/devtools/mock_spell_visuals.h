// Replaces the visual effects of spells with plain shapes: an outline of the area, a ring under each affected unit, and
// a line for each jump of lightning. They show exactly what the simulation does.
#pragma once

#include <memory>
#include <vector>

#include "battle/simulation/context/hooks.h"
#include "engine/object/component.h"

class MockSpellVisualizerFactory final : public Component, public battle::ISpellVisualizerFactory {
 public:
  battle::ISpellVisualizer* CreateVisualizer(int cardId, battle::Spell& spell) override;

 private:
  // Kept until the battle ends, as spells may use them until then.
  std::vector<std::unique_ptr<battle::ISpellVisualizer>> all;
};
