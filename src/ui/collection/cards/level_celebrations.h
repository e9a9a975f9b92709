// The celebrations of new levels. The caller decides what follows.
#pragma once

#include "app/parts/celebration.h"

// For a card whose new level is already in the player's record. `star`: where the experience flies from at the end.
struct CardLevelUpUI {
  Ref<Celebration> celebration;
  Ref<Rect> star;
};
CardLevelUpUI BuildCardLevelUp(Site at, int cardId, int experience);

// For a new level of the player, which may also unlock a kingdom. Levels count from 0.
Ref<Celebration> BuildLevelUp(Site at, int newLevel);
