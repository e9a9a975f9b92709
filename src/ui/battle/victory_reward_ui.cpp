/*
 * Carries the winnings from the end of a battle into the menu. Initialize stores what the player
 * has beforehand, AnimateEndGame lifts shields and chest off the end screen and then calls the
 * leave function, and AnimateRewards compares the stored amounts with the present ones and sends
 * the difference to the page. The stored counters climb as pieces land, so the page can show each
 * step. Both animations share one sequence, and an exception caught by Try ends it through Fail.
 */
#include "ui/battle/victory_reward_ui.h"

#include <algorithm>

#include "app/game_master.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/sprite_manager.h"
#include "core/format.h"
#include "core/log.h"
#include "replies/reward_payloads.h"
#include "ui/battle/end_game_ui.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr double GlideSeconds = 0.5, FlightSeconds = 0.6;
constexpr int RewardOrder = 40;  // over the menu and the battle's screen, under popups

const Player* PlayerNow() {
  const Session* session = Session::Now();
  return session ? session->player.get() : nullptr;
}

}  // namespace

// ---- Before the battle

void VictoryRewardUI::Initialize(const std::shared_ptr<Player>& player) {
  // The won chest will fly to the first empty slot: with full, full, empty, empty this gives 2. If
  // all are taken it is -1, and the chest has nowhere to fly.
  const auto& chests = player->PlayerProgress.CurrentChests;
  const auto free = std::ranges::find_if(chests, [](const auto& slot) { return !slot; });
  openChestSlot = free == chests.end() ? -1 : int(free - chests.begin());
  championChestPoints = player->ChampionChestPoints;
  championChestCount = player->ChampionChestCount;
  championChestRarityBump = player->ChampionChestRarityBump;
  prevVictoryPoints = player->PlayerProgress.VictoryPoints;
  prevGoldAmount = player->PlayerProgress.Gold;
  runePoints = player->RunePoints();
  // An animation left from an earlier battle must not go on changing the counters stored above.
  sequence.Kill();
  HideUI();
}

void VictoryRewardUI::ShowUI() {
  if (visible) return;
  visible = true;
  object.SetActive(true);
  engine.Use<ScrollLocks>().Set(true, ScrollLock::VictoryReward);
}
// Does its whole work even when already hidden, so Initialize and Fail can call it in any state.
void VictoryRewardUI::HideUI() {
  visible = false;
  object.SetActive(false);
  flying->DestroyChildren();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::VictoryReward);
}
// The lock is kept outside this widget and would stay set if the widget were destroyed while
// shown.
void VictoryRewardUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::VictoryReward); }

// ---- When something goes wrong, the player still gets back to his menu, and sees there what he has.

template <class Action>
bool VictoryRewardUI::Try(const char* warning, Action action) {
  // Steps of a sequence need a Try of their own, since they run after the one that built them has
  // returned. The warning must have a {0} for the error's text.
  try {
    action();
    return true;
  } catch (const std::exception& error) {
    LogWarning(Format(warning, error.what()));
    Fail();
    return false;
  }
}

void VictoryRewardUI::Fail() {
  // Comes first, so that no later step runs on a screen that is already hidden.
  sequence.Kill();
  HideUI();
  // Emptied before it is called, so the battle is left at most once, even if Fail runs again.
  if (const auto leave = std::exchange(leaveBattle, {})) leave();
  if (IBattleScreenUI* home = IBattleScreenUI::Now()) {
    home->pendingRunePoints = 0, home->pendingHeaderUpdate = false;
    home->EndVictoryRewardSequence();
  }
}

// ---- From the battle's end into the dark

