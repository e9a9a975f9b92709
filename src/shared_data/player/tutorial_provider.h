// Checks whether a player's record fits the current lesson: everything the lesson points at must exist. A lost reply or
// another device may have separated the two.
#pragma once

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

struct MetaRuleset;
struct Player;

struct TolvarkTutorialProvider {
  static bool TutorialStateIsValid(const MetaRuleset& rules, const Player& player, Tutorial currentTutorial,
                                   int currentStep, DateTime currentTime);
};
