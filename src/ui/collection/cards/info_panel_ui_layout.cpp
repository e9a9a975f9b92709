/*
 * Lays out the card's sheet and the popup of secondary values. BuildCardSheet works downwards with
 * a running height, `top`: each optional block is placed relative to it and then moves it on, so
 * the blocks must keep their order. It returns the total height and the buttons, which its caller
 * connects. Both layouts share AddRows, which sets values in two columns and scrolls when there
 * are too many.
 */
#include <algorithm>
#include <string_view>

#include "app/parts/animated.h"
#include "app/parts/button_limiter.h"
#include "core/letters.h"
#include "core/texts.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

constexpr Vec2 RowSize{314, 72};
constexpr float RowStep = 80;
constexpr int MostRows = 4;  // with two values each; if there are more, they scroll

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Values that harm the enemy are shown on red.
bool Hurts(const std::string& key) {
  // The lists mix two spellings: `low` is compared with lower-case parts, `key` with the exact
  // names.
  const std::string low = LowerCase(key);
  constexpr std::string_view others[] = {"splashRadius",       "lineLength",           "lineJumpDistance",
                                         "spinTickDuration",   "weaponAppearDuration", "healWindupDuration",
                                         "stormTotalDuration", "manaPatchRadius",      "empowerMultiplier"};
  // These exceptions must come first. "maxDamageIncrease" contains "damage" and would turn red
  // below. "healWindupDuration" is let through, because the list above puts it on red.
  if (key == "maxDamageIncrease" || (Contains(low, "heal") && key != "healWindupDuration")) return false;
  return Contains(low, "damage") || Contains(low, "maxspinattacks") || Contains(key, "projectileSplashRadius") ||
         Contains(key, "hpPercentReduction") || std::ranges::find(others, key) != std::end(others);
}

Built<Rect> AddRow(Site at, const Placement& place, const StatDisplayDetail& row) {
  // A falling value brings its own minus, so only a rising one gets a sign here: "124" becomes
  // "+124", and "-0.5" stays.
  const bool grows = !row.upgrade.empty(), falls = row.upgrade.starts_with('-');
  auto line = AddStat(at, place,
                      {.token = InfoPanelUI::FindInfoSprite(row.key),
                       .name = row.title,
                       .value = row.value,
                       .grows = grows && !falls ? "+" + row.upgrade : row.upgrade,
                       .hurts = Hurts(row.key)});
  if (grows) AddSweep(line, place.size, Rgb(0xFFFFFF, 0.12f), 0.8, 2.2);
  return line;
}

void AddRows(Site at, const std::vector<StatDisplayDetail>& stats, InfoPanelUI::Parts& parts, float top) {
  // Rounded up, so five values take three lines, the last one half filled.
  const int lines = (int(stats.size()) + 1) / 2;
  const auto add = [&](Site ground, const Placement& place, const StatDisplayDetail& stat) {
    auto row = AddRow(ground, place, stat);
    if (!stat.displayPopupButton) return;
    AddArrow(row, FromRight({14, 0}, {24, 24}), 0, tint::Gold);
    row.AddComponent<Springy>();
    parts.popupRows.push_back(row.AddComponent<Button>());
  };
  if (lines <= MostRows) {
    // Even indices go left and odd ones right. With `top` at 450, index 3 is in the right column,
    // centred at 450 + 36 + 80 = 566.
    for (size_t i = 0; i < stats.size(); ++i)
      add(at, FromTop({i % 2 ? 162.0f : -162, top + RowSize.y / 2 + RowStep * float(i / 2)}, RowSize), stats[i]);
    return;
  }
  // From nine values on, the list keeps the height of four lines, so what is placed below it does
  // not move further down.
  auto scroll = AddScroll(
      at, {.anchor = Anchor::Top, .size = {660, RowStep * MostRows}, .position = {0, -top + 4}, .pivot = Pivot::Top}, 0,
      {0, 0, 4, 4});
  auto grid = AddGrid(scroll, RowSize, {10, RowStep - RowSize.y});
  for (const StatDisplayDetail& stat : stats) add(grid, Middle({}, RowSize), stat);
}

}  // namespace