void VictoryRewardUI::AnimateEndGame(const EndGameUI& end, std::function<void()> leave) {
  // Stored before the work in Try begins, because Fail needs it to get the player out of the
  // battle.
  leaveBattle = std::move(leave);
  ShowUI();
  Try("VictoyRewardException Z {0}", [&] {
    victory = end.winState == EndGameUI::WinState::Win, defeat = end.winState == EndGameUI::WinState::Loss;
    const IGameCoordinator* battle = IGameCoordinator::Now();
    const Player* player = PlayerNow();
    const bool isFriendly = std::exchange(Session::Now()->lastBattleWasFriendly, false);
    // Shields are shown only after a Relay battle that was not friendly, and only while the
    // champion chest is not resting. Otherwise objectivesComplete is 0, and BuildRewards delivers
    // none either.
    const bool counts = !isFriendly && battle && battle->Kind() == BattleKind::Relay && player &&
                        !player->ChampionChestRests(Session::Now()->ClientTimeUTC());
    objectivesComplete = counts ? std::min(end.objectivesComplete, int(shields.size())) : 0;
    chestReceived = end.rewardChestId != 0;

    dimmer->color = Colors::Black.WithAlpha(0);
    Motion all = FadeTo(dimmer, 1, 0.5);
    for (size_t i = 0; i < shields.size(); ++i) {
      const Ref<Rect> shield(shields[i]->rect);
      shield->SetActive(int(i) < objectivesComplete);
      if (!shield->Active()) continue;
      // Starts where the end screen shows the same shield, so that it seems to be lifted from
      // there.
      shield->SetScreenPosition(end.sides[1].shields[i]->ScreenMiddle());
      shield->scale = {0.6f, 0.6f};
      shields[i]->color = Colors::White;
      // One shield goes to the middle, two stand half as far apart, three use their full places:
      // an x of -190 becomes 0, -95 or -190. BuildRewards repeats this rule so that rune points
      // start where the shields rest; change both together.
      const float spread = objectivesComplete == 1 ? 0 : objectivesComplete == 2 ? 0.5f : 1;
      all.At(0.03 * double(i + 1), MoveTo(shield, {shieldPlaces[i].x * spread, shieldPlaces[i].y}, GlideSeconds)
                                       .Eased(Ease::InOutCubic)
                                       .With(ScaleTo(shield, 1, GlideSeconds)));
    }
    chest->SetActive(chestReceived);
    if (chestReceived) {
      chest->DestroyChildren();
      chest->Make([&](Site at) { AddPicture(at, All(), Token(SpriteManager::ChestToken(end.rewardChestId))); });
      chest->SetScreenPosition(end.chest->ScreenMiddle());
      chest->scale = {0.8f, 0.8f};
      // With shields, the chest sets off together with the last of them or just after; alone, it
      // waits the 0.5 seconds that the darkening takes.
      all.At(objectivesComplete > 0 ? 0.09 : 0.5,
             MoveTo(chest, chestPlace, GlideSeconds).Eased(Ease::InOutCubic).With(ScaleTo(chest, 1, GlideSeconds)));
    }
    sequence = Play(std::move(all).Pause(0.1).RealTime().WhenDone([this] {
      Try("VictoyRewardException Y {0}", [this] {
        const Tutorial active = Session::Now()->guide.active;
        // In these two lessons anything but a win hides the screen before leaving. Otherwise it
        // stays dark until AnimateRewards lifts it.
        const bool lostLesson =
            !victory && (active == Tutorial::TutorialFirstMatch || active == Tutorial::TutorialSecondMatch);
        if (lostLesson) HideUI();
        LogInfo(Format("**Calling Exit Battle: {0}", Time().Real()));
        if (const auto leave = std::exchange(leaveBattle, {})) leave();
      });
    }));
  });
}

// ---- Onto the home page

Motion VictoryRewardUI::FlyTo(const Ref<Rect>& what, const Ref<Rect>& target, float scale) {
  if (!target) return ScaleTo(what, 0, FlightSeconds).Eased(Ease::InBack);  // it has no place there: goes where it is
  return MoveToScreen(what, target->ScreenMiddle(), FlightSeconds)
      .Eased(Ease::InOutCubic)
      .With(ScaleTo(what, scale, FlightSeconds));
}

