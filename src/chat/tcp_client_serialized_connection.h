// A TCP connection that carries messages and is polled once per frame: everything happens, and is reported, in
// ProcessMessages. Keep it in a shared pointer while that runs if a handler may release it.
#pragma once

#include <memory>
#include <string>

#include "core/event.h"
#include "engine/web/frames.h"
#include "engine/web/sockets.h"

template <class Message>
class TcpClientSerializedConnection {
 public:
  TcpClientSerializedConnection(Network& network, ISerializer<Message>& serializer)
      : network(network), serializer(serializer) {}

  EndPoint serverAddress;
  bool tcpNoDelay = true;
  size_t bufferSize = 1024;  // the longest frame, with its length

  Event<> onConnectionComplete, onConnectionFailed;
  Event<const Message&> onReadMessage;
  Event<const std::string&> onConnectionError, onConnectionLog;

  bool Connect();  // false if it is under way already
  void ProcessMessages();
  void WriteMessage(const Message& message);  // lost unless connected
  void ShutdownSend();                        // after what was written
  void Disconnect();                          // nothing is reported

  bool isConnected() const { return connectionState == ConnectionState::Connected; }

 private:
  enum class ConnectionState { Unconnected, Connecting, Connected, Error };

  void FinishConnecting();
  bool ReadMessage();  // false: none for now
  void Fail(const std::string& why);

  Network& network;
  ISerializer<Message>& serializer;
  ConnectionState connectionState = ConnectionState::Unconnected;
  std::unique_ptr<TcpSocket> tcpClient;
  std::string receiveBuffer, connectionError;
};
