/*
 * Shows a season's end in a popup with two pages in the same place: the results first, then, after
 * a press on the button below, the new season. BuildSeasonReset assembles the popup and hands its
 * parts to SeasonResetUI, which opens the chest, turns the page and closes. Closing stores the
 * season in the preferences, and Due compares that value with the rules to decide whether the
 * popup is still owed.
 */
#include "ui/menu/season/season_ui.h"

#include <algorithm>

#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "app/player_model_coordinator.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/flow.h"
#include "ui/kit/popup_frame.h"
#include "ui/menu/season/season_pages.h"
#include "webapi/daily_requests.h"
#include "webapi/ruleset_requests.h"

using namespace kit;

namespace {

constexpr const char* SeenSeason = "LastLoginSeason";

// At a season's end the rules and the record arrive separately. The pages need both.
int SeasonAtHand() { return std::min(Rules().SeasonRule.SeasonId, Mine().Season.SeasonId); }

// With nothing stored, a beginner counts as having seen the current season and others only the one
// before: in season 12 that gives 12 or 11, and only 11 makes the popup due.
int LastSeenSeason() {
  const bool beginner = Mine().PlayerProgress.Level < 2;
  return Session::Now()->TheStore().GetInt(SeenSeason, Rules().SeasonRule.SeasonId - (beginner ? 0 : 1));
}

class SeasonResetUI final : public Component {
 public:
  Ref<Popup> popup;
  Ref<Rect> pages[2];
  Ref<Fade> looks[2];
  Ref<Label> title;
  Ref<PushButton> next, open;  // `open` is null without a chest

 private:
  // Relies on the fields that BuildSeasonReset sets after adding the component.
  void WhenCreated() override {
    const PlayerInboxEntry* award = LastSeasonChest().award;
    // The id is copied, since `award` points into an inbox that can change while the popup is
    // open.
    if (award) prize = award->id;
    popup->closable = !award, popup->lasts = SeasonReset::Due();
    next->Does([this] { OnNextPress(); });
    const int season = SeasonAtHand();
    // The pages are built once from the rules and the record, so the popup closes when either
    // moves on.
    CloseWhen(*popup, [season, newRules = RulesChange()] { return newRules() || SeasonAtHand() != season; });
    // Stores the season the popup was built for: if 13 arrives while 12 is shown, 12 is stored and
    // 13 is still due. The maximum keeps the value from going back.
    Listen(popup->closed, [season] { Session::Now()->TheStore().Set(SeenSeason, std::max(season, LastSeenSeason())); });
    if (open) open->Does([this] { OpenChest(); });
    pages[IsFirst() ? 0 : 1]->SetActive(false);
    if (IsFirst()) TurnToNewSeason();
  }
  static bool IsFirst() { return Rules().SeasonRule.SeasonId <= 1; }  // nothing has ended yet
  void TurnToNewSeason() {
    onNewSeason = true;
    title->SetText(Localised("SeasonBegins", Rules().SeasonRule.SeasonId));
    next->press = Press::Call;
    next->text = Localised("StartSeason");
    pages[1]->SetActive(true);
  }
  void OpenChest() {
    if (prize.empty() || open->busy) return;
    RemoveInboxMessageRequest::Send(prize, Asks(*open, WhileAlive([this] {
                                      prize.clear();
                                      open->interactable = false;
                                      open->text = Localised("Claimed");
                                    })));
    // Set without waiting for the answer, so a failed request does not hold the player here.
    popup->closable = true;
  }
  // Opens the chest first, if the player has not.
  void OnNextPress() {
    constexpr double Seconds = 0.4;  // two quick taps are one
    // Without this, the second of two quick taps would close the page that the first one has just
    // opened.
    if (onNewSeason && Time().unscaled < turned + Seconds) return;
    if (onNewSeason) return popup->Close();
    turned = Time().unscaled;
    OpenChest();
    TurnToNewSeason();
    // Both pages rest at the same x, so one value serves the old page sliding out and the new one
    // sliding in.
    const float rest = pages[1]->position.x;
    pages[1]->position.x = rest + 120, looks[1]->alpha = 0;
    Play(MoveXTo(pages[0], rest - 120, 0.25)
             .Eased(Ease::OutCubic)
             .With(FadeTo(looks[0], 0, 0.12))
             .With(FadeTo(looks[1], 1, 0.25))
             .With(MoveXTo(pages[1], rest, 0.25).Eased(Ease::OutCubic))
             .Call([left = pages[0]] { left->SetActive(false); })
             .RealTime());
  }

  std::string prize;  // the letter that holds the chest, until it is opened
  bool onNewSeason = false;
  double turned = -1;
};

Ref<Popup> BuildSeasonReset(Site at) {
  const int season = Rules().SeasonRule.SeasonId;
  auto popup = AddPopup(at, {.title = Localised("SeasonResults", season - 1), .size = {692, 1180}, .closable = false});
  const Ref<SeasonResetUI> self = popup.AddComponent<SeasonResetUI>();
  self->popup = popup;
  self->title = popup->frame->head->FindBelow<Label>();
  for (int i = 0; i < 2; ++i) {
    auto page = AddScroll(popup, All({22, 22, 54, 160}), 12, {0, 0, 8, 16});
    self->pages[i] = Ref<Rect>(*page->rect.ParentRect());
    self->looks[i] = self->pages[i]->AddComponent<Fade>();
    if (i == 0)
      self->open = AddLastSeason(page);
    else
      AddNewSeason(page);
  }
  self->next = AddButton(popup, FromBottom({0, 94}, {440, 104}), Localised("Next"));
  return popup;
}

}  // namespace

// Fixes the default while the player is still a beginner. Otherwise reaching level 2 would lower
// it by one and make the current season due.
void SeasonReset::NoteFirstVisit() { Session::Now()->TheStore().Set(SeenSeason, LastSeenSeason()); }

bool SeasonReset::Due() {
  const SeasonRule& season = Rules().SeasonRule;
  // The record must have caught up with the rules, and the player must have joined before the last
  // season ended.
  return !Rules().DisableSeasonResetUI && LastSeenSeason() < season.SeasonId && SeasonAtHand() == season.SeasonId &&
         Mine().Stats.FirstLogin <= season.PreviousSeasonEndDate && !PlayerModelCoordinator::Now()->IsGuided();
}

bool SeasonReset::OnItsWay() {
  return CurrentMetaRulesetWebRequest::RequestInProgress() || Mine().Season.SeasonId < Rules().SeasonRule.SeasonId;
}

void SeasonReset::Show(Engine& engine) {
  if (!Rules().DisableSeasonResetUI) OpenPopup(engine, BuildSeasonReset);
}
