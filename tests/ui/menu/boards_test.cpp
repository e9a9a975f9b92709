// Ranking boards.
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/kit/popup.h"
#include "ui/menu/boards/board.h"
#include "ui/menu/boards/season_status.h"

namespace {

// Makes rows whose points fall from `count` to 1. The row at index `own` gets the player's id, and
// -1 leaves the player out. With a count of 3, the points are 3, "2" and 1.
std::vector<BoardEntry> Entries(int count, int own, const std::string& id) {
  Json rows = Json::List();
  for (int i = 0; i < count; ++i) {
    Json row = Json::Record();
    row.Set("DisplayName", "Wren");
    row.Set("VictoryPoints", i % 2 ? Json(std::to_string(count - i)) : Json(count - i));  // servers send both
    row.Set("PublicProfileID", i == own ? id : std::to_string(i));
    rows.Add(row);
  }
  return ReadBoard(rows, false);
}

// However long the board is, only the visible rows exist.
TEST(Boards, KeepThePlayersOwnRowVisible) {
  OfflineClient client;
  const std::string id = "me";
  client.Session().player->PublicProfileID = id;
  const Ref<RankBoard> board = client.Root().Make([](Site at) { return AddRankBoard(at, 0, 0, nullptr); });
  // The own row is pinned below the list only if it exists and is out of view. Row 5,000 is far
  // down, rows 0 and 3 are visible at once, and with -1 there is nothing to pin.
  const struct {
    int count, own;
    bool pinned;
  } cases[] = {{10'000, 5'000, true}, {10'000, 3, false}, {10'000, 0, false},
               {1, 0, false},         {0, -1, false},     {3, -1, false}};
  for (const auto& c : cases) {
    board->Show(Entries(c.count, c.own, id)), client.Run(0.5);
    EXPECT_EQ(board->own->rect.Active(), c.pinned) << c.count << " " << c.own;
    EXPECT_LT(board->list->RowsMade(), 40u);
    EXPECT_EQ(board->first->rect.Active(), c.count > 0);
    // Row 1 is one of those whose points were sent as text, so this also shows that text is read
    // as a number. Boards with fewer than two rows have no such entry.
    EXPECT_TRUE(c.count < 2 || board->entries[1].score == c.count - 1);
  }
  board->Show(Entries(10'000, 5'000, id));
  // Rows count from zero. The player's row, 5,000, is five below the one asked for and thus in
  // view.
  board->list->ShowRow(4'995), client.Run(0.2);
  EXPECT_FALSE(board->own->rect.Active()) << "its place in the list is visible";
  // Once the list leaves the own row, that row is pinned again and takes some of the list's
  // height. The second call asks for the same place at the new height.
  for (int i = 0; i < 2; ++i) board->list->ShowRow(9'998, 1), client.Run(0.5);
  const auto edge = [](const BoardRow& row, Vec2 of) { return (row.rect.ToScreen() * of).y; };
  for (const Ref<BoardRow>& row : board->list->rect.FindAllBelow<BoardRow>()) {
    // Ranks count from one, so only the very last row passes. It must end above the pinned row and
    // not behind it.
    if (row->entry.rank < 10'000) continue;
    EXPECT_GE(edge(*row, row->rect.Area().min), edge(*board->own, board->own->rect.Area().max)) << "the last row";
  }
  const float above = board->list->rect.ParentRect()->Height();
  board->Wait();
  // The hourglass is still invisible after 0.35 seconds and has begun to appear after 0.7, so a
  // quick reply never shows it.
  for (const bool late : {false, true}) {
    client.Run(0.35);
    EXPECT_EQ(board->waiting->Find<Fade>()->alpha > 0, late) << "the hourglass";
  }
  board->Show(Entries(10'000, 3, id)), client.Run(0.2);
  EXPECT_GT(board->list->rect.ParentRect()->Height(), above) << "the own row has moved up";
}

TEST(Boards, KeepTheOwnRowBelowTheListWhenTheWindowIsResized) {
  OfflineClient client;
  client.Session().player->PublicProfileID = "me";
  Ref<RankBoard> board;
  kit::OpenPopup(client.engine, [&](Site at) {
    // The board is made inside the popup's builder, so its reference is handed out through the
    // captured variable.
    auto popup = kit::AddPopup(at, {.title = "Best players", .size = {692, 1180}});
    board = AddRankBoard(popup, 216, 208, nullptr);
    return popup;
  });
  board->Show(Entries(100, 50, "me"));
  for (const Vec2 size : {Vec2{720, 1280}, Vec2{1280, 720}}) client.engine.interface.screen.size = size, client.Run(1);
  EXPECT_TRUE(board->own->rect.Active());
  // After the change from upright to wide, the own row must still be beside the list's frame and
  // not inside it, where it would scroll away.
  EXPECT_EQ(board->own->rect.ParentRect(), board->list->rect.ParentRect()->ParentRect());
}

TEST(Boards, CountDownOnlyASeasonThatHasAnEnd) {
  OfflineClient client;
  // Builds a new status on each call, so the second check sees the rules that were set in between.
  const auto counts = [&] {
    return client.Root().Make([](Site at) -> Ref<kit::ListRow> { return AddSeasonStatus(at, {}); })->rect.Active();
  };
  EXPECT_FALSE(counts()) << "without a server";
  auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
  // The season now ends 28 days after the previous one, which gives the clock something to count.
  rules->SeasonRule.ActiveSeasonEndDate = rules->SeasonRule.PreviousSeasonEndDate + TimeSpan::Days(28);
  client.Session().metaRuleset = rules;
  EXPECT_TRUE(counts());
}

}  // namespace
