// Lets each player activate one rune per battle, for mana and within a time window.
#pragma once

#include <array>

#include "battle/simulation/names.h"
#include "core/event.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class RuneFactory {
 public:
  std::array<bool, 2> runePlayed{};
  std::array<int, 2> runeActivationMsRemaining{};  // how much longer the activation is displayed

  explicit RuneFactory(GameSimulationContext& context) : context(context) {}
  void Initialize();
  void PlayRune(int playerIndex);  // does nothing if the rune cannot be played now

 private:
  class RuneActivationCounter;  // ends the display of an activation

  GameSimulationContext& context;
};

}  // namespace battle
