/*
 * Builds the shop page and hands its pieces to ShopUI through `parts`. The grids are left empty,
 * for ShopUI to fill with tiles. The rows about gems look after themselves: each has a function
 * that works out the most gems to be won and when, and asks it again whenever the session changes.
 * Without a server, a notice takes the place of the shop.
 */
#include "app/screens.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "replies/ruleset_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "ui/menu/daily_reward_ui.h"
#include "ui/menu/shop/shop_ui.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"
#include "webapi/tutorial_requests.h"

using namespace kit;

namespace {

constexpr Vec2 Gap{10, 14};

Ref<Rect> AddTileGrid(Site page) { return AddGrid(page, ShopTile::Cell, Gap)->rect; }

// On a wide screen, two sections share a line.
Built<Flow> AddSection(Site page) {
  auto section = AddFlow(page, Fitted());
  section.AddComponent<SharesLine>();
  return section;
}

// With `most` at 0 the row is hidden, so an empty result means that there is nothing to win.
struct GemsToWin {
  int most = 0;
  std::string from = {};  // when they can be won, if not now
};

// Gems are never sold: they are won. The row is hidden if this way will bring no more.
Built<ListRow> AddWayToGems(Site page, const char* token, const char* name, GemsToWin (*toWin)()) {
  auto row = AddRow(page, Across(88, 20));
  AddPicture(row, FromLeft({18, 0}, {68, 68}), Token(token));
  auto title = AddText(row, FromLeft({104, 0}, {290, 40}), Localised(name), Left(Title(27)));
  auto from = AddText(row, FromLeft({104, -19}, {290, 28}), "", Left(Words(20, tint::Muted)));
  auto value = AddValue(row, FromRight({64, 0}, {200, 40}), "Gem", "", Title(24), 1);
  // Runs once now and again on each change of the session. It keeps Refs to the labels and updates
  // them in place, so the row is never rebuilt.
  const auto refresh = [toWin, way = Ref<ListRow>(*row), title = Ref<Label>(*title), from = Ref<Label>(*from),
                        label = value->rect.FindBelow<Label>()] {
    const GemsToWin gems = toWin();
    label->SetText(Localised("UpTo", Grouped(gems.most)));
    from->SetText(gems.from);
    // Without a second line the title is centred; with one it moves up by 13 to make room.
    title->rect.position.y = gems.from.empty() ? 0 : 13;
    way->object.SetActive(gems.most > 0);
  };
  refresh();
  row->Listen(Session::Now()->changed, refresh);
  return row;
}

// Opens today's gift, or tells when the next one comes.
void GoToDailyReward(Engine& engine) {
  if (DailyReward::Due()) return DailyReward::Show(engine);
  const DateTime now = Session::Now()->ClientTimeUTC();
  // The next gift comes at midnight by the UTC clock of the session: at 21:30 there are 2 hours
  // and 30 minutes left.
  const TimeSpan left = now.Date() + TimeSpan::Days(1) - now;
  Say(engine, Localised("DailyRewardComes", UIStringUtils::TimeStringForSeconds(left, false, true)));
}

// The first gems are a gift, collected during the tutorial.
Ref<Rect> AddFirstGems(Site page) {
  auto row = AddRow(page, Across(88, 20), true);
  AddPicture(row, FromLeft({18, 0}, {68, 68}), Token("Gem pile"));
  AddText(row, FromLeft({104, 0}, {400, 40}), Localised("FirstGems"), Left(Title(27)));
  // The rect is given to the request as well as to the caller, who keeps it to show and hide the
  // row.
  const Ref<Rect> place = row->rect;
  row->Does([place] { AwardTutorialGemsWebRequest::Send(place); });
  row->object.SetActive(false);
  return place;
}

// Finds the next gift with gems, beginning with today's if it is still due. Days count from 0,
// hence the + 1 in the heading. With today = 2 and its gift collected, the search starts at 3; if
// the first gems are in entry 4, the heading names day 5.
GemsToWin GemsOfGifts() {
  const auto& days = Rules().ConsecutiveLoginDayRewards;
  if (days.empty()) return {};
  const int last = int(days.size()) - 1;  // its gift comes again on all later days
  const int today = Mine().Stats.ConsecutiveDaysLoggedIn, next = today + (DailyReward::Due() ? 0 : 1);
  // Past the end of the list, `next` exceeds `last` and the loop runs once, on the last entry.
  // With 7 entries and next = 10, the index is clamped to 6.
  for (int day = next; day <= std::max(next, last); ++day)
    if (const int gems = days[size_t(std::clamp(day, 0, last))].GemAward; gems > 0)
      return {gems, day == today ? "" : Localised("LoginRewardHeading", day + 1)};
  return {};
}

// Prefers gems that can be won now, and otherwise names the earliest challenge to come that has
// any.
GemsToWin GemsOfChallenges() {
  const auto& current = Session::Now()->currentChallenges;
  if (!current) return {};
  int now = 0, later = 0;
  DateTime begins = DateTime::Latest();
  for (const Challenges::Rule& challenge : Challenges::Offered()) {
    // The largest single step counts, not the sum: of steps with 10, 30 and 20 gems, with the 30
    // already claimed, 20 remains.
    int most = 0;
    for (const Challenges::Step& step : challenge->OneTimeRewards)
      if (!Challenges::IsClaimed(*challenge, step, Mine().ChallengeHistory)) most = std::max(most, step.GemAward);
    if (Challenges::HasBegun(*challenge))
      now = std::max(now, most);
    else if (most > 0 && challenge->StartDate < begins)
      later = most, begins = challenge->StartDate;
  }
  // Levels count from 0 in the record and from 1 on the screen, so a minimum of 4 reads as level
  // 5. The level is named before any starting date, as it bars the player either way.
  if (Mine().PlayerProgress.Level < current->minPlayerLevel)
    return {now > 0 ? now : later, Localised("UnlocksAtLevel", current->minPlayerLevel + 1)};
  // If both are 0, this returns 0 and thereby hides the row.
  if (now > 0 || later == 0) return {now};
  const TimeSpan left = begins - Session::Now()->ClientTimeUTC();
  return {later, Localised("StartsIn", UIStringUtils::TimeStringForSeconds(left, false, true))};
}

}  // namespace

