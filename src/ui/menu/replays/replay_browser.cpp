/*
 * Shows recent battles in two tabs and lets the player watch one or share it with the clan. The
 * popup is built first, with a waiting sign; the headers arrive later, are sorted into `battles`
 * and then fill the list through ShowList. Rows raise events, which the browser turns into
 * starting a replay or opening the share popup. Rows point into `battles`, so those vectors must
 * not change while rows show them.
 */
#include "ui/menu/replays/replay_browser.h"

#include "app/clan_connection.h"
#include "app/parts/subject.h"
#include "app/replays.h"
#include "app/screens.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/menu/replays/replay_row.h"
#include "webapi/replay_requests.h"

using namespace kit;

namespace {

using battle::BattleHeader;

// The player's text is sent with it, and stays in the field until the clan has received it.
Ref<Popup> BuildShare(Site at, const BattleHeader& header, std::function<void()> shared) {
  constexpr float Raised = 180;  // above the keyboard
  const std::string clan = Mine().ClanName;
  auto popup = AddPopup(at, {.title = Localised("ShareWith", clan), .size = {640, 400}, .place = {0, Raised}});
  CloseWhen(*popup, ClanIsLeft());
  auto field = AddField(popup, FromTop({0, 160}, {560, 84}), Localised("LetterHint"), 120);
  field->input->Focus();
  AddButton(popup, FromBottom({0, 92}, {540, 104}), Localised("Send"), Press::Call)
      ->Does([header, shared = std::move(shared), paper = Ref<kit::TextField>(*field), board = Ref<Popup>(*popup)] {
        const std::string text = paper->input->Text();
        const size_t first = text.find_first_not_of(" \t\n");
        // A message of nothing but blanks is refused and the popup stays open.
        if (first == text.npos) return paper->Refuse(Localised("EmptyMessageWarning"));
        // Cuts blanks at both ends: in "  hi " the first letter is at 2 and the last at 3, so 3 +
        // 1 - 2 = 2 characters are kept.
        const std::string words = text.substr(first, text.find_last_not_of(" \t\n") + 1 - first);
        // If it could not be sent, the popup stays open with the text, ready for another try.
        if (!ClanConnection::Now()->SayToClan(Replays::ForClan(header.matchGUID, header.players, words))) return;
        board->Close();
        shared();
      });
  return popup;
}

class ReplayBrowser final : public Component {
 public:
  ReplayPlace place;
  std::function<void(const ReplayPlace&)> watches;
  Ref<Popup> board;
  Ref<Tabs> tabs;
  Ref<RowList> list;
  Ref<Rect> empty, waiting;
  // Indexed by ReplayPlace::Tab, which is also the order of the tabs: 0 featured, 1 the player's
  // own.
  std::array<std::vector<BattleHeader>, 2> battles;
  const std::vector<BattleHeader>& Shown() const { return battles[size_t(tabs->here)]; }

  void Watch(const ReplayRow& row) {
    // The row's number is its header's distance from the start of the open tab's vector; a header
    // at &Shown()[3] gives 3. This works because rows hold pointers into that vector and not
    // copies.
    watches({ReplayPlace::Tab(tabs->here), int(row.header - Shown().data())});
    Replays::Watch(engine, row.header->matchGUID, row.Viewpoint());
    // A battle that counts as watched reveals its result, so the rows are shown again.
    list->Refresh();
  }
  void Share(const ReplayRow& row) {
    OpenPopup(engine, BuildShare, *row.header, WhileAlive([this] {
                board->Close();
                IMainMenu::Now()->ScrollToPage(kit::Tab::Clan);
              }));
  }

 private:
  // Updates the age of the battles in the rows.
  void EachFrame() override {
    constexpr double Between = 5;
    if (Time().unscaled < nextRefresh) return;
    nextRefresh = Time().unscaled + Between;
    list->Refresh();
  }
  double nextRefresh = 0;

  void WhenCreated() override {
    Listen(tabs->chosen, [this](int) { ShowList(); });
    for (Event<>* event : {&Session::Now()->changed, &Session::Now()->clanTalkChanged})
      Listen(*event, [this] { list->Refresh(); });
    // The two handlers may run in either order: ShowList leaves `empty` hidden while the waiting
    // sign is up, and the second handler decides again once the sign is gone.
    FetchReplayHeaders::Send<BattleHeader>(
        Mine().PublicProfileID,
        WhileAlive([this](const std::vector<BattleHeader>& headers) { OnReplaysLoaded(headers); }),
        {.answered = WhileAlive([this](bool) {
           waiting->SetActive(false);
           empty->SetActive(Shown().empty());
         })});
  }
  void OnReplaysLoaded(const std::vector<BattleHeader>& headers) {
    for (const BattleHeader& header : headers)
      if (header.players.Given()) battles[ReplayRow::IsMine(header)].push_back(header);
    // A requested tab is kept even if it has no battles; without a request, the featured ones win
    // if there are any.
    if (!place.tab) place.tab = battles[ReplayPlace::Featured].empty() ? ReplayPlace::Mine : ReplayPlace::Featured;
    tabs->here = *place.tab;
    ShowList();
    if (place.row) list->ShowRow(place.row);
  }
  void ShowList() {
    // Going through zero makes the count change even if both tabs hold the same number of battles.
    list->SetCount(0);
    list->SetCount(int(Shown().size()));
    list->ShowRow(0);
    empty->SetActive(Shown().empty() && !waiting->Active());
  }
};

}  // namespace

Ref<Popup> BuildReplayBrowser(Site at, const ReplayPlace& place, std::function<void(const ReplayPlace&)> watches) {
  auto popup = AddPopup(at, {.title = Localised("Replays"), .size = {692, 1140}});
  const Ref<ReplayBrowser> browser = popup.AddComponent<ReplayBrowser>();
  browser->place = place, browser->watches = std::move(watches), browser->board = popup;
  // Without a requested tab this is provisional: OnReplaysLoaded picks the final one.
  browser->tabs = AddTabs(popup, FromTop({0, 94}, {632, 76}), {Localised("Featured"), Localised("MyBattles")},
                          int(place.tab.value_or(ReplayPlace::Featured)));
  browser->list = AddList<ReplayRow>(
      popup, All({22, 22, 146, 32}), ReplayRow::Height,
      [browser](Site list) {
        const Ref<ReplayRow> row = BuildReplayRow(list);
        row->Listen(row->watched, [browser](const ReplayRow& which) { browser->Watch(which); });
        row->Listen(row->shared, [browser](const ReplayRow& which) { browser->Share(which); });
        return row;
      },
      [browser](ReplayRow& row, int index) { row.Show(browser->Shown()[size_t(index)]); });
  browser->empty =
      AddEmpty(popup, Middle({0, 0}, {600, 400}), "Swords", Localised("NoReplays"), Localised("NoReplaysHint"));
  browser->empty->SetActive(false);
  browser->waiting = AddWaiting(popup, Middle({}, {90, 90}));
  return popup;
}
