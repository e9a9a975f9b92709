/*
 * Builds the rune page and its rank popups from the rules and the player's progress. BuildRunePage
 * makes the lasting frame once and leaves references in self->parts, while BuildRuneRows fills the
 * scroll area and runs again at each refresh. The helpers before them turn rules into names,
 * tokens and counts, so that rows and popups tell the same thing. Taps on ranks and stones go back
 * to RuneSelectionUI, which decides what to open. The one request sent from here collects the
 * reward of a rank.
 */
#include <algorithm>

#include "app/parts/asks.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/kit/panels.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"
#include "ui/runes_challenges/runes/rune_selection_ui.h"
#include "webapi/rune_requests.h"

using namespace kit;

namespace {

// The first two are also the insets of the scroll area, so a change to them moves the rows along
// with the bars.
constexpr float TopHeight = 128, BottomHeight = 190, RowHeight = 206, Stone = 96, AwardWidth = 166;

// Dereferences without a check, so a session has to exist whenever this page is built.
const Session& Now() { return *Session::Now(); }
const SeasonRule& Season() { return Rules().SeasonRule; }

std::string NameOf(RuneRank rank) {
  return rank == RuneRank::Clan ? Localised("ClanRunes") : Localised("RuneRankLabel", int(rank));
}

// An empty token means that no picture is known; the callers then draw a crown.
struct Prize {
  std::string token, text;
};
// The rank is the index into the awards, so their order in the rules must follow the ranks. Only
// the first part of an award is described; a missing award or one without parts gives an empty
// Prize.
Prize PrizeOf(RuneRank rank) {
  const Award* award = EntryAt(Season().RuneRankCompleteAwards, int(rank));
  if (!award || award->Parts.empty()) return {};
  const AwardPart& part = award->Parts[0];
  const auto sum = [&part](Currency currency) {
    return Prize{TokenOf(currency), Grouped(part.AwardCount) + " " + NameOf(currency)};
  };
  switch (part.Type) {
    case AwardType::Gold:
      return sum(Currency::Gold);
    case AwardType::Gems:
      return sum(Currency::Gems);
    case AwardType::Dust:
      return sum(Currency::Dust);
    case AwardType::Card:
      return {"Cards", Grouped(part.AwardCount) + " " + SpriteManager::CardOf(part.AwardId).name};
    case AwardType::Chest:
      return {SpriteManager::ChestToken(part.AwardId), SpriteManager::ChestName(part.AwardId)};
    // An award of another type still gets a row and a popup, with the crown and no text.
    default:
      return {};
  }
}

struct Levels {
  int reached = 0, all = 0;
};
// Adds up the levels of all runes of a rank. Cost has one entry for each level, so its size is the
// highest level. Three runes with 5 entries each, at levels 5, 2 and 0, give 7 of 15.
Levels LevelsOf(RuneRank rank) {
  Levels levels;
  for (const SeasonRuneInfo* rune : RuneStates::OfRank(rank))
    levels.reached += Mine().GetRuneDisplayLevel(rune->RuneId), levels.all += int(rune->Cost.size());
  return levels;
}

// The count stays empty for a condition that is simply met or not. MissingRequirement relies on
// this to leave out the brackets.
struct Requirement {
  std::string token, text, count;
  bool met = false;
};

// Keeps the order of the rules, which decides what MissingRequirement names first. A method that
// is not handled below adds no row, so the list can be empty or fully met for a rank that is still
// locked.
std::vector<Requirement> RequirementsOf(RuneRank rank) {
  const Player& player = Mine();
  std::vector<Requirement> requirements;
  // Caps the first number, so 37 of 30 reads 30/30.
  const auto counted = [](int has, int needs) { return Grouped(std::min(has, needs)) + "/" + Grouped(needs); };
  for (const RuneRankUnlockRequirement& asked : Season().RuneRankUnlocks) {
    if (asked.Rank != rank) continue;
    const int value = asked.Value;
    // The runes that the last two methods count: those of the rank named by the value, or else of
    // the rank just below. It is worked out for every requirement, so one on the lowest rank asks
    // OfRank for rank -1.
    const auto below = RuneStates::OfRank(RuneRank(asked.Method == "UnlockRank" ? value : int(rank) - 1));
    // Counts the runes at this level or above. With four runes, three of them upgraded, UnlockRank
    // shows 3/4 and is not met.
    const auto atLevel = [&](int level) {
      return int(std::ranges::count_if(
          below, [&](const SeasonRuneInfo* r) { return player.GetRuneDisplayLevel(r->RuneId) >= level; }));
    };
    // Tiers count from 1 in the rules but from 0 in the player's progress and in the names. A
    // value of 5 therefore shows tier index 4, and a HighestTier of 4 meets it.
    if (asked.Method == "Tier")
      requirements.push_back({TierToken(value - 1), Localised("ReachTier", UIStringUtils::TierName(value - 1)), "",
                              player.PlayerProgress.HighestTier + 1 >= value});
    else if (asked.Method == "SpendRP")
      requirements.push_back({TokenOf(Currency::RunePoints), Localised("SpendRunePoints"),
                              counted(player.Season.RunePointsSpent, value), player.Season.RunePointsSpent >= value});
    else if (asked.Method == "DonateCard")
      requirements.push_back({"Cards", Localised("DonateCards"), counted(player.Season.CardsDonated, value),
                              player.Season.CardsDonated >= value});
    else if (asked.Method == "UnlockRank")
      requirements.push_back({"Rune points", Localised("UnlockRuneRank", value), counted(atLevel(1), int(below.size())),
                              atLevel(1) == int(below.size())});
    else if (asked.Method == "UpgradePreviousRankToLevel")
      requirements.push_back({"Rune points", Localised("ReachRuneLevel", value, int(rank) - 1),
                              counted(atLevel(value), int(below.size())), atLevel(value) == int(below.size())});
  }
  // Being in a clan is not among the rules' requirements handled above, so it is added here,
  // always as the last one.
  if (rank == RuneRank::Clan) requirements.push_back({"Banner", Localised("JoinAClan"), "", !player.ClanID.empty()});
  return requirements;
}

// The reward for completing the rank; amber when it is ready.
void AddAward(Site row, RuneRank rank, const Ref<RuneSelectionUI>& self) {
  const bool ready = Mine().IsRuneRankAwardAvailable(Rules(), rank);
  auto well = row.Add("Award " + NameOf(rank), FromRight({14, 0}, {AwardWidth, RowHeight - 40}));
  well.AddComponent<Image>(ready ? Framed(Rgb(0xFFD468), Rgb(0xD98A2A), {16, 5}, 4) : Well(Rgb(0x3E2A28), 16));
  // Set before the early return for locked ranks, so those can be tapped too and then show their
  // requirements.
  MakeTappable(well, [self, rank] { self->OnRankPress(rank); });
  AddText(well, FromTop({0, 22}, {AwardWidth - 12, 28}), NameOf(rank), Title(20));
  // Asks the page rather than the player, so a rank that has yet to be presented keeps its
  // padlock. No requirement is missing by then, and the text below the padlock is empty.
  if (!self->IsOpen(rank)) {
    AddPicture(well, Middle({0, 18}, {52, 52}), Token("Padlock"));
    AddText(well, FromBottom({0, 40}, {AwardWidth - 12, 66}), MissingRequirement(rank), Lines(Words(18)));
    return;
  }
  const Prize prize = PrizeOf(rank);
  AddPicture(well, Middle({0, 2}, {72, 72}), Token(prize.token.empty() ? "Crown" : prize.token));
  const auto& collected = Mine().Season.RankCompleteAwardCollected;
  // Used for the meter, which gives way to a tick once the reward is collected. Its maximum is at
  // least 1, also for a rank without runes.
  const Levels levels = LevelsOf(rank);
  if (std::ranges::find(collected, rank) != collected.end())
    AddPicture(well, FromBottom({0, 24}, {36, 36}), Token("Sign Tick"));
  else
    AddMeter(well, FromBottom({0, 22}, {AwardWidth - 24, 26}), float(levels.reached), float(std::max(levels.all, 1)),
             Fill::Time);
}

// Counts down the cooldown of a rune, and shows when it is ready again.
class RuneStone final : public Widget {
 public:
  // These have to be set before WhenCreated runs, because it draws the stone from them.
  SeasonRuneInfo rune;
  bool showsCooldown = true, open = true;

