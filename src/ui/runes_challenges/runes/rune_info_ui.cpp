/*
 * Runs the popup of one rune: redraws its sheet, sends the player's requests, and shows their
 * results as movement. Pressing a price only sends a request; the result comes later through the
 * session, where Refresh or the answer to a contribution compares the new state with what is
 * shown. While points fly or a contribution is unanswered, Refresh holds back, and the last
 * landing makes up for it with Draw. Draw compares the old sheet with the new one to tell whether
 * there is something to celebrate.
 */
#include "ui/runes_challenges/runes/rune_info_ui.h"

#include <algorithm>

#include "app/clan_connection.h"
#include "app/parts/subject.h"
#include "app/ui_string_utils.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "replies/clan_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_generator.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/flow.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"
#include "webapi/clan_requests.h"
#include "webapi/rune_requests.h"

using namespace kit;

void RuneInfoUI::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.changed, &RuneInfoUI::Refresh);
  Listen(session.runePointsDonated, [this](int rune) {
    if (rune != runeInfo.RuneId || waitingContribution == 0 || popup->Closing()) return;
    // The clan may have needed fewer, or none.
    const int taken = std::min(std::exchange(waitingContribution, 0), Mine().Season.RunePointsSpent - spentBefore);
    // If 10 were offered and the points spent rose from 40 to 46, then 6 fly. If none were taken,
    // the redraw just makes the buttons usable again.
    taken > 0 ? FlyPoints(taken, pressedAt) : Draw();
  });
  Draw();
  Start(Count());
}

void RuneInfoUI::Refresh() {
  // A wait left standing would block both the redraws below and any further contribution.
  if (Mine().ClanID.empty() || !ClanConnection::Now()->ClanChatIsAvailable())
    waitingContribution = 0;  // no answer comes
  // A redraw now would destroy the stone and the meter that the points are flying to.
  if (popup->Closing() || pointsFly || waitingContribution > 0) return;
  const int level = Mine().GetRuneDisplayLevel(runeInfo.RuneId);
  // The upgrade has arrived, so its price flies first. The cost is that of the level before: for a
  // step from 2 to 3, it is looked up with 2. shownLevel keeps its old value until Draw, which can
  // then still see the rise.
  if (level > shownLevel && parts.upgrade)
    return FlyPoints(RuneStates::Cost(runeInfo, level - 1), parts.upgrade->ScreenMiddle());
  Draw();
}

void RuneInfoUI::Draw() {
  const int level = Mine().GetRuneDisplayLevel(runeInfo.RuneId);
  // Read before the old sheet is destroyed. A negative shownLevel means there is nothing to
  // compare with, so a level owned already isn't celebrated on opening.
  const bool upgraded = shownLevel >= 0 && level > shownLevel, wasResting = bool(parts.cooldown);
  const float before = wasResting ? parts.cooldown->have : 0, whole = wasResting ? parts.cooldown->need : 0;
  shownLevel = level;
  ground->DestroyChildren();
  parts = ground->Make(BuildRuneSheet, Ref<RuneInfoUI>(*this));
  // Time alone moves the meter slowly, so a jump of over 60 seconds counts as a boost. If the
  // cooldown is gone, its whole length is compared: from 3598 of 3600 it ran out by itself, from
  // 1000 it was bought off.
  if (wasResting && (parts.cooldown ? parts.cooldown->have : whole) > before + 60) {  // the player has paid for it
    PlaySound(engine, "cooldownBoostSound");
    if (parts.cooldown) {
      // The new meter is first shown at its old value and then given the new one, so that it rises
      // before the player's eyes.
      const float now = std::exchange(parts.cooldown->have, before);
      parts.cooldown->ShowAtOnce();
      parts.cooldown->have = now;
    }
  }
  if (upgraded || (wasResting && !parts.cooldown)) Celebrate(upgraded ? "upgradeApplySound" : "cooldownEndSound");
}

