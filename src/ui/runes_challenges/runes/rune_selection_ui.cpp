/*
 * Runs the rune page from opening to closing, with or without a battle waiting. Show builds the
 * page and starts ShowNews, which presents help, warnings and new ranks while the page is open.
 * Each change of the session leads to RefreshRunes, which rebuilds all rows, so whatever must
 * outlast a redraw is kept in members such as waiting and opening. Hide also stops the running
 * routines, and Show begins with Hide, so HideWhen has to be called after Show.
 */
#include "ui/runes_challenges/runes/rune_selection_ui.h"

#include <algorithm>

#include "app/parts/info_popup_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/parts/subject.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/flow.h"
#include "ui/kit/words.h"
#include "ui/runes_challenges/runes/rune_info_ui.h"

using namespace kit;

void RuneSelectionUI::WhenCreated() {
  lock = ScrollLocks::NewHolder();
  Listen(Session::Now()->changed, &RuneSelectionUI::RefreshRunes);
}
void RuneSelectionUI::WhenDestroyed() { Hide(); }

void RuneSelectionUI::Show(BattleKind nowPending, std::function<void()> confirmed) {
  Hide();
  // Set before the page is opened, because the layout asks for the pending battle while it builds.
  pending = nowPending, closeCallback = std::move(confirmed);
  Session::Now()->selectedRuneId = 0;
  engine.Use<ScrollLocks>().Set(true, lock);
  page = OpenPopup(engine, BuildRunePage, Ref<RuneSelectionUI>(*this));
  RefreshRunes();
  ShowOneByOne(*parts.rows->Find<Flow>(), 0.03);
  Start(ShowNews());
}

void RuneSelectionUI::Hide() {
  // The member is emptied before the page is destroyed, so a refresh or another Hide in between
  // finds no page. Calling Hide without a page is fine.
  if (page) std::exchange(page, {})->Destroy();
  engine.Use<ScrollLocks>().Set(false, lock);
  opening.reset();
  StopRoutines();
}

void RuneSelectionUI::HideWhen(std::function<bool()> battleIsOff) { Start(WatchBattle(std::move(battleIsOff))); }
Routine RuneSelectionUI::WatchBattle(std::function<bool()> isOff) {
  co_await Until(isOff);
  ClosePopups(engine);
  // Comes last, as it stops this routine too.
  Hide();
}

void RuneSelectionUI::RefreshRunes() {
  if (!page) return;
  ShowSeason();
  const int chosen = Session::Now()->selectedRuneId;
  parts.rows->DestroyChildren();
  // BuildRuneRows returns nothing, so the comma gives the lambda a value to return.
  parts.rows->Make([this](Site rows) { return BuildRuneRows(rows, *this), 0; });
  parts.points->FindBelow<Label>()->SetText(Grouped(Mine().RunePoints()));
  parts.choice->SetText(!BattlePending() ? ""
                        : chosen         ? Localised("WithRune", Localised("RuneName_" + std::to_string(chosen)))
                                         : Localised("WithoutRune"));
}

// The next season may begin while the page is open.
void RuneSelectionUI::ShowSeason() {
  const SeasonRule& season = Rules().SeasonRule;
  parts.seasonTitle->SetText(Localised("SeasonRunesTitle", season.SeasonId));
  // A season without an end names the next one instead of a time: season 7 shows season 8.
  parts.seasonEnd->SetText(Localised("SeasonRuneCountdown", season.HasEnd()
                                                                ? RuneStates::TimeToSeasonEnd()
                                                                : Localised("Season", season.SeasonId + 1)));
}

void RuneSelectionUI::OnBattlePress() {
  // Taken out before the page closes and called after it, so the callback runs at most once and
  // may open the page again.
  const auto confirmed = std::exchange(closeCallback, {});
  Hide();
  if (confirmed) confirmed();
}

