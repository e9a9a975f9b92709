// A TCP connection that carries messages and is polled once per frame. All events are raised in ProcessMessages. If a
// handler may release the connection, hold it in a shared pointer during that call.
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
  size_t bufferSize = 1024;  // the size of the longest frame, including its length field

  Event<> onConnectionComplete, onConnectionFailed;
  Event<const Message&> onReadMessage;
  Event<const std::string&> onConnectionError, onConnectionLog;

  bool Connect();  // false if it is already connecting or connected
  void ProcessMessages();
  void WriteMessage(const Message& message);  // the message is dropped unless connected
  void ShutdownSend();                        // pending data is sent first
  void Disconnect();                          // raises no events

  bool isConnected() const { return connectionState == ConnectionState::Connected; }

 private:
  enum class ConnectionState { Unconnected, Connecting, Connected, Error };

  void FinishConnecting();
  bool ReadMessage();  // false if no complete message has arrived
  void Fail(const std::string& why);

  Network& network;
  ISerializer<Message>& serializer;
  ConnectionState connectionState = ConnectionState::Unconnected;
  std::unique_ptr<TcpSocket> tcpClient;
  std::string receiveBuffer, connectionError;
};