 private:
  void WhenCreated() override { Show(RuneStates::StoneOf(rune, showsCooldown)); }
  void EachFrame() override {
    // Looks once a second, in unscaled time. The stone is rebuilt only if the cooldown text
    // differs; a new level shows up when the page redraws its rows.
    if (Time().unscaled < nextSecond) return;
    nextSecond = Time().unscaled + 1;
    const RuneState now = RuneStates::StoneOf(rune, showsCooldown);
    if (now.cooldown == cooldown) return;
    Show(now);
    // The text has just changed, so an empty one means that a running cooldown has ended.
    if (cooldown.empty()) ShowSparks(rect, rect.ScreenMiddle(), tint::Gold);
  }
  void Show(RuneState now) {
    cooldown = now.cooldown;
    // Overrides what StoneOf found, since the page may still treat an unlocked rank as locked.
    now.open = open;
    rect.DestroyChildren();
    rect.Make(AddRune, Middle({}, {Stone, Stone}), now);
  }
  // The text now drawn; empty when the rune is ready.
  std::string cooldown;
  double nextSecond = 0;
};

// A rune with its name. A tap opens its details. Runes of the clan also show the contributions to their next level.
void AddStone(Site row, const Placement& placement, const SeasonRuneInfo& rune, const Ref<RuneSelectionUI>& self) {
  // OnRunePress looks for the stone by this same name to find where the details should come from,
  // so both must change together.
  auto stone = row.Add(SpriteManager::RuneName(rune.RuneId), placement);
  stone.AddComponent<Fade>();
  stone.AddComponent<TouchArea>();
  // Captures the id and not the reference, since the rune is looked up again in the rules at the
  // time of the tap.
  MakeTappable(stone, [self, id = rune.RuneId] { self->OnRunePress(id); });
  auto look = stone.Add<RuneStone>("Stone", Middle({0, 26}, {Stone, Stone}));
  look->rune = rune, look->showsCooldown = !self->IgnoresCooldowns(), look->open = self->IsOpen(rune.Rank);
  AddText(stone, FromBottom({0, 39}, {placement.size.x - 4, 44}), Localised("RuneName_" + std::to_string(rune.RuneId)),
          Lines(Words(19)));
  if (rune.Rank != RuneRank::Clan || !Now().playerClan || RuneStates::AtTop(rune)) return;
  // Null if the clan has no record of this rune, which then counts as not unlocked.
  const ClanRuneStat* given = RuneStates::ClanStatOf(rune.RuneId);
  const RuneStates::ClanProgress clan = RuneStates::ProgressOfClan(rune, given && given->Unlocked);
  AddMeter(stone, FromBottom({0, 5}, {84, 16}), float(clan.spent), float(std::max(clan.needed, 1)), Fill::Time)
      ->numbers = false;
}

}  // namespace

