/*
 * Cuts a text into parts that point into it, so it must outlive them.
 */
#include "core/split.h"

#include <algorithm>

namespace core {

std::vector<std::string_view> Split(std::string_view text, char mark) {
  std::vector<std::string_view> parts;
  // The <= makes "a," end in an empty part.
  for (size_t begin = 0; begin <= text.size();) {
    const size_t end = std::min(text.find(mark, begin), text.size());
    parts.push_back(text.substr(begin, end - begin));
    begin = end + 1;
  }
  return parts;
}

}  // namespace core
