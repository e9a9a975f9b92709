/*
 * Builds the gallery's list of cards once, from the battle rules, the progress rules and the
 * English texts, and finds cards in it by id. The battle rules decide which cards are listed; the
 * progress rules only add a tier to them.
 */
#include <algorithm>

#include "catalogue/catalogue.h"
#include "core/assets.h"
#include "core/files.h"
#include "core/json.h"
#include "example/gallery/pages.h"

namespace gallery {
namespace {

Json ReadRules(const char* name) {
  Json json;
  std::string problem = "missing";
  const auto text = ReadFile(AssetPath(name));
  // A file that cannot be read is reported as "missing"; after a failed parse the message is what
  // Json::Read left in problem.
  if (!text || !Json::Read(*text, json, problem)) throw std::runtime_error(name + (": " + problem));
  return json;
}
int Whole(const Json& json) { return int(json.Number()); }

CardBook ReadBook() {
  const Json battle = ReadRules("rules/battle.json"), progress = ReadRules("rules/meta.json"),
             words = ReadRules("texts/en.json");
  CardBook book;
  for (size_t i = 0; i < battle["Cards"].Count(); ++i) {
    const Json& rule = battle["Cards"][i];
    const auto kind = kit::CardKind(Whole(rule["CardType"]));
    if (kind == kit::CardKind::Universal) continue;
    const int id = Whole(rule["CardId"]);
    const std::string key(CardId::NameOf(id));
    book.cards.push_back({id, words[key + "_Name"].Text(), words[key + "_Description"].Text(),
                          kit::CardGrade(Whole(rule["Rarity"])), kind, Whole(rule["ManaCost"]), 0});
  }
  std::ranges::sort(book.cards, {}, &kit::CardLook::id);
  for (size_t i = 0; i < progress["Cards"].Count(); ++i) {
    const Json& rule = progress["Cards"][i];
    const auto card = std::ranges::find(book.cards, Whole(rule["CardId"]), &kit::CardLook::id);
    // Ids that the first loop left out, such as universal cards, are passed over.
    if (card != book.cards.end()) card->tier = Whole(rule["AvailableTier"]);
  }
  return book;
}

}  // namespace

const kit::CardLook* CardBook::Find(int id) const {
  const auto found = std::ranges::find(cards, id, &kit::CardLook::id);
  // Points into cards, so it holds only while that list is unchanged.
  return found == cards.end() ? nullptr : &*found;
}

const CardBook& Book() {
  static const CardBook book = ReadBook();
  return book;
}

}  // namespace gallery
