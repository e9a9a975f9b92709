// Texts that the server sends in several languages at once:
//   {"message": [{"language": "en", "text": "Hello"}, {"language": "de", "text": "Hallo"}]}
#pragma once

#include <string>
#include <string_view>

#include "core/json.h"

struct ExtractLocalizedMessage {
  // In the player's language, or else in English. Empty if there is neither, or if the text is no such document.
  static std::string Extract(std::string_view jsonText);

  // Puts the best variant of a list into `chosen`. False if one of them is not an object: then `chosen` holds the best
  // one before it.
  static bool Choose(const Json& variants, std::string& chosen);
};
