// Stands in for the battle relay, for tests and for play without one. It seats the two players of a match, tells both
// when to begin, and then sends everybody the same command for each turn: whatever the two did since the last one. Who
// loses his line may come back and gets what he missed.
//
// It trusts nobody: a client is who the web server says he is, comes back with the secret he first came with, and acts
// for himself only.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/relay/network_message.h"
#include "engine/web/sockets.h"

class BattleRelayServer {
 public:
  struct Player {
    std::string profileKey, publicProfileId;
  };
  struct Match {
    std::string bracket, guid, rulesetVersion;
    std::array<Player, 2> players;
    uint32_t seed = 1;
    int boostedCard = 0;
  };

  explicit BattleRelayServer(Engine& engine, uint16_t port = 0);
  ~BattleRelayServer();
  uint16_t Port() const { return listener.Port(); }

  // As told by the web server; who has no key yet may be told later.
  void Expect(const Match& match);
  std::string TokenFor(const Match& match, int playerIndex) const;
  void Process();  // in each frame

  bool CutLine(const std::string& matchGUID, int playerIndex);  // as a tunnel does; false if there is none

  double turnMilliseconds = 400, gateMilliseconds = 4800;

  // What became of a match.
  struct Outcome {
    int turns = 0;
    int hashesCompared = 0, hashesDifferent = 0;          // of the same turn, from the two players
    std::vector<NetworkMessage::CompletionInfo> results;  // as the players reported them
    bool over = false;
  };
  Outcome OutcomeOf(const std::string& matchGUID) const;

 private:
  struct Line;  // one client's connection
  struct Table;

  void Hear(Line& line, const NetworkMessage& message);
  void Welcome(Line& line, const NetworkMessage& message);
  void HearDatagrams();

  Engine& engine;
  std::vector<std::unique_ptr<Line>> lines;
  std::map<std::string, std::unique_ptr<Table>> tables;  // by match
  TcpListener listener;
  UdpSocket datagrams;
};
