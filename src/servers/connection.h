// One client of a server: its incoming and outgoing messages. What it can use up is limited: the system slows down a
// client that sends too fast, and one that does not read what it is sent is disconnected.
#pragma once

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/web/frames.h"
#include "engine/web/sockets.h"

// Adds a connection. If there are too many, the oldest one that has not identified itself is dropped: silent clients
// can neither crowd out others nor use up the program's file handles.
template <class Client, class IsKnown>
void AddClient(std::vector<std::unique_ptr<Client>>& clients, std::unique_ptr<Client> client, IsKnown isKnown) {
  constexpr size_t MostClients = 200;
  if (clients.size() >= MostClients) {
    const auto unknown =
        std::find_if_not(clients.begin(), clients.end(), [&](const auto& one) { return isKnown(*one); });
    if (unknown == clients.end()) return;
    clients.erase(unknown);
  }
  clients.push_back(std::move(client));
}

// Checks what a client sends. If the condition does not hold, the client is disconnected, and the reason is logged.
inline void Demand(bool condition, const char* otherwise) {
  if (!condition) throw std::runtime_error(otherwise);
}

template <class Message>
class MessageConnection {
 public:
  MessageConnection(std::unique_ptr<TcpSocket> socket, std::unique_ptr<ISerializer<Message>> serializer,
                    size_t longestFrame)
      : socket(std::move(socket)), serializer(std::move(serializer)), longestFrame(longestFrame) {}

  // The next message, if one has arrived. Raises an error if it cannot be read.
  std::optional<Message> Next() {
    std::string_view frame;
    FrameFound found = FindFrame(*serializer, Unread(), longestFrame, frame);
    if (found == FrameFound::Part && socket->Waiting() > 0) {
      Take();
      found = FindFrame(*serializer, Unread(), longestFrame, frame);
    }
    if (found == FrameFound::TooLong) throw std::length_error("a frame longer than any message");
    if (found == FrameFound::Part) return {};
    ByteReader stream(frame);
    auto message = serializer->DeserializeWithLengthPrefix(stream);
    read += frame.size();
    return message;
  }

  void Send(const Message& message) {
    ByteWriter stream(longestFrame);
    serializer->SerializeWithLengthPrefix(stream, message);
    socket->Send(stream.Bytes());
  }

  bool Gone() const {
    return socket->PeerClosed() || socket->Now() == TcpSocket::State::Closed || socket->Unsent() > MostUnsent;
  }
  void CloseSending() { socket->CloseSending(); }

 private:
  static constexpr size_t MostUnsent = 1 << 20;

  std::string_view Unread() const { return std::string_view(received).substr(read); }
  void Take() {
    received.erase(0, std::exchange(read, 0));
    const size_t before = received.size();
    received.resize(before + std::min(socket->Waiting(), longestFrame));
    received.resize(before + socket->Receive(received.data() + before, received.size() - before));
  }

  std::unique_ptr<TcpSocket> socket;
  std::unique_ptr<ISerializer<Message>> serializer;
  size_t longestFrame;
  std::string received;
  size_t read = 0;  // bytes of `received` that belong to earlier messages
};
