/*
 * Keeps the client connected to the relay from the token to the end of the battle. A stream
 * connection carries the messages, and a UDP socket beside it carries extra copies of the player's
 * actions and can bring commands in. Events of the connection and repeated calls of Process drive
 * connectionState, which decides what may be sent and how a failure is reported. What arrives is
 * passed on to eventHandler, whose methods may disconnect in the middle of a call, so the
 * connection is checked again after such calls.
 */
#include "battle/relay/battle_relay_connector.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "battle/relay/serialized_connection.h"
#include "core/format.h"
#include "core/split.h"

namespace {

using Type = NetworkMessage::MessageType;
using State = BattleRelayConnector::ConnectionState;

// After this much silence on the stream the connection is asked to close. After twice as long it
// is treated as an error.
constexpr double ReceiveTimeout = 30000;  // in milliseconds
// Serves both the stream, where it counts from the last message sent, and the datagrams, which
// have their own timer.
constexpr double HeartbeatInterval = 2000;
constexpr int WarningPing = 400;
constexpr size_t LongestFrame = 100000;
constexpr int UdpReceiveRoom = 10240;
constexpr int MostDatagramsAtOnce = 256;  // the remaining ones wait for the next frame
// Emotes are numbered from 0 to 10. Higher numbers from the relay are ignored.
constexpr int EmoteCount = 11;

std::string_view NameOf(State state) {
  // Indexed by the state without a check, so the names must follow the order of the enum, and a
  // new state needs a name here.
  static constexpr std::array<std::string_view, 8> Names{"StartingUp",     "Connecting",     "WaitingForOpponent",
                                                         "Setup",          "ReadyForBattle", "Battling",
                                                         "BattleComplete", "Disconnected"};
  return Names[size_t(state)];
}

}  // namespace

BattleRelayConnector::BattleRelayConnector(Engine& engine, IRelayConnectionEventHandler& eventHandler)
    : engine(engine),
      eventHandler(eventHandler),
      sinceLastReceived(engine.clock),
      sinceLastWord(engine.clock),
      sinceLastSent(engine.clock),
      sinceUdpHeartbeat(engine.clock),
      sinceStart(engine.clock) {}

// ---- Connecting and disconnecting

void BattleRelayConnector::StartConnectionProcess(const std::string& battleRelayToken,
                                                  const std::string& publicProfileId, const std::string& clientSecret) {
  const auto parts = Split(battleRelayToken, ':');
  // The token has six parts: profile key, address, port, bracket, match and ruleset version.
  // "k:h:9000:b:m:r" gives port 9000 and match "m", while a token with five parts gets port 0,
  // which stands for a bad token.
  const uint16_t port = parts.size() < 6 ? 0 : ReadPort(parts[2]);
  // Checked before any member changes, so a bad token leaves an existing connection as it is.
  if (port == 0) {
    eventHandler.log().LogError("Bad battle relay token");
    return eventHandler.RelayConnectionFailed();
  }
  profileKey = parts[0];
  address = parts[1];
  bracket = parts[3];
  starter = {std::string(parts[4]), clientSecret};
  rulesetVersion = parts[5];
  profileId = publicProfileId;

  // Removes the subscriptions to an earlier connection too, so that its late events are not taken
  // for those of the new one.
  DropConnection();
  relayConnection = std::make_shared<SerializedConnection<NetworkMessage>>(engine.Use<NetworkThread>(), serializer);
  relayConnection->serverAddress = address;
  relayConnection->serverPort = port;
  relayConnection->bufferSize = LongestFrame;
  // The handlers are attached before Connect, so that no event is missed. They capture this, and
  // DropConnection removes them.
  subscriptions.push_back(relayConnection->onConnectionComplete.Subscribe([this] { OnConnectionComplete(); }));
  subscriptions.push_back(relayConnection->onConnectionFailed.Subscribe([this] { OnConnectionFailed(); }));
  subscriptions.push_back(
      relayConnection->onConnectionError.Subscribe([this](const std::string& error) { OnConnectionError(error); }));
  subscriptions.push_back(
      relayConnection->onReadMessage.Subscribe([this](const NetworkMessage& message) { OnReadMessage(message); }));

  pings = {};
  // The timestamps are measured by sinceStart, which restarts here, so old ones would give wrong
  // pings.
  hashSentTimestamps.clear();
  sinceStart.Start();
  // Silence does not count while connecting. OnConnectionComplete starts this timer.
  sinceLastReceived.Stop();
  eventHandler.log().Log("StartConnectionProcess");
  // Set before Connect, because OnConnectionFailed tells the event handler about a failure only in
  // StartingUp or Connecting.
  connectionState = State::Connecting;
  relayConnection->Connect();
}

