// The two vector types of a battle: Vector2Fixed holds real values times 1000, Vector2Int plain integers. Iterating
// over a vector yields all integer points between the origin and the vector, row by row, excluding the end.
#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "lockstep/math/arithmetic.h"
#include "lockstep/math/trig.h"

namespace lockstep {

// Holds the current point and a flag that is set once the last row is finished. The end is a null
// sentinel, so a range-for compares with nullptr instead of a second position. For (2, -2) it
// yields (0, 0), (1, 0), (0, -1) and (1, -1).
template <class Vector>
class RectanglePoints {
 public:
  // A zero coordinate makes the rectangle empty. Without this check, the walk would step past the
  // end and run on.
  explicit constexpr RectanglePoints(Vector end) : end(end), done(end.X == 0 || end.Y == 0) {}
  constexpr Vector operator*() const { return at; }
  constexpr RectanglePoints& operator++() {
    at.X += end.X > 0 ? 1 : -1;
    if (at.X != end.X) return *this;
    at.X = 0;
    at.Y += end.Y > 0 ? 1 : -1;
    done = at.Y == end.Y;
    return *this;
  }
  constexpr bool operator==(std::nullptr_t) const { return done; }

 private:
  Vector end, at{};
  bool done;
};

// The constructor takes integers as raw values but multiplies floats by 1000: (1, 1) is a
// thousandth in both coordinates, while (1.0f, 1.0f) equals One.
struct Vector2Fixed {
  int64_t X = 0;
  int64_t Y = 0;

  constexpr Vector2Fixed() = default;
  constexpr Vector2Fixed(std::integral auto x, std::integral auto y) : X(x), Y(y) {}
  constexpr Vector2Fixed(float x, float y) : X(Truncated<int64_t>(x * 1000)), Y(Truncated<int64_t>(y * 1000)) {}

  // Only declared here, because the type is still incomplete; the values follow after the struct.
  static const Vector2Fixed Zero, One, Right, Left, Up, Down;

  // Dividing both squares by 1000 keeps the scale: (3000, 4000) gives 9000 + 16000 = 25000, whose
  // fixed-point root is 5000. A coordinate of up to 31 adds nothing, since 31 * 31 is below 1000.
  constexpr int64_t LengthSquared() const { return X * X / 1000 + Y * Y / 1000; }
  int64_t Length() const { return ISqrtFixed(LengthSquared()); }
  Vector2Fixed Normalized() const;  // a vector of length 0 is returned as it is
  constexpr Vector2Fixed Abs() const { return {lockstep::Abs(X), lockstep::Abs(Y)}; }
  constexpr Vector2Fixed Clamp(Vector2Fixed values) const;  // clamps `values` to within plus or minus this vector
  // Both coordinates move by the same amount and stop at 0: (3000, -500) by 1000 gives (2000, 0).
  // The sign of the magnitude does not matter.
  constexpr Vector2Fixed MoveTowardsZero(int64_t magnitude) const {
    return {lockstep::MoveTowardsZero(X, magnitude), lockstep::MoveTowardsZero(Y, magnitude)};
  }
  // Checks upper bounds only, so (-5000, 0) is within (1000, 1000). The overload with min and max
  // checks both sides.
  constexpr bool WithinRangeInclusive(Vector2Fixed range) const { return X <= range.X && Y <= range.Y; }
  constexpr bool WithinRangeInclusive(Vector2Fixed min, Vector2Fixed max) const {
    return min.WithinRangeInclusive(*this) && WithinRangeInclusive(max);
  }
  constexpr bool WithinRangeExclusive(Vector2Fixed range) const { return X < range.X && Y < range.Y; }
  constexpr bool WithinRangeExclusive(Vector2Fixed min, Vector2Fixed max) const {
    return min.WithinRangeExclusive(*this) && WithinRangeExclusive(max);
  }
  // Zero counts as positive.
  constexpr bool IsPositive() const { return X >= 0 && Y >= 0; }
  constexpr Vector2Fixed SetX(int64_t x) const { return {x, Y}; }
  constexpr Vector2Fixed SetY(int64_t y) const { return {X, y}; }

  static int64_t Distance(Vector2Fixed a, Vector2Fixed b);
  static int64_t Heading(Vector2Fixed from, Vector2Fixed to);  // 0 is +Y, clockwise, in [-90000, 270000)
  static Vector2Fixed Ahead(int64_t heading);                  // the unit vector, to whole degrees
  static int64_t Angle(Vector2Fixed from, Vector2Fixed to);    // the angle between two directions

  // Compares X first and Y only on a tie, so the order of the fields matters. It does not compare
  // lengths.
  constexpr auto operator<=>(const Vector2Fixed&) const = default;
  int GetHashCode() const;
  std::string ToString() const;                      // "(X, Y)", with the raw values
  static Vector2Fixed Parse(std::string_view text);  // raises std::invalid_argument
  static bool TryParse(std::string_view text, Vector2Fixed& vector);

