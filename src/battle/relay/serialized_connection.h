// A TCP connection that carries messages. Its socket lives on the network's own thread, which cuts incoming data into
// frames and decodes them; the owner receives everything in ProcessMessages, on the owner's thread.
//
// Keep it in a shared pointer while ProcessMessages runs if a handler may release it.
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

  std::string serverAddress;  // a name or an address
  uint16_t serverPort = 0;
  bool tcpNoDelay = true;
  size_t bufferSize = 1024;  // the longest frame, with its length

  // In this order, as far as they happened: connected, messages, the error that ended it, and that it never connected.
  Event<> onConnectionComplete;
  Event<const Message&> onReadMessage;
  Event<const std::string&> onConnectionError;
  Event<> onConnectionFailed;

  bool Connect();  // false if it is under way already
  void ProcessMessages();
  void WriteMessage(const Message& message);  // lost unless connected
  void Disconnect();                          // reported as an error by a later ProcessMessages
  void ShutdownSend();                        // says goodbye: the peer closes the rest
  void Dispose();                             // and nothing more is reported

  bool isConnected() const { return connected; }
  const EndPoint& LocalEnd() const { return local; }
  const EndPoint& RemoteEnd() const { return remote; }

 private:
  struct Link;
  template <class Action>
  void OnWorker(Action action);

  NetworkThread& worker;
  const std::shared_ptr<ISerializer<Message>> serializer;
  std::shared_ptr<Link> link;  // of the attempt under way
  bool connected = false;
  EndPoint local, remote;
};