Ref<ShopUI> BuildShop(Site at) {
  // The result is empty in this mode, so a caller has to test it before use.
  if (Session::Now()->offlineMode) {
    AddWall(at);
    AddEmpty(at, Middle({}, {700, 400}), "Stall", Localised("Shop"), Localised("NeedsServer"));
    return {};
  }
  auto page = AddPage(at);
  auto shop = page.AddComponent<ShopUI>();
  // ShopUI dereferences the grids and the countdown when it is created. They must all be set here
  // before its WhenCreated runs.
  ShopUI::Parts& parts = shop->parts;
  parts.window = page->object.FindAbove<ScrollView>();

  parts.offers = AddOfferCarousel(page);
  auto deals = AddHeading(page, Localised("DailyDeals"));
  parts.dealsHeading = deals;
  // Has no end yet; WatchRotation sets it from the player's record.
  parts.shopResetTimer = AddCountdown(deals, FromRight({0, 8}, {230, 46}), {});
  parts.dealGrid = AddTileGrid(page);

  auto chests = AddSection(page), gold = AddSection(page);
  AddHeading(chests, Localised("Chests"));
  parts.chestsHeading = chests;
  parts.chestGrid = AddTileGrid(chests);
  parts.chestGrid->Find<Grid>()->step = 2;  // two rows of two on a phone, not three and one
  AddHeading(gold, Localised("Gold"));
  parts.goldHeading = gold;
  parts.goldGrid = AddTileGrid(gold);
  parts.gemsHeading = AddHeading(page, Localised("WinGems"));
  parts.firstGems = AddFirstGems(page);
  AddWayToGems(page, "Crown", "LoginBonusHeader", GemsOfGifts)->Does([&engine = page->engine] {
    GoToDailyReward(engine);
  });
  auto challenges = AddWayToGems(page, "Cup", "Challenges", GemsOfChallenges);
  AddArrow(challenges, FromRight({20, 0}, {26, 34}), 0);
  challenges->Does([] { IMainMenu::Now()->ScrollToPage(Tab::Challenges); });
  AddText(page, Across(40, 30), Localised("MoreWaysToGems"), Left(Words(22, tint::Muted)));
  return shop;
}