  constexpr auto begin() const { return RectanglePoints(*this); }
  constexpr std::nullptr_t end() const { return nullptr; }
};

inline constexpr Vector2Fixed Vector2Fixed::Zero{0, 0}, Vector2Fixed::One{1000, 1000}, Vector2Fixed::Right{1000, 0},
    Vector2Fixed::Left{-1000, 0}, Vector2Fixed::Up{0, 1000}, Vector2Fixed::Down{0, -1000};

constexpr Vector2Fixed operator+(Vector2Fixed a, Vector2Fixed b) { return {a.X + b.X, a.Y + b.Y}; }
constexpr Vector2Fixed operator-(Vector2Fixed a, Vector2Fixed b) { return {a.X - b.X, a.Y - b.Y}; }
constexpr Vector2Fixed operator-(Vector2Fixed a) { return {Negate(a.X), Negate(a.Y)}; }
// The dot product, with both terms scaled back and truncated on their own: (1500, 0) * (2000, 0)
// is 3000.
constexpr int64_t operator*(Vector2Fixed a, Vector2Fixed b) { return a.X * b.X / 1000 + a.Y * b.Y / 1000; }
// Divides coordinate by coordinate, and a divisor of 0 gives 0: (3000, 1000) / (2000, 0) is (1500,
// 0).
constexpr Vector2Fixed operator/(Vector2Fixed a, Vector2Fixed b) {
  return {Div(a.X * 1000, b.X), Div(a.Y * 1000, b.Y)};
}
// In the scalar operators of this type, i is a fixed-point number too: adding 1000 moves both
// coordinates by one unit.
constexpr Vector2Fixed operator+(Vector2Fixed a, int64_t i) { return {a.X + i, a.Y + i}; }
constexpr Vector2Fixed operator+(int64_t i, Vector2Fixed a) { return a + i; }
constexpr Vector2Fixed operator-(Vector2Fixed a, int64_t i) { return {a.X - i, a.Y - i}; }
constexpr Vector2Fixed operator-(int64_t i, Vector2Fixed a) { return {i - a.X, i - a.Y}; }
// Multiplying by 1000 changes nothing and doubling takes 2000; a plain 2 would leave two
// thousandths.
constexpr Vector2Fixed operator*(Vector2Fixed a, int64_t i) { return {a.X * i / 1000, a.Y * i / 1000}; }
constexpr Vector2Fixed operator*(int64_t i, Vector2Fixed a) { return a * i; }
constexpr Vector2Fixed operator/(Vector2Fixed a, int64_t i) { return {Div(a.X * 1000, i), Div(a.Y * 1000, i)}; }
constexpr Vector2Fixed operator/(int64_t i, Vector2Fixed a) { return {Div(i * 1000, a.X), Div(i * 1000, a.Y)}; }
// Needs no rescaling, as the remainder of two values with the same factor keeps it: 5500 % 2000 is
// 1500. With i = 0, the vector comes back unchanged.
constexpr Vector2Fixed operator%(Vector2Fixed a, int64_t i) { return {Remainder(a.X, i), Remainder(a.Y, i)}; }
constexpr Vector2Fixed operator%(int64_t i, Vector2Fixed a) { return {Remainder(i, a.X), Remainder(i, a.Y)}; }
constexpr Vector2Fixed& operator+=(Vector2Fixed& a, Vector2Fixed b) { return a = a + b; }
constexpr Vector2Fixed& operator-=(Vector2Fixed& a, Vector2Fixed b) { return a = a - b; }

// (3000, 4000) has length 5000 and becomes (600, 800). A short vector such as (31, 0) has length
// 0, and dividing by that would turn it into (0, 0), hence the check.
inline Vector2Fixed Vector2Fixed::Normalized() const {
  const int64_t length = Length();
  return length < 1 ? *this : *this / length;
}
constexpr Vector2Fixed Vector2Fixed::Clamp(Vector2Fixed values) const {
  // Makes the signs of the limits irrelevant: (-2000, 1000).Clamp((5000, -300)) is (2000, -300).
  const Vector2Fixed half = Abs();
  return {lockstep::Clamp(values.X, Negate(half.X), half.X), lockstep::Clamp(values.Y, Negate(half.Y), half.Y)};
}

// Grid coordinates: plain 32-bit integers, not fixed-point.
struct Vector2Int {
  int X = 0;
  int Y = 0;

  constexpr Vector2Int() = default;
  constexpr Vector2Int(int x, int y) : X(x), Y(y) {}
  // Cuts toward zero: 1.9f becomes 1 and -1.9f becomes -1.
  constexpr Vector2Int(float x, float y) : X(Truncated<int>(x)), Y(Truncated<int>(y)) {}

  static const Vector2Int Zero, One, Right, Left, Up, Down;

