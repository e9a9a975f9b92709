// A player's connection to the battle relay. It identifies the player, keeps the connection alive, detects timeouts and
// measures latency. Turn commands are also sent by datagram, which is often faster; if a datagram is lost, the command
// still arrives on the stream.
//
// The coordinator of an online battle owns the connector and calls Process in each frame. For the simulation, it is the
// messenger to the other player.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "battle/relay/battle_relay_binary_serializer.h"
#include "battle/relay/relay_connection_event_handler.h"
#include "core/event.h"
#include "engine/time/clock.h"
#include "engine/web/sockets.h"

template <class Message>
class SerializedConnection;

class BattleRelayConnector final : public INetworkMessenger {
 public:
  enum class ConnectionState {
    StartingUp,
    Connecting,
    WaitingForOpponent,
    Setup,           // building the battle
    ReadyForBattle,  // never used, because the relay answers with the start of the battle
    Battling,
    BattleComplete,
    Disconnected
  };

  BattleRelayConnector(Engine& engine, IRelayConnectionEventHandler& eventHandler);

  // The token has the form "profileKey:address:port:bracket:match:rulesetVersion". The secret is chosen by the device,
  // which must use the same one whenever it rejoins the match.
  void StartConnectionProcess(const std::string& battleRelayToken, const std::string& publicProfileId,
                              const std::string& clientSecret);
  void Process();
  void NotifyReadyForBattleStart(const std::string& rulesetVersion, int lockStepTurnID);
  void NotifyBattleCompleted(const NetworkMessage::CompletionInfo& completionInfo, int endingSimulationFrame);
  void DisconnectFromBattleRelay();
  void CarefulDisconnectFromBattleRelay();  // waits until everything is sent; handlers then see a lost connection
  void Destroy();                           // call this when the battle's scene ends

  ConnectionState state() const { return connectionState; }
  const std::string& relayAddress() const { return address; }
  const std::string& matchBracket() const { return bracket; }
  const std::string& matchGUID() const { return starter.matchGUID; }

  // Latency in milliseconds, measured from sending a turn's hash to its acknowledgement.
  int minimumPing() const { return pings.minimum; }
  int maximumPing() const { return pings.maximum; }
  int averagePing() const { return pings.count ? int(pings.total / pings.count) : 0; }
  float overThresholdFraction() const { return pings.count ? float(pings.overThreshold) / float(pings.count) : 0; }
  std::string Report() const;  // latency and traffic, for developers

  // INetworkMessenger
  int localPlayerIndex() const override { return playerIndex; }
  void AskPlayersToConfirmCommand(int lockstepTurnID, const std::shared_ptr<LockstepCommand>& command) override;
  void NotifyPlayersOfConfirmation(int lockStepTurnID) override;
  void SendEmoteMessage(int lockstepTurnID, int emoteID) override;

 private:
  struct Pings {
    int minimum = 0, maximum = 0, count = 0, overThreshold = 0;
    int64_t total = 0;
    void Add(int milliseconds);
  };

  void OnConnectionComplete();
  void OnConnectionFailed();
  void OnConnectionError(const std::string& error);
  void OnReadMessage(const NetworkMessage& message);
  void StartGame(const NetworkMessage& message);

  void Send(const NetworkMessage& message);
  void OpenUdp();
  void CloseUdp() { udpclient.reset(); }
  void SendUdpHeartbeat();
  void ProcessUDPMessages();
  void UdpFailed(const std::string& what, const std::string& why);

  void DropConnection();
  bool InBattle() const;  // Battling or BattleComplete
  bool IsOnline() const;  // connected, so that the relay is expected to send messages
  NetworkMessage About(NetworkMessage::MessageType type, int lockStepTurnID) const;

  Engine& engine;
  IRelayConnectionEventHandler& eventHandler;
  ConnectionState connectionState = ConnectionState::StartingUp;
  std::string address, profileKey, profileId, bracket = "dummyBracket", rulesetVersion;
  BattleRelayBinarySerializer::Starter starter{"dummy", ""};
  int playerIndex = 0;

  std::shared_ptr<BattleRelayBinarySerializer> serializer = std::make_shared<BattleRelayBinarySerializer>();
  std::shared_ptr<SerializedConnection<NetworkMessage>> relayConnection;  // replaced for each attempt
  std::vector<Subscription> subscriptions;
  std::unique_ptr<UdpSocket> udpclient;
  std::string udpHeartbeat;

  Stopwatch sinceLastReceived, sinceLastWord, sinceLastSent, sinceUdpHeartbeat, sinceStart;
  std::unordered_map<int, double> hashSentTimestamps;  // turn -> time on sinceStart
  Pings pings;
};
