/*
 * Builds the leaderboard popup and, opened from it, the popup with last season's result. A change
 * of tab or filter leads to QueryLB, which sets the controls, puts the board into its waiting
 * state and sends a request; the reply is shown if no newer request has been made since. After a
 * failure, tapping the same tab or filter again repeats the request. Last season's rows are
 * requested once in advance and kept; a tap that comes before them asks again and opens the popup
 * on the answer.
 */
#include "ui/menu/boards/leaderboard_ui.h"

#include <algorithm>

#include "app/parts/subject.h"
#include "app/social_manager.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "ui/clans/people/view.h"
#include "ui/kit/emblems.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/menu/boards/board.h"
#include "ui/menu/boards/season_status.h"
#include "ui/menu/season/season_ui.h"
#include "webapi/leaderboard_requests.h"

using namespace kit;

namespace {

// Appends the player, or the player's clan, to a board that does not reach down that far.
std::vector<BoardEntry> WithOwn(std::vector<BoardEntry> entries, bool ofClans) {
  const Clan* clan = Session::Now()->playerClan.get();
  // An empty board stays empty, so that RankBoard shows its message instead of the player alone in
  // first place.
  if (entries.empty() || (ofClans && !clan) || std::ranges::any_of(entries, &BoardEntry::IsOwn)) return entries;
  // The rank stays 0, so the row shows a dash. As the last entry it is out of sight on a long
  // board, and RankBoard pins it.
  if (ofClans)
    entries.push_back({.id = clan->id, .name = clan->Name, .score = clan->Score});
  else
    entries.push_back(
        {.id = Mine().PublicProfileID, .name = Mine().DisplayName, .score = Mine().PlayerProgress.VictoryPoints});
  return entries;
}

// BuildLeaderboard fills the public fields. WhenCreated listens to the tabs and calls QueryLB,
// which uses the filters, both friends' controls and the board, so they must be set by then.
class LeaderboardUI final : public Component {
 public:
  Ref<RankBoard> board;
  Ref<Tabs> tabs;
  std::array<Ref<PushButton>, 3> filters;
  Ref<Label> friends;       // replaces the filters on the friends' board
  Ref<PushButton> connect;  // replaces them until the player has signed in to the friends' network
  Ref<ListRow> last;

  void SetFilter(LeaderboardFilter to) {
    // Choosing the same filter again sends nothing unless the last request failed.
    if (to == filter) return AskAgain();
    filter = to;
    QueryLB();
  }
  void Open(const BoardEntry& entry) {
    // The tab tells what kind of id the entry has. A change of tab clears the board through
    // QueryLB, so old entries are not opened as the wrong kind.
    View() == LeaderboardView::Clans ? ViewClan(*this, entry.id) : ViewProfile(*this, entry.id);
  }
  void ShowLastSeason();

 private:
  void WhenCreated() override {
    Listen(tabs->chosen, [this](int) { QueryLB(); });
    Listen(tabs->tappedAgain, &LeaderboardUI::AskAgain);
    // Signing in affects the friends' tab: the button to connect gives way to the hint, and there
    // may be friends to list.
    Listen(SocialManager::Now()->changed, [this] {
      if (View() == LeaderboardView::Friends) QueryLB();
    });
    AskForLastSeason({.quiet = true});
    QueryLB();
  }
  void AskForLastSeason(Asker asker) {
    LastSeasonLeaderboardWebRequest::Send(WhileAlive([this](const Json& rows) { ShowTopLastSeason(rows); }),
                                          std::move(asker));
  }
  // The tabs must be in the order of LeaderboardView's values.
  LeaderboardView View() const { return LeaderboardView(tabs->here); }
  void AskAgain() {
    if (failed) QueryLB();
  }
  void QueryLB() {
    const bool filtered = View() != LeaderboardView::Friends;
    for (size_t i = 0; i < filters.size(); ++i) {
      filters[i]->rect.SetActive(filtered);
      filters[i]->press = i == size_t(filter) ? Press::Offer : Press::Quiet;
    }
    // The filters, the hint and the button to connect share one place in the popup. These
    // conditions show exactly one of the three.
    const bool connects = SocialManager::Now()->ShowsFacebook() && !engine.Use<Services>().friends->SignedIn();
    friends->object.SetActive(!filtered && !connects);
    connect->rect.SetActive(!filtered && connects);
    board->Wait();
    failed = false;
    // Each request keeps its own number. If the player changes the tab while request 1 is under
    // way, `asked` becomes 2, and the late reply to 1 is dropped instead of replacing the newer
    // board.
    const auto current = [this, number = ++asked] { return number == asked; };  // no other board was opened since
    LeaderboardWebRequest::Send(View(), filter, Mine(), WhileAlive([this, current](const Json& rows) {
                                  const bool clans = View() == LeaderboardView::Clans;
                                  if (current()) board->Show(WithOwn(ReadBoard(rows, clans), clans));
                                }),
                                {.answered = WhileAlive([this, current](bool granted) {
                                   // When the request is granted, the rows' own callback fills the
                                   // board. Otherwise the waiting sign is removed here, and
                                   // `failed` lets the next tap try again.
                                   if (granted || !current()) return;
                                   failed = true;
                                   board->waiting->SetActive(false);
                                 })});
  }
  void ShowTopLastSeason(const Json& rows) {
    // The early request and one made by a tap may both deliver. The first wins, so the faces are
    // not added to the row twice.
    if (std::exchange(knowsLastSeason, true)) return;
    lastSeason = ReadBoard(rows, false);
    last->rect.Make([this](Site row) {
      for (size_t i = 0; i < std::min<size_t>(lastSeason.size(), 3); ++i) {
        // The first three stand from left to right: their distances from the right edge are 234,
        // 150 and 66.
        auto face =
            AddFace(row, FromRight({66 + 84 * float(2 - i), 0}, {62, 62}), SpriteManager::FaceOf(lastSeason[i].id));
        AddDisc(face, OnCorner(Anchor::BottomRight, {30, 30}, {1, 1}), std::to_string(i + 1), Rgb(0xFFD468),
                Rgb(0xB86A24));
      }
    });
  }