// Expects an emptied scroll area. It replaces the references in parts.row, so a row fetched before
// a refresh must not be used after it.
void BuildRuneRows(Site rows, const Ref<RuneSelectionUI>& self) {
  for (int rank = 0; rank < RuneStates::Ranks; ++rank) {
    auto row = AddPanel(rows, Across(RowHeight, 10),
                        self->IsOpen(RuneRank(rank)) ? Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3)
                                                     : Framed(Rgb(0x6B5A56), Rgb(0x40322F), {20, 5, false, 6}, 3));
    row.AddComponent<SharesLine>();
    self->parts.row[size_t(rank)] = row->rect;
    AddAward(row, RuneRank(rank), self);
    const auto runes = RuneStates::OfRank(RuneRank(rank));
    // The stones share a width of 500. Up to five get 100 each, eight get 62.5. The lower bound of
    // 1 avoids a division by zero for a rank without runes.
    const float step = std::min(100.0f, 500 / float(std::max<size_t>(runes.size(), 1)));
    for (size_t i = 0; i < runes.size(); ++i)
      AddStone(row, FromLeft({8 + step * float(i), 0}, {step, RowHeight - 30}), *runes[i], self);
  }
}

// Leaves the rows, the season texts and the choice empty. RefreshRunes must follow, and it needs
// the parts that are stored here.
Ref<Rect> BuildRunePage(Site at, Ref<RuneSelectionUI> self) {
  auto page = at.Add("Runes", All());
  AddWall(page);
  auto rows = AddScroll(page, All({0, 0, TopHeight, BottomHeight}), 10);
  rows->widest = 1480;
  self->parts.rows = rows->rect;

  auto top = page.Add("Top", {.anchor = Anchor::AcrossTop, .size = {0, TopHeight}, .pivot = Pivot::Top});
  self->parts.seasonTitle = AddNamePlate(top, FromLeft({14, 22}, {400, 66}), "")->rect.FindBelow<Label>();
  auto points =
      AddAmount(top, FromRight({96, 22}, {180, 52}), TokenOf(Currency::RunePoints), Grouped(Mine().RunePoints()));
  MakeTappable(points, [&engine = at->engine] {  // explains where they come from
    Say(engine, Localised("EarnedOpPoints", Grouped(Mine().Season.RunePoints)) + ", " +
                    Localised("PurchasedOpPoints", Grouped(Mine().PlayerProgress.PermanentRunePoints)));
  });
  self->parts.points = points->rect;
  self->parts.seasonEnd = AddText(top, FromLeft({24, -36}, {660, 30}), "", Left(Words(20, tint::Muted)));
  AddKnob(top, FromRight({14, 22}, {68, 68}), "Sign Info")->Does([self] { self->OnHelpPress(); });

  auto bottom = page.Add("Bottom", {.anchor = Anchor::AcrossBottom, .size = {0, BottomHeight}, .pivot = Pivot::Bottom});
  AddKnob(bottom, FromLeft({20, 20}, {92, 92}), "Sign Left")->Does([self] { self->Hide(); });
  page.AddComponent<BackKey>()->Listen(page->Find<BackKey>()->pressed, [self] { self->Hide(); });
  // Decided once, when the page is built, so the pending battle has to be set before the page
  // opens.
  if (self->BattlePending())
    AddButton(bottom, Middle({46, 20}, {480, 112}), Localised("Battle"), Press::Call, Token("Swords"))->Does([self] {
      self->OnBattlePress();
    });
  self->parts.choice = AddText(bottom, FromBottom({46, 26}, {560, 30}), "", Words(21));
  return Ref<Rect>(*page);
}