InfoPanelUI::Parts BuildCardSheet(Site board, const InfoPanelUI::Sheet& sheet) {
  InfoPanelUI::Parts parts;
  const kit::CardLook& card = *sheet.card;
  auto figure = AddFullCard(board, FromTop({-177, 230}, {274, 394}), card, sheet.level, sheet.state.found);
  if (sheet.state.boost)
    AddDisc(figure, OnCorner(Anchor::TopRight, {64, 52}, {-8, -8}), Gained(sheet.state.boost), tint::Blue,
            tint::BlueDeep);
  AddRarity(board, FromTop({72, 80}, {176, 46}), card.rarity);
  // With a film the text runs from 120 to 280, just above the picture that begins at 282. Without
  // one it may run on to 430.
  const float room = sheet.film ? 160 : 310;
  AddText(board, FromTop({150, 120 + room / 2}, {324, room}), card.description, Left(Lines(Words(24))));
  if (sheet.film) {
    auto film = AddPlate(board, FromTop({146, 354}, {322, 144}), sheet.film);
    parts.film = AddKnob(film, Middle({}, {72, 72}), "Sign Play", Press::Offer);
  }

  float top = 450;
  if (sheet.progress) {
    const CardState& state = sheet.state;
    auto meter = AddMeter(board, FromTop({-50, 486}, {440, 42}), float(state.copies), float(std::max(state.needed, 1)));
    // Nothing needed means the last level: the bar is filled, 1 of 1, and shows the text prepared
    // for it. The maximum above keeps the bar's total from being 0.
    if (!state.needed) meter->text = state.complete, meter->have = 1, meter->fill = Fill::Ready;
    AddDisc(board, FromTop({-298, 486}, {54, 54}), std::to_string(state.level), tint::Blue, tint::BlueDeep);
    if (sheet.experience)
      AddValue(board, FromTop({240, 486}, {150, 44}), "Star", Gained(sheet.experience), Title(24, tint::Gain));
    top = 526;
  }
  AddRows(board, sheet.stats.stats, parts, top);
  const int lines = std::min((int(sheet.stats.stats.size()) + 1) / 2, MostRows);
  // Now the lower edge of the last row, without the gap after it: five values from 450 on give 450
  // + 3 * 80 - 8 = 682.
  top += RowStep * float(lines) - (RowStep - RowSize.y);

  if (!sheet.foundFrom.empty()) {
    AddValue(board, FromTop({0, top + 52}, {560, 56}), "Tier 1", sheet.foundFrom, Title(28));
    top += 52;
  }
  // A cost of 0 still gets its button; only -1 means that there is no upgrade.
  if (sheet.upgradeCost >= 0) {
    parts.upgrade =
        AddPrice(board, FromTop({0, top + 106}, {640, 106}), Localised("Upgrade"), {Currency::Gold, sheet.upgradeCost});
    parts.upgrade->object.AddComponent<ButtonLimiter>();
    parts.upgrade->interactable = sheet.copiesMissing == 0;
    // While copies are missing, a press is refused and tells how many. The number is copied, since
    // the sheet may be filled anew before the press.
    parts.upgrade->Listen(parts.upgrade->refused, [&engine = board->engine, missing = sheet.copiesMissing] {
      Say(engine, Localised("CardsToNextLevel", missing));
    });
    // From here on `top` is the centre of the last button, not its lower edge. The next row, at
    // 116 further down, leaves 20 between them.
    top += 106;
  }
  const bool both = sheet.craft && sheet.use;
  // Two buttons of 314 stand side by side with 12 between them. A single one takes the middle and
  // the full width.
  const auto place = [&](float side) { return FromTop({both ? side : 0, top + 116}, {both ? 314.0f : 640, 86}); };
  if (sheet.craft) {
    parts.craft = AddButton(board, place(-163), Localised("Crafting"), Press::Quiet, Token("Dust"));
    parts.craft->interactable = sheet.craftOpen;
  }
  if (sheet.use) parts.use = AddButton(board, place(163), Localised("UseInDeck"), Press::Offer, Token("Cards"));
  if (sheet.craft || sheet.use) top += 116;
  parts.height = top + (sheet.craft || sheet.use ? 80 : 60);
  return parts;
}

Ref<Popup> BuildStats(Site at, const std::string& title, const std::vector<StatDisplayDetail>& stats) {
  // The division is in whole numbers before the conversion: three values make two lines and a
  // height of 260, where the rows end at 212.
  const float lines = float((stats.size() + 1) / 2);
  auto popup = AddPopup(at, {.title = title, .size = {690, 100 + RowStep * lines}});
  InfoPanelUI::Parts parts;
  AddRows(popup, stats, parts, 60);
  return popup;
}
