// A text, list, map or record that may be null in a document. It behaves as if it were empty, so no null checks are
// needed, and is written as null again unless it was changed.
//
//   OrNull<std::string> ClanName;               // null
//   OrNull<std::vector<Card>> Cards = Empty;    // [], which some clients distinguish from null
#pragma once

#include <type_traits>
#include <utility>

#include "core/names.h"

namespace core {

struct EmptyValue {};
inline constexpr EmptyValue Empty;

template <class T>
class OrNull : public T {
 public:
  using Value = T;

  // Constrained, as that of std::string is in newer libraries, which would otherwise be preferred to this one.
  OrNull() requires std::is_default_constructible_v<T> : T(), given(false) {}
  OrNull(EmptyValue) : T() {}
  OrNull(const T& value) : T(value) {}
  OrNull(T&& value) : T(std::move(value)) {}
  using T::T;

  bool Given() const { return given; }

 private:
  bool given = true;
};

}  // namespace core
