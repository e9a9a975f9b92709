// An engine whose clock is controlled by the test, and the relay's end of a connection, operated by the test.
#pragma once

#include <gtest/gtest.h>

#include "battle/relay/battle_relay_binary_serializer.h"
#include "core/log.h"
#include "engine/object/engine.h"
#include "engine/web/sockets.h"
#include "tests/wait_until.h"

struct RelayStage {
  Engine engine;
  std::unique_ptr<TcpSocket> relay;  // the server side of the connection, once a client has connected
  TcpListener listener{engine.Use<Network>(), 0,
                       [this](std::unique_ptr<TcpSocket> socket) { relay = std::move(socket); }};

  // Runs frames that take almost no time, until the condition is met.
  template <class Condition>
  bool WaitFor(Condition condition, double seconds = LongEnough) {
    return WaitUntil(condition, seconds, [this] { engine.Frame(0); });
  }

  static std::string Frame(const NetworkMessage& message) {
    ByteWriter stream;
    BattleRelayBinarySerializer::WriteFrame(stream, message);
    return stream.Bytes();
  }
  void Say(const NetworkMessage& message) { relay->Send(Frame(message)); }

  // Returns the next message received by the relay.
  NetworkMessage NextMessage() {
    EXPECT_TRUE(WaitFor([&] {
      received += relay->ReceiveAll();
      return received.size() >= 4 && received.size() - 4 >= ByteReader(received).ReadUInt32();
    }));
    ByteReader stream(received);
    const NetworkMessage message = BattleRelayBinarySerializer::ReadFrame(stream);
    received.erase(0, stream.Position());
    return message;
  }
  std::string received;
};
