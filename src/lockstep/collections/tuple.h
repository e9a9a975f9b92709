// Immutable tuples that are compared, ordered and hashed item by item, optionally with the caller's comparer. The
// eighth item is itself a tuple, which holds all further ones.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <tuple>
#include <type_traits>

#include "lockstep/collections/text_of.h"

namespace lockstep {

template <class... Items>
class Tuple;

template <class T>
constexpr bool IsTuple = false;
template <class... Items>
constexpr bool IsTuple<Tuple<Items...>> = true;

// An absent item (an empty std::optional or a null pointer) hashes to 0 and sorts first.
struct DefaultComparer {
  template <class T>
  bool Equals(const T& a, const T& b) const {
    return a == b;
  }
  template <class T>
  int Compare(const T& a, const T& b) const {
    const auto order = std::compare_three_way()(a, b);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
  }
  template <class T>
  int GetHashCode(const T& item) const {
    if constexpr (std::is_integral_v<T> && sizeof(T) <= 4) {
      return static_cast<int>(item);
    } else if constexpr (std::is_integral_v<T>) {
      return static_cast<int>(item) ^ static_cast<int>(item >> 32);
    } else if constexpr (requires { item.GetHashCode(); }) {
      return item.GetHashCode();
    } else if constexpr (requires { item ? GetHashCode(*item) : 0; }) {
      return item ? GetHashCode(*item) : 0;
    } else {
      return static_cast<int>(std::hash<T>()(item));
    }
  }
};

template <class... Items>
class Tuple {
  static_assert(1 <= sizeof...(Items) && sizeof...(Items) <= 8);
  static_assert(sizeof...(Items) < 8 || IsTuple<std::tuple_element_t<sizeof...(Items) - 1, std::tuple<Items...>>>,
                "The last element of an eight element tuple must be a Tuple.");

 public:
  explicit constexpr Tuple(Items... values) : items(std::move(values)...) {}

  template <size_t Number>  // counted from 1; item 8 is the tuple of the rest
  constexpr const auto& Item() const {
    return std::get<Number - 1>(items);
  }

  // Stops at the first unequal pair.
  template <class Comparer = DefaultComparer>
  bool Equals(const Tuple& other, const Comparer& comparer = {}) const {
    return [&]<size_t... I>(std::index_sequence<I...>) {
      return (comparer.Equals(std::get<I>(items), std::get<I>(other.items)) && ...);
    }
    (std::index_sequence_for<Items...>());
  }
  template <class Comparer = DefaultComparer>
  int CompareTo(const Tuple& other, const Comparer& comparer = {}) const {
    int order = 0;
    [&]<size_t... I>(std::index_sequence<I...>) {
      (void)((order = comparer.Compare(std::get<I>(items), std::get<I>(other.items))) || ...);
    }
    (std::index_sequence_for<Items...>());
    return order;
  }
  template <class Comparer = DefaultComparer>
  constexpr int GetHashCode(const Comparer& comparer = {}) const {
    return std::apply(
        [&](const Items&... item) {
          int hash = 0;  // starts at 0, so the hash of a single item is that item's own
          ((hash = hash * 31 + comparer.GetHashCode(item)), ...);
          return hash;
        },
        items);
  }
  std::string ToString() const {
    return std::apply([](const auto& first,
                         const auto&... others) { return "(" + (TextOf(first) + ... + (", " + TextOf(others))) + ")"; },
                      items);
  }

  bool operator==(const Tuple& other) const { return Equals(other); }
  std::strong_ordering operator<=>(const Tuple& other) const { return CompareTo(other) <=> 0; }

 private:
  std::tuple<Items...> items;
};

// Takes up to eight items. The eighth is wrapped in a tuple of its own.
template <class... Items>
constexpr auto CreateTuple(Items... items) {
  static_assert(sizeof...(Items) <= 8);
  if constexpr (sizeof...(Items) < 8) {
    return Tuple<Items...>(std::move(items)...);
  } else {
    return [](auto a, auto b, auto c, auto d, auto e, auto f, auto g, auto h) {
      return Tuple(std::move(a), std::move(b), std::move(c), std::move(d), std::move(e), std::move(f), std::move(g),
                   Tuple(std::move(h)));
    }(std::move(items)...);
  }
}

}  // namespace lockstep
