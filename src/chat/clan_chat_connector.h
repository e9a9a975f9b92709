// A player's connection to the clan's chat server: it identifies the player and keeps the connection alive. Its owner
// calls Process in each frame; no call blocks.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "chat/clan_chat_binary_serializer.h"
#include "core/event.h"
#include "engine/time/clock.h"
#include "engine/web/sockets.h"

template <class Message>
class TcpClientSerializedConnection;

class IClanChatEventHandler {
 public:
  virtual void ConnectionFailed() = 0;  // once for each attempt
  virtual void ConnectionError(const std::string& error) = 0;
  virtual void ConnectionLogMessage(const std::string& message) = 0;
  virtual void HandleClanMessage(const ClanMessage& message) = 0;

 protected:
  ~IClanChatEventHandler() = default;
};

class ClanChatConnector {
 public:
  enum class State { StartingUp, Connecting, Connected, Disconnected };

  explicit ClanChatConnector(Engine& engine);
  ~ClanChatConnector();

  State ConnectionState() const { return state; }
  int FailedAttempts() const { return failedAttempts; }  // since it was last connected

  // The token is "clan:host:port:chat". False if it is none: then nothing has happened.
  bool StartConnectionProcess(IClanChatEventHandler& eventHandler, const std::string& clanChatToken,
                              const std::string& sessionToken, const std::string& publicProfileId);
  void Process();
  static bool Fits(
      const ClanMessage& message);  // ask before sending what a player wrote: the chat ends if it is too long
  void SendMessage(const ClanMessage& message);  // lost unless connected
  void CarefulDisconnect();                      // what is under way still goes out; then the server ends the line

  const ClanChatBinarySerializer& Traffic() const { return serializer; }

 private:
  void Connect(uint16_t port);
  void OnConnectionComplete();
  void OnConnectionFailed();
  void OnReadMessage(const ClanMessage& message);

  Engine& engine;
  IClanChatEventHandler* eventHandler = nullptr;
  State state = State::StartingUp;
  int failedAttempts = 0;
  std::string clanGUID, clanChatGUID, publicProfileId, sessionToken;
  ClanChatBinarySerializer serializer;
  std::shared_ptr<TcpClientSerializedConnection<ClanMessage>> clanChatConnection;  // a new one for each attempt
  std::vector<Subscription> subscriptions;
  Stopwatch heartbeatTimer;
  std::shared_ptr<void> lookup;                   // the host name that is being looked up
  std::vector<EndPoint> resolvedServerAddresses;  // each attempt takes the next one
  size_t currentConnectAddressIndex = 0;
};
