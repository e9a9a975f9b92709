// The celebrations of new levels. Whoever opens one also decides what follows.
#pragma once

#include "app/parts/feast.h"

// For a card that has reached the level in the player's record. `star`: the experience that flies out of it at the end.
struct CardLevelUpUI {
  Ref<Feast> feast;
  Ref<Rect> star;
};
CardLevelUpUI BuildCardLevelUp(Site at, int cardId, int experience);

// So has the player; with it may come a kingdom. Levels count from 0.
Ref<Feast> BuildLevelUp(Site at, int newLevel);