void BattleRelayConnector::OnConnectionComplete() {
  connectionState = State::WaitingForOpponent;
  eventHandler.log().Log("Connection Complete");
  eventHandler.MarkWaitForBattleStartTime();
  if (!relayConnection) return;  // a handler may have disconnected
  sinceLastReceived.Start();
  NetworkMessage message{.messageType = Type::Identification};
  // The relay gets who is playing and which match in the first identification field, joined by
  // colons, and the client's secret in the second.
  message.player0Identification =
      Format("{0}:{1}:{2}:{3}:{4}", profileKey, profileId, bracket, starter.matchGUID, rulesetVersion);
  message.player1Identification = starter.clientSecret;
  Send(message);
  // Has to wait until the connection is complete, because the socket is built from the two ends of
  // the stream.
  OpenUdp();
}

void BattleRelayConnector::Process() {
  // The local copy keeps the connection alive while its handlers run, even if one of them calls
  // DropConnection.
  if (const auto connection = relayConnection) connection->ProcessMessages();  // a handler may replace it
  ProcessUDPMessages();
  if (!relayConnection || !IsOnline()) return;
  // Send restarts sinceLastSent, so a KeepAlive goes out only after more than two seconds without
  // another message.
  if (sinceLastSent.Running() && sinceLastSent.Milliseconds() > HeartbeatInterval)
    Send({.messageType = Type::KeepAlive});
  if (!sinceLastReceived.Running() || sinceLastReceived.Milliseconds() <= ReceiveTimeout ||
      !relayConnection->isConnected())
    return;
  // At 31,000 ms the code below asks the connection to disconnect. If it still counts as connected
  // after more than 60,000 ms, that did not help, and the failure is reported from here.
  if (sinceLastReceived.Milliseconds() > 2 * ReceiveTimeout) return OnConnectionError("Extended timeout issue");
  eventHandler.log().LogError(
      Format("RelayConnector:Disconnect No incoming message from relay server in {0} ms", int(ReceiveTimeout)));
  // Unlike DropConnection, this keeps the subscriptions, so what the connection reports about its
  // end still arrives here.
  relayConnection->Disconnect();
}

void BattleRelayConnector::OnConnectionError(const std::string& error) {
  // One failure can be reported more than once; after the first time the state is Disconnected and
  // the rest is ignored.
  if (connectionState == State::Disconnected) return;
  // After the battle, losing the connection is not logged as an error and the state stays
  // BattleComplete, but the event handler still hears of it.
  if (connectionState != State::BattleComplete) {
    eventHandler.log().LogError(Format("{0} ({1})", error, NameOf(connectionState)));
    connectionState = State::Disconnected;
  }
  eventHandler.RelayConnectionFailed();
}

// Raised after onConnectionError for the same failure, which has usually handled everything already.
void BattleRelayConnector::OnConnectionFailed() {
  CloseUdp();
  // The state is still one of these two if no error came first. Otherwise OnConnectionError has
  // already set Disconnected and told the event handler.
  if (connectionState == State::StartingUp || connectionState == State::Connecting) {
    eventHandler.log().Log(
        Format("Going from {0} to disconnected because of OnConnectionFailed", NameOf(connectionState)));
    connectionState = State::Disconnected;
    eventHandler.RelayConnectionFailed();
  } else if (connectionState != State::Battling) {
    eventHandler.log().LogError(Format("Got OnConnectionFailed in incorrect state: {0}", NameOf(connectionState)));
  }
}

void BattleRelayConnector::DisconnectFromBattleRelay() {
  if (relayConnection) {
    eventHandler.log().Log("DisconnectFromBattleRelay");
    eventHandler.log().Log("RelayConnector:Disconnect Disconnecting by code request");
    // The subscriptions go first in there, so a disconnect that was asked for does not come back
    // as a failure.
    DropConnection();
  }
  connectionState = State::Disconnected;
}

