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

  // The text of a key. Missing translations fall back to English; an unknown key gives an empty text, and is logged
  // once.
  const std::string& Find(std::string_view key);
  bool Has(std::string_view key) const;

  const std::string& Language() const { return language; }  // "en"
  // False if there is no such table; nothing changes then.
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
// For keys that may be unknown: the server's own words, or when the texts themselves are missing.
inline std::string LocalisedOr(std::string_view key, std::string_view otherwise) {
  return Texts::Instance().Has(key) ? Localised(key) : std::string(otherwise);
}

}  // namespace core
