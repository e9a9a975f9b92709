/*
 * Builds the popup of one rune and the sheet inside it: stone, texts, a ladder of levels and,
 * below that, what the player can do now. BuildRuneInfo makes the popup once, while BuildRuneSheet
 * runs again for each redraw and returns the parts that RuneInfoUI later moves or updates. The
 * lower area takes its form from the first case that applies, from a missing requirement to a
 * plain upgrade. Presses go back to RuneInfoUI, which keeps what must outlast a redraw, such as
 * requests under way.
 */
#include <algorithm>

#include "app/parts/subject.h"
#include "app/ui_string_utils.h"
#include "battle/spells/runes.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/notices.h"
#include "ui/kit/panels.h"
#include "ui/kit/popup_frame.h"
#include "ui/kit/words.h"
#include "ui/runes_challenges/runes/rune_info_ui.h"

using namespace kit;

namespace {

// The levels as a ladder: reached ones are mint, the next one has a golden rim.
float AddLadder(Site ground, const SeasonRuneInfo& rune, float top, RuneInfoUI::Parts& parts) {
  const int levels = Session::Now()->battleRuleset->MatchRuleset.RuneLevels,
            has = Mine().GetRuneDisplayLevel(rune.RuneId);
  constexpr float Step = 72;
  for (int level = 0; level < levels; ++level) {
    // Levels count from zero here and from one on the screen. With has = 3, rows 0 to 2 are owned
    // and labelled 1 to 3, and row 3 is the next one.
    const bool owned = level < has, next = level == has;
    auto row = AddPanel(ground, FromTop({0, top + Step * float(level)}, {600, 64}),
                        owned  ? Framed(Rgb(0x3C9C8E), Rgb(0x1F5F5C), {14, 4}, 3)
                        : next ? Framed(Rgb(0x8A5A44), Rgb(0x5A3A30), {14, 4}, 5)
                               : Well(Rgb(0x4E3A34), 14));
    // Overwritten by each owned row, so the highest remains. It stays empty for a locked rune.
    if (owned) parts.highestLevel = row->rect;
    AddDisc(row, FromLeft({10, 0}, {44, 44}), std::to_string(level + 1), tint::Blue, tint::BlueDeep);
    AddText(row, All({70, 170, 6, 6}),
            battle::TolvarkRuneImplementation::GetRuneUpgradeStat(*Session::Now()->battleRuleset, rune.RuneId, level),
            Left(Words(21, owned || next ? tint::Cream : tint::Muted)));
    if (owned)
      AddPicture(row, FromRight({16, 0}, {42, 42}), Token("Sign Tick"));
    else
      AddValue(row, FromRight({16, 0}, {130, 40}), TokenOf(Currency::RunePoints),
               Grouped(RuneStates::Cost(rune, level)), Title(22));
  }
  // Where the next part can begin: five levels from a top of 262 end at 262 + 5 * 72 = 622.
  return top + Step * float(levels);
}

// The progress of a rune. For runes of the clan, there is a button beside it that shows who has contributed.
Built<Meter> AddProgress(Site ground, const Ref<RuneInfoUI>& self, float top, float have, float need) {
  const bool ofClan = self->runeInfo.Rank == RuneRank::Clan;
  if (ofClan) {
    auto who = AddKnob(ground, FromTop({270, top}, {64, 64}), "Banner");
    who->icon->picture = EmblemPicture(SpriteManager::ClanArt(Session::Now()->playerClan.get()));
    // A redraw makes a new knob, so a request still under way has to be marked on it again.
    who->busy = self->asksForContributors;
    who->Does([self](PushButton& button) { self->ShowContributors(button); });
  }
  // Beside the knob, the meter is 80 narrower and its middle lies 40 further left, so its left
  // edge stays at -300.
  return AddMeter(ground, FromTop({ofClan ? -40.0f : 0, top}, {ofClan ? 520.0f : 600, 42}), have, need, Fill::Time);
}

void AddCooldown(Site ground, const Ref<RuneInfoUI>& self, float top, RuneInfoUI::Parts& parts) {
  const int id = self->runeInfo.RuneId;
  const MetaRuneRule* rule = Rules().GetRuneRule(id);
  const TimeSpan left = RuneStates::CooldownLeft(id);
  // The whole cooldown in seconds, at least 1, so that the meter has a range even without a rule
  // or with a cooldown of 0.
  const float all = float(std::max(rule ? rule->CooldownMinutes * 60 : 1, 1));
  // The meter fills as the rune recovers: with 900 of 3600 seconds left, it stands at 2700.
  auto meter = AddProgress(ground, self, top, all - float(left.TotalSeconds()), all);
  meter->numbers = false;
  parts.cooldown = meter;
  parts.cooldownLabel =
      AddText(meter, All({12, 12, 2, 4}),
              Localised("BoostCooldown") + " " + UIStringUtils::TimeStringForSeconds(left, true, true), Title(21));
  const int gems = Mine().GetGemCostToBoostRuneCooldown(Rules(), id, Session::Now()->ClientTimeUTC());
  // A negative price means that no boost is offered; the meter then stands alone.
  if (gems < 0) return;
  // What one boost takes off: 25 percent of 240 minutes is 60. If that covers all the time left,
  // the button promises to wake the rune; otherwise it names the time saved.
  const TimeSpan less = TimeSpan::Minutes(rule->CooldownMinutes * Rules().RuneCooldownPercentageReduced / 100);
  auto boost =
      AddPrice(ground, FromTop({0, top + 88}, {520, 96}),
               less >= left ? Localised("WakeRune") : "-" + UIStringUtils::TimeStringForSeconds(less, false, true),
               {Currency::Gems, gems});
  // The handler brings its own reference to the button, because whenUnaffordable passes none.
  const auto ask = [self, boost = Ref<PushButton>(*boost)] { self->OnRuneBoostPress(*boost); };
  boost->busy = self->runeUI->waiting.contains(id);
  boost->Does(ask);
  if (Mine().StoreContents.RezoroRad) boost->whenUnaffordable = ask;  // the server decides
}

void AddContributions(Site ground, const Ref<RuneInfoUI>& self, float top, RuneInfoUI::Parts& parts) {
  const RuneStates::ClanProgress clan =
      RuneStates::ProgressOfClan(self->runeInfo, Mine().IsRuneUnlocked(self->runeInfo.RuneId));
  parts.clanPoints = AddProgress(ground, self, top, float(clan.spent), float(std::max(clan.needed, 1)));
  // The most that is of use: a player with 25 points gives at most 18 if the clan's rune lacks 18.
  const int has = Mine().RunePoints(), most = std::min(has, clan.needed - clan.spent);
  std::vector<int> amounts{RuneInfoUI::ContributeMin};
  // The middle amount appears only if it can be given in full. The last button offers everything
  // useful, unless that would repeat the middle one.
  if (most >= RuneInfoUI::ContributeMid) amounts.push_back(RuneInfoUI::ContributeMid);
  if (most >= 2 && most != RuneInfoUI::ContributeMid) amounts.push_back(most);
  for (size_t i = 0; i < amounts.size(); ++i) {
    auto give = AddPrice(ground, Beside(int(i), int(amounts.size()), {190, 92}, 14), "",
                         {Currency::RunePoints, amounts[i]}, Press::Offer);
    // Spreads the buttons evenly around the middle: three stand at -204, 0 and 204, two at -102
    // and 102.
    give->rect.Set(FromTop({(float(i) - float(amounts.size() - 1) / 2) * 204, top + 92}, {190, 92}));
    // One contribution at a time; the buttons work again in the redraw that follows the answer.
    give->interactable = self->waitingContribution == 0;
    give->whenUnaffordable = [self] { Say(self->engine, Localised("NoRunePointsAvailable")); };
    give->Does([self, points = amounts[i]](PushButton& button) { self->OnContributePress(button, points); });
  }
}

}  // namespace

