// What requests and their replies need of the application shell. The shell implements these; a reply that finds nobody
// to tell changes nothing. Screens: webapi/screens.h.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/preferences.h"
#include "engine/names.h"
#include "webapi/only_one.h"

struct AchievementReportPayload;
struct AttributionData;
struct BattleRuleset;
struct BattleTokenPayload;
struct CardOfTheDayPayload;
struct Clan;
struct ClanMessage;
struct CurrentChallengesPayload;
struct CurrentHintsPayload;
struct MetaRuleset;
struct Player;
struct PlayerProfile;
struct ServerPingPayload;
struct VersionCheckPayload;
class IPlayerModelCoordinator;

// The application root. Its plain state stands here, so that replies and screens read the same.
class IGameMaster {
 public:
  static IGameMaster* Now() { return instance; }
  static int Runs() { return runs; }  // how many roots there have been: a restart makes a new one

  static constexpr const char* GameVersion = "1.19.230";
  bool offlineMode = false;                // requests are built, and go nowhere
  IPlayerModelCoordinator* pmc = nullptr;  // of this root
  std::shared_ptr<const ::MetaRuleset> metaRuleset;
  std::shared_ptr<const ::BattleRuleset> battleRuleset;
  std::shared_ptr<const CurrentChallengesPayload> currentChallenges;
  std::shared_ptr<const CurrentHintsPayload> currentHints;
  bool inFriendlyBattle = false;
  bool latestBattleRequestIsChallenge = false;

  // For the whole process.
  static inline std::string CurrentEmoteSet;
  static inline bool chinaChecked = false;
  static inline bool sessionTimingInvalid = false;  // the app has been away: seconds since its start mean nothing

  virtual Engine& TheEngine() = 0;
  virtual Preferences& TheStore() = 0;         // what this device remembers
  virtual std::string DataFolder() = 0;        // of files that are kept from run to run
  virtual DateTime ClientTimeUTC() const = 0;  // by the server's clock
  virtual bool IsInABattle() const = 0;
  virtual bool ReadyToJoinBattle() const = 0;
  virtual void TryARestart() = 0;
  virtual void ShowNativeAlert(const std::string& title, const std::string& text, const std::string& buttonText,
                               std::function<void()> buttonAction) = 0;

  // Of requests that wait their turn: for the waiting indicator.
  virtual void StartQueuedRequest() = 0;
  virtual void EndQueuedRequest() = 0;

  // The way through the start, in this order.
  virtual void HandleServerStatus(bool isServerUp, const std::string& login, const std::string& text) = 0;
  virtual void HandleVersionResponse(const VersionCheckPayload& version) = 0;
  virtual void PlayerLoggedIn(const Player& player) = 0;
  virtual void GotMetaRules(std::unique_ptr<::MetaRuleset> rules) = 0;
  virtual void GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges) = 0;  // null: none
  virtual void GotBattleRules(std::unique_ptr<::BattleRuleset> rules) = 0;

  virtual void GotServerPing(const ServerPingPayload& ping) = 0;
  virtual void LoadBattleRelayScene(bool joinChallengeBattle, const BattleTokenPayload* token) = 0;

 protected:
  IGameMaster() = default;
  ~IGameMaster() { ResignInstance(); }
  IGameMaster(const IGameMaster&) = delete;
  void BecomeInstance() { instance = this, ++runs; }
  void ResignInstance() {
    if (instance == this) instance = nullptr;
  }

 private:
  static inline IGameMaster* instance = nullptr;
  static inline int runs = 0;
};

enum class LoginState { NotLoggedIn, InLoginProcess, LoggedIn, LoggedInDifferentDevice, Banned };

// Which halves of a clan's rune upgrade have been fetched since its notice came.
struct RuneUpgradeProgress {
  bool playerUpdated = false, clanUpdated = false;
};

