/*
 * Checks the integer mathematics that the lockstep simulation builds on: division, roots, angles,
 * vectors, random numbers and the hash of the state. Fixed-point values count in thousandths, so
 * 1000 stands for 1. The expected numbers are exact, including those that rounding or overflow
 * moves away from the true value, because every participant has to get the same bits. Where a
 * result can be computed in a second, simpler way, as for roots and hashes, the test compares the
 * two.
 */
#include <gtest/gtest.h>

#include "lockstep/math/incremental_hash.h"
#include "lockstep/math/random_system.h"
#include "lockstep/math/vectors.h"

namespace lockstep {

constexpr int64_t Lowest = std::numeric_limits<int64_t>::min(), Highest = std::numeric_limits<int64_t>::max();

TEST(Arithmetic, HasNoUndefinedResults) {
  // In each row dividend = quotient * divisor + remainder, also for a divisor of 0, where the
  // whole dividend remains. The lowest number divided by -1 wraps to itself, since its opposite
  // does not fit in 64 bits.
  struct {
    int64_t dividend, divisor, quotient, remainder;
  } cases[] = {{7, 2, 3, 1}, {-7, 2, -3, -1}, {7, 0, 0, 7}, {Lowest, -1, Lowest, 0}, {5, -1, -5, 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(Div(c.dividend, c.divisor), c.quotient) << c.dividend << " / " << c.divisor;
    EXPECT_EQ(Remainder(c.dividend, c.divisor), c.remainder) << c.dividend << " % " << c.divisor;
  }
  // A step that is too large stops at zero instead of changing the sign, and the sign of the step
  // itself is ignored.
  EXPECT_EQ(MoveTowardsZero(-300, 500), 0);
  EXPECT_EQ(MoveTowardsZero(300, -100), 200);
  EXPECT_EQ(Truncated<int>(-3.9), -3);
  // Values out of range end at the nearest limit, and a value that is no number becomes 0.
  EXPECT_EQ(Truncated<int>(1e12), std::numeric_limits<int>::max());
  EXPECT_EQ(Truncated<int64_t>(-1e30), Lowest);
  EXPECT_EQ(Truncated<int64_t>(1e30), Highest);
  EXPECT_EQ(Truncated<int>(std::numeric_limits<double>::quiet_NaN()), 0);
}

// The reference iterations that define the roots, even where the result is not the true root.
int64_t IteratedRoot(int64_t number) {
  if (number == 0) return 0;
  // For 10 the root starts at 6, then (6 + 1) / 2 = 3, and as the next value is 3 again the loop
  // ends. For -10 it starts at -4 and the next value, -1, is not smaller, so -4 is the defined
  // result.
  int64_t root = number / 2 + 1;
  for (int64_t next; (next = (root + Div(number, root)) / 2) < root;) root = next;
  return root;
}
int64_t IteratedFixedRoot(int64_t number) {
  if (number == 0) return 0;
  // Number and root are both in thousandths, so the number is scaled by 1000 before it is divided.
  // For 4000 the steps are 3000, 2166, 2006 and 2000, which is the root of 4.
  int64_t root = number * 500 / 1000 + 1000;
  for (int64_t next; (next = (root + Div(number * 1000, root)) * 500 / 1000) < root;) root = next;
  return root;
}

TEST(Arithmetic, RootsMatchTheIteration) {
  // Highest / 1000 is the last number that can be multiplied by 1000 within 64 bits, so both sides
  // of that border are tried.
  for (const int64_t number : {Lowest, Lowest + 1, Highest, Highest - 1, Highest / 1000, Highest / 1000 + 1}) {
    EXPECT_EQ(ISqrt(number), IteratedRoot(number)) << number;
    EXPECT_EQ(ISqrtFixed(number), IteratedFixedRoot(number)) << number;
  }
  RandomSystem random;
  random.init_genrand(1);
  for (int i = 0; i < 100000; ++i) {
    // The two halves are drawn in separate statements, which fixes their order and so keeps the
    // numbers the same on each run.
    const uint64_t high = random.genrand_int32();
    const int64_t draw = static_cast<int64_t>(high << 32 | random.genrand_int32());
    // The shift by 0 to 63 spreads the numbers over all magnitudes and keeps the sign. Without it,
    // nearly all would be huge.
    const int64_t number = draw >> random.genrand_intToN(64);
    ASSERT_EQ(ISqrt(number), IteratedRoot(number)) << number;
    ASSERT_EQ(ISqrtFixed(number), IteratedFixedRoot(number)) << number;
  }
}

TEST(Trig, MatchesReferenceValues) {
  // Sines are in thousandths and cut off, not rounded: 30 degrees gives 499. Angles below 0 or
  // above 360 wrap around.
  struct {
    int degrees, sine, cosine;
  } turns[] = {{0, 0, 1000},      {30, 499, 866},   {90, 1000, 0},   {150, 499, -866},
               {200, -342, -939}, {300, -866, 499}, {-90, -1000, 0}, {450, 1000, 0}};
  for (const auto& c : turns) {
    EXPECT_EQ(Trig::Sin(c.degrees), c.sine) << c.degrees;
    EXPECT_EQ(Trig::Cos(c.degrees), c.cosine) << c.degrees;
  }
  // Angles are in thousandths of a degree and approximate: the diagonal gives 45271, not 45000.
  // These exact values are the contract, so a more precise formula would fail here.
  struct {
    int64_t y, x, angle;
  } arcs[] = {{0, 0, 0},
              {0, -5, 180000},
              {-5, 0, -90000},
              {1000, 1000, 45271},
              {1000, -1000, 134729},
              {-1000, 1000, -45271},
              {-1000, -1000, -134729},
              {2000, 1000, 63136}};
  for (const auto& c : arcs) EXPECT_EQ(Trig::Atan2Deg(c.y, c.x), c.angle) << c.y << ", " << c.x;
  // A cosine just above 1000, as rounding can produce, counts as 1000.
  for (const auto& [cosine, angle] : {std::pair{-1000, 180000}, {-500, 120000}, {0, 90000}, {1000, 0}, {1001, 0}})
    EXPECT_EQ(Trig::GetArcCosScaled(cosine), angle) << cosine;
}

TEST(Vectors, TruncateEachTermSeparately) {
  const Vector2Fixed a(5, 5), b(3000, -4000);
  EXPECT_EQ(a * a, 0);
  EXPECT_EQ(b.Length(), 5000);
  EXPECT_EQ(b.Normalized(), Vector2Fixed(600, -800));
  // The square 1024 is cut to 1 thousandth, whose root is 31, and 32 * 1000 / 31 = 1032. Short
  // vectors therefore do not get a length of exactly 1000.
  EXPECT_EQ(Vector2Fixed(32, 0).Normalized(), Vector2Fixed(1032, 0));  // its length is truncated to 31
  EXPECT_EQ(Vector2Fixed(0, 0).Normalized(), Vector2Fixed::Zero);
  // Division by zero gives zero and leaves the vector as the remainder, in line with Div and
  // Remainder.
  EXPECT_EQ(b / 0, Vector2Fixed::Zero);
  EXPECT_EQ(b % 0, b);
  EXPECT_EQ(1000 / Vector2Fixed(0, 500), Vector2Fixed(0, 2000));
  // Item by item: 3000 * 1000 / 2000 = 1500, and -4000 * 1000 / 3000 is cut towards zero to -1333.
  EXPECT_EQ(b / Vector2Fixed(2000, 3000), Vector2Fixed(1500, -1333));
  // The result takes the sign of the limit together with the smaller size, so 2000 against -2500
  // becomes -2000.
  EXPECT_EQ(Vector2Fixed(1000, 2000).Clamp({1500, -2500}), Vector2Fixed(1000, -2000));
  EXPECT_EQ(Vector2Fixed::Distance({0, 0}, b), 5000);
  // A heading is measured from the Y axis: straight towards negative X is -90000, where Atan2Deg
  // gives 180000.
  EXPECT_EQ(Vector2Fixed::Heading({}, {-1000, 0}), -90000);
  EXPECT_EQ(Vector2Fixed::Angle({1000, 0}, {0, 300}), 90000);
  EXPECT_EQ(Vector2Fixed(1.25f, -2.5f), Vector2Fixed(1250, -2500));
  EXPECT_EQ(Vector2Int(3, 5).DivRoundUp(2), Vector2Int(2, 3));
  // The true sum is 20000000000; less 5 * 4294967296 it is the number expected here.
  EXPECT_EQ(Vector2Int(100000, 100000).LengthSquared(), -1474836480);  // overflows 32 bits
}

TEST(Vectors, IterateOverTheirRectangleRowByRow) {
  std::vector<Vector2Fixed> points;
  // A vector is also the range of points from zero up to its corner, which is left out. X runs
  // fastest, a negative size counts downwards, and a size of 0 gives no points.
  for (const Vector2Fixed point : Vector2Fixed(2, -2)) points.push_back(point);
  EXPECT_EQ(points, (std::vector<Vector2Fixed>{{0, 0}, {1, 0}, {0, -1}, {1, -1}}));
  for (const Vector2Int point : Vector2Int(3, 0)) ADD_FAILURE() << point.ToString();
}

TEST(Vectors, SurviveARoundTrip) {
  struct {
    const char* text;
    bool valid;
    Vector2Fixed vector;
  } cases[] = {{"(1,2)", true, {1, 2}},
               {" ( 7 , -3 ) ", true, {7, -3}},
               {"(+4, 5)", true, {4, 5}},
               {"(1)", false, {}},
               {"1,2", false, {}},
               {"(1,2,3)", false, {}},
               {"(1,x)", false, {}},
               {"(+-1,2)", false, {}},
               {"(9223372036854775808, 0)", false, {}}};
  for (const auto& c : cases) {
    // Starts with a value that is not in the table, so that a failed parse is seen to reset the
    // vector to zero.
    Vector2Fixed vector(9, 9);
    EXPECT_EQ(Vector2Fixed::TryParse(c.text, vector), c.valid) << c.text;
    EXPECT_EQ(vector, c.vector) << c.text;
  }
  // The lowest number has no positive counterpart in 64 bits, so it cannot be read as digits first
  // and negated after.
  EXPECT_EQ(Vector2Fixed::Parse(Vector2Fixed(Lowest, 5).ToString()), Vector2Fixed(Lowest, 5));
  try {
    Vector2Int::Parse(" (3000000000, 1) ");
    FAIL();
  } catch (const std::invalid_argument& error) {
    // The message quotes the text without the spaces around it.
    EXPECT_STREQ(error.what(), "Vector2Int.Parse format invalid: (3000000000, 1)");
  }
}

TEST(RandomSystem, DrawsTheReferenceSequence) {
  RandomSystem random;
  EXPECT_EQ(random.genrand_int32(), 3499211612u);  // seeds itself on first use
  EXPECT_EQ(random.peek_state(), 1);
  // Draws the numbers 2 to 9999, as the first was taken above.
  for (int i = 2; i < 10000; ++i) random.genrand_int32();
  EXPECT_EQ(random.genrand_int32(), 4123659995u);  // the 10,000th number, as published for MT19937
  random.init_by_array(std::array{0x123u, 0x234u, 0x345u, 0x456u});
  // The whole state of 624 words counts as used up after seeding, so the next draw renews it.
  EXPECT_EQ(random.peek_state(), 624);
  EXPECT_EQ(random.genrand_int32(), 1067595299u);
  EXPECT_EQ(random.genrand_int32(), 955945823u);
}

TEST(RandomSystem, TreatsRangesAsUnsigned) {
  const auto first = [](auto draw) {  // the first number for this seed is 3499211612
    RandomSystem random;
    random.init_genrand(5489);
    return draw(random);
  };
  EXPECT_EQ(first([](auto& random) { return random.genrand_intToN(1); }), 0);
  // The remainder of 3499211612 by 1000 is 612. For 0 no remainder is taken, and as a signed int
  // the number is 3499211612 - 4294967296 = -795755684. For -1 the range is 4294967295, which
  // leaves it unchanged.
  EXPECT_EQ(first([](auto& random) { return random.genrand_intToN(1000); }), 612);
  EXPECT_EQ(first([](auto& random) { return random.genrand_intToN(0); }), -795755684);
  EXPECT_EQ(first([](auto& random) { return random.genrand_intToN(-1); }), -795755684);
  EXPECT_EQ(first([](auto& random) { return random.genrand_intOnInterval(3, 3); }), 3);
  // The size 2 - 5 + 1 = -2 is a huge unsigned range, so the number passes unchanged and 5 is
  // added.
  EXPECT_EQ(first([](auto& random) { return random.genrand_intOnInterval(5, 2); }), 5 - 795755684);
  // The interval has 20 values, the remainder of the draw by 20 is 12, and -10 + 12 = 2.
  EXPECT_EQ(first([](auto& random) { return random.genrand_intOnInterval(-10, 9); }), 2);
  EXPECT_EQ(first([](auto& random) { return random.RoundToIntRandomly(7, 4); }), 1);
  EXPECT_EQ(first([](auto& random) { return random.RoundToIntRandomly(7, 0); }), 0);
  RandomSystem dice;
  dice.init_genrand(3);
  for (int i = 0; i < 1000; ++i) {
    const int sum = dice.genrand_TwoDieRandom(3, 8);
    EXPECT_TRUE(3 <= sum && sum <= 8) << sum;
  }
}

TEST(StateHash, FoldsTheLowestByteFirst) {
  using FNVIncrementalHash::CalculateIncrementalHash, FNVIncrementalHash::OffsetBasis;
  // A second, plain form of the hash: each byte is mixed in by exclusive or before the
  // multiplication, which wraps at 64 bits. The first check below ties it to the known FNV-1a
  // value of the letter a.
  const auto bytes = [](std::initializer_list<uint8_t> values) {
    uint64_t hash = OffsetBasis;
    for (const uint8_t value : values) hash = (hash ^ value) * 0x100000001b3;
    return hash;
  };
  EXPECT_EQ(bytes({'a'}), 0xaf63dc4c8601ec8cu);
  EXPECT_EQ(CalculateIncrementalHash(true, OffsetBasis), bytes({1}));
  EXPECT_EQ(CalculateIncrementalHash(-1, OffsetBasis), bytes({255, 255, 255, 255}));
  EXPECT_EQ(CalculateIncrementalHash(0x01020304, OffsetBasis), bytes({4, 3, 2, 1}));
  // Tries both sides of each border and of its negative, where the number of significant bytes or
  // the sign changes. Small and large values have to give the same hash as folding their full
  // width byte by byte.
  for (const int64_t border : {int64_t{0}, int64_t{0x100}, int64_t{0x10000}, int64_t{0x800000}, int64_t{1} << 40})
    for (const int64_t value : {border - 1, border, -border - 1, -border}) {
      EXPECT_EQ(CalculateIncrementalHash(value, 12345), FNVIncrementalHash::FoldBytes<8>(value, 12345)) << value;
      EXPECT_EQ(CalculateIncrementalHash(static_cast<int>(value), 12345),
                FNVIncrementalHash::FoldBytes<4>(value, 12345));
    }
  EXPECT_EQ(CalculateIncrementalHash(int64_t{-2}, OffsetBasis), bytes({254, 255, 255, 255, 255, 255, 255, 255}));
  // X goes in before Y, each as eight bytes: 300 = 1 * 256 + 44 gives 44, then 1.
  EXPECT_EQ(CalculateIncrementalHash(Vector2Fixed(300, 0), OffsetBasis),
            bytes({44, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

}  // namespace lockstep
