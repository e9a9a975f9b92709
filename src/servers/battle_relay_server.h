// The battle relay, for tests and for playing at home. It seats the two players of a match, tells both when to begin,
// and then sends both the same command for each turn: whatever the two have done since the last one. Players who lose
// their connection can return and receive what they missed, even for a while after the battle has ended.
//
// It trusts no client. The web server says who a player is; returning players must present the secret they first came
// with; and clients can act only for themselves. The result of a battle is decided by its witness, who simulates it
// here from the same turns.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/relay/network_message.h"
#include "battle/session/witness.h"
#include "engine/web/sockets.h"

class BattleRelayServer {
 public:
  struct Player {
    std::string profileKey, publicProfileId;
    bool bot = false;  // played by the witness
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

  // Supplied by the web server. A second player's key may be added later.
  void Expect(const Match& match);
  std::string TokenFor(const Match& match, int playerIndex) const;
  void Process();           // in each frame
  bool HasPlayers() const;  // whether anyone is connected to a battle, or still looks at its result
  void FinishBattles();     // runs those that have begun to their end, without waiting for the clock or the players

  // Creates a match's witness when both players are there. If unset, as in tests of the relay alone, the first result
  // that a player reports counts.
  std::function<std::unique_ptr<battle::Witness>(const Match&)> makeWitness;
  std::function<void(const Match&, const battle::Witness&)> whenDecided;  // called once, when the battle is decided

  bool DropConnection(const std::string& matchGUID, int playerIndex);  // drops a connection; false: there is none

  double turnMilliseconds = 400, gateMilliseconds = 4800;
  double lateMilliseconds = 30000;  // how long after the end a disconnected player can still return for the result

  // What became of a match.
  struct Outcome {
    std::array<bool, 2> present{};  // a bot is always there
    bool begun = false;             // both have arrived; no one else can join
    int turns = 0;
    int hashesCompared = 0, hashesDifferent = 0;  // the witness's hash and a player's, of the same turn
    std::optional<battle::CompletionInfo> result;
    bool over = false;  // no one is admitted any more
  };
  Outcome OutcomeOf(const std::string& matchGUID) const;
  // Forgets settled matches that no player is connected to. Until then, players who return learn the result.
  void Forget(const std::function<bool(const std::string& matchGUID)>& isSettled);

 private:
  struct Client;
  struct Table;

  void Receive(Client& client, const NetworkMessage& message);
  void Welcome(Client& client, const NetworkMessage& message);
  void ReceiveDatagrams();

  Engine& engine;
  std::vector<std::unique_ptr<Client>> clients;
  std::map<std::string, std::unique_ptr<Table>> tables;  // by match
  TcpListener listener;
  UdpSocket datagrams;
};
