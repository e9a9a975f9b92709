// The player's connection to their clan. What arrives goes into the session, where screens read it (session/README.md);
// what the player says to the clan is sent from here.
#pragma once

#include "chat/clan_chat_connector.h"
#include "engine/object/component.h"
#include "engine/time/routine.h"
#include "session/session.h"
#include "shared_data/rules/clan.h"

class ClanConnection final : public Component, public OnlyOne<ClanConnection>, private IClanChatEventHandler {
 public:
  ClanConnection();

  bool ClanChatIsAvailable() const;
  void ConnectClanChat();
  // Requests older messages. False also if the player has requested enough, or some are still on their way.
  bool GetOldClanMessages();
  void GetUpdatedClan(int runeId);
  void FetchClan(Asker asker);  // the same, for a caller that waits
  // Messages of the player. False if they could not be sent: then the player has been told why, and keeps the text.
  bool SayToClan(ClanMessage message);  // signed with the player's name and clan
  bool SendPromoteMessage(const std::string& memberId);
  bool SendDemoteMessage(const std::string& memberId);
  bool SendKickMessage(const std::string& memberId);
  bool SendInviteMessage(const std::string& playerId);
  bool SendSpendRunePointsMessage(int runeId, int runePoints);
  bool JoinExistingFriendlyBattle(const ClanMessage& offer);
  void CreateFriendlyBattle(const std::string& chatMessage);
  void CancelFriendlyBattle();
  // Sent automatically, and lost while there is no connection.
  bool SendClanMessage(ClanMessage message);
  bool SendUpdateScoreMessage();
  void SendFriendlyBattleReplay(const std::string& matchGUID, const std::array<PlayerProfile, 2>& profiles);

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void EachFrame() override;
  void ChangeClan();
  void AskForChatToken();
  void GotClanChatToken(const std::string& chatToken);
  void RetryClanConnectInSeconds(double seconds);
  void ConnectionFailed() override;
  void ConnectionError(const std::string& error) override;
  void ConnectionLogMessage(const std::string& message) override;
  void HandleClanMessage(const ClanMessage& message) override;
  bool CanBeShown(const ClanMessage& message) const;
  void EnterFriendlyBattle(const std::string& battleToken);
  void EndFriendlyWait(int number);
  void Withdraw(ClanMessage offer);
  void ClanInfoUpdated(const ClanInfoPayload& info);
  Routine ConnectLater(double seconds);
  bool SendAsBuilt(const ClanMessage& message);
  bool ReportIfUnsent(bool sent);
  template <class... Wanted, class... Given>
  bool SendFromClan(ClanMessage (Clan::*build)(Wanted...) const, const Given&... given);
  bool MayConnect() const;
  std::unique_ptr<ClanChatConnector> clanChat;
  DateTime lastSelfClanInfoUpdate;
  bool wasAvailable = false;
  int friendlyBattles = 0;  // number of offers so far
  Session& session;
};