// ---- Ranks

std::string MissingRequirement(RuneRank rank) {
  // The player's own check decides whether the rank is locked; the list only supplies the words.
  // If the list has nothing unmet, the text is a plain "Locked". A count is added in brackets, as
  // in "text (3/4)".
  if (Mine().IsRuneRankUnlocked(Rules(), rank)) return "";
  const std::vector<Requirement> requirements = RequirementsOf(rank);
  const auto missing = std::ranges::find(requirements, false, &Requirement::met);
  return missing == requirements.end() ? Localised("Locked")
         : missing->count.empty()      ? missing->text
                                       : Format("{0} ({1})", missing->text, missing->count);
}

Ref<Popup> BuildRankInfo(Site at, RuneRank rank, bool fulfilled) {
  const std::vector<Requirement> requirements = RequirementsOf(rank);
  // Each row takes 86 and the rest is for title and button, so three requirements make a height of
  // 508.
  const float high = 250 + 86 * float(requirements.size());
  auto popup =
      AddPopup(at, {.title = fulfilled ? Localised("RankReached", NameOf(rank)) : NameOf(rank), .size = {660, high}});
  for (size_t i = 0; i < requirements.size(); ++i) {
    const Requirement& requirement = requirements[i];
    auto row = AddPanel(popup, FromTop({0, 130 + 86 * float(i)}, {590, 78}),
                        Framed(tint::Wood, tint::WoodDark, {16, 4, false, 6}, 3));
    AddPicture(row, FromLeft({12, 0}, {56, 56}), Token(requirement.token));
    AddText(row, All({80, 176, 8, 8}), requirement.text, Left(Words(22)));
    AddText(row, FromRight({72, 0}, {110, 30}), requirement.count,
            Right(Title(20, requirement.met ? tint::Gain : tint::Cream)));
    auto box = row.Add("Box", FromRight({14, 0}, {48, 48}));
    AddWell(box, All(), Rgb(0x2E2020), 24);
    if (!requirement.met) continue;
    auto tick = AddPicture(box, All(4), Token("Sign Tick"));
    // Outside the presentation of a new rank the tick simply stands there. Otherwise it starts at
    // size zero and waits for its turn.
    if (!fulfilled) continue;
    tick->rect.scale = {0, 0};
    // The ticks follow each other after 0.35, 0.55 and 0.75 seconds, and so on. The sound is tied
    // to the start of each motion, so it keeps in step with its tick.
    popup->Play(ScaleTo(tick->rect, 1, 0.25)
                    .Eased(Ease::OutBack)
                    .After(0.35 + 0.2 * double(i))
                    .WhenStarted([&engine = popup->engine] { PlaySound(engine, "unlockRankCheckSound"); })
                    .RealTime());
  }
  AddButton(popup, FromBottom({0, 78}, {300, 92}), Localised("Ok"), Press::Offer)->Does([self = Ref<Popup>(*popup)] {
    self->Close();
  });
  return popup;
}

