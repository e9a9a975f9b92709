// How the collections print an element: numbers in decimal, booleans as True and False, empty optionals and null
// pointers as an empty string, and anything else by its ToString.
#pragma once

#include <string>
#include <type_traits>

namespace lockstep {

template <class T>
std::string TextOf(const T& value) {
  if constexpr (std::is_same_v<T, bool>) {
    return value ? "True" : "False";
  } else if constexpr (std::is_arithmetic_v<T>) {
    return std::to_string(value);
  } else if constexpr (std::is_convertible_v<T, std::string>) {
    return value;
  } else if constexpr (requires { value.ToString(); }) {
    return value.ToString();
  } else {
    return value ? TextOf(*value) : std::string();
  }
}

}  // namespace lockstep
