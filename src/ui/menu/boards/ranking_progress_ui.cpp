/*
 * Requests three boards, works out how far their leaders and the player have moved since the last
 * time, and shows the results in turn. Each reply is stored in its own list, and when the third
 * request is answered, AllArrived makes the callouts. AddLeader and AddOwn compare with the places
 * kept in the session's store and then overwrite them, so a movement is reported once. ShowNext
 * then cycles through the callouts.
 */
#include "ui/menu/boards/ranking_progress_ui.h"

#include <algorithm>

#include "app/parts/animated.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/people/view.h"
#include "ui/kit/values.h"
#include "ui/kit/words.h"
#include "ui/menu/boards/board.h"
#include "webapi/leaderboard_requests.h"

using namespace kit;

namespace {

const Session& Now() { return *Session::Now(); }
class RankingProgressUI final : public Widget {
 public:
  // Made from a list of values in braces, so the order of the fields matters. `place` counts from
  // 0, unlike the rank of a BoardEntry. An empty name marks the player's own place, which is shown
  // as a number.
  struct Callout {
    const char* title;
    std::string name;  // of the leader
    int place = 0;
    int64_t points = 0;
    int moved = 0;      // places gained
    std::string id;     // the player or clan it is about
    bool clan = false;  // `id` is a clan
    bool seen = false;
  };

 private:
  static constexpr double Page = 5;  // seconds

