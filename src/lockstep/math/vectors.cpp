/*
 * Implements the vector operations that need roots, angles, hashes or text. Distances use the
 * integer root, headings and angles go through Trig, and hash codes come from a Tuple of both
 * coordinates. Parse and TryParse share one path, which trims the text, strips the parentheses,
 * splits at the first comma and reads both halves; they differ only in how they report a failure.
 */
#include "lockstep/math/vectors.h"

#include <charconv>
#include <optional>
#include <stdexcept>

#include "lockstep/collections/tuple.h"

namespace lockstep {
namespace {

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  const size_t first = text.find_first_not_of(blanks);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

template <class Whole>
std::optional<Whole> ParseWhole(std::string_view text) {
  text = Trimmed(text);
  // from_chars accepts no plus sign. A text with a minus keeps its plus, so "+-5" fails instead of
  // being read as -5.
  if (text.starts_with('+') && text.find('-') == text.npos) text.remove_prefix(1);
  Whole value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // Leftover characters fail just like overflow does, which also rejects "12a" and a second comma
  // in the y part.
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return value;
}

template <class Vector>
std::optional<Vector> ParseVector(std::string_view text) {
  text = Trimmed(text);
  // The shortest vector, "(1,2)", has five characters.
  if (text.size() <= 4 || !text.starts_with('(') || !text.ends_with(')')) return {};
  text = text.substr(1, text.size() - 2);
  const size_t comma = text.find(',');
  if (comma == text.npos) return {};
  const auto x = ParseWhole<decltype(Vector::X)>(text.substr(0, comma));
  const auto y = ParseWhole<decltype(Vector::Y)>(text.substr(comma + 1));
  if (!x || !y) return {};
  return Vector(*x, *y);
}

template <class Vector>
Vector ParseOrRaise(std::string_view text, const char* name) {
  if (const auto vector = ParseVector<Vector>(text)) return *vector;
  throw std::invalid_argument(std::string(name) + ".Parse format invalid: " + std::string(Trimmed(text)));
}

}  // namespace

int64_t Vector2Fixed::Distance(Vector2Fixed a, Vector2Fixed b) {
  const Vector2Fixed way = b - a;
  // The raw squares carry a factor of 1000 * 1000, whose root is the 1000 of fixed-point: a way of
  // (3000, 4000) gives 5000.
  return ISqrt(way.X * way.X + way.Y * way.Y);
}

int64_t Vector2Fixed::Heading(Vector2Fixed from, Vector2Fixed to) {
  // Atan2Deg counts counterclockwise from +X, hence the subtraction. A target straight toward +X
  // gives 90000, and so do two equal points.
  return 90000 - Trig::Atan2Deg(to.Y - from.Y, to.X - from.X);
}

Vector2Fixed Vector2Fixed::Ahead(int64_t heading) {
  // Drops the fraction of a degree: 90999 is looked up as 90.
  const int degrees = static_cast<int>(heading / 1000);
  return {Trig::Sin(degrees), Trig::Cos(degrees)};
}

int64_t Vector2Fixed::Angle(Vector2Fixed from, Vector2Fixed to) {
  // Rounding can push the product past 1000: (32, 0) has length 31 and normalizes to (1032, 0).
  // The clamp keeps the cosine within the table. A zero vector gives cosine 0 and so 90000.
  return Trig::GetArcCosScaled(lockstep::Clamp(from.Normalized() * to.Normalized(), -1000, 1000));
}

int Vector2Fixed::GetHashCode() const { return Tuple(X, Y).GetHashCode(); }

std::string Vector2Fixed::ToString() const { return "(" + std::to_string(X) + ", " + std::to_string(Y) + ")"; }

Vector2Fixed Vector2Fixed::Parse(std::string_view text) { return ParseOrRaise<Vector2Fixed>(text, "Vector2Fixed"); }

bool Vector2Fixed::TryParse(std::string_view text, Vector2Fixed& vector) {
  const auto parsed = ParseVector<Vector2Fixed>(text);
  // A failed parse overwrites the vector with Zero.
  vector = parsed.value_or(Zero);
  return parsed.has_value();
}

Vector2Int Vector2Int::Normalized() const {
  const int length = Length();
  // Whole division: (5, 0) becomes (1, 0), but (3, 4) becomes (0, 0).
  return length < 1 ? *this : *this / length;
}

Vector2Int Vector2Int::DivRoundUp(int divisor) const {
  return {static_cast<int>(lockstep::DivRoundUp(X, divisor)), static_cast<int>(lockstep::DivRoundUp(Y, divisor))};
}

// The results below pass through a 32-bit float, so large coordinates lose precision beyond 24 bits.
Vector2Int Vector2Int::Clamp(Vector2Int values) const {
  const Vector2Int half = Abs();
  return {static_cast<float>(lockstep::Clamp(values.X, -half.X, half.X)),
          static_cast<float>(lockstep::Clamp(values.Y, -half.Y, half.Y))};
}

Vector2Int Vector2Int::MoveTowardsZero(int magnitude) const {
  return {static_cast<float>(lockstep::MoveTowardsZero(X, magnitude)),
          static_cast<float>(lockstep::MoveTowardsZero(Y, magnitude))};
}

// In whole units, rounded down: from (0, 0) to (1, 1) is 1.
int Vector2Int::Distance(Vector2Int a, Vector2Int b) { return (b - a).Length(); }

// X times 31 plus Y, so (1, 2) gives 33.
int Vector2Int::GetHashCode() const { return Tuple(X, Y).GetHashCode(); }

std::string Vector2Int::ToString() const { return "(" + std::to_string(X) + ", " + std::to_string(Y) + ")"; }

Vector2Int Vector2Int::Parse(std::string_view text) { return ParseOrRaise<Vector2Int>(text, "Vector2Int"); }

bool Vector2Int::TryParse(std::string_view text, Vector2Int& vector) {
  const auto parsed = ParseVector<Vector2Int>(text);
  vector = parsed.value_or(Zero);
  return parsed.has_value();
}

}  // namespace lockstep