// The session: who plays, and all that replies bring him. Reached through the root.
class IPlayerModelCoordinator {
 public:
  static IPlayerModelCoordinator* Now() { return IGameMaster::Now() ? IGameMaster::Now()->pmc : nullptr; }

  LoginState loginState = LoginState::NotLoggedIn;
  int banDays = 0;           // -1: for good
  std::string sessionToken;  // never into a log
  std::shared_ptr<Player> player;
  std::shared_ptr<Player> prevPlayer;  // the one that `player` replaced
  std::shared_ptr<Clan> playerClan;
  int selectedRuneId = 0;
  std::shared_ptr<const CardOfTheDayPayload> cardOfTheDayInfo;
  float cardOfTheDayTimeDiff = 0;  // seconds that the server's clock is ahead of the card's

  virtual void RefreshRemotePlayer(std::shared_ptr<Player> player) = 0;  // the only way a record changes; null: nothing
  virtual void ReportAchievements(const std::vector<AchievementReportPayload>& achievements) = 0;

  virtual void GotRemotePlayer(std::shared_ptr<Player> player) = 0;
  virtual void AutoJoinBattle(const std::optional<std::string>& battleToken) = 0;
  virtual void QuitAppBanned() = 0;
  virtual void PlayerNameUpdated(std::shared_ptr<Player> player, const std::string& newName) = 0;
  virtual void PlayerNameRejected(const std::string& errorCode) = 0;
  virtual void GotDeviceLinkString(const std::string& deviceLink) = 0;
  virtual void GotDeviceLinkError() = 0;

  virtual void RetryCardOfTheDayInSeconds(double seconds) = 0;  // at most one waits
  virtual void CardOfTheDayChanged(const CardOfTheDayPayload& info) = 0;
  virtual void CardOfTheDayRefreshed(const CardOfTheDayPayload& info) = 0;

  virtual void RetryClanConnectInSeconds(double seconds) = 0;
  virtual void GotClanChatToken(const std::string& chatToken, const std::string& sessionToken) = 0;
  virtual void HandleClanMessage(const ClanMessage& message) = 0;
  virtual void GotCreateFriendlyBattleToken(const std::string& battleToken, const std::string& chatMessage) = 0;
  virtual void SendFriendlyBattleReplay(const std::string& matchGUID, const std::vector<PlayerProfile>& profiles) = 0;
  virtual const RuneUpgradeProgress* FindPendingRuneUpgrade(int runeId) const = 0;  // null: none is waiting
  virtual void RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated) = 0;

 protected:
  ~IPlayerModelCoordinator() = default;
};

class INetworkIssueDisplay : public OnlyOne<INetworkIssueDisplay> {
 public:
  virtual void ShowIssueDisplay() = 0;
  virtual void HideIssueDisplay() = 0;
  virtual void ShowWaitingDisplay() = 0;
  virtual void HideWaitingDisplay() = 0;
};

// Buttons that may not be pressed while a request is under way.
class IButtonLimiter : public OnlyOne<IButtonLimiter> {
 public:
  virtual void DisableServerButtons(const std::string& reason) = 0;
  virtual void EnableServerButtons() = 0;
};

class ISplashLoadingUI : public OnlyOne<ISplashLoadingUI> {
 public:
  virtual void ShowInitialLoad(float fraction, const std::string& step) = 0;
};

class IInfoPopupUI : public OnlyOne<IInfoPopupUI> {
 public:
  virtual void ShowInfo(const std::string& text, const std::string& title) = 0;  // may be closed
};

class ISocialManager : public OnlyOne<ISocialManager> {
 public:
  virtual std::vector<std::string> GetFriendIDs() const = 0;
  virtual void TutorialFinished() = 0;
  virtual void SocialAssociationComplete(const std::string& platform, const std::string& socialId,
                                         const struct AssociateSocialIDPayload& answer) = 0;
};

class INotificationManager : public OnlyOne<INotificationManager> {
 public:
  virtual void SchedulePlayerNotifications(const Player& player) = 0;
};
