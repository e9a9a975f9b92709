// Checks whether a player's record matches the current tutorial step: everything that the step refers to must exist. It
// can be missing after a lost reply, or if the player has switched devices.
#pragma once

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

struct MetaRuleset;
struct Player;

struct TolvarkTutorialProvider {
  static constexpr int GemsReceived = 8, TutorialOver = 99;  // steps that both client and server store

  static bool TutorialStateIsValid(const MetaRuleset& rules, const Player& player, Tutorial currentTutorial,
                                   int currentStep, DateTime currentTime);
};
