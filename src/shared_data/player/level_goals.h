// The goals for reaching a player level, which counts from 0.
#pragma once

#include "shared_data/rules/enums.h"

struct LevelGoal {
  AchievementId id;
  int level;
};
inline constexpr LevelGoal LevelGoals[] = {
    {AchievementId::LevelA, 3}, {AchievementId::LevelB, 6}, {AchievementId::LevelC, 9}};
