/*
 * Builds the home screen and stores in BattleScreenUI::Parts whatever is filled in or changed
 * later. The kingdom, the battle button with its side tiles, and the shelf of chests are placed
 * from the lower edge; links, card of the day and free chest from the upper corners. Many parts
 * have a second placement for wide screens, set by PlaceOnWide, so moving one usually means
 * changing both and checking its neighbours in each. Presses reach the screen through self, a
 * reference that the closures keep after the builders have returned.
 */
#include "app/panels/game_services_ui.h"
#include "app/panels/options_ui.h"
#include "app/parts/button_limiter.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/object/scenes.h"
#include "engine/services/services.h"
#include "ui/kit/emblems.h"
#include "ui/kit/page.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/menu/callout.h"

using namespace kit;

namespace {

// Fits the row of 704: the battle button reaches 186 to either side, and a tile centred at 273
// covers 194 to 352, which leaves a gap of 8 and ends exactly at the row's edge.
constexpr Vec2 SideTile{158, 112};  // left and right of the battle button
constexpr int FreeChest = 1;

// On the lower rim of a round button, or along the top of a tile.
void AddCaption(Site thing, const Placement& placement, const char* textKey) {
  AddText(thing, placement, Localised(textKey), Title(18));
}
// Counts downward from the middle, so a negative value is above it: -38 in a tile 112 high puts
// the caption's middle 18 below the upper edge.
Placement Line(float down, float wide) { return Middle({0, -down}, {wide, 24}); }

// The kingdom's name, and its bonus in battle, which unfolds above the name.
void AddKingdom(Site home, const Ref<BattleScreenUI>& self) {
  BattleScreenUI::Parts& parts = self->parts;
  auto kingdom = home.Add("Kingdom", FromBottom({0, 478}, {}));
  PlaceOnWide(*kingdom, FromBottom({0, 338}, {}));
  auto bonus = kingdom.Add<ExpandingMenuUI>("Kingdom's gift", Middle({0, 70}, {600, 72}));
  // The bonus starts closed, with a plate of no width and faded words. The distance to open equals
  // the width of 600 in its placement, so the two should change together.
  bonus->openDistance = 600, bonus->openTime = 0.12;
  bonus->expandingContainer =
      AddPlate(bonus, Middle({}, {0, 72}), Framed(Rgb(0x4F8FCC), Rgb(0x24508E), {18, 5, false, 6}, 4));
  auto words = bonus.Add("Words", All({24, 24, 8, 8}));
  bonus->fadeCanvasGroup = words.AddComponent<Fade>(0.0f);
  TextStyle style = Lines(Words(22));
  style.align.y = 0.5f;
  parts.kingdomBenefit = AddText(words, All(), "", style);
  parts.kingdomBonusUI = bonus;

  auto name = AddNamePlate(kingdom, Middle({}, {330, 56}), " ");
  parts.kingdomName = name->rect.FindBelow<Label>();
  name->touchable = true;
  // The closure outlives this function, so it keeps a reference to the widget instead of the local
  // handle.
  MakeTappable(name, [bonus = Ref<ExpandingMenuUI>(*bonus)] { bonus->ToggleDisplay(); });
  // The flag is also the index in kingdomButtons: 0 goes back and is on the left, 1 goes forward
  // and is on the right.
  for (const bool forward : {false, true}) {
    auto arrow = AddKnob(kingdom, Middle({forward ? 226.0f : -226, 0}, {72, 72}), forward ? "Sign Right" : "Sign Left");
    arrow.AddComponent<ButtonLimiter>();
    arrow->Does([self, forward] { self->ChangeKingdom(forward); });
    // A refused press changes no kingdom but is answered with an explanation.
    arrow->Listen(arrow->refused, [self] { self->ExplainKingdoms(); });
    parts.kingdomButtons[forward] = arrow;
  }
}

void AddChampionChest(Site row, const Ref<BattleScreenUI>& self) {
  BattleScreenUI::Parts& parts = self->parts;
  auto tile = row.Add("Champion chest", Middle({-273, 0}, SideTile));
  tile.AddComponent<Still>(Edges{10, 10, 10, 14});
  parts.championPlate = tile.AddComponent<Image>();
  MakeTappable(tile, [self] { self->OpenChampionChestButtonClick(); });
  parts.championChest = AddChest(tile, Middle({0, 6}, {78, 70}), 0);
  AddCaption(tile, Line(-38, SideTile.x - 12), "Champion_Name");
  parts.championProgress = AddMeter(tile, FromBottom({12, 24}, {116, 28}), 0, 1);
  // Added after the meter, to cover its left end: the meter runs from -46 to 70, the shield from
  // -75 to -33.
  parts.championChestShield = AddPicture(tile, FromBottom({-54, 24}, {42, 42}), Token("Armour"));
  parts.championChestTimeLeft = AddText(tile, FromBottom({0, 24}, {146, 28}), "", Title(20));
}

void AddRunes(Site row, const Ref<BattleScreenUI>& self) {
  BattleScreenUI::Parts& parts = self->parts;
  auto tile = AddPanel(row, Middle({273, 0}, SideTile), Framed(tint::Wood, tint::WoodDark, {18, 5, false, 6}, 3));
  tile->rect.name = "Runes";
  MakeTappable(tile, [self] { self->OnRuneSelectionPress(); });
  parts.runePointIcon = AddPicture(tile, Middle({0, 4}, {74, 74}), Token("Rune points"));
  AddCaption(tile, Line(-38, SideTile.x - 12), "Runes");
  parts.runePoints = AddCounter(tile, FromBottom({0, 22}, {140, 30}), 0, Title(24));
}

// Hangs from the header, beside the player's name.
void AddClan(Site home, const Ref<BattleScreenUI>& self) {
  BattleScreenUI::Parts& parts = self->parts;
  // The upper edge is 12 above the lower edge of the header, so the sign overlaps it a little and
  // seems to hang there.
  auto sign = AddPanel(
      home,
      {.anchor = Anchor::TopLeft, .size = {216, 56}, .position = {112, 12 - HeaderHeight}, .pivot = Pivot::TopLeft},
      Framed(tint::Wood, tint::WoodDark, {14, 4, false, 6}, 3));
  sign->rect.name = "Clan sign";
  parts.clanSign = sign->rect;
  MakeTappable(sign, [self] { self->OpenClan(); });
  parts.clanEmblem = AddEmblem(sign, FromLeft({8, -4}, {40, 40}), {});
  parts.playerClanName = AddName(sign, All({54, 10, 12, 4}), "", Left(Title(20)));
}

}  // namespace