// Points fly to the stone. The meter of a clan's rune rises as they land.
void RuneInfoUI::FlyPoints(int points, Vec2 from) {
  // One to 12 points fly, however large the sum is.
  const int count = std::clamp(points, 1, 12);
  const float given = parts.clanPoints ? parts.clanPoints->have : 0;
  pointsFly = true;
  PlaySound(engine, "runePointStartSound");
  FlyTo(engine, from, parts.stone, "Rune point", count, WhileAlive([=, this](int landed) {
          // landed counts from zero: of three points, 0 and 1 keep the flight going and 2 ends it.
          pointsFly = landed + 1 < count;
          // Draw hasn't run yet, so a level above shownLevel tells an upgrade from a mere
          // contribution.
          if (landed == 0 && Mine().GetRuneDisplayLevel(runeInfo.RuneId) > shownLevel)
            PlaySound(engine, "upgradeStartSound");
          if (!pointsFly) return Draw();
          // Multiplied before dividing, so that little is lost to rounding: with 50 points in 12
          // pieces, the sixth landing adds 50 * 6 / 12 = 25 to the value at the start.
          if (parts.clanPoints) parts.clanPoints->have = given + float(points * (landed + 1) / count);
          if (landed == 0) Play(ScaleTo(parts.stone, 0.8f, 0.4).RealTime());
        }),
        "runePointApplySound");
}

// If this has unlocked a new rank, the popup closes, so that the page can present it.
void RuneInfoUI::Celebrate(const char* sound) {
  PlaySound(engine, sound);
  ShowSparks(*parts.stone, parts.stone->ScreenMiddle(), tint::Gold, 1.4f);
  // The shake grows with the level: 6 at level 3.
  const float strength = 2 * float(shownLevel);
  Play(ShakePosition(*ground, {strength, strength}, 0.3).RealTime());
  if (parts.highestLevel) Play(PunchScale(parts.highestLevel, 0.06f, 0.4, 5, 0.25f).After(0.4).RealTime());
  Play(PunchScale(*parts.stone, 0.3f, 0.5, 3, 0.4f).Pause(0.4).RealTime().WhenDone([this] {
    if (!runeUI->NewRanks().empty()) popup->Close();
  }));
}

// Updates the meter and its label in place each second, without rebuilding the sheet and its
// buttons. The loop goes on when a cooldown ends, as a later redraw may bring another.
Routine RuneInfoUI::Count() {
  for (;;) {
    co_await RealSeconds(1);
    const TimeSpan left = RuneStates::CooldownLeft(runeInfo.RuneId);
    if (!parts.cooldown) continue;
    // If Refresh has to hold back, the old meter stays and the next second tries again.
    if (left.ticks <= 0) {
      Refresh();
      continue;
    }
    parts.cooldown->have = parts.cooldown->need - float(left.TotalSeconds());
    parts.cooldownLabel->SetText(Localised("BoostCooldown") + " " +
                                 UIStringUtils::TimeStringForSeconds(left, true, true));
  }
}

// ---- Actions

void RuneInfoUI::OnSelectionPress() {
  Session& session = *Session::Now();
  const int id = runeInfo.RuneId;
  // Deselecting comes first, so it works even while the rune rests. Both refusals return early and
  // leave the popup open.
  if (session.selectedRuneId == id)
    session.selectedRuneId = 0;
  else if (!Mine().IsRuneUnlocked(id))
    return Say(engine, Localised("RuneNotUnlocked"));
  else if (RuneStates::CooldownLeft(id).ticks > 0 && !runeUI->IgnoresCooldowns())
    return Say(engine, Localised("RuneInCooldown"));
  else
    session.selectedRuneId = id, PlaySound(engine, "selectedSound");
  // Closed before the event is raised, because Refresh leaves a closing popup alone.
  popup->Close();
  session.changed.Raise();
}

void RuneInfoUI::OnRuneUpgradePress(PushButton& button) {
  if (pointsFly) return;  // the button still shows the old price
  const Session& session = *Session::Now();
  // Asked again at the press, since the sheet may be older than the player's state. The level
  // isn't changed here; Refresh notices it when the new state arrives.
  if (!Mine().IsRuneUpgradeable(Rules(), *session.battleRuleset, runeInfo.RuneId))
    return Say(engine, Localised("NotEnoughRunePoints"));
  UpgradeRuneWebRequest::Send(runeInfo.RuneId, runeUI->AsksFor(runeInfo.RuneId, button));
}

// Checks nothing itself, as AddCooldown makes the button only when there is a price. Draw later
// recognises the boost by the jump of the meter.
void RuneInfoUI::OnRuneBoostPress(PushButton& button) {
  BoostRuneWebRequest::Send(runeInfo.RuneId, runeUI->AsksFor(runeInfo.RuneId, button));
}

void RuneInfoUI::OnContributePress(PushButton& button, int points) {
  if (waitingContribution > 0) return;
  if (Mine().RunePoints() < points) return Say(engine, Localised("NoRunePointsAvailable"));
  // Only a message that was really sent starts the wait. The points spent so far are noted with
  // it, so that the answer can show how many were taken.
  if (!ClanConnection::Now()->SendSpendRunePointsMessage(runeInfo.RuneId, points)) return;
  waitingContribution = points, spentBefore = Mine().Season.RunePointsSpent;
  // Kept as a place, because Draw destroys this button; it must not be used after that.
  pressedAt = button.rect.ScreenMiddle();
  Draw();
}

