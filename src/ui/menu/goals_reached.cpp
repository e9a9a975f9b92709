/*
 * Collects goals that the session reports as newly completed, and shows them one at a time on a
 * plate below the header. The callback only fills `reached`; the late frame step moves those goals
 * to `waiting` and holds their rewards back with AddDiff. When nothing else shows, it passes the
 * oldest to Show. The plate's motion then hands the rewards to AnimateRewards, and `lock` is held
 * until the plate is gone.
 */
#include "ui/menu/goals_reached.h"

#include <algorithm>

#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/level_goals.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/inline.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

Price GoldOf(const AchievementReportPayload& goal) { return {Currency::Gold, goal.GoldReward}; }
Price GemsOf(const AchievementReportPayload& goal) { return {Currency::Gems, goal.GemReward}; }

// Three consecutive ids share one kind, so id 7 gives 7 / 3 = 2, "GoalUpgrades". Ids past the last
// kind are clamped to it.
std::string NameOf(AchievementId id) {
  static constexpr const char* Kinds[] = {"GoalWins", "GoalTier", "GoalUpgrades", "GoalChests", "GoalLevel"};
  const Session& session = *Session::Now();
  const AchievementRule* rule = session.metaRuleset->GetAchievementRule(id);
  const char* kind = Kinds[std::clamp(int(id) / 3, 0, 4)];
  if (id >= AchievementId::TierA && id <= AchievementId::TierC)
    return Localised(kind, UIStringUtils::TierName(session.player->PlayerProgress.Tier));
  const auto level = std::ranges::find(LevelGoals, id, &LevelGoal::id);
  // Level goals store the level counted from zero, so 4 is shown as 5. Other goals show the count
  // from their rule, or 0 without one.
  const int number = level != std::end(LevelGoals) ? level->level + 1 : rule ? rule->NumberToComplete : 0;
  return Localised(kind, number);
}

}  // namespace

void GoalsReached::WhenCreated() {
  Listen(Session::Now()->achieved, [this](const AchievementReportPayload& goal) {
    if (goal.JustCompleted && (goal.GoldReward > 0 || goal.GemReward > 0)) reached.push_back(goal);
  });
}

void GoalsReached::EachFrameLate() {
  const ScrollLocks& locks = engine.Use<ScrollLocks>();
  // `reached` is left untouched here, so the goals are picked up in a later frame.
  if (locks.Has(ScrollLock::VictoryReward)) return;  // the header still shows the values before the battle
  for (const AchievementReportPayload& goal : std::exchange(reached, {})) {
    // Held back at once for every goal, including those that must queue behind another plate.
    for (const Price& part : {GoldOf(goal), GemsOf(goal)}) header->AddDiff(part);
    waiting.push_back(goal);
  }
  if (waiting.empty() || !arrivals->NothingShows()) return;
  Show(waiting.front());
  waiting.erase(waiting.begin());
}

void GoalsReached::Show(const AchievementReportPayload& goal) {
  constexpr float Hidden = 40, Down = 196;
  constexpr double ReadFirst = 0.5, Stays = 1.9;
  engine.Use<ScrollLocks>().Set(true, lock);
  Rect& menu = *header->header->rect.ParentRect();
  Ref<Rect> cup;  // what the goal pays rises from there, beside the words
  const Ref<Rect> plate = menu.Make([&](Site at) {
    auto made =
        AddPlate(at, FromTop({0, Hidden}, {600, 124}), Framed(Rgb(0x4A2F33), Rgb(0x2A1A22), {30, 5, false, 9}, 5));
    cup = AddPicture(made, FromLeft({22, 2}, {92, 92}), Token("Cup"))->rect;
    AddText(made, {.fill = true, .inset = {126, 24, 14, 62}}, NameOf(goal.AchievementId), Left(Title(32)));
    auto pays = AddInline(made, {.fill = true, .inset = {126, 24, 62, 16}}, 0, 10);
    for (const Price& part : {GoldOf(goal), GemsOf(goal)}) {
      if (part.amount <= 0) continue;
      AddPicture(pays, Middle({}, {42, 42}), Token(part.currency == Currency::Gold ? "Coin" : "Gem"));
      AddText(pays, {}, Gained(part.amount), Title(28, part.currency == Currency::Gold ? tint::Gold : Rgb(0x7CF0D0)));
    }
    return Ref<Rect>(made->rect);
  });
  plate->SetOrder(header->header->object.Order());
  PlaySound(engine, "Notice");
  // In real time: 0.25 s down, 0.5 s to read, 1.9 s while the reward flies, 0.2 s back up, so 2.85
  // s per goal.
  Play(MoveYTo(plate, -Down, 0.25)
           .Eased(Ease::OutBack)
           .Pause(ReadFirst)
           .Call([this, cup, goal] {
             // AnimateRewards adds its own diffs, so the earlier ones are released just before it.
             // Otherwise the gain would be held back twice.
             for (const Price& part : {GoldOf(goal), GemsOf(goal)}) header->RemoveDiff(part);
             header->AnimateRewards({.gold = goal.GoldReward, .gems = goal.GemReward, .from = cup}, {});
           })
           .Pause(Stays)
           .Then(MoveYTo(plate, -Hidden, 0.2).Eased(Ease::InQuad))
           .RealTime()
           .WhenDone([this, plate] {
             plate->Destroy();
             engine.Use<ScrollLocks>().Set(false, lock);
           }));
}
