// Texts that the server sends in several languages at once:
//   {"message": [{"language": "en", "text": "Hello"}, {"language": "de", "text": "Hallo"}]}
#pragma once

#include <string>
#include <string_view>

#include "core/json.h"

struct ExtractLocalizedMessage {
  // In the player's language, or else in English, or else nothing; also for what is no such document.
  static std::string Extract(std::string_view jsonText);

  // Of the variants in a list, into `chosen`. False at one that is no record: then it holds the choice so far.
  static bool Choose(const Json& variants, std::string& chosen);
};