void BattleRelayConnector::CarefulDisconnectFromBattleRelay() {
  eventHandler.log().Log("Carefully Disconnecting from Battle Relay");
  // Connection, subscriptions and state stay, so Process can still deliver what the relay sends.
  if (relayConnection) relayConnection->ShutdownSend();
}

void BattleRelayConnector::Destroy() {
  if (relayConnection) eventHandler.log().Log("RelayConnector:Disconnect Destroying connection");
  // Leaves connectionState as it was, unlike DisconnectFromBattleRelay.
  DropConnection();
}

void BattleRelayConnector::DropConnection() {
  // Must come before Dispose, so that events raised by closing do not reach this object. Without a
  // connection, the whole method does no harm and can be repeated.
  subscriptions.clear();
  if (relayConnection) relayConnection->Dispose();
  relayConnection.reset();
  CloseUdp();
}

bool BattleRelayConnector::InBattle() const {
  // BattleComplete is included, so hashes, actions, confirmations and emotes can still be sent
  // after the end has been announced.
  return connectionState == State::Battling || connectionState == State::BattleComplete;
}
bool BattleRelayConnector::IsOnline() const {
  // Relies on the order of the enum: the states between these two are online as well.
  return connectionState >= State::WaitingForOpponent && connectionState <= State::BattleComplete;
}

// ---- Receiving

void BattleRelayConnector::OnReadMessage(const NetworkMessage& message) {
  sinceLastReceived.Start();
  // A KeepAlive resets the timeout above, but is not counted as a word from the relay in Report.
  if (message.messageType != Type::KeepAlive) sinceLastWord.Start();
  const int turn = message.lockStepTurnID;
  switch (message.messageType) {
    case Type::KeepAlive:
    case Type::Identification:
    case Type::PlayerActionAcknowledged:
      return;
    case Type::StartGame:
      return StartGame(message);
    case Type::CatchUpQuickly:
      return eventHandler.CatchUpToLockstepTurn(turn);
    case Type::StartBattle:
      eventHandler.log().Log("Starting battle");
      connectionState = State::Battling;
      return eventHandler.ReallyStartBattle();
    case Type::RequestConfirmCommand:
      // False means that the command came by the stream. ProcessUDPMessages passes true.
      return eventHandler.CommandReceived(message.command, message.playerIndex, turn, false);
    case Type::NotifyConfirmCommand:
      return eventHandler.NotifyConfirmCommand(message.playerIndex, turn);
    case Type::EndBattle:
      eventHandler.log().Log("Battle ended");
      return eventHandler.AwardsAvailable();
    case Type::PlayerDisconnected:
      return eventHandler.NotifyOpponentLeftGame();
    case Type::PlayerJoined:
      return eventHandler.NotifyOpponentJoinedGame();
    case Type::PlayerHashAcknowledged:
      if (const auto sent = hashSentTimestamps.find(turn); sent != hashSentTimestamps.end()) {
        // A hash sent at 5,000 ms and acknowledged at 5,080 ms gives a ping of 80. The entry is
        // then erased, so a repeated answer is not counted.
        pings.Add(int(std::lround(sinceStart.Milliseconds() - sent->second)));
        hashSentTimestamps.erase(sent);
      }
      return;
    case Type::StartGates:
      return eventHandler.StartOpeningGates();
    case Type::Emote:
      if (message.gameSeed < EmoteCount) eventHandler.EmoteReceived(message.playerIndex, int(message.gameSeed));
      return;
    case Type::InvalidMatch:
      return eventHandler.InvalidMatch();
    // The first two go from the client to the relay and are not expected back. The third does not
    // get past ReadFrame, which throws on it.
    case Type::HashValueCommand:
    case Type::PlayerActionCommand:
    case Type::UnusedDummyEntry1:
      break;
  }
  eventHandler.log().LogError("Unknown connection message type: " + std::string(NameOf(message.messageType)));
}

void BattleRelayConnector::StartGame(const NetworkMessage& message) {
  // Checked first, because About puts the index into the messages that are sent later.
  if (message.playerIndex != 0 && message.playerIndex != 1) {
    DropConnection();  // the rest of the relay's messages cannot be trusted either
    // Called directly, because the subscriptions that would report a failure are gone.
    return OnConnectionError(Format("The relay started a game with an invalid player index: {0}", message.playerIndex));
  }
  playerIndex = message.playerIndex;
  eventHandler.SetPlayerIds({message.player0Identification, message.player1Identification});
  // Set before InitializeGame, so that the event handler may call NotifyReadyForBattleStart from
  // there, which insists on Setup.
  connectionState = State::Setup;
  const GameAction& action = message.playerAction;
  // The action in this message matters only if it sets the boosted card; otherwise 0 is passed.
  const int boostedCard = action.actionType == ActionType::SetBoostedCard ? action.actionNumber : 0;
  eventHandler.InitializeGame(message.gameSeed, boostedCard);
  eventHandler.CatchUpToLockstepTurn(message.lockStepTurnID);
}

