// Each player may activate one rune once in a battle, for mana and within a time window.
#pragma once

#include <array>

#include "battle/simulation/names.h"
#include "core/event.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class RuneFactory {
 public:
  std::array<bool, 2> runePlayed{};
  std::array<int, 2> runeActivationMsRemaining{};  // left of the display

  explicit RuneFactory(GameSimulationContext& context) : context(context) {}
  void Initialize();
  void PlayRune(int playerIndex);  // does nothing if the rune may not be played now

 private:
  class RuneActivationCounter;  // ends the display

  GameSimulationContext& context;
};

}  // namespace battle
