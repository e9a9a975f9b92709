// What rooms that do not see each other ask of the menu and of what flies between it and a battle. Each is found while
// it lives, and skipped when it is not there:
//
//   Tell(&IBattleTransitionUI::FadeToBlack);
//   if (IMainMenu* menu = IMainMenu::Now()) menu->ScrollToPage(kit::Tab::Shop);
//
// A screen needs none to hear what happened to the player (session/session.h), nor to be opened by a room above it.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/only_one.h"
#include "session/session.h"
#include "ui/kit/page.h"

class IMainMenu : public OnlyOne<IMainMenu> {
 public:
  kit::Tab currentTierPage = kit::Tab::Battle;
  std::string scrollTo;  // the part of the shop that the next page move leads on to: "GOLD", "GEMS", "CHESTS", "CARDS"

  // Refused, with a word to the player, while he waits for a friendly battle.
  virtual void ScrollToPage(kit::Tab page) = 0;
  // Opens a place by its name in messages and offers: "SHOP:GOLD", "DECK". Others do nothing.
  virtual void DoAppNavigation(std::string_view location) = 0;
  virtual void OnMenuSceneActivated(bool isFirstActivation) = 0;
  virtual void SetShown(bool shown) = 0;  // it rests while there is a battle
};

class IBattleScreenUI : public OnlyOne<IBattleScreenUI> {  // the home page
 public:
  virtual void Initialize() = 0;  // back from a battle: begins to hand over what was won

  // What was won in a battle arrives here piece by piece (IVictoryReward). Until a piece has landed, the page shows
  // what there was before.
  int pendingRunePoints = 0;                                           // still on their way: the total waits for them
  bool pendingHeaderUpdate = false;                                    // so does the gold in the header
  virtual Ref<Rect> ChestSlot(int /*slotIndex*/) const { return {}; }  // where a chest stands; empty: nowhere
  virtual Ref<Rect> ChampionChestShield() const { return {}; }
  virtual Ref<Rect> RunePointIcon() const { return {}; }
  virtual void InitializeChestSlot(int /*slotIndex*/, bool /*showEffects*/) {}
  virtual void RefreshChampionChest(bool /*playPunchEffect*/) {}
  virtual void CancelPendingChampionChestUpdate() {}
  virtual void RefreshRunePoints(int /*currentRunePoints*/, bool /*playPunchEffect*/) {}
  virtual void DoVictoryPointChange(int /*oldPoints*/) {}
  virtual double GetGoldIncreaseDuration(int /*prevGoldAmount*/) const { return 0; }  // 0: there is none to fly in
  virtual void DoGoldIncrease(int /*prevGoldAmount*/) {}
  virtual void EndVictoryRewardSequence() {}
};

// Carries what was won from the end of a battle to the home page, which calls AnimateRewards when it is back and finds
// this visible.
class IVictoryReward : public OnlyOne<IVictoryReward> {
 public:
  bool visible = false;
  // As it was before the battle; shields and rune points are counted up when they land.
  int openChestSlot = -1;  // the first free one; -1: none was
  int championChestCount = 0, championChestRarityBump = 0, championChestPoints = 0;
  int prevVictoryPoints = 0, prevGoldAmount = 0, runePoints = 0;

  virtual void Initialize(const std::shared_ptr<Player>& player) = 0;  // before a battle: what he has now
  virtual void AnimateRewards(IBattleScreenUI& home) = 0;
};

// The progress of the running challenge. After one of its battles the rewards arrive here instead of on the home page.
class IChallengeProgressUI : public OnlyOne<IChallengeProgressUI> {
 public:
  bool victoryPending = false, lossPending = false, openPending = false;
  virtual bool IsShown() const = 0;
  virtual Ref<Rect> ChampionChestShield() const = 0;
  virtual Ref<Rect> RunePointIcon() const = 0;
  virtual void ShowGains(bool runePoints, bool championChest) = 0;  // panels that are there while something arrives
  virtual void AnimateWin() = 0;
  virtual void AnimateLoss() = 0;
};

// The swords that fly from the button into the loading screen, and the curtain between scenes.
class IBattleTransitionUI : public OnlyOne<IBattleTransitionUI> {
 public:
  virtual void FadeToBlack() = 0;
  virtual void FadeOut() = 0;
  virtual void HideUI() = 0;
};

// Comes before every battle once the player has runes. With a battle pending, its button leads on to `confirmed`.
class IRuneSelectionUI : public OnlyOne<IRuneSelectionUI> {
 public:
  virtual void Show(bool battlePending, std::function<void()> confirmed) = 0;
  virtual void Hide() = 0;
};
