#include "core/command_line.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>

namespace core {
namespace {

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
      if (word == "--help") ShowUsage(true);
      if (!Names(usage, word) || ++i == count) ShowUsage();
      options.insert_or_assign(std::string(word), values[i]);
    }
  }
}

std::string CommandLine::Text(std::string_view option, std::string_view otherwise) const {
  const auto found = options.find(option);
  return found == options.end() ? std::string(otherwise) : found->second;
}

void CommandLine::ShowUsage(bool wanted) const {
  std::fputs(usage, wanted ? stdout : stderr);
  std::exit(wanted ? 0 : 2);
}

}  // namespace core