  void WhenCreated() override {
    // The pointer to the member says where to store the rows and also whether to read them as
    // clans.
    const auto board = [this](std::vector<BoardEntry> RankingProgressUI::*into) {
      return WhileAlive(
          [this, into](const Json& rows) { this->*into = ReadBoard(rows, into == &RankingProgressUI::clans); });
    };
    const Asker asker{.answered = WhileAlive([this](bool) {
                        // Counts answers whether or not they were granted. A board that failed
                        // stays empty and gets no callout, and the others still appear.
                        if (--awaited == 0) AllArrived();
                      }),
                      .quiet = true};
    const Player& me = *Now().player;
    LeaderboardWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Global, me,
                                board(&RankingProgressUI::players), asker);
    LeaderboardWebRequest::SendFriendLB(board(&RankingProgressUI::friends), asker);
    LeaderboardWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Global, me, board(&RankingProgressUI::clans),
                                asker);
  }

  void AllArrived() {
    constexpr const char* Season = "PreviousRanksSeason";
    const int season = Rules().SeasonRule.SeasonId;
    // Read before the next line overwrites it. Moved returns 0 for all boards if the season has
    // changed.
    sameSeason = Now().TheStore().GetInt(Season) == season;
    Now().TheStore().Set(Season, season);
    AddLeader(players, "RankTopPlayer", "PreviousTopRanking");
    AddOwn(players, "RankGlobal", "PreviousGlobalRank");
    // A friends' board with a single entry has nobody to compare with.
    if (friends.size() > 1) AddOwn(friends, "RankFriends", "PreviousFriendRank");
    AddLeader(clans, "RankTopClan", "PreviousTopClan");
    AddOwn(clans, "RankClan", "PreviousClanRank");
    if (!callouts.empty()) ShowNext();
  }

  // Places of different seasons cannot be compared.
  int Moved(int before, int place) const { return before < 0 || !sameSeason ? 0 : before - place; }

  void AddOwn(const std::vector<BoardEntry>& board, const char* title, const char* key) {
    const auto own = std::ranges::find_if(board, &BoardEntry::IsOwn);
    // Not on the board: there is no callout, and the place stored earlier is kept.
    if (own == board.end()) return;
    const int place = own->rank - 1;
    // A player who was at place 11 and is now at 8 has gained 3. The default of -1 means that no
    // place is known, which counts as no movement.
    const int moved = Moved(Now().TheStore().GetInt(key, -1), place);
    // The last value compares addresses, so callers must pass the member `clans` itself and not a
    // copy.
    callouts.push_back({title, "", place, own->score, moved, own->id, &board == &clans});
    Now().TheStore().Set(key, place);
  }

  // How far the leader has risen since the last time. Only the top of the previous board is remembered.
  void AddLeader(const std::vector<BoardEntry>& board, const char* title, const char* key) {
    constexpr size_t Remembered = 100;
    if (board.empty()) return;
    const Json& previous = Now().TheStore().Get(key);
    int before = -1;
    // Finds the leader's index on the stored board. A leader who was at index 4 has gained 4; one
    // who is not among the stored ids keeps -1 and shows no movement.
    for (size_t i = 0; i < previous.Count() && before < 0; ++i)
      if (previous[i].Text() == board[0].id) before = int(i);
    callouts.push_back({title, board[0].name, 0, board[0].score, Moved(before, 0), board[0].id, &board == &clans});
    // Replaces the stored ids only after the search above, which still needed the old ones.
    Json upper = Json::List();
    for (size_t i = 0; i < std::min(board.size(), Remembered); ++i) upper.Add(board[i].id);
    Now().TheStore().Set(key, upper);
  }

  void ShowNext() {
    rect.DestroyChildren();
    // With three callouts this gives 0, 1, 2, 0 and so on. There must be at least one, which
    // AllArrived checks.
    const size_t here = next++ % callouts.size();
    rect.Make([&](Site at) { AddCallout(at, callouts[here], here); });
    // A single callout stays as it is. With more, each page starts the timer for the next.
    if (callouts.size() > 1) After(Page, [this] { ShowNext(); });
  }

  void AddCallout(Site at, Callout& callout, size_t here) {
    // Gold is for first place, be it the leader of a board or the player.
    const bool leads = callout.place == 0;
    auto panel = AddPanel(
        at, All(),
        leads ? Framed(Rgb(0xD8903A), Rgb(0x7A3E1C), {18, 5}, 4) : Framed(Rgb(0x5E93C8), Rgb(0x203E70), {18, 5}, 4));
    MakeTappable(panel,
                 [this, id = callout.id, clan = callout.clan] { clan ? ViewClan(*this, id) : ViewProfile(*this, id); });
    if (leads) AddSweep(panel, {rect.Width(), rect.Height()}, Rgb(0xFFE9B0, 0.3f), 0.8, 1.5);
    AddPicture(panel, FromLeft({18, 4}, {120, 120}), Token(leads ? "Crown of laurels" : "Cup"));
    AddText(panel, FromLeft({154, 44}, {450, 30}), Localised(callout.title), Left(Words(22)));
    if (callout.name.empty())
      AddText(panel, FromLeft({154, -4}, {200, 60}), Grouped(callout.place + 1), Left(Title(46)));
    else
      AddName(panel, FromLeft({154, -4}, {300, 60}), callout.name, Left(Title(34)));
    auto points = AddValue(panel, FromRight({22, -4}, {150, 44}), "Cup", Grouped(callout.points), Title(24), 1);
    // The points count up from 0 when a callout is first shown. `seen` is kept in the callout
    // itself, so later rounds show the final number at once.
    if (!std::exchange(callout.seen, true))
      Play(Count(int64_t(0), callout.points, 1, [label = points->rect.FindBelow<Label>()](int64_t now) {
             label->SetText(Grouped(now));
           }).RealTime());
    if (callout.moved != 0) {
      const Color color = callout.moved > 0 ? tint::Gain : tint::Short;
      AddText(panel, FromLeft({340, -4}, {100, 40}), Gained(callout.moved), Right(Title(28, color)));
      AddArrow(panel, FromLeft({448, -4}, {26, 26}), callout.moved > 0 ? 90 : -90, color);
    }
    if (callouts.size() > 1) AddPageDots(panel, {0, -62}, int(callouts.size()), int(here));
    auto fade = panel.AddComponent<Fade>();
    fade->alpha = 0;
    Play(FadeTo(Ref<Fade>(fade), 1, 0.3).RealTime());
  }

  // Filled by the replies. A list that is still empty in AllArrived adds no callout.
  std::vector<BoardEntry> players, friends, clans;
  // Must equal the number of requests sent in WhenCreated.
  int awaited = 3;
  bool sameSeason = true;
  std::vector<Callout> callouts;
  size_t next = 0;
};

}  // namespace

void AddRankingProgress(Site at, const Placement& placement) { at.Add<RankingProgressUI>("Rankings", placement); }
