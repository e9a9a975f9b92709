// Whether a player's record fits the lesson that he is in: what it points at must be there. A lost reply, or another
// device, may have parted the two.
#pragma once

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

struct MetaRuleset;
struct Player;

struct TolvarkTutorialProvider {
  static bool TutorialStateIsValid(const MetaRuleset& rules, const Player& player, Tutorial currentTutorial,
                                   int currentStep, DateTime currentTime);
};