  // Fits into 32 bits as long as both coordinates stay within plus or minus 32767; larger ones can
  // make the sum wrap.
  constexpr int LengthSquared() const { return X * X + Y * Y; }
  int Length() const { return static_cast<int>(ISqrt(LengthSquared())); }
  Vector2Int Normalized() const;
  void Normalize() { *this = Normalized(); }
  Vector2Int DivRoundUp(int divisor) const;
  constexpr Vector2Int Abs() const { return {X < 0 ? -X : X, Y < 0 ? -Y : Y}; }
  Vector2Int Clamp(Vector2Int values) const;  // clamps `values` to within plus or minus this vector
  Vector2Int MoveTowardsZero(int magnitude) const;
  constexpr bool WithinRangeInclusive(Vector2Int range) const { return X <= range.X && Y <= range.Y; }
  constexpr bool WithinRangeInclusive(Vector2Int min, Vector2Int max) const {
    return min.WithinRangeInclusive(*this) && WithinRangeInclusive(max);
  }
  constexpr bool WithinRangeExclusive(Vector2Int range) const { return X < range.X && Y < range.Y; }
  constexpr bool WithinRangeExclusive(Vector2Int min, Vector2Int max) const {
    return min.WithinRangeExclusive(*this) && WithinRangeExclusive(max);
  }
  constexpr bool IsPositive() const { return X >= 0 && Y >= 0; }
  constexpr Vector2Int SetX(int x) const { return {x, Y}; }
  constexpr Vector2Int SetY(int y) const { return {X, y}; }

  static int Distance(Vector2Int a, Vector2Int b);

  constexpr auto operator<=>(const Vector2Int&) const = default;
  int GetHashCode() const;
  std::string ToString() const;
  static Vector2Int Parse(std::string_view text);  // raises std::invalid_argument
  static bool TryParse(std::string_view text, Vector2Int& vector);

  constexpr auto begin() const { return RectanglePoints(*this); }
  constexpr std::nullptr_t end() const { return nullptr; }
};

inline constexpr Vector2Int Vector2Int::Zero{0, 0}, Vector2Int::One{1, 1}, Vector2Int::Right{1, 0},
    Vector2Int::Left{-1, 0}, Vector2Int::Up{0, 1}, Vector2Int::Down{0, -1};

// Computing in 64 bits brings the rules of Div to grid vectors: a divisor of 0 gives 0, and the
// lowest int divided by -1 wraps back to the lowest int instead of being undefined.
constexpr int DivInt(int dividend, int divisor) { return static_cast<int>(Div(dividend, divisor)); }
constexpr int RemainderInt(int dividend, int divisor) { return static_cast<int>(Remainder(dividend, divisor)); }

constexpr Vector2Int operator+(Vector2Int a, Vector2Int b) { return {a.X + b.X, a.Y + b.Y}; }
constexpr Vector2Int operator-(Vector2Int a, Vector2Int b) { return {a.X - b.X, a.Y - b.Y}; }
// The dot product without any rescaling: (1, 2) * (3, 4) is 11.
constexpr int operator*(Vector2Int a, Vector2Int b) { return a.X * b.X + a.Y * b.Y; }
constexpr Vector2Int operator/(Vector2Int a, Vector2Int b) { return {DivInt(a.X, b.X), DivInt(a.Y, b.Y)}; }
constexpr Vector2Int operator+(Vector2Int a, int i) { return {a.X + i, a.Y + i}; }
constexpr Vector2Int operator+(int i, Vector2Int a) { return a + i; }
constexpr Vector2Int operator-(Vector2Int a, int i) { return {a.X - i, a.Y - i}; }
constexpr Vector2Int operator-(int i, Vector2Int a) { return {i - a.X, i - a.Y}; }
constexpr Vector2Int operator*(Vector2Int a, int i) { return {a.X * i, a.Y * i}; }
constexpr Vector2Int operator*(int i, Vector2Int a) { return a * i; }
constexpr Vector2Int operator/(Vector2Int a, int i) { return {DivInt(a.X, i), DivInt(a.Y, i)}; }
constexpr Vector2Int operator/(int i, Vector2Int a) { return {DivInt(i, a.X), DivInt(i, a.Y)}; }
// The result takes the sign of the dividend: (-7, 7) % 4 is (-3, 3).
constexpr Vector2Int operator%(Vector2Int a, int i) { return {RemainderInt(a.X, i), RemainderInt(a.Y, i)}; }
constexpr Vector2Int operator%(int i, Vector2Int a) { return {RemainderInt(i, a.X), RemainderInt(i, a.Y)}; }

}  // namespace lockstep

// Lets vectors serve as keys of unordered containers. A negative hash code converts to a large
// size_t, the same one for equal vectors.
template <>
struct std::hash<lockstep::Vector2Fixed> {
  size_t operator()(const lockstep::Vector2Fixed& vector) const { return vector.GetHashCode(); }
};
// Different vectors can collide: (1, 2) and (0, 33) both hash to 33, so a container also relies on
// the defaulted comparison for equality.
template <>
struct std::hash<lockstep::Vector2Int> {
  size_t operator()(const lockstep::Vector2Int& vector) const { return vector.GetHashCode(); }
};