void VictoryRewardUI::Land(const char* warning, std::function<void(IBattleScreenUI&)> action) {
  // The page is looked up at each landing, as the one present at the start may be gone by then.
  // Without a page the action is skipped.
  Try(warning, [&] {
    if (IBattleScreenUI* home = IBattleScreenUI::Now()) action(*home);
  });
}

void VictoryRewardUI::AnimateRewards(IBattleScreenUI& home) {
  LogInfo(Format("**Animating Rewards: {0}", Time().Real()));
  Try("VictoyRewardException 7 {0}", [&] {
    IChallengeProgressUI* challenge = IChallengeProgressUI::Now();
    const IMainMenu* menu = IMainMenu::Now();
    // The challenge is the target only while the player is looking at it; otherwise it is treated
    // as absent and the pieces fly to the home page.
    if (challenge && !(menu && menu->currentTierPage == Tab::Challenges && challenge->IsShown())) challenge = nullptr;
    if (challenge) challenge->victoryPending = victory, challenge->lossPending = defeat, challenge->openPending = true;
    Motion all = FadeTo(dimmer, 0, 0.5);
    BuildRewards(all, home, challenge);
    sequence = Play(std::move(all).RealTime());
  });
}

void VictoryRewardUI::BuildRewards(Motion& all, IBattleScreenUI& home, IChallengeProgressUI* challenge) {
  const Player& player = *Session::Now()->player;
  const int gain = std::max(player.RunePoints() - runePoints, 0), shieldCount = objectivesComplete;
  const Ref<Rect> runeTarget = challenge ? challenge->RunePointIcon() : home.RunePointIcon();
  const Ref<Rect> shieldTarget = challenge ? challenge->ChampionChestShield() : home.ChampionChestShield();
  if (challenge) challenge->ShowGains(gain > 0, shieldCount > 0);
  home.pendingRunePoints = 0;
  if (shieldCount < 1) home.CancelPendingChampionChestUpdate();
  if (gain > 0) home.RefreshRunePoints(runePoints, false);  // after the page was drawn with all of them

  // Each piece carries an equal share of the rune points, the last one also what is left over.
  const int pieces = shieldCount > 0 ? shieldCount : std::min(gain, 3);
  // 10 points with three shields give 3, 3 and 4. Without shields a gain of 2 makes two pieces of
  // 1. If there are fewer points than shields, the last piece carries them all and the others 0.
  const int share = pieces > 0 ? gain / pieces : 0;
  for (int i = 0; i < pieces; ++i) {
    // Pieces set off at 0.5, 0.75 and 1 second, the first one when the darkness has lifted.
    const double start = 0.5 + 0.25 * i;
    const float spread = pieces == 1 ? 0 : pieces == 2 ? 0.5f : 1;
    const Vec2 place{shieldPlaces[size_t(i)].x * spread, shieldPlaces[size_t(i)].y};
    if (gain > 0)
      FlyRunePoint(all, home, start, place, i == pieces - 1 ? gain - share * (pieces - 1) : share, runeTarget);
    if (shieldCount < 1) continue;
    const Ref<Image> shield = shields[size_t(i)];
    static constexpr const char* warnings[] = {"VictoyRewardException -4 {0}", "VictoyRewardException -2 {0}",
                                               "VictoyRewardException 0 {0}"};
    all.At(start, FlyTo(shield->rect, shieldTarget, 0.3f).WhenDone([this, shield, i] {
      shield->object.SetActive(false);
      ++championChestPoints;
      Land(warnings[i], [](IBattleScreenUI& page) { page.RefreshChampionChest(true); });
    }));
  }
  if (chestReceived)
    all.Then(FlyTo(chest, openChestSlot < 0 ? Ref<Rect>() : home.ChestSlot(openChestSlot), 0.5f).WhenDone([this] {
      chest->SetActive(false);
      if (openChestSlot < 0) return;
      Land("VictoyRewardException 3 {0}",
           [this](IBattleScreenUI& page) { page.InitializeChestSlot(openChestSlot, true); });
    }));

  all.Call([this] {
    Land("VictoyRewardException 4 {0}",
         [this](IBattleScreenUI& page) { page.DoVictoryPointChange(prevVictoryPoints); });
  });
  if (const double flight = home.GetGoldIncreaseDuration(prevGoldAmount); flight > 0) {
    // Gold of the one-time reward is kept out of this count by starting above it: 100 before the
    // battle, 50 awarded and 20 from its chest start the count at 170.
    int goldBefore = prevGoldAmount;
    if (const auto extra = Session::Now()->oneTimeReward) {  // that one is shown later, by itself
      goldBefore += extra->GoldAwarded;
      for (const ChestOpenPayload& opened : extra->ChestPayloads)
        if (opened.Reward) goldBefore += opened.Reward->Gold;
    }
    all.Pause(0.5).Call([this, goldBefore] {
      Land("VictoyRewardException 5 {0}", [goldBefore](IBattleScreenUI& page) { page.DoGoldIncrease(goldBefore); });
    });
    all.Pause(flight);
  } else {
    home.pendingHeaderUpdate = false;
  }
  // Only the fact that there was a challenge is captured, not the pointer, which may no longer be
  // valid when this step runs.
  all.Call([this, challenge = challenge != nullptr] {
    Land("VictoyRewardException 6 {0}", [this, challenge](IBattleScreenUI& page) {
      if (IChallengeProgressUI* progress = IChallengeProgressUI::Now(); progress && challenge) {
        progress->ShowGains(false, false);
        if (victory) progress->AnimateWin();
        if (defeat) progress->AnimateLoss();
      }
      LogInfo("endvictorysequencestart");
      page.EndVictoryRewardSequence();
      LogInfo("endvictorysequenceend");
      HideUI();
    });
  });
}

