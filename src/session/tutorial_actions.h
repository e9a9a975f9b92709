// Actions of the player that a tutorial may be waiting for.
//
//   TriggerTutorialEvent(TutorialAction::UnitOne);
#pragma once

#include "session/guide.h"

enum class TutorialAction : int {
  None,  // a battle begins
  UnitOne,
  UnitTwo,
  ScrollToBase,
  PlayFireball,
  PlayOrcThrasher,
  MatchComplete,
  ReceiveTutorialChest,
  ReceivedTutorialGems,
};

void TriggerTutorialEvent(TutorialAction action);
