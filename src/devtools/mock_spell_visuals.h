// Stand-ins for the pictures of spells: what a spell reaches as a plain shape, a ring under each unit that it holds, a
// line along each jump of lightning. They show what really happens where an effect may hide it.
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
