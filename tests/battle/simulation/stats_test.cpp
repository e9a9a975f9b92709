/*
 * Checks the numbers a unit is built from: modifiers that must return to their base value once
 * their changes are undone, and stats derived from a rule's key-value map. The stat tests build a
 * rule with FootmanRule and hand it to the stat constructors together with a player index, so no
 * battle runs. Only the last test sets up a battle, because it checks the error that an incomplete
 * rule causes there.
 */
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

TEST(StatModifiers, RevertExactly) {
  IntModifier whole(7);
  // Multipliers count in thousandths: 7 * 500 / 1000 is 3.5 and gives 3, while -7 gives -3, so
  // results are cut towards zero. The base is kept apart from the result, which is why the revert
  // is exact.
  whole.AddMultiplier(-500);
  EXPECT_EQ(whole, 3);
  whole.SetNewBaseStat(-7);
  EXPECT_EQ(whole, -3);
  whole.SubtractMultiplier(-500);
  EXPECT_EQ(whole, -7);

  LongModifier neverNegative(100);
  // The plain formula would give 100 * -200 / 1000 = -20. Only the result stops at 0, not the
  // stored sum, or the subtraction below could not return to 100.
  neverNegative.AddMultiplier(-1200);
  EXPECT_EQ(neverNegative, 0);
  neverNegative.SubtractMultiplier(-1200);
  EXPECT_EQ(neverNegative, 100);

  LongMultiplicativeModifier compound(1000);
  compound.AddMultiplier(500);
  compound.AddMultiplier(500);
  EXPECT_EQ(compound, 2250);
  compound.AddDivisor(1000);
  EXPECT_EQ(compound, 0);
  compound.SubtractDivisor(1000);
  // A multiplier of 300 was never added, so removing it must change nothing.
  compound.SubtractMultiplier(300);
  EXPECT_EQ(compound, 2250);
  EXPECT_THROW(compound.AddMultiplier(-1), std::out_of_range);
  EXPECT_THROW(compound.AddDivisor(1001), std::out_of_range);

  DurationModifier duration(1000);
  duration.DecreaseDurationWithMultiplier(500);
  EXPECT_EQ(duration, 666);
  // The sum is now -500. A positive sum divides, 1000 * 1000 / 1500 = 666, but a negative one
  // multiplies, 1000 * 1500 / 1000 = 1500.
  duration.DecreaseDurationWithMultiplier(-1000);
  EXPECT_EQ(duration, 1500);
  duration.DecreaseDurationWithMultiplier(500);
  EXPECT_EQ(duration, 1000);

  StackableBoolModifier stacked(false);
  stacked.SetValue(true);
  stacked.SetValue(true);
  stacked.UnsetValue();
  EXPECT_TRUE(stacked);
  stacked.UnsetValue();
  EXPECT_FALSE(stacked);
  EXPECT_THROW(stacked.UnsetValue(), std::logic_error);
  EXPECT_THROW(stacked.SetValue(false), std::logic_error);
}

TEST(UnitStats, FlagsAndDefaultsFollowTheRule) {
  struct {
    const char* what;
    int player;
    std::map<std::string, int> rule;
    // The flags are bit sums: player 1's flyer has 10 = 2 + 8, and attacking flyers adds 8 to the
    // search flags, 5 + 8 = 13.
    int objectFlags, searchFlags, minimumMoveSpeed;
  } cases[] = {
      {"on the ground", 0, {}, 5, 6, 300},
      {"flying", 1, {{"isFlying", 1}}, 10, 5, 300},
      {"can attack flyers", 1, {{"canAttackFlying", 1}}, 6, 13, 300},
      {"a wisp, regardless of other keys", 0, {{"isWisp", 1}, {"isFlying", 1}}, 17, 6, 300},
      {"untargetable", 0, {{"isNotTargetable", 1}}, 4, 6, 300},
      {"a titan", 0, {{"isTitan", 1}}, 5, 6, 600},
      {"a titan with a speed of its own", 0, {{"isTitan", 1}, {"minimumMoveSpeed", 50}}, 5, 6, 50},
  };
  for (const auto& c : cases) {
    const UnitRule rule = FootmanRule(1, c.rule);
    const UnitStats stats{.playerIndex = c.player};
    EXPECT_EQ(SpatialStat(rule, stats).unitObjectFlags, c.objectFlags) << c.what;
    EXPECT_EQ(TargetSearchStat(rule, stats).targetSearchFlags, c.searchFlags) << c.what;
    EXPECT_EQ(MovementStat(rule, stats).minimumMoveSpeed, c.minimumMoveSpeed) << c.what;
  }
}

TEST(UnitStats, SimultaneousAttacksCanDiffer) {
  const UnitRule rule = FootmanRule(1, {{"numberOfAttacks", 2},
                                        {"attackDuration1", 5},  // ignored without durationUntilDamage1
                                        {"attackRange2", 3000},
                                        {"attackPositionOffsetsX2", 100},
                                        {"attackPositionOffsetsY2", -200}});
  const MultipleAttackStat red(rule, {.playerIndex = 0}), blue(rule, {.playerIndex = 1});
  EXPECT_TRUE(red.multiAttackOneTarget);
  ASSERT_EQ(red.attacks.size(), 2u);
  EXPECT_EQ(red.attacks[0].attackDuration, 1000);
  EXPECT_EQ(red.attacks[0].attackRange, 1000);
  EXPECT_EQ(red.attacks[1].attackRange, 3000);
  EXPECT_EQ(red.attacks[0].positionOffset, Vector2Fixed(0, 0));
  EXPECT_EQ(red.attacks[1].positionOffset, Vector2Fixed(100, -200));
  // Offsets are mirrored on both axes for player 1.
  EXPECT_EQ(blue.attacks[1].positionOffset, Vector2Fixed(-100, 200));
}

TEST(UnitStats, ErrorsNameMissingValues) {
  SmallBattle battle;
  battle.AddUnit(77).Damage = "Line";
  try {
    battle.Start().Spawn(0, 77, {0, 0});
    FAIL() << "a line without a length";
  } catch (const std::exception& fault) {
    EXPECT_NE(std::string(fault.what()).find("Unit 77"), std::string::npos) << fault.what();
    EXPECT_NE(std::string(fault.what()).find("lineLength"), std::string::npos) << fault.what();
  }
}

}  // namespace
}  // namespace battle
