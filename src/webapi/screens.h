// What replies tell the screens, each by its own name. A screen implements its interface and is found while it lives
// (webapi/only_one.h); for one that is not there, nothing happens. The shell: webapi/shell.h.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json.h"
#include "engine/geometry/geometry.h"
#include "engine/object/ref.h"
#include "shared_data/rules/enums.h"
#include "webapi/only_one.h"

struct BattleTokenPayload;
struct Card;
struct CardRewardObject;
struct ChestOpenPayload;
struct ChestReward;
struct Clan;
struct CraftingPayload;
struct Player;
struct PlayerBattleRewardPayload;
struct PlayerProfile;
struct ProcessedAction;

// ---- The menu and its header

struct HeaderStats {
  int gold = 0, gems = 0, xp = 0, dust = 0, runes = 0;
  // Where on the screen each comes from. Without one: out of its middle.
  Vec3 goldOrigin = {}, gemOrigin = {}, xpOrigin = {}, dustOrigin = {}, runeOrigin = {};
};

class IMainMenuUI : public OnlyOne<IMainMenuUI> {
 public:
  bool levelUpPending = false;
  virtual void AddHeaderStats(const HeaderStats& added, std::function<void()> ended) = 0;  // `ended` may be empty
  virtual void SetScrollLock(bool isLocked, int handlerId) = 0;
  virtual void ShowFloatingText(const std::string& text, Color color) = 0;
};

class IHeaderStatAnimationUI : public OnlyOne<IHeaderStatAnimationUI> {
 public:
  virtual void AddXPDiff(int diff) = 0;
  virtual void AddGoldDiff(int diff) = 0;
  virtual void AddGemDiff(int diff) = 0;
  virtual void CancelUpdateXPDisplay() = 0;  // a screen shows the gain now, and lets it fly afterwards
};

class IShopUI : public OnlyOne<IShopUI> {
 public:
  virtual Vec3 GoldItemPosition(size_t index) const = 0;  // of the pictures that coins and gems fly from
  virtual Vec3 FirstGemPosition() const = 0;
};

// One panel of the carousel of offers.
class ISpecialOfferUI {
 public:
  virtual void SetPurchasePending(bool pending) = 0;
  virtual void SetRewardAnimating(bool animating) = 0;

 protected:
  ~ISpecialOfferUI() = default;
};

class INotEnoughGemsPopup : public OnlyOne<INotEnoughGemsPopup> {
 public:
  virtual void ShowPopup() = 0;
};

// ---- Rewards, news, leaderboards

class IChestPopupUI : public OnlyOne<IChestPopupUI> {
 public:
  virtual bool IsDisplayed() const = 0;
  virtual void Initialize(int chestId, int prestigeTier) = 0;  // shows the chest, waiting for its reward
  virtual void ReceiveChestReward(const ChestReward& reward, const std::shared_ptr<Player>& player) = 0;
  // Cards come before chests.
  virtual void QueueRewards(const std::vector<CardRewardObject>& cards, const std::vector<ChestOpenPayload>& chests,
                            const std::shared_ptr<Player>& player, Ref<ISpecialOfferUI> offerSource) = 0;
  virtual void CloseUI() = 0;
};

class IUnlockChestPopup : public OnlyOne<IUnlockChestPopup> {
 public:
  virtual void Hide() = 0;
};

class INewsUI : public OnlyOne<INewsUI> {
 public:
  virtual void GotTheNews(const std::string& json) = 0;
  virtual void GotNoNews() = 0;  // none came: the start need not wait for them any longer
  virtual void Show(bool forceTabAnimation) = 0;
};

class ILeaderboardUI : public OnlyOne<ILeaderboardUI> {
 public:
  Json lastSeasonResults;  // a list, once it has come
  virtual void GotLeaderboardData(const Json& entries, LeaderboardView view) = 0;
  virtual void GotFriendLeaderboardData(const Json& entries, LeaderboardView view) = 0;
  virtual void ShowTopLastSeason() = 0;
};

