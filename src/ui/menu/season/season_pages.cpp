/*
 * Fills two scroll pages, one with how the last season ended and one with what the new season
 * brings. The new season's page is built at once from the rules and the player's progress, except
 * for the film's picture. The last season's page is laid out with placeholders first; then
 * requests are sent, and their answers fill in the places, top lists and figures later. The
 * player's places are remembered in the preferences by board name, and TurnPlaces has to move them
 * along before an answer overwrites them.
 */
#include "ui/menu/season/season_pages.h"

#include <algorithm>

#include "app/client_settings.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/window/window.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/values.h"
#include "ui/kit/words.h"
#include "ui/menu/boards/board.h"
#include "ui/rewards/chests/chest_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "ui/runes_challenges/runes/rune_state.h"
#include "webapi/image_cache.h"
#include "webapi/leaderboard_requests.h"

using namespace kit;

namespace {

// Chest tiers count from the first prestige tier: a best tier of 11 gives chest tier 11 - 9 = 2,
// and AddChestPanel adds the 9 back to name the tier.
constexpr int FirstPrestigeTier = 9, TopPlacesShown = 3;
constexpr float Side = 8;

// ---- The last season

// The player's place on one of last season's boards, and the change since the season before.
class OwnPlace final : public Widget {
 public:
  std::string key;  // the setting that stores the place
  Ref<Label> place, change;