void BattleRelayConnector::Pings::Add(int milliseconds) {
  // The first ping replaces the minimum instead of being compared with it. After 80 and 450 the
  // minimum is 80, and one of them counts as late, because 450 is above 400.
  minimum = count == 0 ? milliseconds : std::min(minimum, milliseconds);
  maximum = std::max(maximum, milliseconds);
  ++count;
  overThreshold += milliseconds > WarningPing;
  total += milliseconds;
}

std::string BattleRelayConnector::Report() const {
  return Format(
      "relay {0}: {1:N0} messages out ({2:N0} bytes), {3:N0} in ({4:N0} bytes), the last one {5:0} ms ago; "
      "answers after {6} to {7} ms, on average {8}, {9:P0} of them late",
      address, serializer->packetsSent.load(), serializer->bytesSent.load(), serializer->packetsReceived.load(),
      serializer->bytesReceived.load(), sinceLastWord.Milliseconds(), minimumPing(), maximumPing(), averagePing(),
      overThresholdFraction());
}

// ---- Sending

void BattleRelayConnector::Send(const NetworkMessage& message) {
  // Without a connection the message is dropped with a warning, so callers need not check.
  if (!relayConnection)
    return eventHandler.log().LogWarning(Format("No connection to send {0} on", NameOf(message.messageType)));
  relayConnection->WriteMessage(message);
  sinceLastSent.Start();
}

NetworkMessage BattleRelayConnector::About(Type type, int lockStepTurnID) const {
  return {.messageType = type, .playerIndex = playerIndex, .lockStepTurnID = lockStepTurnID};
}

void BattleRelayConnector::NotifyReadyForBattleStart(const std::string& rulesetVersion, int lockStepTurnID) {
  if (connectionState != State::Setup)
    return eventHandler.log().LogError(
        Format("NotifyReadyForBattleStart when connector in bad state: {0}", NameOf(connectionState)));
  NetworkMessage message = About(Type::StartBattle, lockStepTurnID);
  // The version travels in playerAddress. The parameter hides the member of the same name, so the
  // caller's version is sent, not the one from the token. The state stays Setup until the relay
  // answers with StartBattle.
  message.playerAddress = rulesetVersion;
  Send(message);
}

void BattleRelayConnector::NotifyBattleCompleted(const NetworkMessage::CompletionInfo& completionInfo,
                                                 int endingSimulationFrame) {
  eventHandler.log().Log("Notify Battle Completed called");
  // Makes a second call harmless, because the first one has moved the state on to BattleComplete.
  if (connectionState != State::Battling) return;
  eventHandler.log().Log("Marking us done with the battle and sending the message.");
  connectionState = State::BattleComplete;
  // For this type, the turn field carries the last simulation frame.
  NetworkMessage message = About(Type::EndBattle, endingSimulationFrame);
  message.gameCompletionInfo = completionInfo;
  Send(message);
}

void BattleRelayConnector::AskPlayersToConfirmCommand(int lockstepTurnID,
                                                      const std::shared_ptr<LockstepCommand>& command) {
  if (!InBattle())
    return eventHandler.log().LogError(Format("AskPlayersToConfirmCommand in bad state: {0}", NameOf(connectionState)));
  // A null command fails both casts and ends in the error below.
  if (dynamic_cast<const HashValueCommand*>(command.get())) {
    // Noted before sending, so that OnReadMessage can work out the ping when the answer for this
    // turn arrives.
    hashSentTimestamps[lockstepTurnID] = sinceStart.Milliseconds();
    NetworkMessage message = About(Type::HashValueCommand, lockstepTurnID);
    message.simulationHashValue = command->simulationHashValue;
    Send(message);
  } else if (const auto* action = dynamic_cast<const PlayerActionCommand*>(command.get())) {
    // The turn is 0 because the format of this type has no field for it.
    NetworkMessage message = About(Type::PlayerActionCommand, 0);
    message.playerAction = action->gameAction;
    Send(message);
    // The action is already on the stream, so this is a second copy, and losing it costs no more
    // than an error report. WriteFrame bypasses the counters, which cover the stream alone.
    ByteWriter datagram;
    BattleRelayBinarySerializer::WriteUDPStarter(datagram, starter);
    BattleRelayBinarySerializer::WriteFrame(datagram, message);
    if (!udpclient || !udpclient->Send(datagram.Bytes()))
      UdpFailed("Exception sending player action command on UDP: ", udpclient ? udpclient->Problem() : "not open");
  } else {
    eventHandler.log().LogError("AskPlayersToConfirmCommand got an unknown lockstep command");
  }
}