// Reads the state anew at each call and doesn't clear the ground, so the caller has to empty it
// first, as Draw does.
RuneInfoUI::Parts BuildRuneSheet(Site ground, const Ref<RuneInfoUI>& self) {
  RuneInfoUI::Parts parts;
  const SeasonRuneInfo& rune = self->runeInfo;
  const Player& player = Mine();
  const int level = player.GetRuneDisplayLevel(rune.RuneId);
  // Where cooldowns are ignored, a rune in cooldown counts as awake and gets its usual controls.
  const bool resting = RuneStates::CooldownLeft(rune.RuneId).ticks > 0 && !self->runeUI->IgnoresCooldowns();
  RuneState stone = RuneStates::StoneOf(rune, false);
  stone.chosen = false;
  parts.stone = AddRune(ground, FromTop({-230, 136}, {150, 150}), stone)->rect;
  AddText(ground, FromTop({74, 80}, {420, 36}), level ? Localised("LevelDisplay", level) : Localised("Locked"),
          Left(Title(26, tint::Gold)));
  // The rules count levels from zero, so a rune at level 3 is described with 2. A locked one is
  // described as it would be at its first level.
  AddText(ground, FromTop({74, 150}, {420, 96}),
          battle::TolvarkRuneImplementation::GetRuneDescription(*Session::Now()->battleRuleset, player.DisplayLevel(),
                                                                std::max(level - 1, 0), rune.RuneId),
          Left(Lines(Words(21))));
  if (RuneInfoUI::GetCardStatId(rune.RuneId))
    AddKnob(ground, FromTop({290, 76}, {52, 52}), "Sign Info")->Does([self] { self->OnInfoPress(); });

  const float top = AddLadder(ground, rune, 262, parts) + 4;
  const bool ofClan = rune.Rank == RuneRank::Clan;
  // The order matters: a missing requirement hides the cooldown and the prices, and a resting rune
  // offers neither an upgrade nor contributions.
  if (const std::string missing = MissingRequirement(rune.Rank); !missing.empty()) {
    AddValue(ground, FromTop({0, top + 50}, {600, 56}), "Padlock", missing, Title(24));
  } else if (resting) {
    AddCooldown(ground, self, top, parts);
  } else if (RuneStates::AtTop(rune)) {
    // A full meter of 1 out of 1, kept for the knob beside it, which still shows who has
    // contributed. Other runes need nothing here.
    if (ofClan) AddProgress(ground, self, top, 1, 1)->text = Localised("MaxedOut");
  } else if (ofClan) {
    AddContributions(ground, self, top, parts);
  } else {
    auto upgrade = AddPrice(ground, FromTop({0, top + 30}, {600, 92}), Localised(level ? "Upgrade" : "Unlock"),
                            {Currency::RunePoints, RuneStates::Cost(rune, level)},
                            self->runeUI->BattlePending() ? Press::Offer : Press::Call);
    // Refresh lets the points of an upgrade start from here, and takes its presence as a sign that
    // an upgrade was on offer.
    parts.upgrade = upgrade->rect;
    upgrade->busy = self->runeUI->waiting.contains(rune.RuneId);
    upgrade->whenUnaffordable = [self] { Say(self->engine, Localised("NotEnoughRunePoints")); };
    upgrade->Does([self](PushButton& button) { self->OnRuneUpgradePress(button); });
    AddText(ground, FromTop({74, 206}, {420, 28}),
            battle::TolvarkRuneImplementation::GetRuneUpgradeHint(*Session::Now()->battleRuleset, player.DisplayLevel(),
                                                                  rune.RuneId, level),
            Left(Words(21, tint::Gold)));
  }
  // Contributions and the boost button reach further down than an upgrade, hence the larger
  // distance. A resting rune keeps this button in a quiet style, and pressing it explains the
  // cooldown or deselects the rune.
  if (self->runeUI->BattlePending() && level > 0)
    AddButton(ground, FromTop({0, top + (ofClan || resting ? 200.0f : 140)}, {600, 108}),
              Localised(Session::Now()->selectedRuneId == rune.RuneId ? "Deselect" : "TakeRune"),
              resting ? Press::Quiet : Press::Call)
        ->Does([self] { self->OnSelectionPress(); });
  return parts;
}

Ref<Popup> BuildRuneInfo(Site at, const SeasonRuneInfo& rune, Ref<RuneSelectionUI> runeUI) {
  const bool isLong = rune.Rank == RuneRank::Clan || RuneStates::CooldownLeft(rune.RuneId).ticks > 0;
  // The height is settled on opening: 800 without a battle ahead, otherwise 850, or 910 for the
  // taller forms.
  const float more = !runeUI->BattlePending() ? 0.0f : isLong ? 110.0f : 50.0f;
  auto popup = AddPopup(at, {.title = Localised("RuneName_" + std::to_string(rune.RuneId)), .size = {680, 800 + more}});
  CloseWhen(*popup, RuneStates::SeasonChanges());
  const Ref<RuneInfoUI> info = popup.AddComponent<RuneInfoUI>();
  // All of this has to be set before WhenCreated runs, since its first Draw reads the rune and
  // fills the ground.
  info->runeInfo = rune, info->runeUI = runeUI, info->popup = popup;
  info->ground = popup.Add("Sheet", All());
  popup->frame->parts = info->ground;
  return popup;
}
