// The session: who plays, and what he does. Screens read the record and never change it; they call an action here,
// which asks the server, and are drawn anew when the whole new record has come. Offline the record is kept on this
// device (local_player_model_coordinator.h).
//
//   PlayerModelCoordinator* pmc = PlayerModelCoordinator::Now();
//   pmc->player->PlayerProgress.Gold;          // its plain state stands in webapi/shell.h
//   pmc->LevelUpCard(cardId, false);
#pragma once

#include <map>

#include "chat/clan_chat_connector.h"
#include "core/event.h"
#include "engine/object/object.h"
#include "engine/time/routine.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "webapi/shell.h"

struct ClanInfoPayload;

class PlayerModelCoordinator : public Component, public IPlayerModelCoordinator, private IClanChatEventHandler {
 public:
  static PlayerModelCoordinator* Now() { return static_cast<PlayerModelCoordinator*>(IPlayerModelCoordinator::Now()); }

  // ---- What the player does
  virtual void SetPlayerName(const std::string& newName);
  virtual void SwapCardForCard(int newCardId, int cardIndex);
  virtual void SwapTroop(int troopCardId, int troopIndex);
  virtual void SwitchDeck(int newDeckIndex);
  virtual void AddAllCards() {}  // for developers, offline
  virtual void LevelUpCard(int cardId, bool useGems);
  virtual void SetPlayerKingdom(int kingdomId);
  virtual void StartOpenChest(int chestSlotIndex);
  virtual void OpenChest(int chestSlotIndex, bool spendGems);
  void PlayAppropriateTrainer();     // the one of his tier
  bool SwapCardOutstanding = false;  // until the next record

  // ---- What he has
  PlayerProfile GetPlayerProfile() const;
  TimeSpan TimeToOpenChestSlot(int slotIndex) const;  // zero for an empty one
  DateTime CardOfTheDayTime() const;
  void CheckForNewCards();  // shows those released since he was last here
  bool IsGuided() const;    // by a tutorial, which says where to go next

  Event<const CardOfTheDayPayload&> OnCardOfTheDayChanged, OnCardOfTheDayRefreshed;

  // ---- What he says to his clan. It is lost, and false, while there is no connection.
  bool ClanChatIsAvailable() const;
  void ConnectClanChat();
  void GetOldClanMessages();  // once more, for a hub that was opened later
  void GetUpdatedClan(int runeId);
  bool SendClanMessage(ClanMessage message);  // signed with his name and clan
  bool SendPromoteMessage(const std::string& memberId);
  bool SendDemoteMessage(const std::string& memberId);
  bool SendKickMessage(const std::string& memberId);
  bool SendInviteMessage(const std::string& playerId);
  bool SendUpdateScoreMessage();
  bool SendSpendRunePointsMessage(int runeId, int runePoints);
  bool JoinExistingFriendlyBattle(const ClanMessage& offer);

  // ---- The start
  void Login();
  void BuildUI();
  bool isReJoiningBattle = false;  // one that still ran when he came back

  // ---- What replies bring
  void RefreshRemotePlayer(std::shared_ptr<Player> newPlayer) override;
  void GotRemotePlayer(std::shared_ptr<Player> newPlayer) override;
  void AutoJoinBattle(const std::optional<std::string>& battleToken) override;
  void QuitAppBanned() override;
  void ReportAchievements(const std::vector<AchievementReportPayload>& achievements) override;
  void PlayerNameUpdated(std::shared_ptr<Player> newPlayer, const std::string& newName) override;
  void PlayerNameRejected(const std::string& errorCode) override;
  void GotDeviceLinkString(const std::string& deviceLink) override;
  void GotDeviceLinkError() override;
  void RetryCardOfTheDayInSeconds(double seconds) override;
  void CardOfTheDayChanged(const CardOfTheDayPayload& info) override { OnCardOfTheDayChanged.Raise(info); }
  void CardOfTheDayRefreshed(const CardOfTheDayPayload& info) override { OnCardOfTheDayRefreshed.Raise(info); }
  void RetryClanConnectInSeconds(double seconds) override;
  void GotClanChatToken(const std::string& chatToken, const std::string& sessionToken) override;
  void HandleClanMessage(const ClanMessage& message) override;
  void GotCreateFriendlyBattleToken(const std::string& battleToken, const std::string& chatMessage) override;
  void SendFriendlyBattleReplay(const std::string& matchGUID, const std::vector<PlayerProfile>& profiles) override;
  const RuneUpgradeProgress* FindPendingRuneUpgrade(int runeId) const override;
  void RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated) override;

 private:
  // player_model_coordinator.cpp
  Routine WaitForSplashThenLoadThings();
  Routine StartUIFactory();
  Routine AskForCardOfTheDay(double seconds);
  void LeaveOldClan();
  std::optional<std::string> activeBattleToken;
  RoutineHandle cardOfTheDayRetry;

  // clan_chat_link.cpp
  void EachFrame() override;
  void WhenDestroyed() override { clanChat.reset(); }
  void ConnectionFailed() override;
  void ConnectionError(const std::string& error) override;
  void ConnectionLogMessage(const std::string& message) override;
  void ClanInfoUpdated(const ClanInfoPayload& info);
  Routine ConnectLater(double seconds);
  bool SendAsBuilt(const ClanMessage& message);
  template <class... Wanted, class... Given>
  bool SendFromClan(ClanMessage (Clan::*build)(Wanted...) const, const Given&... given);
  bool MayConnect() const;
  struct PendingRuneUpgradeMessage : RuneUpgradeProgress {
    ClanMessage clanMessage;
  };
  std::unique_ptr<ClanChatConnector> clanChat;
  std::map<int, PendingRuneUpgradeMessage> pendingRuneUpgradeMessages;
  DateTime lastSelfClanInfoUpdate;
};