class IVictoryRewardUI : public OnlyOne<IVictoryRewardUI> {
 public:
  static inline bool inFriendlyBattle = false;
  virtual void Initialize(const std::shared_ptr<Player>& player) = 0;  // before a battle: what he has now
};

// ---- Collection

class IInfoPanelUI : public OnlyOne<IInfoPanelUI> {
 public:
  virtual int ShownCardId() const = 0;
  virtual void ShowUpgrade(int xpEarned, const std::optional<Card>& cardBefore) = 0;
  virtual void UpgradeEnded() = 0;  // also without success: the next one may begin
};

class ICraftingUI : public OnlyOne<ICraftingUI> {
 public:
  virtual void OnWebRequestSuccess(const CraftingPayload& crafted) = 0;
  virtual void OnWebRequestFailed() = 0;
};

class ITierUI {
 public:
  static inline bool tierChangeAnimationPending = false;
  static inline int PreviousTier = 0;
};

// ---- Runes and challenges

class IRuneInfoUI : public OnlyOne<IRuneInfoUI> {
 public:
  bool pendingUpgradeAnimation = false;
  bool showCooldownBoost = false;
  virtual bool IsShown() const = 0;  // within the rune selection, which is displayed too
  virtual void ShowUpgradeRunePoints() = 0;
  virtual void ShowDonateRunePoints() = 0;
};

class IChallengesUI : public OnlyOne<IChallengesUI> {
 public:
  virtual void ShowChallengeSelectionScreen() = 0;
};

// ---- Clans

class IClanUI : public OnlyOne<IClanUI> {
 public:
  virtual void Initialize() = 0;
};

class IClanHubUI : public OnlyOne<IClanHubUI> {
 public:
  virtual void AnimateDonationReward(const std::string& donationRequestId, int gold, int xp) = 0;
  virtual void AnimateDonationRewards(const std::vector<ProcessedAction>& processedActions) = 0;
  virtual void SetDonateButtonInteractability(bool interactable) = 0;
  virtual void OnFriendlyBattleCancel() = 0;
};

class IBrowseClansUI : public OnlyOne<IBrowseClansUI> {
 public:
  virtual void GotClans(const std::vector<Clan>& clans) = 0;
};

// ---- The tutorial

enum class TutorialAction {
  None,
  Timeout,
  UnitOne,
  UnitTwo,
  UnitFour,
  ScrollToBase,
  ScrollToFight,
  StageFireball,
  PlayFireball,
  OpenKingdomBenefit,
  StageOrcThrasher,
  PlayOrcThrasher,
  DebugResetPlayer,
  ReceiveFirstTutorialChest,
  ReceiveSecondTutorialChest,
  FauxButtonPress,
  ChestUnlocked,
  ChestUnlockUIClosed,
  ChestUnlocking,
  ChestOpened,
  CardSwapped,
  CardUpgraded,
  CardPurchased,
  CardUpgradeUIClosed,
  MatchComplete,
  ReceivedTutorialGems,
  PlayerLogin,
};

class ITutorialUI : public OnlyOne<ITutorialUI> {
 public:
  static inline Tutorial activeTutorial = Tutorial::None;
  virtual void TriggerTutorialEvent(Tutorial tutorial, TutorialAction action) = 0;
  virtual void SetClickBlock(bool blocked) = 0;
};

// ---- The online battle

class IBattleRelayGameCoordinator : public OnlyOne<IBattleRelayGameCoordinator> {
 public:
  virtual std::string PlayerId(int playerIndex) const = 0;  // of the battle; empty: not known yet
  virtual void SetPlayerProfile(int playerIndex, const PlayerProfile& profile) = 0;
  virtual void HandleIncreaseMatchMakingResponse(bool success, const BattleTokenPayload* token) = 0;
  virtual void MatchmakingIsNotCancelled() = 0;  // refused, or not heard of
  virtual bool ClientWonBattle() const = 0;
  virtual void BattleResultsFromServer(const PlayerBattleRewardPayload& reward) = 0;
  virtual void LeaveBattle() = 0;
};
