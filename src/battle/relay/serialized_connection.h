// A TCP connection that carries messages. Its socket belongs to the network thread, which splits incoming data into
// frames and decodes them. All events are raised in ProcessMessages, on the thread of the owner.
//
// If a handler may release the connection, hold it in a shared pointer while ProcessMessages runs.
#pragma once

#include <memory>
#include <string>

#include "core/event.h"
#include "engine/web/frames.h"
#include "engine/web/sockets.h"

template <class Message>
class SerializedConnection {
 public:
  SerializedConnection(NetworkThread& worker, std::shared_ptr<ISerializer<Message>> serializer);
  ~SerializedConnection() { Dispose(); }
  SerializedConnection(const SerializedConnection&) = delete;

  std::string serverAddress;  // host name or IP address
  uint16_t serverPort = 0;
  bool tcpNoDelay = true;
  size_t bufferSize = 1024;  // the size of the longest frame, including its length field

  // Raised in this order. onConnectionFailed means that the connection was never established.
  Event<> onConnectionComplete;
  Event<const Message&> onReadMessage;
  Event<const std::string&> onConnectionError;
  Event<> onConnectionFailed;

  bool Connect();  // false if it is already connecting or connected
  void ProcessMessages();
  void WriteMessage(const Message& message);  // the message is dropped unless connected
  void Disconnect();                          // a later ProcessMessages reports an error
  void ShutdownSend();                        // closes the sending side; the peer then closes the connection
  void Dispose();                             // no more events are raised

  bool isConnected() const { return connected; }
  const EndPoint& LocalEnd() const { return local; }
  const EndPoint& RemoteEnd() const { return remote; }

 private:
  struct Link;
  template <class Action>
  void OnWorker(Action action);

  NetworkThread& worker;
  const std::shared_ptr<ISerializer<Message>> serializer;
  std::shared_ptr<Link> link;  // the current attempt
  bool connected = false;
  EndPoint local, remote;
};
