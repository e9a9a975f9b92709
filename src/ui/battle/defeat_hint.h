// A piece of advice after a defeat, based on what was on the field at the end, and the place in the menu where the
// player can follow it.
#pragma once

#include <string>

#include "ui/battle/seat.h"

struct DefeatHint {
  std::string key;      // of its text
  std::string label;    // of the button that leads on
  std::string leadsTo;  // a place in the menu (IMainMenu::DoAppNavigation)
};
// Not the last one given, if there is another.
DefeatHint AdviceFor(const Seat& seat, std::string_view last);
