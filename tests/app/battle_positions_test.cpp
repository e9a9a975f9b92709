/*
 * A thousand battle units make one scene unit; height is dropped going back.
 */
#include "app/battle_positions.h"

#include <gtest/gtest.h>

TEST(BattlePositions, LieFlatInTheScene) {
  EXPECT_EQ(ToVector3({1500, -250}), (engine::Vec3{1.5f, 0, -0.25f}));
  EXPECT_EQ(ToVector2Fixed({1.25f, 5, -2.5f}), lockstep::Vector2Fixed(1250, -2500));
}
