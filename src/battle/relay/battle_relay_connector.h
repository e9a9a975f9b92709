// One player's connection to the battle relay. It identifies the player, keeps the connection alive, notices when the
// other side has gone silent, and measures response times. Turn commands also arrive by datagram, which is often
// faster; whatever gets lost that way arrives by the stream.
//
// The coordinator of an online battle owns it and calls Process in each frame. To the simulation it is the messenger to
// the other player.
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
    Setup,           // the battle is being built
    ReadyForBattle,  // never entered: the relay answers with the start itself
    Battling,
    BattleComplete,
    Disconnected
  };

  BattleRelayConnector(Engine& engine, IRelayConnectionEventHandler& eventHandler);

  // The token is "profileKey:address:port:bracket:match:rulesetVersion". The secret is the device's own, and the same
  // each time it joins this match.
  void StartConnectionProcess(const std::string& battleRelayToken, const std::string& publicProfileId,
                              const std::string& clientSecret);
  void Process();
  void NotifyReadyForBattleStart(const std::string& rulesetVersion, int lockStepTurnID);
  void NotifyBattleCompleted(const NetworkMessage::CompletionInfo& completionInfo, int endingSimulationFrame);
  void DisconnectFromBattleRelay();
  void CarefulDisconnectFromBattleRelay();  // once all is said; the line then ends as if it were lost
  void Destroy();                           // the battle's scene has ended

  ConnectionState state() const { return connectionState; }
  const std::string& relayAddress() const { return address; }
  const std::string& matchBracket() const { return bracket; }
  const std::string& matchGUID() const { return starter.matchGUID; }

  // Milliseconds from a turn's hash to its acknowledgement, since the connection was started.
  int minimumPing() const { return pings.minimum; }
  int maximumPing() const { return pings.maximum; }
  int averagePing() const { return pings.count ? int(pings.total / pings.count) : 0; }
  float overThresholdFraction() const { return pings.count ? float(pings.overThreshold) / float(pings.count) : 0; }
  std::string Report() const;  // on these, and on what went over the stream, for developers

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
  bool InBattle() const;  // Battling, or just finished with it
  bool IsOnline() const;  // the relay is expected to speak
  NetworkMessage About(NetworkMessage::MessageType type, int lockStepTurnID) const;

  Engine& engine;
  IRelayConnectionEventHandler& eventHandler;
  ConnectionState connectionState = ConnectionState::StartingUp;
  std::string address, profileKey, profileId, bracket = "dummyBracket", rulesetVersion;
  BattleRelayBinarySerializer::Starter starter{"dummy", ""};
  int playerIndex = 0;

  std::shared_ptr<BattleRelayBinarySerializer> serializer = std::make_shared<BattleRelayBinarySerializer>();
  std::shared_ptr<SerializedConnection<NetworkMessage>> relayConnection;  // a new one for each attempt
  std::vector<Subscription> subscriptions;
  std::unique_ptr<UdpSocket> udpclient;
  std::string udpHeartbeat;

  Stopwatch sinceLastReceived, sinceLastWord, sinceLastSent, sinceUdpHeartbeat, sinceStart;
  std::unordered_map<int, double> hashSentTimestamps;  // by turn, on sinceStart
  Pings pings;
};
