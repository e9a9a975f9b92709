// One client of a stand-in server: messages in and out of his connection.
#pragma once

#include <memory>
#include <string>

#include "engine/web/frames.h"
#include "engine/web/sockets.h"

template <class Message>
class Guest {
 public:
  Guest(std::unique_ptr<TcpSocket> socket, std::unique_ptr<ISerializer<Message>> serializer, size_t longestFrame)
      : socket(std::move(socket)), serializer(std::move(serializer)), longestFrame(longestFrame) {}

  // The next message, if one has come. Raises an error for what is none.
  std::optional<Message> Next() {
    received += socket->ReceiveAll();
    std::string_view frame;
    const FrameFound found = FindFrame(*serializer, received, longestFrame, frame);
    if (found == FrameFound::TooLong) throw std::length_error("a frame longer than any message");
    if (found == FrameFound::Part) return {};
    ByteReader stream(frame);
    auto message = serializer->DeserializeWithLengthPrefix(stream);
    received.erase(0, frame.size());
    return message;
  }

  void Send(const Message& message) {
    ByteWriter stream(longestFrame);
    serializer->SerializeWithLengthPrefix(stream, message);
    socket->Send(stream.Bytes());
  }

  bool Gone() const { return socket->PeerClosed() || socket->Now() == TcpSocket::State::Closed; }
  void SayGoodbye() { socket->CloseSending(); }

 private:
  std::unique_ptr<TcpSocket> socket;
  std::unique_ptr<ISerializer<Message>> serializer;
  size_t longestFrame;
  std::string received;
};