  // Runs when the board arrives, and needs `key` to be set by then. It reads the older place from
  // "LastLastSeasonRank" and stores the current one in "LastSeasonRank" for the comparison a
  // season later.
  void Show(const std::vector<BoardEntry>& board) {
    Preferences& store = Session::Now()->TheStore();
    const auto own = std::ranges::find_if(board, &BoardEntry::IsOwn);
    constexpr size_t Longest = 200;  // the most that servers send
    if (own == board.end()) {
      // A board shorter than the limit is complete, so the player has no place on it. A full one
      // only proves that the place is beyond its end, shown as ">200".
      place->SetText(board.size() < Longest ? "–" : ">" + Grouped(int64_t(board.size())));
      // -1 means "not on the board", so the next season shows no change. An empty board proves
      // nothing and leaves the stored place as it was.
      if (!board.empty()) store.Set("LastSeasonRank" + key, -1);
      return;
    }
    // Stored places are one less than the rank, so rank 5 is kept as 4; -1 stays free for "no
    // place".
    const int now = own->rank - 1, before = store.GetInt("LastLastSeasonRank" + key, -1);
    store.Set("LastSeasonRank" + key, now);
    place->SetText(own->Place());
    if (before < 0 || before == now) return;
    // A smaller place is better, so the difference is turned round: from 9 to 4 is a gain of 5.
    change->SetText(Gained(before - now));
    change->color = now < before ? tint::Gain : tint::Short;
  }
};

// These names end the preference keys, so renaming one loses the places remembered under it.
// AddLastSeason picks them by index, so their order matters too.
constexpr const char* Boards[] = {"Global", "Region", "Friend", "Clan", "Friends"};  // "Friend" is the country's

// Once there is a new season, the remembered places are those of the previous one. After a missed season there is
// nothing to compare.
void TurnPlaces() {
  Preferences& store = Session::Now()->TheStore();
  const int season = Rules().SeasonRule.SeasonId, previous = store.GetInt("LastSeasonRankSeason");
  // The move happens once per season. A second run would replace the older places with those just
  // stored from the current boards, and the changes would vanish.
  if (previous == season) return;
  store.Set("LastSeasonRankSeason", season);
  // With season 12 in the rules and 11 stored, each "LastSeasonRank" value is copied to
  // "LastLastSeasonRank"; with 10 stored, -1 is written instead.
  for (const std::string board : Boards)
    store.Set("LastLastSeasonRank" + board, previous == season - 1 ? store.GetInt("LastSeasonRank" + board, -1) : -1);
}

// Shows "…" until OwnPlace::Show puts the place there; the change stays empty unless there is one
// to report.
Ref<OwnPlace> AddOwnPlace(Site grid, Vec2 cell, const std::string& name, const char* key) {
  auto well = AddWell(grid, Middle({}, cell));
  const Ref<OwnPlace> own = well.AddComponent<OwnPlace>();
  own->key = key;
  AddText(well, FromLeft({18, 17}, {190, 28}), name, Left(Words(20, tint::Muted)));
  own->place = AddText(well, FromLeft({18, -13}, {180, 38}), "…", Left(Title(27)));
  own->change = AddText(well, FromRight({18, 0}, {110, 38}), "", Right(Title(24)));
  return own;
}

// Filled when the board arrives.
class TopPlaces final : public Widget {
 public:
  Ref<Flow> rows;
  void Show(const std::vector<BoardEntry>& board) {
    rows->rect.Make([&](Site at) {
      // Shorter boards give fewer rows, and an empty one gives none. The explicit size_t is needed
      // because the two limits differ in type.
      for (size_t i = 0; i < std::min<size_t>(board.size(), TopPlacesShown); ++i)
        BuildBoardRow(at, Across(56, 0), nullptr)->Show(board[i]);
    });
  }
};
// The component sits on the flow that it fills, so the heading stands over an empty list until
// Show is called.
Ref<TopPlaces> AddTopPlaces(Site page, const std::string& title) {
  AddHeading(page, title);
  auto rows = page.Add<Flow>("Top", Fitted(Side), 6);
  const Ref<TopPlaces> top = rows.AddComponent<TopPlaces>();
  top->rows = rows;
  return top;
}

Ref<PushButton> AddChestPanel(Site page, const SeasonChest& chest) {
  const int tier = chest.tier + FirstPrestigeTier;
  auto panel = AddPanel(page, Across(226, Side), Framed(Rgb(0xFFD468), Rgb(0xB86A24), {22, 6}, 5));
  auto picture = AddChest(panel, FromLeft({10, 0}, {224, 200}), chest.id, chest.tier);
  // The chest is captured by value, because the tap comes long after the parameter is gone. Only
  // its id and tier are used then, not the pointer to the letter.
  MakeTappable(picture, [chest] {
    Tell(&UnlockChestPopup::Show,
         UnlockChestPopup::Chest{.name = Localised("Prestige_Name"), .id = chest.id, .tier = chest.tier});
  });
  // `down` is measured from the panel's top edge, hence the minus sign in the position.
  const auto line = [](float down, float high) {
    return Placement{
        .anchor = Anchor::TopRight, .size = {376, high}, .position = {-18, -down}, .pivot = Pivot::TopRight};
  };
  AddText(panel, line(18, 34), Localised("SeasonRewardUI", Rules().SeasonRule.SeasonId - 1), Title(24));
  AddValue(panel, line(54, 54), TierToken(tier), UIStringUtils::TierName(tier), Title(27));
  auto open = AddButton(
      panel, {.anchor = Anchor::BottomRight, .size = {330, 92}, .position = {-36, 20}, .pivot = Pivot::BottomRight},
      Localised(chest.award ? "OpenNow" : "Claimed"), Press::Call);
  // Without a letter there is nothing to claim, so the button only states that. What a press does
  // is left to the caller, which gets the button back.
  open->interactable = chest.award != nullptr;
  return open;
}

// Called once the figures have arrived; without any, the heading is left out as well.
void AddFigures(Site page, const std::vector<ServerStatTranslation>& stats) {
  if (stats.empty()) return;
  AddHeading(page, Localised("Season", Rules().SeasonRule.SeasonId - 1));
  for (const ServerStatTranslation& stat : stats) {
    const auto& names = stat.StatNames;
    // Names fall back from the player's language to English, and then to an empty label, so that
    // the value still gets its row.
    auto name = names.find(Texts::Instance().Language());
    if (name == names.end()) name = names.find("en");
    auto row = AddRow(page, Across(56, Side));
    AddText(row, FromLeft({22, 0}, {400, 36}), name == names.end() ? "" : name->second, Left(Words(23)));
    std::string text = stat.StatValueString;
    // The value arrives as text. Whole numbers are tried first and get grouped digits, then
    // fractions; text that is neither is shown as it came.
    if (int64_t whole; Json(text).ReadWhole(whole))
      text = Grouped(whole);
    else if (double parts; Json(text).ReadReal(parts))
      text = Number(parts, "N2");
    // An empty text means that the numeric field holds the value.
    AddText(row, FromRight({22, 0}, {200, 36}), text.empty() ? Grouped(stat.StatValue) : text,
            Right(Title(24, tint::Gold)));
  }
}

// ---- The new season

void AddStart(Site page, const PlayerProgress& progress) {
  AddHeading(page, Localised("YouStartWith"));
  constexpr Vec2 Cell{306, 88};
  auto grid = AddGrid(page, Cell, {10, 8}, Side);
  const auto add = [&](const std::string& token, const std::string& name, const std::string& value,
                       const std::string& gain = "") {
    AddStat(grid, Middle({}, Cell), {.token = token, .name = name, .value = value, .grows = gain});
  };
  add(TierToken(progress.SeasonResetTier), Localised("Tier"), UIStringUtils::TierName(progress.SeasonResetTier));
  add("Cup", Localised("VictoryPoints"), Grouped(progress.SeasonResetVP));
  // Shown only if the points have changed during the last season; a difference of 0 skips the
  // entry.
  if (const int gained = progress.PrestigePoints - progress.LastSeasonPrestigePoints)
    add("Crown of laurels", Localised("PrestigePoints"), Grouped(progress.PrestigePoints), Gained(gained));
  // Runes are left out below the level that unlocks them. Negative permanent points count as 0, so
  // 50 starting points and -1 permanent ones show 50.
  if (progress.StartingRunes > 0 && progress.Level >= Rules().RuneUnlockLevel)
    add("Rune points", Localised("RunePoints"),
        Grouped(progress.StartingRunes + std::max(progress.PermanentRunePoints, 0)));
}

void AddNewCard(Site page, const SeasonNewCardRule& rule) {
  const kit::CardLook& card = SpriteManager::CardOf(rule.CardId);
  auto panel = AddPanel(page, Across(306, Side), Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3));
  auto figure = AddFullCard(panel, FromLeft({16, 0}, {188, 270}), card, 1);
  // Only the id is copied into the handler, since `rule` is a reference that the tap may outlive.
  MakeTappable(figure, [id = rule.CardId] { InfoPanelUI::Open({id, 0}, false); });
  const auto line = [&](float down, float high) {
    return Placement{.anchor = Anchor::AcrossTop, .size = {-244, high}, .position = {104, -down}, .pivot = Pivot::Top};
  };
  // A negative NowTier means that the card has no tier to name, so the plain heading is used.
  AddText(
      panel, line(20, 32),
      rule.NowTier < 0 ? Localised("New Card") : Localised("SeasonNewCardTitle", UIStringUtils::TierName(rule.NowTier)),
      Left(Words(22, tint::Gold)));
  AddText(panel, line(56, 44), card.name, Left(Title(31)));
  AddText(panel, line(106, 110), card.description, Left(Lines(Words(22))));
  // A negative UnlockTier leaves out the tier emblem and its line at the foot of the panel.
  if (rule.UnlockTier < 0) return;
  AddTier(panel, {.anchor = Anchor::BottomLeft, .size = {52, 52}, .position = {250, 46}, .pivot = Pivot::Center},
          rule.UnlockTier);
  AddText(panel, {.anchor = Anchor::BottomLeft, .size = {320, 36}, .position = {286, 46}, .pivot = Pivot::Left},
          Localised("NewCardTierUnlock", UIStringUtils::TierName(rule.UnlockTier)), Left(Title(23)));
}

