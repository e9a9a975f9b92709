/*
 * Sorts the arguments into switches, options with a value, and others, and ends the process at the
 * first option that does not fit. The usage text doubles as the list of known options. Switches
 * are stored with an empty value, which is enough for Has.
 */
#include "core/command_line.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>

#include "core/files.h"
#include "core/format.h"

namespace core {
namespace {

// An option counts only where no letter follows it: "--out" is not found in "--output", but the
// search goes on behind that place.
bool Names(std::string_view usage, std::string_view option) {
  for (size_t at = usage.find(option); at != usage.npos; at = usage.find(option, at + 1)) {
    const std::string_view rest = usage.substr(at + option.size());
    if (rest.empty() || !std::isalpha(static_cast<unsigned char>(rest[0]))) return true;
  }
  return false;
}

}  // namespace

CommandLine::CommandLine(int count, char** values, const char* usage, std::initializer_list<std::string_view> switches)
    : usage(usage) {
  for (int i = 1; i < count; ++i) {
    const std::string_view word = values[i];
    if (!word.starts_with("--")) {
      others.emplace_back(word);
    } else if (std::ranges::find(switches, word) != switches.end()) {
      options.emplace(word, "");
    } else {
      if (word == "--help") std::fputs(usage, stdout), std::exit(0);
      if (!Names(usage, word)) Refuse(Format("unknown option: {0}", word));
      // The next word is taken as the value whatever it looks like, even if it begins with "--".
      if (++i == count) Refuse(Format("{0} lacks its value", word));
      // If an option is repeated, its last value counts.
      options.insert_or_assign(std::string(word), values[i]);
    }
  }
}

std::string CommandLine::Text(std::string_view option, std::string_view otherwise) const {
  const auto found = options.find(option);
  return found == options.end() ? std::string(otherwise) : found->second;
}

void CommandLine::LimitOthers(size_t most) const {
  if (others.size() > most) Refuse("unknown: " + others[most]);
}

void CommandLine::Refuse(std::string_view problem) const {
  std::fputs(Format("{0}\n{1}\n", usage, problem).c_str(), stderr);
  std::exit(2);
}

void CommandLine::RefuseNumber(std::string_view option, std::string_view text, NumberLimits limits) const {
  const NumberLimits none;
  std::string wanted = "a number";
  // A limit is named only if it is narrower than the default.
  if (limits.lowest > none.lowest) wanted += Format(" from {0}", limits.lowest);
  if (limits.highest < none.highest) wanted += Format(" to {0}", limits.highest);
  Refuse(Format("{0}: \"{1}\" is not {2}", option, text, wanted));
}

void WriteResult(const std::string& path, std::string_view content) {
  if (WriteFile(path, content)) return;
  // quick_exit does not promise to write out buffered output, so this is done first.
  std::fflush(stdout);
  std::fprintf(stderr, "%s cannot be written\n", path.c_str());
  std::quick_exit(1);  // other threads may still be running
}

}  // namespace core
