// What screens ask of one another across rooms that do not see each other, and what the shell asks of them. Each is
// found by its interface while it lives, and skipped when it is not there:
//
//   Tell(&ICardReleasePopup::Show, cardId);
//   if (IMainMenu* menu = IMainMenu::Now()) menu->ScrollToPage(kit::Tab::Shop);
//
// More of them, for replies of the server, stand in webapi/screens.h. Whoever needs another one adds it here.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/datetime.h"
#include "shared_data/forward.h"
#include "ui/kit/page.h"
#include "webapi/screens.h"

struct CardOfTheDayPayload;
struct ClanInfoPayload;
struct GenericRewardPayload;

// ---- The menu (ui/menu)

class IMainMenu : public IMainMenuUI {
 public:
  static IMainMenu* Now() { return static_cast<IMainMenu*>(IMainMenuUI::Now()); }

  kit::Tab currentTierPage = kit::Tab::Battle;
  static inline int startingPage = -1;                // where the next menu opens, once; -1: on the battle page
  static inline bool DisableCOTDVoteTrigger = false;  // the next arrival asks for no vote
  bool cardLevelUpPending = false;                    // until the upgrade is answered
  bool cardLevelingUp = false;
  std::string scrollTo;  // the part of the shop that the next page move leads on to: "GOLD", "GEMS", "CHESTS", "CARDS"

  // Refused, with a word to the player, while he waits for a friendly battle.
  virtual void ScrollToPage(kit::Tab page) = 0;
  virtual void OnMenuSceneActivated(bool isFirstActivation) = 0;
  virtual void SetShown(bool shown) = 0;  // it rests while there is a battle

  virtual void RefreshUIs() = 0;  // all of it, from the player's record
  virtual void RefreshHeaderStats() = 0;
  virtual void RefreshPillState() = 0;  // the badges of the pages
  virtual void RefreshCalloutState() = 0;
  virtual void RefreshSpecialChallengeCallout() = 0;
  virtual void ShowLevelUpUI() = 0;
};

class IBattleScreenUI : public OnlyOne<IBattleScreenUI> {  // the home page
 public:
  virtual void Initialize() = 0;  // back from a battle: begins to hand over what was won
  virtual void RefreshUI() = 0;
  virtual void OpenLeaderboard() = 0;
  virtual void OpenProfile(const PlayerProfile& profile) = 0;
  virtual void ViewProfile(const std::string& playerProfileID) = 0;  // fetched first
  virtual void SetSupportNotification(bool shown) = 0;

  // What was won in a battle arrives here piece by piece (IVictoryReward). Until a piece has landed, the page shows
  // what there was before.
  static inline int pendingRunePoints = 0;                             // still on their way: the total waits for them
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
class IVictoryReward : public IVictoryRewardUI {
 public:
  static IVictoryReward* Now() { return static_cast<IVictoryReward*>(IVictoryRewardUI::Now()); }

  bool visible = false;
  // As it was before the battle; shields and rune points are counted up when they land.
  int openChestSlot = -1;  // the first free one; -1: none was
  int championChestCount = 0, championChestRarityBump = 0, championChestPoints = 0;
  int prevVictoryPoints = 0, prevGoldAmount = 0, runePoints = 0;

