// Everything the client knows about its player, from one start to the next: the player's record and clan, the rules,
// the server's clock. It is changed by server replies, by the clan's chat and, offline, by this device. Screens read
// it, and listen to its events:
//
//   Mine().PlayerProgress.Gold                             // the record is replaced as a whole, never changed in place
//   Listen(Session::Now()->changed, [this] { Refresh(); });
//
// Each start creates a new one, so nothing can be left over from an earlier one. See README.md for how replies and
// screens use it.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/event.h"
#include "core/only_one.h"
#include "core/preferences.h"
#include "engine/names.h"
#include "session/clan_message_history.h"
#include "session/gains.h"
#include "session/guide.h"
#include "session/latest_battle.h"
#include "shared_data/forward.h"

struct BattleTokenPayload;
struct CardOfTheDayPayload;
struct ClanInfoPayload;
struct CurrentChallengesPayload;
struct CurrentHintsPayload;
enum class TutorialAction : int;

enum class LoginState { NotLoggedIn, InLoginProcess, LoggedIn, LoggedInDifferentDevice, Banned };

class Session : public OnlyOne<Session> {  // Now() is null before the start
 public:
  static int Runs() { return runs; }  // the number of sessions so far: a restart begins a new one

  Session(Engine& engine, Preferences& store, std::string dataFolder);

  // Raised when something that screens show has changed. Screens then read it again.
  Event<> changed;

  // ---- The player
  LoginState loginState = LoginState::NotLoggedIn;
  std::string sessionToken;  // must never appear in a log
  std::shared_ptr<Player> player;
  void GotRemotePlayer(std::shared_ptr<Player> player);  // the first one after login
  // The only function that replaces the player's record; it also notices a new level. Null is ignored.
  void RefreshRemotePlayer(std::shared_ptr<Player> player);
  bool cardLevelUpPending = false;     // until the server has answered the upgrade
  bool levelUpPending = false;         // the player has reached a new level, which has yet to be celebrated
  std::vector<std::string> friendIds;  // of the social service
  PlayerProfile GetPlayerProfile() const;
  TimeSpan TimeToOpenChestSlot(int slotIndex) const;  // zero for an empty one
  void CheckForNewCards();                            // announces cards released since the player's last visit
  Event<int> cardReleased;

  // ---- Gains
  Event<const Gain&> gained;
  Event<int> opensChest;                  // by its id: the player owns it, and the server is asked for its contents
  Event<const OpenedChest*> chestOpened;  // null: it stays closed
  Event<int> cardUpgraded;                // with the experience gained; the record includes all of it
  Event<const ProcessedAction&> donated;  // cards to the clan: the reward for them
  Event<const AchievementReportPayload&> achieved;
  void ReportAchievements(const std::vector<AchievementReportPayload>& achievements);  // those with new progress

  // ---- Messages to the player
  Event<const std::string& /*text*/, const std::string& /*title*/> messages;  // in a box that must be closed
  Event<const std::string&> notices;  // short ones, which disappear by themselves
  Event<> lacksGems;

  // ---- Clan
  std::shared_ptr<Clan> playerClan;
  Event<> clanChanged;                        // the player has joined another clan, or left
  Event<const ClanInfoPayload&> clanUpdated;  // the player's clan, with its current data
  bool donationOutstanding = false;           // the player can only donate one card at a time
  void EndDonation() { donationOutstanding = false, changed.Raise(); }

  // The clan's chat, for as long as the connection lasts.
  ClanMessageHistory clanTalk;
  std::vector<ClanMessage> friendlyOffers;       // friendly battles on offer, including the player's own
  bool readyForNewMessages = false;              // everything before this has arrived
  Event<const ClanMessage&> clanMessageArrived;  // a new message, which is in the history already
  Event<> clanTalkChanged;                       // raised once for all messages that arrive in a frame
  void ReceiveClanMessage(const ClanMessage& message);
  bool clanTalkIsNew = false;  // messages have arrived that clanTalkChanged has yet to announce
  void ForgetClanTalk();
  bool waitingForFriendlyBattle = false;       // the player has offered one
  std::optional<ClanMessage> TakeBackOffer();  // the player's own, if the clan has received it
  bool IsMine(const ClanMessage& message) const;

