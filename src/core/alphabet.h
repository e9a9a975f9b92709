// For sorting names.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/letters.h"

namespace core {

// In lower case and without the diacritics of Latin letters.
inline std::string PlainLetters(std::string_view name) {
  constexpr std::string_view Plain =  // from U+00C0 on
      "aaaaaaaceeeeiiiidnooooo*ouuuuytsaaaaaaaceeeeiiiidnooooo/ouuuuyty"
      "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkklllllll"
      "lllnnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
  std::string out;
  for (size_t i = 0; i < name.size(); ++i) {
    const auto lead = uint8_t(name[i]);
    const size_t mark = i + 1 < name.size() && lead >= 0xC3 && lead <= 0xC5
                            ? size_t(lead - 0xC3) * 64 + (uint8_t(name[i + 1]) & 0x3F)
                            : Plain.size();
    if (mark < Plain.size())
      out += Plain[mark], ++i;
    else
      out += ToLower(name[i]);
  }
  return out;
}

}  // namespace core