  virtual void AnimateRewards(IBattleScreenUI& home) = 0;
};

// The swords that fly from the button into the loading screen, and the curtain between scenes.
class IBattleTransitionUI : public OnlyOne<IBattleTransitionUI> {
 public:
  // From a place on the screen. Returns how many seconds to wait before the battle is loaded.
  virtual double TransitionToLoading(Vec2 battleButtonPosition, bool fromRuneUI) = 0;
  virtual void FadeToBlack() = 0;
  virtual void FadeOut() = 0;
  virtual void HideUI() = 0;
};

class IPurchaseCoinsForGemsPopup : public OnlyOne<IPurchaseCoinsForGemsPopup> {
 public:
  virtual void ShowPopup(int missingGold, int gems, std::function<void()> confirmed) = 0;
};

// ---- Collection

class IDeckBuildingUI : public OnlyOne<IDeckBuildingUI> {
 public:
  static inline bool PlayTrainerPending = false;  // the rune choice leads on to a trainer
  virtual void AnimateDeckChange() = 0;
  virtual void ShowUnitScreen(bool animateTab) = 0;
  virtual void AdjustScrollToComingSoon() = 0;  // of the tab that is shown
};

class ICardInfo : public IInfoPanelUI {  // a card's sheet
 public:
  static ICardInfo* Now() { return static_cast<ICardInfo*>(IInfoPanelUI::Now()); }
  // With progress, as far as the player has the card. `boosted`: as the card of the day; without buttons: to look at.
  virtual void InitializeCardUI(const PublicCard& card, bool showProgress, bool boosted, bool showButtons) = 0;
  virtual void OnClosePress() = 0;
  static void Open(const PublicCard& card, bool showProgress) {
    if (ICardInfo* sheet = Now()) sheet->InitializeCardUI(card, showProgress, false, true);
  }
};

class ICardOfTheDay : public OnlyOne<ICardOfTheDay> {
 public:
  virtual void Show(const CardOfTheDayPayload& info) = 0;
};

class ICrafting : public ICraftingUI {
 public:
  static ICrafting* Now() { return static_cast<ICrafting*>(ICraftingUI::Now()); }
  virtual void InitializeCraftingUI(const Card& card) = 0;
};

class ITierRoad : public ITierUI, public OnlyOne<ITierRoad> {
 public:
  virtual void Show() = 0;
  virtual void DoTierChangeAnimation(int previousTier) = 0;
};

class ICardReleasePopup : public OnlyOne<ICardReleasePopup> {
 public:
  virtual void Show(int cardId) = 0;  // one after the other
};

// ---- Rewards

class IChestInfo : public IUnlockChestPopup {  // what a chest holds, and how it is opened
 public:
  static IChestInfo* Now() { return static_cast<IChestInfo*>(IUnlockChestPopup::Now()); }
  struct Chest {
    std::string name;
    int id = 0, tier = 0;
    int gemsToOpen = -1;  // -1: it is only shown
    bool somethingUnlocking = false, unlockable = false;
    std::function<void()> startOpen = {}, openNow = {};
    std::function<TimeSpan()> timeLeft = {};
  };
  virtual void Show(Chest chest) = 0;
};

class IChampionChest : public OnlyOne<IChampionChest> {
 public:
  virtual void Show() = 0;
};

class ILeaderboards : public ILeaderboardUI {
 public:
  static ILeaderboards* Now() { return static_cast<ILeaderboards*>(ILeaderboardUI::Now()); }
  virtual void Show() = 0;
};

class IReplayUI : public OnlyOne<IReplayUI> {
 public:
  virtual void Show(bool featured) = 0;
  virtual void RefreshShareButtons() = 0;
};

class IPlayerProfileUI : public OnlyOne<IPlayerProfileUI> {
 public:
  virtual void Show(const PlayerProfile& profile) = 0;
};

// ---- Runes and challenges

class IRuneInfo : public IRuneInfoUI {  // one rune's sheet
 public:
  static IRuneInfo* Now() { return static_cast<IRuneInfo*>(IRuneInfoUI::Now()); }
  bool waitingForUpgradeMessage = false;
  virtual void OnClanInfoUpdated(const ClanInfoPayload& clan) = 0;
};

class IRuneSelectionUI : public OnlyOne<IRuneSelectionUI> {
 public:
  virtual bool IsDisplayed() const = 0;
  // With a battle pending, its button leads on to `confirmed`.
  virtual void Show(bool battlePending, std::function<void()> confirmed) = 0;
  virtual void Hide() = 0;
  virtual void RefreshRunes() = 0;
};

// The progress of the running challenge. After one of its battles the rewards arrive here instead of on the home page.
class IChallengeProgressUI : public OnlyOne<IChallengeProgressUI> {
 public:
  static inline std::shared_ptr<const GenericRewardPayload> pendingOneTimeReward;  // still to be shown
  bool victoryPending = false, lossPending = false, openPending = false;
  virtual bool IsShown() const = 0;
  virtual Ref<Rect> ChampionChestShield() const = 0;
  virtual Ref<Rect> RunePointIcon() const = 0;
  virtual void ShowGains(bool runePoints, bool championChest) = 0;  // panels that are there while something arrives
  virtual void AnimateWin() = 0;
  virtual void AnimateLoss() = 0;
};

class IChallenges : public IChallengesUI {
 public:
  static IChallenges* Now() { return static_cast<IChallenges*>(IChallengesUI::Now()); }
  virtual void RefreshUI() = 0;
};

// ---- Clans

class IClanPage : public IClanUI {
 public:
  static IClanPage* Now() { return static_cast<IClanPage*>(IClanUI::Now()); }
  virtual void RefreshUI() = 0;
  virtual void ShowClanBrowser() = 0;                             // its first search is made anew
  virtual void ClanInfoUpdated(const ClanInfoPayload& clan) = 0;  // of the own clan
};

class IClanHub : public IClanHubUI {  // the clan's talk
 public:
  static IClanHub* Now() { return static_cast<IClanHub*>(IClanHubUI::Now()); }
  bool waitingForFriendlyBattle = false;
  bool readyForNewMessages = false;
  bool snapToTopFlag = false;