// Shown for an unlocked rank whose reward cannot be collected now. The meter uses the same sums as
// the one in the row.
Ref<Popup> BuildRankAward(Site at, RuneRank rank) {
  const Prize prize = PrizeOf(rank);
  const Levels levels = LevelsOf(rank);
  auto popup = AddPopup(at, {.title = NameOf(rank), .size = {600, 530}});
  AddPicture(popup, FromTop({0, 200}, {210, 210}), Token(prize.token.empty() ? "Crown" : prize.token));
  AddText(popup, FromTop({0, 340}, {520, 44}), prize.text, Title(32));
  AddText(popup, FromTop({0, 404}, {520, 64}), Localised("RankAwardInfo"), Lines(Words(22)));
  AddMeter(popup, FromTop({0, 462}, {460, 40}), float(levels.reached), float(std::max(levels.all, 1)), Fill::Time);
  return popup;
}

Ref<Celebration> BuildRankComplete(Site at, RuneRank rank) {
  auto celebration = AddCelebration(at);
  const Prize prize = PrizeOf(rank);
  celebration->stage->Drop(Token(prize.token.empty() ? "Crown" : prize.token));
  PlaceOnWide(*celebration->stage->ground, Middle({-360, -200}, {}));
  auto words = celebration.Add("Words", FromTop({0, 200}, {680, 400}));
  PlaceOnWide(*words, FromTop({300, 220}, {680, 400}));
  AddNamePlate(words, FromTop({0, 130}, {560, 74}), Localised("RankComplete", NameOf(rank)));
  const auto runes = RuneStates::OfRank(rank);
  // Centres the stones around the middle, 124 apart: four of them stand at -186, -62, 62 and 186.
  // They are drawn without cooldowns.
  for (size_t i = 0; i < runes.size(); ++i)
    AddRune(words, FromTop({(float(i) - float(runes.size() - 1) / 2) * 124, 270}, {108, 108}),
            RuneStates::StoneOf(*runes[i], false));
  auto text = AddText(celebration, FromBottom({0, 250}, {560, 56}), prize.text, Title(38));
  PlaceOnWide(text->rect, FromBottom({300, 200}, {560, 56}));
  auto collect = AddButton(celebration, FromBottom({0, 120}, {440, 108}), Localised("Collect"), Press::Call);
  PlaceOnWide(collect->rect, FromBottom({300, 90}, {440, 108}));
  // Does not close the celebration itself. OnRankPress has it closed as soon as the reward is no
  // longer available.
  collect->Does([rank](PushButton& button) { CollectRuneRankAwardWebRequest::Send(int(rank), Asks(button)); });
  return celebration;
}