// The details come out of the stone, and go back there when they are closed.
void RuneSelectionUI::OnRunePress(int runeId) {
  const SeasonRuneInfo* rune = Rules().SeasonRule.GetRuneInfo(runeId);
  if (!rune) return;
  const Ref<Popup> sheet = OpenPopup(engine, BuildRuneInfo, *rune, Ref<RuneSelectionUI>(*this));
  const Ref<Object> stone = parts.rows->FindObject(SpriteManager::RuneName(runeId));
  // Without a stone the sheet simply stays at its resting place.
  if (!stone) return;
  constexpr float Way = 0.3f;
  const Vec2 rest = sheet->rect.position;
  // Moves the sheet onto the stone only to learn that place in the sheet's own coordinates. It
  // then starts 30% of the way there: for a stone 400 away, at 120.
  sheet->rect.SetScreenPosition(stone->AsRect()->ScreenMiddle());
  const Vec2 out = rest + (sheet->rect.position - rest) * Way;
  sheet->rect.position = out;
  sheet->Play(MoveTo(sheet->rect, rest, 0.24).Eased(Ease::OutCubic).RealTime());
  sheet->Listen(sheet->closed, [sheet, out] { sheet->Play(MoveTo(sheet->rect, out, 0.15).RealTime()); });
}

Asker RuneSelectionUI::AsksFor(int runeId, PushButton& button) {
  waiting.insert(runeId), button.busy = true;
  // Any answer, good or bad, ends the waiting and raises the change that redraws the page.
  return {.answered = WhileAlive([this, runeId](bool) { waiting.erase(runeId), Session::Now()->changed.Raise(); })};
}

namespace {
// Each of a rank's popups tells of one of these states, and closes when it has passed.
std::function<bool()> RankChanges(RuneRank rank) {
  const auto state = [rank] {
    return std::pair(Mine().IsRuneRankUnlocked(Rules(), rank), Mine().IsRuneRankAwardAvailable(Rules(), rank));
  };
  // The state is taken when this is called and compared from then on. Collecting a reward turns
  // (true, true) into (true, false), which closes the celebration.
  return [state, shown = state(), newSeason = RuneStates::SeasonChanges()] { return state() != shown || newSeason(); };
}
}  // namespace

void RuneSelectionUI::OnRankPress(RuneRank rank) {
  if (!Mine().IsRuneRankUnlocked(Rules(), rank))
    CloseWhen(*OpenPopup(engine, BuildRankInfo, rank, false), RankChanges(rank));
  else if (Mine().IsRuneRankAwardAvailable(Rules(), rank))
    CloseWhen(*OpenPopup(engine, BuildRankComplete, rank), RankChanges(rank));
  else
    CloseWhen(*OpenPopup(engine, BuildRankAward, rank), RankChanges(rank));
}

void RuneSelectionUI::OnHelpPress() {
  InfoPopupUI::Now()->ShowInfo({.info = Localised("RuneHelp"), .title = Localised("Runes")});
}

// ---- Help, warnings and new ranks

namespace {
// The stored value is the season in which the rank was presented, so a new season makes it new
// again without any clearing.
std::string SeenKey(int rank) { return "Unlock" + std::to_string(rank) + "Seen"; }
}  // namespace

// Shows them one at a time. A rank can also be unlocked while the page is open.
Routine RuneSelectionUI::ShowNews() {
  const auto free = [this] { return !TopPopup(engine); };
  Preferences& store = Session::Now()->TheStore();
  constexpr const char* Helped = "RuneHelpSeen";
  if (!store.GetInt(Helped, 0)) store.Set(Helped, 1), OnHelpPress();
  co_await Until(free);
  WarnOfSeasonEnd();
  // Has no end of its own; Hide stops it. Each round also renews the countdown, but rounds pause
  // while a popup is open.
  for (;;) {
    co_await Until(free);
    PresentNewRank();
    ShowSeason();
    co_await RealSeconds(0.2);
  }
}