void VictoryRewardUI::FlyRunePoint(Motion& all, IBattleScreenUI& home, double at, Vec2 from, int share,
                                   const Ref<Rect>& target) {
  // Shares are added here while the motion is being built and taken off as each point lands, so
  // nothing is pending at the end. Over the same landings runePoints grows by the whole gain.
  home.pendingRunePoints += share;
  const Ref<Image> point = flying->Make([from](Site on) -> Ref<Image> {
    return AddPicture(on, Middle(from, {76, 76}), Token("Rune point"));
  });
  point->color.a = 0;
  all.At(0.5, FadeTo(point, 1, 0.4));
  all.At(at, FlyTo(point->rect, target, 0.5f).WhenDone([this, point, share] {
    point->object.Destroy();
    runePoints += share;
    Land("VictoyRewardException 2 {0}", [this, share](IBattleScreenUI& page) {
      page.pendingRunePoints -= share;
      page.RefreshRunePoints(runePoints, true);
    });
  }));
}

// ---- How it is laid out

Ref<VictoryRewardUI> BuildVictoryReward(Site scene) {
  auto canvas = scene.Add<Canvas>("Rewards", {.active = false}, Vec2{720, 1280}, RewardOrder);
  const Ref<VictoryRewardUI> rewards = canvas.AddComponent<VictoryRewardUI>();
  rewards->dimmer = AddPlate(canvas, All(-200), nullptr, true);
  rewards->flying = canvas.Add("Rune points", All());
  // The order matters: AnimateEndGame shows the first places, so the castle at index 2 appears
  // only with three objectives.
  const Vec2 places[] = {{-190, 140}, {190, 140}, {0, 190}};
  for (size_t i = 0; i < rewards->shields.size(); ++i)
    rewards->shields[i] =
        AddPicture(canvas, Middle(places[i], {150, 150}), Token(i == 2 ? "Castle shield" : "Tower shield"));
  const Vec2 chestPlace{0, -120};
  rewards->chest = canvas.Add("Chest", Middle(chestPlace, {300, 300}));
  rewards->shieldPlaces = {places[0], places[1], places[2]}, rewards->chestPlace = chestPlace;
  return rewards;
}
