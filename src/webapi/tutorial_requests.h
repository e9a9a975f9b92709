// The player's progress in the tutorials, which the server keeps.
#pragma once

#include "engine/object/ref.h"
#include "shared_data/rules/enums.h"

struct UpdateTutorialWebRequest {
  static void Send(Tutorial currentTutorial, int completedActions);
};

struct FixTutorialWebRequest {
  static void Send(Tutorial currentTutorial, int completedActions);  // ends in a restart
};

struct AwardTutorialChestWebRequest {
  static void Send(int tutorialChestNumber);  // 1 or 2
};

struct AwardTutorialGemsWebRequest {
  static void Send(Ref<Rect> from);  // where the gems fly from
};