Ref<BattleScreenUI> BuildBattleScreen(Site page) {
  auto home = page.Add<BattleScreenUI>("Home", All());
  const Ref<BattleScreenUI> self(*home);
  BattleScreenUI::Parts& parts = home->parts;
  // Built at the root instead of inside home, so it is not laid out with the parts of this screen.
  parts.table = page->Root().Make(BuildHomeTable);

  AddKingdom(home, self);
  // On a wide screen the chests are beside the battle button.
  auto row = home.Add("Row", FromBottom({0, 376}, {704, 112}));
  PlaceOnWide(*row, FromBottom({360, 218}, {704, 112}));
  auto battle = AddButton(row, Middle({}, {372, 112}), Localised("Battle"), Press::Call, Token("Swords"));
  battle->Does([self] { self->TryStartBattle(); });
  parts.battleButton = battle;
  AddChampionChest(row, self);
  AddRunes(row, self);
  AddClan(home, self);

  auto shelf = AddBoard(home, FromBottom({0, 218}, {704, 168}), 24);
  shelf->rect.name = "Chests";
  // On a wide screen shelf and row are at the same height: the shelf covers -712 to -8, the row 8
  // to 712.
  PlaceOnWide(shelf->rect, FromBottom({-360, 218}, {704, 168}));
  // The spacing centres four slots, at -258, -86, 86 and 258, with gaps of 14. Another number of
  // chests needs another start and step.
  for (size_t i = 0; i < parts.chests.size(); ++i)
    parts.chests[i] = AddChestSlot(shelf, Middle({-258 + float(i) * 172, 0}, {158, 142}));

  // Lies across the upper edge of the shelf, which is at 218 + 84 = 302. It comes after the shelf,
  // so that the callout is drawn in front of it.
  auto rim = home.Add("Rim", FromBottom({0, 300}, {704, 42}));
  // Covers -712 to -268: flush with the shelf on the left, and 6 short of the kingdom's left
  // arrow, which begins at -262.
  PlaceOnWide(*rim, FromBottom({-490, 316}, {444, 42}));  // left of the kingdom's name
  parts.startsChest = AddCallout(rim, Middle({}, {}), Localised("StartChest"))->rect;

  // Links to other screens, down the right side.
  float down = -144;
  // Each call places a button and moves down by 84, its height of 76 and a gap of 8, so the order
  // of the calls is the order on the screen. Pass null for open if the action does not fit a plain
  // method of the screen; the caller then sets it with Does.
  const auto knob = [&](const char* token, const char* textKey, void (BattleScreenUI::*open)()) {
    auto button = AddKnob(
        home, {.anchor = Anchor::TopRight, .size = {76, 76}, .position = {-56, down}, .pivot = Pivot::Center}, token);
    AddCaption(button, Line(32, 110), textKey);
    down -= 84;
    if (open) button->Does([self, open] { (*self.*open)(); });
    return button;
  };
  auto options = knob("Sign Gear", "Options", nullptr);
  options->Does([] { Tell(&OptionsUI::Show); });
  parts.supportNotif = AddBadge(options, OnCorner(Anchor::TopRight, {24, 24}, {-8, -8}));
  auto tier = knob("Tier 1", "Tier", &BattleScreenUI::ShowTierUI);
  tier->rect.name = "Tier";
  parts.tier = tier->icon;
  // Takes its height from the tier button, so that it stays beside it if the order of the links
  // changes.
  parts.nextTier = home.Add("Next tier", {.anchor = Anchor::TopRight, .position = {-102, tier->rect.position.y}});
  auto news = knob("Sign Letter", "News", &BattleScreenUI::ShowNewsUI);
  parts.newsNotif = AddBadge(news, OnCorner(Anchor::TopRight, {24, 24}, {-8, -8}));
  knob("Crown of laurels", "Leaderboards", &BattleScreenUI::OpenLeaderboard);
  auto replays = knob("Sign Play", "PastBattles", nullptr);
  replays->rect.name = "Replays";
  replays->Does([self] { self->OpenReplays({}); });
  // Comes last, so that leaving it out makes no gap. As the sixth link it is at -144 - 5 * 84 =
  // -564; a wide screen has it beside the options instead.
  if (page->engine.Use<Services>().games->Available()) {
    auto achievements = knob("Cup", "Achievements", nullptr);
    achievements->rect.name = "Achievements";
    PlaceOnWide(achievements->rect,
                {.anchor = Anchor::TopRight, .size = {76, 76}, .position = {-148, -144}, .pivot = Pivot::Center});
    achievements->Does([self] { OpenPopup(self->engine, BuildGameServices); });
  }

  const Vec2 small{104, TileHeight(104)};
  auto card =
      AddCardTile(home, {.anchor = Anchor::TopLeft, .size = small, .position = {70, -290}, .pivot = Pivot::Center},
                  SpriteManager::CardOf(0));
  // On a wide screen it is beside the free chest, since the row of chests is below.
  PlaceOnWide(card->rect, {.anchor = Anchor::TopLeft, .size = small, .position = {190, -290}, .pivot = Pivot::Center});
  card->Does([self] { self->OnCardOfTheDayPress(); });
  parts.cotdCard = card;
  auto chest =
      AddKnob(home, {.anchor = Anchor::TopLeft, .size = {92, 92}, .position = {62, -426}, .pivot = Pivot::Center},
              SpriteManager::ChestToken(FreeChest));
  chest->rect.name = "Free chest";
  PlaceOnWide(chest->rect,
              {.anchor = Anchor::TopLeft, .size = {92, 92}, .position = {62, -266}, .pivot = Pivot::Center});
  AddCaption(chest, Line(36, 118), "FreeChest");
  chest.AddComponent<ButtonLimiter>();
  chest->badge = AddBadge(chest, OnCorner(Anchor::TopRight, {34, 34}, {-10, -10}));
  chest->Does([self] { self->OpenFreeChestButtonClick(); });
  // When the limiter refuses a press, the player is told when the next chest comes.
  chest->Listen(chest->refused, [self] { self->TellWhenFreeChestComes(); });
  // The time is 64 below the middle of the chest in both placements, -490 under -426 and -330
  // under -266, so chest and time have to be moved together.
  auto time =
      AddWell(home, {.anchor = Anchor::TopLeft, .size = {120, 34}, .position = {62, -490}, .pivot = Pivot::Center});
  PlaceOnWide(time->rect,
              {.anchor = Anchor::TopLeft, .size = {120, 34}, .position = {62, -330}, .pivot = Pivot::Center});
  parts.freeChestTimeLeft = AddText(time, All({6, 6, 3, 5}), "", Title(19));
  parts.freeChest = chest;
  return home;
}

// Asks whether to fight although the chests need attention; noneOpens only selects the text. fight
// runs on "Battle" alone, and is moved into the closure because the answer comes after this
// function has returned.
Ref<Popup> BuildChestSlotsFull(Site at, bool noneOpens, std::function<void()> fight) {
  return BuildQuestion(at,
                       {.title = Localised("Chests"),
                        .text = Localised(noneOpens ? "ChestsWait" : "ChestSlotsFull"),
                        .token = "Timber chest",
                        .yes = Localised("Battle"),
                        .no = Localised("Cancel")},
                       [fight = std::move(fight)](bool yes) {
                         if (yes) fight();
                       });
}
