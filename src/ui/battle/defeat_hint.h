// A piece of advice after a defeat, based on what was on the field at the end, and the place in the menu where the
// player can follow it.
#pragma once

#include <string>

#include "ui/battle/seat.h"

struct DefeatHint {
  std::string key;      // text key
  std::string label;    // label of the button
  std::string leadsTo;  // destination in the menu (IMainMenu::DoAppNavigation)
};
// Avoids repeating `last`, if there is any other advice.
DefeatHint AdviceFor(const Seat& seat, std::string_view last);