// ---- More information

int RuneInfoUI::GetCardStatId(int runeId) {
  // A rune without a card gives 0, and BuildRuneSheet then leaves out the info button.
  switch (runeId) {
    case RuneId::Overgrowth:
      return CardId::BramblePatch;
    case RuneId::CallToArms:
      return CardId::SwordsmanTower;
    case RuneId::Kraken:
      return CardId::Tentacle;
    case RuneId::Avalanche:
      return CardId::Boulder;
    default:
      return 0;
  }
}

void RuneInfoUI::OnInfoPress() {
  const Session& session = *Session::Now();
  const int card = GetCardStatId(runeInfo.RuneId);
  const MetaCardRule* meta = Rules().GetCardRule(card);
  const ::CardRule* battle = session.battleRuleset->GetCardRule(card);
  if (!meta || !battle) return;
  // A failure here costs only this popup: it is logged, and the sheet stays usable.
  try {
    StatDisplay stats =
        InfoGenerator::GetCardStats(*session.battleRuleset, *meta, *battle, Mine().PlayerProgress.Level);
    // Emptied so that the rows show only the values at the player's present level.
    for (StatDisplayDetail& row : stats.stats) row.upgrade.clear();
    OpenPopup(engine, BuildStats, SpriteManager::CardOf(card).name, stats.stats);
  } catch (const std::exception& problem) {
    LogError("rune " + std::to_string(runeInfo.RuneId) + ": " + problem.what());
  }
}

namespace {

struct Contributor {
  std::string name;
  int points;
};

Ref<Popup> BuildContributors(Site at, const std::vector<Contributor>& people) {
  auto popup = AddPopup(at, {.title = Localised("RuneContributors"), .size = {640, 820}});
  if (people.empty()) {
    AddEmpty(popup, Middle({}, {520, 400}), "Rune points", Localised("NoContributors"), "");
    return popup;
  }
  auto list = AddScroll(popup, All({30, 30, 70, 40}), 8);
  // The place is just the position in the list, so people has to be sorted already, and equal
  // points still get different places.
  int place = 0;
  for (const Contributor& one : people) {
    auto row = AddRow(list, Across(76, 4));
    AddText(row, FromLeft({14, 0}, {50, 40}), std::to_string(++place), Title(24));
    AddName(row, All({74, 160, 10, 10}), one.name, Left(Title(24)));
    AddValue(row, FromRight({14, 0}, {130, 40}), TokenOf(Currency::RunePoints), Grouped(one.points), Title(24));
  }
  return popup;
}

}  // namespace

// The most generous first; former members are not listed.
void RuneInfoUI::ShowContributors(PushButton& button) {
  if (Mine().ClanID.empty() || asksForContributors) return;
  const auto got = WhileAlive([this](const ClanInfoPayload& clan) {
    // The answer may come late, when the popup is closing or the player has changed clans.
    if (popup->Closing() || clan.clan.id != Mine().ClanID) return;
    std::vector<Contributor> people;
    // If the clan has no entry for this rune, the list stays empty and the popup says that there
    // are no contributors.
    if (const ClanRuneStat* rune = FindBy(clan.clan.Season.Runes, &ClanRuneStat::RuneId, runeInfo.RuneId))
      for (const auto& [id, points] : rune->RuneContributions)
        if (const auto member = std::ranges::find(clan.members, id, &PlayerProfile::PlayerProfileID);
            member != clan.members.end())
          people.push_back({member->DisplayName, points});
    // Members with equal points keep the order in which they were found.
    std::ranges::stable_sort(people, std::greater(), &Contributor::points);
    // The list belongs to one clan and one season, so it closes as soon as either changes.
    CloseWhen(
        *OpenPopup(engine, BuildContributors, people),
        [id = clan.clan.id, newSeason = RuneStates::SeasonChanges()] { return Mine().ClanID != id || newSeason(); });
  });
  // The field outlasts the button: if a redraw replaces the knob, AddProgress marks the new one as
  // busy from it.
  asksForContributors = button.busy = true;
  // The mark is cleared whatever the result, or the knob would stay blocked after a failed
  // request.
  ClanInfoWebRequest::Send(Mine().ClanID, got,
                           {.answered = WhileAlive([this](bool) { asksForContributors = false, Refresh(); })});
}