void BattleRelayConnector::NotifyPlayersOfConfirmation(int lockStepTurnID) {
  if (InBattle()) return Send(About(Type::NotifyConfirmCommand, lockStepTurnID));
  eventHandler.log().LogError(Format("NotifyPlayersOfConfirmationCalled in bad state: {0}", NameOf(connectionState)));
}

void BattleRelayConnector::SendEmoteMessage(int lockstepTurnID, int emoteID) {
  if (!InBattle()) return;
  NetworkMessage message = About(Type::Emote, lockstepTurnID);
  // OnReadMessage takes the number from the same field.
  message.gameSeed = uint32_t(emoteID);
  Send(message);
}

// ---- Datagrams. They use the same ports as the stream, and the battle also works without them.

void BattleRelayConnector::OpenUdp() {
  try {
    const EndPoint& relay = relayConnection->RemoteEnd();
    udpclient = std::make_unique<UdpSocket>(engine.Use<Network>(), relayConnection->LocalEnd().port, relay);
    udpclient->SetReceiveRoom(UdpReceiveRoom);
    if (!udpclient->Connect(relay)) throw std::runtime_error("cannot reach " + relay.Text());
  } catch (const std::exception& error) {
    // Without a socket, ProcessUDPMessages returns at once, and later actions go by the stream,
    // with a report that UDP is not open.
    CloseUdp();
    return UdpFailed("Exception establishing UDP socket: ", error.what());
  }
  // A heartbeat is a starter without frames. Its bytes stay the same for the whole connection, so
  // they are built once.
  ByteWriter datagram;
  BattleRelayBinarySerializer::WriteUDPStarter(datagram, starter);
  udpHeartbeat = datagram.Bytes();
  SendUdpHeartbeat();
}

void BattleRelayConnector::SendUdpHeartbeat() {
  // Restarted before sending, so that a failed heartbeat is tried again after the interval and not
  // on each call of Process.
  sinceUdpHeartbeat.Start();
  if (!udpclient->Send(udpHeartbeat)) UdpFailed("Exception sending heartbeat on UDP: ", udpclient->Problem());
}

void BattleRelayConnector::UdpFailed(const std::string& what, const std::string& why) {
  // Neither the socket nor connectionState is changed here, so the battle goes on over the stream.
  eventHandler.UdpException();
  eventHandler.log().LogError(what + why);
}

// Datagrams do not restart sinceLastReceived, so they cannot hide a silent stream from the timeout
// in Process.
void BattleRelayConnector::ProcessUDPMessages() {
  if (!udpclient || !relayConnection || !relayConnection->isConnected()) return;
  if (sinceUdpHeartbeat.Milliseconds() > HeartbeatInterval) SendUdpHeartbeat();
  try {
    // The socket is tested on each round, because CommandReceived may have led to its closing.
    for (int i = 0; i < MostDatagramsAtOnce && udpclient; ++i) {
      const std::string datagram = udpclient->Receive();
      if (datagram.empty()) return;
      ByteReader stream(datagram);
      // A datagram with another starter is skipped, but still counts towards the limit.
      if (!BattleRelayBinarySerializer::VerifyUDPStarter(stream, starter)) continue;
      while (stream.Left() > 0) {
        const NetworkMessage message = BattleRelayBinarySerializer::ReadFrame(stream);
        // Frames of other types are parsed just to get past them.
        if (message.messageType == Type::RequestConfirmCommand)
          eventHandler.CommandReceived(message.command, message.playerIndex, message.lockStepTurnID, true);
      }
    }
  } catch (const std::exception& error) {
    UdpFailed("Exception handling UDP packets: ", error.what());
  }
}