  // A rune upgraded by the clan is announced once both affected records have arrived.
  Event<int> runePointsDonated;
  void TakeRuneUpgrade(const ClanMessage& message);
  bool AwaitsRuneUpgrade(int runeId) const { return runeUpgrades.contains(runeId); }
  void RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated);

  // ---- The rules, as loaded at this start
  std::shared_ptr<const MetaRuleset> metaRuleset;
  std::shared_ptr<const BattleRuleset> battleRuleset;
  std::shared_ptr<const CurrentChallengesPayload> currentChallenges;
  std::shared_ptr<const CurrentHintsPayload> currentHints;
  std::string currentEmoteSet;
  void GotBattleRules(std::unique_ptr<BattleRuleset> rules);
  void GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges);  // null: no change

  // ---- The card of the day
  std::shared_ptr<const CardOfTheDayPayload> cardOfTheDayInfo;
  float cardOfTheDayTimeDiff = 0;  // by how many seconds the server's clock is ahead of the card's
  DateTime CardOfTheDayTime() const { return ClientTimeUTC() - TimeSpan::Seconds(double(cardOfTheDayTimeDiff)); }
  Event<const CardOfTheDayPayload&> cardOfTheDayChanged, cardOfTheDayRefreshed;
  Event<double> cardOfTheDayDue;        // after this many seconds it must be requested again
  bool disableCOTDVoteTrigger = false;  // the next visit to the menu does not ask for a vote

  // ---- Battles
  int selectedRuneId = 0;                                 // for the next one
  std::shared_ptr<const BattleTokenPayload> battleToken;  // may arrive before the battle's scene is loaded
  std::optional<std::string> activeBattleToken;           // of one that was still running when the client started
  bool isReJoiningBattle = false;
  LatestBattle battle;
  void BattleBegins();
  void BattleIsSeen();  // all its rewards have landed
  // The player as screens show them while rewards of a battle are still on their way.
  const Player& Seen() const { return battle.before ? *battle.before : *player; }

  TutorialGuide guide;
  Event<TutorialAction> tutorialAction;  // something the player did, for which the tutorial may be waiting
  Event<> tutorialFinished;

  // ---- The server
  DateTime ClientTimeUTC() const;  // the server's time
  void SetServerTime(DateTime now);
  bool behind = false;  // the player's record or clan may differ from the server's: both are fetched again soon
  Event<const Player&> loggedIn;
  Event<float, const std::string&> loading;  // the progress of the start, and what is being loaded
  Event<bool> serverBusy;                    // a request that changes the record is sent, or has ended
  Event<bool> connectionIssue;               // true: the server does not answer; false: it does again

  // ---- The application
  bool offlineMode = false;  // requests are created but not sent
  Engine& TheEngine() const { return itsEngine; }
  Preferences& TheStore() const { return store; }               // what is remembered on this device
  const std::string& DataFolder() const { return dataFolder; }  // for files that are kept between runs
  // Functions that only the application can provide, and fills in.
  std::function<bool()> isInABattle = [] { return false; };
  std::function<void()> restart = [] {};
  std::function<void(const std::string& addressToOpen)> close = [](const std::string&) {};
  std::function<void(const std::string& title, const std::string& text, const std::string& button,
                     std::function<void()> pressed, const std::string& otherButton, std::function<void()> otherPressed)>
      alert = [](const auto&...) {};
  std::function<void()> testConnection = [] {};

 private:
  bool ReceiveOffer(const ClanMessage& offer);  // true if it is new
  struct RuneUpgrade {
    ClanMessage message;
    bool playerUpdated = false, clanUpdated = false;
  };
  struct ServerTime {
    DateTime then;
    double at;  // by the engine's real clock
  };
  static inline int runs = 0;
  Engine& itsEngine;
  Preferences& store;
  std::string dataFolder;
  std::map<int, RuneUpgrade> runeUpgrades;  // by rune
  std::optional<ServerTime> serverTime;
};

// Short forms for the most frequent access. Not before the first login.
inline const Player& Mine() { return *Session::Now()->player; }
inline const MetaRuleset& Rules() { return *Session::Now()->metaRuleset; }
