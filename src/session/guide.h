// What the tutorial asks of the screens while it leads the player.
#pragma once

#include "shared_data/rules/enums.h"

struct TutorialGuide {
  Tutorial active = Tutorial::None;
  bool lostSecondMatch = false;
  bool inBattleHandholding = false;
  bool delayCardUI = false, delayKingdomBenefitUI = false, delayTimerUI = false;  // parts that appear later
};
