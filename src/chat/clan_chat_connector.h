// A player's connection to the clan's chat server. It identifies the player and keeps the connection alive. The owner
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
  virtual void ConnectionFailed() = 0;  // called once per attempt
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
  int FailedAttempts() const { return failedAttempts; }  // since the last successful connection

  // The token has the form "clan:host:port:chat". Returns false and does nothing if it is invalid.
  bool StartConnectionProcess(IClanChatEventHandler& eventHandler, const std::string& clanChatToken,
                              const std::string& sessionToken, const std::string& publicProfileId);
  void Process();

  // Check this before sending text from a player: the server closes the connection if a message is too long.
  static bool Fits(const ClanMessage& message);
  void SendMessage(const ClanMessage& message);  // the message is dropped unless connected
  void CarefulDisconnect();                      // sends pending data first; the server then closes the connection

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
  std::shared_ptr<TcpClientSerializedConnection<ClanMessage>> clanChatConnection;  // replaced for each attempt
  std::vector<Subscription> subscriptions;
  Stopwatch heartbeatTimer;
  std::shared_ptr<void> lookup;                   // the pending DNS lookup
  std::vector<EndPoint> resolvedServerAddresses;  // used in turn, one per attempt
  size_t currentConnectAddressIndex = 0;
};
