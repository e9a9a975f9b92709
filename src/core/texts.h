// The texts of the interface in the player's language, from one table per language: assets/texts/en.json.
//
//   label->SetText(Localised("LevelDisplay", level));
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "core/format.h"

namespace core {

class Texts {
 public:
  static Texts& Instance();

  // The text for a key. Missing translations fall back to English. Unknown keys return an empty text and are logged
  // once.
  const std::string& Find(std::string_view key);
  bool Has(std::string_view key) const;

  const std::string& Language() const { return language; }  // e.g. "en"
  // Returns false, and changes nothing, if there is no table for the language.
  bool SetLanguage(const std::string& code);

 private:
  using Table = std::map<std::string, std::string, std::less<>>;
  Texts() = default;
  const std::string* Look(std::string_view key) const;

  std::string language;
  Table english, table;
  std::set<std::string, std::less<>> missed;
};

inline const std::string& Localised(std::string_view key) { return Texts::Instance().Find(key); }
template <class First, class... Rest>
std::string Localised(std::string_view key, const First& first, const Rest&... rest) {
  return Format(Localised(key), first, rest...);
}
// For keys that may be unknown, e.g. if they come from the server or the texts are not loaded.
inline std::string LocalisedOr(std::string_view key, std::string_view otherwise) {
  return Texts::Instance().Has(key) ? Localised(key) : std::string(otherwise);
}

}  // namespace core
