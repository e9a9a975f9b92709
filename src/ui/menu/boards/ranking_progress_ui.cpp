#include "ui/menu/boards/ranking_progress_ui.h"

#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"
#include "ui/kit/words.h"
#include "webapi/leaderboard_requests.h"

using namespace kit;

namespace {

const Session& Now() { return *Session::Now(); }
int64_t Whole(const Json& value) {
  int64_t whole = 0;
  return value.ReadWhole(whole) ? whole : 0;
}

// Where somebody stands; -1: not at all.
int PlaceOf(const Json& board, const char* idKey, const std::string& id) {
  for (size_t i = 0; i < board.Count() && !id.empty(); ++i)
    if (board[i][idKey].Text() == id) return int(i);
  return -1;
}

class RankingProgressUI final : public Widget {
 public:
  struct Callout {
    const char* title;
    std::string name;  // of who leads
    int place = 0;
    int64_t points = 0;
    int moved = 0;  // upward
  };

 private:
  static constexpr double Page = 5;  // seconds

  void WhenCreated() override {
    const auto board = [this](Json RankingProgressUI::*into) {
      return WhileAlive([this, into](const Json& rows) { this->*into = rows; });
    };
    const Asker asker{.answered = WhileAlive([this](bool) {
                        if (--awaited == 0) AllHaveCome();
                      }),
                      .quiet = true};
    const Player& me = *Now().player;
    LeaderboardWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Global, me,
                                board(&RankingProgressUI::players), asker);
    LeaderboardWebRequest::SendFriendLB(board(&RankingProgressUI::friends), asker);
    LeaderboardWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Global, me, board(&RankingProgressUI::clans),
                                asker);
  }

  void AllHaveCome() {
    const Player& me = *Now().player;
    AddLeader(players, "PublicProfileID", "DisplayName", "VictoryPoints", "RankTopPlayer", "PreviousTopRanking");
    AddOwn(players, "PublicProfileID", me.PublicProfileID, "VictoryPoints", "RankGlobal", "PreviousGlobalRank");
    if (friends.Count() > 1)
      AddOwn(friends, "PublicProfileID", me.PublicProfileID, "VictoryPoints", "RankFriends", "PreviousFriendRank");
    AddLeader(clans, "id", "Name", "Score", "RankTopClan", "PreviousTopClan");
    AddOwn(clans, "id", me.ClanID, "Score", "RankClan", "PreviousClanRank");
    if (!callouts.empty()) ShowNext();
  }

  // A new season begins with everybody elsewhere.
  int Moved(int before, int place) const {
    const int season = Now().metaRuleset->SeasonRule.SeasonId;
    return before < 0 || Now().TheStore().GetInt("LastLoginSeason", season) != season ? 0 : before - place;
  }

  void AddOwn(const Json& board, const char* idKey, const std::string& id, const char* points, const char* title,
              const char* key) {
    const int place = PlaceOf(board, idKey, id);
    if (place < 0) return;
    callouts.push_back(
        {title, "", place, Whole(board[size_t(place)][points]), Moved(Now().TheStore().GetInt(key, -1), place)});
    Now().TheStore().Set(key, place);
  }

  // From where on the board he has come; of that, the upper part is remembered.
  void AddLeader(const Json& board, const char* idKey, const char* name, const char* points, const char* title,
                 const char* key) {
    constexpr size_t Remembered = 100;
    if (board.Count() == 0) return;
    const int before = PlaceOf(Now().TheStore().Get(key), idKey, board[0][idKey].Text());
    callouts.push_back({title, board[0][name].Text(), 0, Whole(board[0][points]), Moved(before, 0)});
    Json upper = Json::List();
    for (size_t i = 0; i < std::min(board.Count(), Remembered); ++i) {
      Json row = Json::Record();
      row.Set(idKey, board[i][idKey]);
      upper.Add(row);
    }
    Now().TheStore().Set(key, upper);
  }

  void ShowNext() {
    rect.DestroyChildren();
    const size_t here = next++ % callouts.size();
    rect.Make([&](Site at) { AddCallout(at, callouts[here], here); });
    if (callouts.size() > 1) After(Page, [this] { ShowNext(); });
  }

  void AddCallout(Site at, const Callout& callout, size_t here) {
    auto panel = AddPanel(at, All(), Framed(Rgb(0x5E93C8), Rgb(0x203E70), {18, 5}, 4));
    AddPicture(panel, FromLeft({18, 4}, {120, 120}), Token(callout.place == 0 ? "Crown of laurels" : "Cup"));
    AddText(panel, FromLeft({154, 44}, {450, 30}), Localised(callout.title), Left(Words(22)));
    if (callout.name.empty())
      AddText(panel, FromLeft({154, -4}, {200, 60}), Grouped(callout.place + 1), Left(Title(46)));
    else
      AddName(panel, FromLeft({154, -4}, {300, 60}), callout.name, Left(Title(34)));
    AddValue(panel, FromRight({22, -4}, {150, 44}), "Cup", Grouped(callout.points), Title(24), 1);
    if (callout.moved != 0) {
      const Color color = callout.moved > 0 ? tint::Gain : tint::Short;
      AddText(panel, FromLeft({340, -4}, {100, 40}), Gained(callout.moved), Right(Title(28, color)));
      AddArrow(panel, FromLeft({448, -4}, {26, 26}), callout.moved > 0 ? 90 : -90, color);
    }
    if (callouts.size() > 1) AddPageDots(panel, {0, -62}, int(callouts.size()), int(here));
    auto look = panel.AddComponent<Fade>();
    look->alpha = 0;
    Play(FadeTo(Ref<Fade>(look), 1, 0.3).RealTime());
  }

  Json players, friends, clans;
  int awaited = 3;
  std::vector<Callout> callouts;
  size_t next = 0;
};

}  // namespace

void AddRankingProgress(Site at, const Placement& placement) { at.Add<RankingProgressUI>("Rankings", placement); }
