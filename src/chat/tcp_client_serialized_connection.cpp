/*
 * Turns a non-blocking socket into a stream of whole messages. Connect starts an attempt, and
 * repeated calls of ProcessMessages finish it, read frames and report errors. Fail merely records
 * an error in the state; the next pass through ProcessMessages closes the socket and raises the
 * events. That way, a failed write does not call handlers from within WriteMessage.
 */
#include "chat/tcp_client_serialized_connection.h"

#include "shared_data/rules/clan_message.h"

namespace {

constexpr double ConnectSeconds = 5;
constexpr int MostMessagesAtOnce = 1000;  // the remaining ones wait for the next frame
constexpr size_t MostUnsent = 64 << 10;   // in bytes; if the peer falls this far behind, the connection is closed

}  // namespace

template <class Message>
bool TcpClientSerializedConnection<Message>::Connect() {
  if (connectionState != ConnectionState::Unconnected) return false;
  connectionState = ConnectionState::Connecting;
  onConnectionLog.Raise("Attempting to connect to " + serverAddress.address + " on port " +
                        std::to_string(serverAddress.port));
  tcpClient = std::make_unique<TcpSocket>(network);
  tcpClient->SetNoDelay(tcpNoDelay);
  tcpClient->Connect(serverAddress, ConnectSeconds);
  return true;
}

template <class Message>
void TcpClientSerializedConnection<Message>::FinishConnecting() {
  // In any other socket state the attempt is still running, and the next call looks again.
  if (tcpClient->Now() == TcpSocket::State::Open) {
    connectionState = ConnectionState::Connected;
    onConnectionComplete.Raise();
  } else if (tcpClient->Now() == TcpSocket::State::Closed) {
    // The recorded error stays in place after this report, so the next ProcessMessages raises
    // onConnectionFailed a second time and returns the connection to Unconnected.
    Fail(tcpClient->Problem());
    onConnectionLog.Raise("Exception when connecting to " + serverAddress.address + " on port " +
                          std::to_string(serverAddress.port) + " message: " + connectionError);
    onConnectionFailed.Raise();
  }
}

template <class Message>
void TcpClientSerializedConnection<Message>::ProcessMessages() {
  if (connectionState == ConnectionState::Connecting) return FinishConnecting();
  int count = 0;
  while (count < MostMessagesAtOnce && ReadMessage()) ++count;
  // At the limit there may be more messages waiting, so errors and a closed peer are handled in a
  // later call, after those have been delivered.
  if (count == MostMessagesAtOnce) return;
  if (connectionState == ConnectionState::Error) {
    // The error is taken out and the socket closed before the handlers run, so they find the
    // connection ready for a new Connect.
    const std::string error = std::exchange(connectionError, {});
    Disconnect();
    onConnectionError.Raise(error);
    onConnectionFailed.Raise();
  } else if (connectionState == ConnectionState::Connected && tcpClient->PeerClosed()) {
    Disconnect();
    onConnectionFailed.Raise();
  }
}

template <class Message>
bool TcpClientSerializedConnection<Message>::ReadMessage() {
  std::string_view frame;
  while (connectionState == ConnectionState::Connected) {
    const FrameFound found = FindFrame(serializer, receiveBuffer, bufferSize, frame);
    if (found == FrameFound::TooLong) {
      Fail("Serialization error reading message: longer than the communication buffer");
    } else if (found == FrameFound::Whole) {
      std::optional<Message> message;
      try {
        ByteReader stream(frame);
        message = serializer.DeserializeWithLengthPrefix(stream);
      } catch (const std::exception& error) {
        Fail(std::string("Serialization error reading message: ") + error.what());
        return false;
      }
      // The frame is a view into this buffer, so it is removed after parsing. It goes before the
      // handlers run, so that the same message cannot be read twice.
      receiveBuffer.erase(0, frame.size());
      if (message) onReadMessage.Raise(*message);
      return true;
    } else {
      const size_t held = receiveBuffer.size();
      // The buffer is widened to make room and then cut to what arrived: with 100 bytes held and
      // 50 received, it grows to bufferSize and shrinks to 150.
      receiveBuffer.resize(bufferSize);
      receiveBuffer.resize(held + tcpClient->Receive(receiveBuffer.data() + held, bufferSize - held));
      if (receiveBuffer.size() > held) continue;
      // The closed state is checked once nothing more arrives, so data received before the close
      // is still used.
      if (tcpClient->Now() == TcpSocket::State::Closed) Fail(tcpClient->Problem());
      return false;
    }
  }
  return false;
}

template <class Message>
void TcpClientSerializedConnection<Message>::WriteMessage(const Message& message) {
  if (connectionState != ConnectionState::Connected) return;
  try {
    ByteWriter stream(bufferSize);
    serializer.SerializeWithLengthPrefix(stream, message);
    // The message that finds too large a backlog is not sent.
    if (tcpClient->Unsent() > MostUnsent) return Fail("the server has stopped receiving");
    tcpClient->Send(stream.Bytes());
  } catch (const std::exception& error) {
    Fail(error.what());
  }
}

template <class Message>
void TcpClientSerializedConnection<Message>::Fail(const std::string& why) {
  connectionState = ConnectionState::Error;
  connectionError = why;
}

template <class Message>
void TcpClientSerializedConnection<Message>::ShutdownSend() {
  // Receiving continues; ProcessMessages disconnects once the peer closes its side too.
  if (tcpClient) tcpClient->CloseSending();
}

template <class Message>
void TcpClientSerializedConnection<Message>::Disconnect() {
  if (tcpClient) tcpClient->Close();
  connectionState = ConnectionState::Unconnected;
}

// The template's methods are defined in this source file, so each further message type needs its
// own instantiation here to link.
template class TcpClientSerializedConnection<ClanMessage>;