  virtual void SetReadyForMessages(bool isReady) = 0;
  virtual void ClearOldMessages() = 0;
  virtual void Hide() = 0;
  virtual void RefreshRemainingDonations() = 0;
  virtual void MessageReceived(const ClanMessage& message) = 0;  // talk, replays, donations, comings and goings, runes
  virtual void JoinFriendlyBattleReceived(const ClanMessage& message) = 0;
  virtual bool HasSharedReplay(const std::string& matchId) const = 0;
};

// ---- Of the shell itself

class ILoginUI : public OnlyOne<ILoginUI> {  // asks a new player for his name
 public:
  virtual void Show() = 0;
  virtual void PlayerNameAccepted() = 0;
  virtual void PlayerNameRejected(const std::string& errorCode) = 0;
};

class IOptionsUI : public OnlyOne<IOptionsUI> {
 public:
  virtual void Show() = 0;
  virtual void GotDeviceLinkString(const std::string& deviceLink) = 0;
  virtual void GotDeviceLinkError() = 0;
};

class IAchievementReports : public OnlyOne<IAchievementReports> {  // to the platform's games service
 public:
  virtual void ReportAchievement(const AchievementReportPayload& achievement) = 0;
};

// ---- The tutorial

class ITutorialDirector : public ITutorialUI {
 public:
  static ITutorialDirector* Now() { return static_cast<ITutorialDirector*>(ITutorialUI::Now()); }
  static inline bool lostSecondTutorial = false;

  bool delayCardUI = false, delayKingdomBenefitUI = false, delayTimerUI = false;  // parts of the battle's screen
  virtual void RegisterPlayerModelCoordinator() = 0;
  virtual void RegisterMainMenuUI() = 0;
  virtual void Initialize() = 0;
  virtual void CheckForTutorialFight() = 0;
  virtual void SetSkipTutorialActive(bool isActive) = 0;
  virtual bool InBattleHandholdingMode() const = 0;
  virtual void DisableTutorial() = 0;
  virtual void StopHighlights() = 0;
};

// What the player did, for the tutorial that may be waiting for it.
inline void TriggerTutorialEvent(Tutorial tutorial, TutorialAction action) {
  Tell(&ITutorialUI::TriggerTutorialEvent, tutorial, action);
}
