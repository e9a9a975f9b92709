// What the player does that a tutorial may be waiting for.
//
//   TriggerTutorialEvent(Tutorial::TutorialFirstMatch, TutorialAction::UnitOne);
#pragma once

#include "session/guide.h"

enum class TutorialAction : int {
  None,
  Timeout,
  UnitOne,
  UnitTwo,
  UnitFour,
  ScrollToBase,
  ScrollToFight,
  StageFireball,
  PlayFireball,
  OpenKingdomBenefit,
  StageOrcThrasher,
  PlayOrcThrasher,
  DebugResetPlayer,
  ReceiveFirstTutorialChest,
  ReceiveSecondTutorialChest,
  FauxButtonPress,
  ChestUnlocked,
  ChestUnlockUIClosed,
  ChestUnlocking,
  ChestOpened,
  CardSwapped,
  CardUpgraded,
  CardPurchased,
  CardUpgradeUIClosed,
  MatchComplete,
  ReceivedTutorialGems,
  PlayerLogin,
};

void TriggerTutorialEvent(Tutorial tutorial, TutorialAction action);
void DidInMenu(TutorialAction action);  // for the tutorials there, whichever is going on
