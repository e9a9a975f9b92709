// The clans' chat server, for tests and for playing at home. Members see at once what they change through the web API,
// since both servers share the realm's state.
//
// The sender of a message is always the player who has authenticated on that connection, whatever the message claims.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/web/sockets.h"
#include "servers/realm_state.h"

class ClanChatServer {
 public:
  // From now on members get this server's tokens, so it must live as long as the realm is in use.
  ClanChatServer(Engine& engine, RealmState& realm, uint16_t port = 0);
  ~ClanChatServer();
  uint16_t Port() const { return listener.Port(); }
  void Process();  // in each frame

  void RemoveAbsentMembers();  // all but leaders who have been away for longer than their clan allows

  // Loads earlier messages from this file, and saves new ones there.
  void KeepIn(const std::string& path);
  bool Save();  // appends the messages since the last call; false if they could not be written

  // Handles what a member says or does, also without a connection. Throws if the member may not do it.
  void Act(Account& member, const ClanMessage& message);
  std::function<void(const ClanMessage&)> onMessage = [](auto&) {};  // called with every message to a whole clan

  std::function<void(const Account& invited, const Clan&)> onInvitation = [](auto&, auto&) {};

  struct Room {
    std::string guid;                           // the secret that a member needs to connect
    std::deque<ClanMessage> history;            // newest last; newer messages have lower ids
    std::map<std::string, ClanMessage> offers;  // of friendly battles, by id, with their battle tokens
  };
  std::map<std::string, Room> rooms;  // by clan

 private:
  struct Client;  // a member who is connected

  void Welcome(Client& client, const ClanMessage& message);
  void Receive(Client& client, const ClanMessage& message);
  void Disconnect(const Account& member);

  // clan_actions.cpp
  void Decline(const Account& member, const char* reasonKey);
  void ReceiveOffer(Account& member, const ClanMessage& message);
  void WithdrawOffers(const Account& member, const std::string& clanId);
  void Request(Account& member, const ClanMessage& message);
  void FinishRequests(const Account& member);
  void ChangeRanks(Account& member, const ClanMessage& message);
  void Mail(Account& member, const ClanMessage& message);
  void SpendRunePoints(Account& member, const ClanMessage& message);
  void Leave(Account& member, Clan& clan);

  // clan_chat_server.cpp
  std::string NextId();
  ClanMessage From(const Account& sender, ClanMessageType type);
  void Say(ClanMessage message);  // to the whole clan, and into its history
  void Remember(const ClanMessage& message);
  void SendToClan(const std::string& clanId, const ClanMessage& message);
  void SendToPlayer(const std::string& publicProfileId, const ClanMessage& message);
  void SendHistory(Client& client, const std::string& olderThan);
  void Announce(const std::string& clanId, const Account& actor, const char* event, const Account* affected = nullptr);
  Room& RoomOf(const std::string& clanId);

  Engine& engine;
  RealmState& realm;
  int64_t nextId = 0;  // 0: not known yet
  std::string file, unsaved;
  std::vector<std::unique_ptr<Client>> clients;
  TcpListener listener;
};