void AddNewKingdom(Site page, int id) {
  const auto& awards = Rules().KingdomAwards;
  const auto found = std::ranges::find(awards, KingdomId(id));
  // The kingdom's level is its position in the awards, counted from 1: the third entry gives 3. A
  // kingdom that is not among them gets 0.
  const int level = found == awards.end() ? 0 : int(found - awards.begin()) + 1;
  const std::string name = SpriteManager::KingdomName(id);
  auto panel = AddPanel(page, Across(214, Side), Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3));
  AddPicture(panel, FromLeft({6, 0}, {210, 210}), Token(SpriteManager::KingdomToken(id)));
  AddText(panel, FromLeft({226, 56}, {390, 32}), Localised("NewKingdom"), Left(Words(22, tint::Gold)));
  AddText(panel, FromLeft({226, 14}, {390, 44}), name, Left(Title(31)));
  AddText(panel, FromLeft({226, -46}, {390, 60}),
          Localised("SeasonKingdomDescription", Localised("LevelDisplay", level), name), Left(Lines(Words(22))));
}

void AddRunes(Site page) {
  const SeasonRule& season = Rules().SeasonRule;
  if (season.RuneInfo.empty()) return;
  AddHeading(page, Localised("SeasonRuneTitle", season.SeasonId));
  constexpr Vec2 Cell{150, 126};
  auto grid = AddGrid(page, Cell, {6, 10}, Side);
  for (const SeasonRuneInfo& rune : season.RuneInfo) {
    auto cell = grid.Add("Rune", Middle({}, Cell));
    AddRune(cell, FromTop({0, 46}, {92, 92}), RuneStates::StoneOf(rune, false));
    AddText(cell, FromBottom({0, 13}, {Cell.x, 28}), Localised("RuneName_" + std::to_string(rune.RuneId)), Words(20));
  }
}

