// The arguments of a program: "--name value" and "--switch" in any order, and all others.
//
//   const CommandLine words(count, values, Usage, {"--all"});  // lists the switches; all other options take a value
//   const std::string folder = words.Text("--out", "sheets");
//   const int count = words.Number("--count", 1, {1, 100});
//   for (const std::string& name : words.others) ...
//
// The program prints its usage and exits if an option is unknown, lacks its value, or is not a number within its
// limits, and for --help.
#pragma once

#include <algorithm>
#include <charconv>
#include <initializer_list>
#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/names.h"

namespace core {

struct NumberLimits {
  double lowest = std::numeric_limits<double>::lowest(), highest = std::numeric_limits<double>::max();
};
constexpr NumberLimits PictureSides{1, 8192};  // in pixels

class CommandLine {
 public:
  CommandLine(int count, char** values, const char* usage, std::initializer_list<std::string_view> switches = {});

  bool Has(std::string_view option) const { return options.contains(option); }
  std::string Text(std::string_view option, std::string_view otherwise = "") const;
  template <class T>
  T Number(std::string_view option, T otherwise, NumberLimits limits = {}) const {
    return Has(option) ? Read<T>(option, Text(option), limits) : otherwise;
  }
  // Reads "720x1280" or "3,4" into any type that holds two numbers: words.Pair("--size", Vec2{720, 1280}).
  template <class Two>
  Two Pair(std::string_view option, Two numbers, NumberLimits limits = {}) const {
    if (!Has(option)) return numbers;
    const std::string text = Text(option);
    const size_t middle = std::min(text.find_first_of("x,"), text.size());
    auto& [first, second] = numbers;
    first = Read<std::remove_cvref_t<decltype(first)>>(option, text.substr(0, middle), limits);
    second =
        Read<std::remove_cvref_t<decltype(second)>>(option, text.substr(std::min(middle + 1, text.size())), limits);
    return numbers;
  }
  std::vector<std::string> others;  // in their original order
  template <class Names>
  void AllowOthers(const Names& known) const {  // refuses all that are not in this list
    for (const std::string& other : others)
      if (std::ranges::find(known, other) == std::ranges::end(known)) Refuse("unknown: " + other);
  }

  void LimitOthers(size_t most) const;  // refuses all beyond this number

  [[noreturn]] void Refuse(std::string_view problem) const;  // prints the usage and the problem, and exits with code 2

 private:
  template <class T>
  T Read(std::string_view option, std::string_view text, NumberLimits limits) const {
    T number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    const bool within = double(number) >= limits.lowest && double(number) <= limits.highest;
    if (error != std::errc() || stop != end || !within) RefuseNumber(option, text, limits);
    return number;
  }
  [[noreturn]] void RefuseNumber(std::string_view option, std::string_view text, NumberLimits limits) const;

  const char* usage;
  std::map<std::string, std::string, std::less<>> options;
};

// Writes a file that the program was asked for. If that fails, the program exits with code 1.
void WriteResult(const std::string& path, std::string_view content);

}  // namespace core
