/*
 * Looks a key up in the table of the chosen language, then in the English one. While English is
 * chosen, the first table is empty and each search falls through to the second.
 */
#include "core/texts.h"

#include "core/assets.h"
#include "core/files.h"
#include "core/log.h"
#include "core/record.h"

namespace core {

namespace {

const std::string Main = "en";

bool ReadTable(const std::string& code, std::map<std::string, std::string, std::less<>>& into) {
  // The code becomes part of a file name, so "../en" is refused before anything is read.
  for (const char letter : code)
    if (!std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_') return false;
  const auto text = ReadFile(AssetPath("texts/" + code + ".json"));
  if (!text) return false;
  Read<std::map<std::string, std::string, std::less<>>> table{std::string_view(*text)};
  if (!table) LogError("texts/" + code + ".json: " + table.Problem());
  if (table) into = std::move(*table);
  return bool(table);
}

}  // namespace

Texts& Texts::Instance() {
  static Texts texts;
  if (texts.language.empty()) {
    // Set even if the table cannot be read, so that the file is not tried again at each call.
    texts.language = Main;
    ReadTable(Main, texts.english);
  }
  return texts;
}

const std::string* Texts::Look(std::string_view key) const {
  for (const Table* words : {&table, &english})
    if (const auto found = words->find(key); found != words->end()) return &found->second;
  return nullptr;
}

bool Texts::Has(std::string_view key) const { return Look(key) != nullptr; }

const std::string& Texts::Find(std::string_view key) {
  if (const std::string* found = Look(key)) return *found;
  if (missed.emplace(key).second) LogWarning("no text for the key " + std::string(key));
  // Static, as the caller gets a reference to it.
  static const std::string nothing;
  return nothing;
}

bool Texts::SetLanguage(const std::string& code) {
  if (code == language) return true;
  // Read into a table of its own, so that a failure leaves the current language intact.
  Table wanted;
  if (code != Main && !ReadTable(code, wanted)) return false;
  language = code;
  table = std::move(wanted);
  return true;
}

}  // namespace core