// The picture of the film is shown as soon as it has arrived.
void AddFilm(Site page, const std::string& film, std::function<void()> watch) {
  auto picture = AddPicture(page, Across(380, Side), {});
  // Hidden until there is something to show, and it stays hidden if the answer is a null picture.
  picture->object.SetActive(false);
  picture->touchable = true;
  MakeTappable(picture, std::move(watch));
  // The callback holds a plain reference to the image, so it must not run after the picture is
  // gone; WhileAlive ties it to the picture's life.
  ImageCache::FetchOfVideo(film, picture->WhileAlive([&image = *picture](PictureRef got) {
    image.picture = std::move(got);
    image.object.SetActive(image.picture != nullptr);
  }));
}

}  // namespace

// The chest is first worked out from the player's progress. An unopened letter with a prestige
// award then takes precedence, with its own chest and tier, and is shown whatever the reset tier
// is. `award` points into the inbox, so use it at once and don't keep it.
SeasonChest LastSeasonChest() {
  const PlayerProgress& progress = Mine().PlayerProgress;
  SeasonChest chest{.shown = progress.SeasonResetTier >= FirstPrestigeTier,
                    .id = Rules().GetChestIDByName("Prestige"),
                    .tier = std::max(progress.LastSeasonBestTier - FirstPrestigeTier, 0)};
  for (const PlayerInboxEntry& entry : Mine().Inbox.entries) {
    if (entry.EntryType != InboxEntryType::PrestigeAward) continue;
    // Both lists are read at index 0 below, so a letter that lacks either one is passed over.
    if (entry.ChestAwards.empty() || entry.ChestAwardTiers.empty()) continue;
    return {&entry, true, entry.ChestAwards[0], entry.ChestAwardTiers[0]};
  }
  return chest;
}