  LeaderboardFilter filter = LeaderboardFilter::Global;
  std::vector<BoardEntry> lastSeason;
  // An empty lastSeason can be a valid answer, so a flag of its own tells whether it has arrived.
  // The other flag prevents a second request while one made by a tap is pending.
  bool knowsLastSeason = false, awaitsLastSeason = false;
  int asked = 0;
  bool failed = false;  // the last call: tapping the same board repeats it
};

Ref<Popup> BuildLastSeason(Site at, const std::vector<BoardEntry>& entries, const OpensEntry& opens) {
  auto popup = AddPopup(at, {.title = Localised("LastSeason"), .size = {692, 1140}});
  CloseWhen(*popup, RulesChange());
  AddRankBoard(popup, 62, 34, opens)->Show(entries);
  return popup;
}

void LeaderboardUI::ShowLastSeason() {
  if (!knowsLastSeason) {
    if (!std::exchange(awaitsLastSeason, true))
      AskForLastSeason({.answered = WhileAlive([this](bool granted) {
                          // Cleared first, so that after a failure the next tap can ask again.
                          awaitsLastSeason = false;
                          // Opens the result if this popup is still on top, not over something
                          // opened meanwhile. The rows must have been stored by now, or the call
                          // would ask once more.
                          if (granted && TopPopup(engine) == object.Find<Popup>()) ShowLastSeason();
                        })});
    return;
  }
  if (lastSeason.empty()) return Say(engine, Localised("NoLastSeason"));
  OpenPopup(engine, BuildLastSeason, lastSeason,
            WhileAlive([this](const BoardEntry& entry) { ViewProfile(*this, entry.id); }));
}

}  // namespace

Ref<Popup> BuildLeaderboard(Site at) {
  constexpr float RowHigh = 76;
  auto popup = AddPopup(at, {.title = Localised("LeaderboardTitle"), .size = {692, 1180}});
  CloseWhen(*popup, RulesChange());
  const Ref<LeaderboardUI> self = popup.AddComponent<LeaderboardUI>();
  self->tabs =
      AddTabs(popup, FromTop({0, 90}, {640, 72}), {Localised("Players"), Localised("Clans"), Localised("Friends")});
  // In the order of LeaderboardFilter's values, since the index of a button is cast to the filter.
  const std::string names[] = {Localised("World"), ContinentName(), CountryName()};
  for (int i = 0; i < 3; ++i)
    (self->filters[size_t(i)] = AddButton(popup, FromTop({float(i - 1) * 214, 172}, {206, 72}), names[i]))
        ->Does([self, i] { self->SetFilter(LeaderboardFilter(i)); });
  self->friends = AddText(popup, FromTop({0, 172}, {620, 60}), Localised("FriendsHint"), Words(22, tint::Muted));
  self->connect = AddButton(popup, FromTop({0, 172}, {420, 72}), Localised("ConnectToFacebook"), Press::Offer);
  self->connect->Does([] { SocialManager::Now()->CallFBLogin(); });
  // The filters end at 208 from the top and the season strip at 194 from the bottom, so the board
  // fits between them with small gaps.
  self->board = AddRankBoard(popup, 216, 208, [self](const BoardEntry& entry) { self->Open(entry); });
  auto season = AddSeasonStatus(popup, FromBottom({0, 156}, {640, RowHigh}));
  AddArrow(season, FromRight({18, 0}, {24, 24}), 0);
  season->rect.name = "Season";
  season->Does([self] { SeasonReset::Show(self->engine); });
  auto last = AddRow(popup, FromBottom({0, 72}, {640, RowHigh}));
  AddText(last, FromLeft({24, 0}, {300, 40}), Localised("LastSeason"), Left(Title(24)));
  AddArrow(last, FromRight({18, 0}, {24, 24}), 0);
  last->rect.name = "Last season";
  last->Does([self] { self->ShowLastSeason(); });
  self->last = last;
  return popup;
}
