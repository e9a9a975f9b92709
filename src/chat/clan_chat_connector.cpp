/*
 * Opens a connection to the chat server, authenticates on it and passes incoming messages to the
 * handler. StartConnectionProcess parses the token and resolves the host if no addresses are held
 * yet; Connect then tries one address. Process drives everything after that: it pumps the
 * connection, whose events lead to the On methods here, and sends heartbeats. The state becomes
 * Connected when the server accepts the player, not when the socket opens.
 */
#include "chat/clan_chat_connector.h"

#include "chat/tcp_client_serialized_connection.h"
#include "core/split.h"

namespace {

constexpr double HeartbeatInterval = 10000;  // in milliseconds
constexpr size_t LongestFrame = 4096;

}  // namespace

ClanChatConnector::ClanChatConnector(Engine& engine) : engine(engine), heartbeatTimer(engine.clock) {}
ClanChatConnector::~ClanChatConnector() = default;

bool ClanChatConnector::StartConnectionProcess(IClanChatEventHandler& handler, const std::string& clanChatToken,
                                               const std::string& session, const std::string& profile) {
  const auto parts = Split(clanChatToken, ':');
  // Port 0 marks an invalid token, including one with fewer than four parts. This is settled
  // before anything changes, so a bad token leaves the current connection alone.
  const uint16_t port = parts.size() < 4 ? 0 : ReadPort(parts[2]);
  if (port == 0) return false;
  // The subscriptions belong to events of the old connection, so they are dropped before it is.
  subscriptions.clear();
  clanChatConnection.reset();
  eventHandler = &handler;
  publicProfileId = profile;
  sessionToken = session;
  clanGUID = parts[0];
  clanChatGUID = parts[3];
  state = State::Connecting;

  // Replacing this pointer expires the weak reference held by an earlier lookup, whose late answer
  // is then ignored. The same happens when the connector is destroyed, which is why the callback
  // may capture this.
  lookup = std::make_shared<int>();
  const auto found = [this, port, asked = std::weak_ptr(lookup)](std::vector<EndPoint> all,
                                                                 const std::string& problem) {
    if (asked.expired()) return;
    resolvedServerAddresses = std::move(all);
    if (!resolvedServerAddresses.empty()) return Connect(port);
    eventHandler->ConnectionLogMessage("No address for the chat server: " + problem);
    OnConnectionFailed();
  };
  if (resolvedServerAddresses.empty())
    engine.Use<Network>().Resolve(std::string(parts[1]), port, found);
  else
    Connect(port);
  return true;
}

void ClanChatConnector::Connect(uint16_t port) {
  clanChatConnection = std::make_shared<TcpClientSerializedConnection<ClanMessage>>(engine.Use<Network>(), serializer);
  auto& connection = *clanChatConnection;
  connection.serverAddress = {resolvedServerAddresses[currentConnectAddressIndex].address, port};
  connection.bufferSize = LongestFrame;
  // Each attempt moves on to the next address and wraps around: three addresses are tried as 0, 1,
  // 2, 0.
  currentConnectAddressIndex = (currentConnectAddressIndex + 1) % resolvedServerAddresses.size();
  subscriptions.push_back(connection.onConnectionComplete.Subscribe([this] { OnConnectionComplete(); }));
  subscriptions.push_back(connection.onConnectionFailed.Subscribe([this] { OnConnectionFailed(); }));
  subscriptions.push_back(
      connection.onReadMessage.Subscribe([this](const ClanMessage& message) { OnReadMessage(message); }));
  subscriptions.push_back(connection.onConnectionError.Subscribe(
      [this](const std::string& error) { eventHandler->ConnectionError(error); }));
  subscriptions.push_back(connection.onConnectionLog.Subscribe(
      [this](const std::string& line) { eventHandler->ConnectionLogMessage(line); }));
  connection.Connect();
}

void ClanChatConnector::OnConnectionComplete() {
  heartbeatTimer.Start();
  ClanMessage message;
  message.id = Empty;
  message.messageType = ClanMessageType::RequestAuthentication;
  message.ClanId = clanGUID;
  message.InitiatingPlayer = publicProfileId;
  message.chatGUID = clanChatGUID;
  message.sessionToken = sessionToken;
  SendMessage(message);
}

void ClanChatConnector::OnReadMessage(const ClanMessage& message) {
  if (message.messageType != ClanMessageType::ConnectionAccepted) {
    eventHandler->HandleClanMessage(message);
  } else if (message.TargetPlayerId != publicProfileId) {
    eventHandler->ConnectionError("Got connection accepted for somebody else!");
  } else if (state == State::Connecting) {
    state = State::Connected;
    // Failures are forgotten only on acceptance, so a server that opens the socket but never
    // accepts the player still adds to the count.
    failedAttempts = 0;
  } else {
    eventHandler->ConnectionError("Got connection accepted more than once!");
  }
}

// A failed attempt is reported twice. The state distinguishes the second report from a new failure.
void ClanChatConnector::OnConnectionFailed() {
  heartbeatTimer.Stop();
  if (state != State::Connecting && state != State::Connected) return;
  // Losing an accepted connection is not counted as a failed attempt.
  if (state == State::Connecting) ++failedAttempts;
  // The state changes before the handler is called, because the handler may start a new attempt,
  // whose Connecting state must not be overwritten.
  state = State::Disconnected;
  eventHandler->ConnectionFailed();
}

void ClanChatConnector::Process() {
  // The copy also keeps the connection alive until its own ProcessMessages has returned.
  const auto connection = clanChatConnection;  // a handler may replace it
  if (!connection) return;
  connection->ProcessMessages();
  if (connection != clanChatConnection || !connection->isConnected() ||
      heartbeatTimer.Milliseconds() <= HeartbeatInterval)
    return;
  // The interval runs from the last heartbeat; other messages do not postpone the next one.
  heartbeatTimer.Start();
  ClanMessage heartbeat;
  heartbeat.messageType = ClanMessageType::HeartBeat;
  SendMessage(heartbeat);
}

bool ClanChatConnector::Fits(const ClanMessage& message) {
  ByteWriter frame;
  // A temporary serializer keeps this trial out of the traffic counts. The 4 bytes of the length
  // prefix count too, which leaves 4092 for the JSON.
  ClanChatBinarySerializer().SerializeWithLengthPrefix(frame, message);
  return frame.Bytes().size() <= LongestFrame;
}

void ClanChatConnector::SendMessage(const ClanMessage& message) {
  if (clanChatConnection) clanChatConnection->WriteMessage(message);
}

void ClanChatConnector::CarefulDisconnect() {
  if (clanChatConnection) clanChatConnection->ShutdownSend();
}