// In the last four days of a season, and at most once in four days.
void RuneSelectionUI::WarnOfSeasonEnd() {
  constexpr TimeSpan Days = TimeSpan::Days(4);
  const Session& session = *Session::Now();
  const DateTime now = session.ClientTimeUTC();
  const SeasonRule& season = Rules().SeasonRule;
  const TimeSpan left = season.ActiveSeasonEndDate - now;
  const DateTime warned = DateTime::Read(session.TheStore().GetText("LastSeasonWarning")).value_or(DateTime());
  // With three days left, a warning from five days ago is repeated, but one from two days ago is
  // not.
  if (!season.HasEnd() || left >= Days || now - warned <= Days) return;
  session.TheStore().Set("LastSeasonWarning", now.Text("u"));
  InfoPopupUI::Now()->ShowInfo(
      {.info = Localised("OpsWarning", RuneStates::TimeToSeasonEnd()), .title = Localised("SeasonReset")});
}

std::vector<int> RuneSelectionUI::NewRanks() const {
  const Session& session = *Session::Now();
  std::vector<int> ranks;
  for (int rank = 0; rank < RuneStates::Ranks; ++rank) {
    // Apart from the lowest rank, a rank without requirements in the rules is never presented.
    const bool asks = FindBy(Rules().SeasonRule.RuneRankUnlocks, &RuneRankUnlockRequirement::Rank, RuneRank(rank));
    if (Mine().IsRuneRankUnlocked(Rules(), RuneRank(rank)) && (rank == 0 || asks) &&
        session.TheStore().GetInt(SeenKey(rank), -1) < Mine().Season.SeasonId)
      ranks.push_back(rank);
  }
  return ranks;
}

// Presents each rank once a season. Of several new ones, only the highest is presented.
void RuneSelectionUI::PresentNewRank() {
  const std::vector<int> ranks = NewRanks();
  if (ranks.empty()) return;
  // Marks the lower ranks too, so they open at the refresh below, while `opening` keeps the
  // highest one locked.
  for (const int rank : ranks) Session::Now()->TheStore().Set(SeenKey(rank), Mine().Season.SeasonId);
  opening = RuneRank(ranks.back());
  RefreshRunes();
  const Ref<Popup> info = OpenPopup(engine, BuildRankInfo, *opening, true);
  CloseWhen(*info, RankChanges(*opening));
  Listen(info->closed, [this] { Start(OpenRank()); });
}

Routine RuneSelectionUI::OpenRank() {
  // The rank may have been locked again while its popup was open.
  if (opening && !Mine().IsRuneRankUnlocked(Rules(), *opening)) opening.reset();
  if (!opening) co_return;
  const size_t rank = size_t(*opening);
  const Ref<Rect> padlock = parts.row[rank]->Make([](Site row) {
    return Ref<Rect>(AddPicture(row, Middle({}, {130, 130}), Token("Padlock"))->rect);
  });
  padlock->scale = {0.5f, 0.5f};
  Play(ScaleTo(padlock, 1, 0.3).Eased(Ease::OutBack).Then(ShakePosition(padlock, {15, 15}, 0.5)).RealTime());
  // The time that the padlock needs to grow (0.3) and shake (0.5).
  co_await RealSeconds(0.8);
  // Cleared before the refresh, so that the row is redrawn as open. The padlock disappears with
  // the old row, and the new one must be fetched afterwards.
  opening.reset();
  RefreshRunes();
  Rect& row = *parts.row[rank];
  PlaySound(engine, "unlockRankSound");
  ShowSparks(row, row.ScreenMiddle(), tint::Gold, 1.5f);
  Play(PunchScale(row, 0.05f, 0.4).RealTime());
  ShowOneByOne(*row.Find<Image>(), 0.12);
}

bool RuneSelectionUI::IsOpen(RuneRank rank) const {
  // An empty `opening` differs from every rank, so it locks none.
  return rank != opening && Mine().IsRuneRankUnlocked(Rules(), rank) && !std::ranges::count(NewRanks(), int(rank));
}