Ref<PushButton> AddLastSeason(Site page) {
  const int last = Rules().SeasonRule.SeasonId - 1;
  // Must come before the requests below, whose answers store this season's places under the same
  // keys.
  TurnPlaces();
  const SeasonChest chest = LastSeasonChest();
  const Ref<PushButton> open = chest.shown ? AddChestPanel(page, chest) : Ref<PushButton>();

  auto self = page.Add("Player", Across(44, 16));
  AddName(self, All({0, 200, 0, 0}), NameToShow(Mine().DisplayName), Left(Title(28)));
  if (const int points = Mine().Stats.LastSeasonVP; points > 0)
    AddValue(self, FromRight({0, 0}, {190, 44}), "Cup", Grouped(points), Title(26, tint::Gold), 1);
  constexpr Vec2 Cell{306, 84};
  auto grid = AddGrid(page, Cell, {10, 8}, Side);
  const Ref<OwnPlace> world = AddOwnPlace(grid, Cell, Localised("World"), Boards[0]),
                      continent = AddOwnPlace(grid, Cell, ContinentName(), Boards[1]),
                      country = AddOwnPlace(grid, Cell, CountryName(), Boards[2]),
                      friends = AddOwnPlace(grid, Cell, Localised("Friends"), Boards[4]);
  // Null for a player without a clan. The clan request is sent all the same, because it also fills
  // the top clans.
  const Ref<OwnPlace> clan =
      Mine().ClanID.empty() ? Ref<OwnPlace>() : AddOwnPlace(grid, Cell, Localised("Clan"), Boards[3]);
  const Ref<TopPlaces> players = AddTopPlaces(page, Localised("SeasonTopPlayers", last)),
                       clans = AddTopPlaces(page, Localised("SeasonTopClans", last));

  const Asker quiet{.quiet = true};
  // Makes the handler for one board. It copies both references, as the answer comes after this
  // function has returned, and skips whichever is null: most boards fill no top list.
  const auto shows = [](const Ref<OwnPlace>& own, const Ref<TopPlaces>& top, bool ofClans) {
    return [=](const Json& rows) {
      const std::vector<BoardEntry> board = ReadBoard(rows, ofClans);
      if (own) own->Show(board);
      if (top) top->Show(board);
    };
  };
  LastSeasonLeaderboardWebRequest::Send(shows(world, players, false), quiet);
  LastSeasonClanLeaderboardWebRequest::Send(shows(clan, clans, true), quiet);
  LastSeasonRegionLeaderboardWebRequest::Send(shows(continent, {}, false), quiet);
  LastSeasonCountryLeaderboardWebRequest::Send(shows(country, {}, false), quiet);
  LastSeasonFriendLeaderboardWebRequest::Send(shows(friends, {}, false), quiet);
  // The figures are appended to the page when they arrive, so they end up below the top lists. The
  // page is held by reference and checked, since it may no longer be there.
  SeasonStatsWebRequest::Send(
      [flow = Ref<Rect>(*page->AsRect())](const std::vector<ServerStatTranslation>& stats) {
        if (flow) flow->Make(AddFigures, stats);
      },
      quiet);
  return open;
}

void AddNewSeason(Site page) {
  const SeasonRule& season = Rules().SeasonRule;
  // Before season 2 no season has ended, so there is no reset to describe.
  if (season.SeasonId > 1) AddStart(page, Mine().PlayerProgress);
  for (const SeasonNewCardRule& card : season.NewCards) AddNewCard(page, card);
  for (const int kingdom : season.NewKingdomIds) AddNewKingdom(page, kingdom);
  AddRunes(page);
  // The handler keeps the engine and a copy of the address, not the page, because it runs long
  // after the page has been built.
  const auto opens = [&engine = page->engine](const std::string& address) {
    return [&engine, address] { engine.Use<ClientSettings>().openAddress(address); };
  };
  const auto link = [&](const std::string& address, const char* text, const char* token) {
    // An address that cannot be opened gets no button.
    if (!Window::Openable(address).empty())
      AddButton(page, Across(88, 8), Localised(text, season.SeasonId), Press::Quiet, Token(token))
          ->Does(opens(address));
  };
  AddFilm(page, season.SeasonVideoLink, opens(season.SeasonVideoLink));
  link(season.SeasonVideoLink, "WatchSeasonVideo", "Sign Play");
  link(season.BlogLink, "ReadMore", "Sign Letter");
}
