/*
 * Picks one text out of a list of language variants: Extract parses the document and Choose goes
 * through its list once.
 */
#include "webapi/localized_message.h"

#include "core/letters.h"
#include "core/texts.h"

std::string ExtractLocalizedMessage::Extract(std::string_view jsonText) {
  Json document;
  std::string problem, chosen;
  if (Json::Read(jsonText, document, problem)) Choose(document["message"], chosen);
  return chosen;
}

bool ExtractLocalizedMessage::Choose(const Json& variants, std::string& chosen) {
  const std::string current = LowerCase(Texts::Instance().Language());
  if (variants.GetKind() != Json::Kind::List) return false;
  for (size_t i = 0; i < variants.Count(); ++i) {
    const Json& variant = variants[i];
    if (variant.GetKind() != Json::Kind::Record) return false;
    const std::string language = variant["language"].Text();
    // A match replaces an English text found earlier, while English counts only as long as
    // `chosen` is empty, so pass it in empty.
    if (language == current || (language == "en" && chosen.empty())) chosen = variant["text"].Text();
  }
  return true;
}
