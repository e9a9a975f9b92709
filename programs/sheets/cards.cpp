// Contact sheets of cards.
#include "catalogue/cards.h"

#include <algorithm>
#include <cmath>

#include "core/texts.h"
#include "engine/object/scenes.h"
#include "engine/text/typesetter.h"
#include "engine/window/client.h"
#include "programs/gallery/pages.h"
#include "programs/sheets/sheet.h"
#include "programs/sheets/sheets.h"
#include "ui/kit/stage.h"

// Without names, draws all cards, and the wild cards of each rarity.
void DrawCards(const Names& names, const std::string& path) {
  using namespace kit;
  // Cards in a row; the width of the sheet and the place of each card both depend on it.
  constexpr int Across = 12;
  constexpr float Wide = CardCell.x + 14, High = CardCell.x * 1.32f + 10;
  std::vector<CardLook> cards;
  // Goes through the book rather than the names, so the order of the names has no effect, and
  // unknown ones are passed over.
  for (const CardLook& card : gallery::Book().cards)
    if (names.empty() || std::find(names.begin(), names.end(), CardId::NameOf(card.id)) != names.end())
      cards.push_back(card);
  // Being stable, the sort keeps the order of the book among cards of the same rarity.
  std::stable_sort(cards.begin(), cards.end(),
                   [](const CardLook& a, const CardLook& b) { return a.rarity < b.rarity; });
  // Added after the sorting, so the wild cards stay together at the end instead of joining their
  // rarities.
  if (names.empty())
    for (const auto& [id, rarity] : {std::pair{CardId::UniversalCommon, CardGrade::Common},
                                     {CardId::UniversalUncommon, CardGrade::Uncommon},
                                     {CardId::UniversalRare, CardGrade::Rare},
                                     {CardId::UniversalHeroic, CardGrade::Heroic},
                                     {CardId::UniversalTitan, CardGrade::Titan}})
      cards.push_back({.id = id,
                       .name = Localised(std::string(CardId::NameOf(id)) + "_Name"),
                       .rarity = rarity,
                       .kind = CardKind::Universal});
  // A last row that is not full still needs its height: 30 cards take 30 / 12 = 2.5, rounded up to
  // 3 rows.
  const Vec2 size{Wide * Across + 20, High * std::ceil(float(cards.size()) / Across) + 24};
  Client client({.title = "Sheets", .size = size, .offscreen = true});
  skin::AddFonts(client.drawer.typesetter.fonts);
  client.engine.scenes.Open("Sheet").Make([&](Site at) {
    auto page = at.Add<Canvas>("Page", {}, size);
    AddWall(page);
    // Card 13 lands in column 1 of row 1, both counted from 0. The y position is negative because
    // rows go down from the top left corner.
    for (size_t i = 0; i < cards.size(); ++i)
      AddCardTile(page,
                  {.anchor = Anchor::TopLeft,
                   .size = CardCell,
                   .position = {18 + float(int(i) % Across) * Wide, -18 - float(int(i) / Across) * High},
                   .pivot = Pivot::TopLeft},
                  cards[i]);
  });
  for (int i = 0; i < 3; ++i) client.Step(1.0 / 60);
  SaveSheet(path, client.drawer.Picture(), InPicture(client.engine));
}
