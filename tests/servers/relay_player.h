// A player who is connected to the opponent only through the relay, in a separate process or in this one.
#pragma once

#include <functional>
#include <map>

#include "battle/relay/battle_relay_connector.h"
#include "core/log.h"
#include "engine/time/clock.h"
#include "lockstep/math/incremental_hash.h"
#include "tests/wait_for_thread.h"
#include "tests/wait_until.h"

// Turns count from 0, so a battle has the turns 0 to 59. Receiving turn 59 raises nextTurn to 60,
// and the player then reports the battle as completed.
constexpr int LastTurn = 60;

// A base class, so that the engine exists before the connector, which is constructed with it, and
// outlives it.
struct OwnTime {
  Engine engine;
  OwnTime() { engine.clock.realSource = SecondsSinceStart; }
  bool RunUntil(const std::function<bool()>& done, double seconds = LongEnough) {
    return WaitUntil(
        done, seconds, [this] { engine.Frame(0.001); }, 0.0005);
  }
};

// Acts every few turns. The state of its battle is a hash of all actions of both players.
struct RelayPlayer final : OwnTime, IRelayConnectionEventHandler, ILog {
  RelayPlayer(std::string token, std::string profile, std::string secret)
      : token(std::move(token)), profile(std::move(profile)), secret(std::move(secret)) {
    Connect();
  }

  // It gets a reference to this player while the members below are not yet constructed. Connect()
  // is therefore called only in the constructor's body, when the strings and the counters are
  // ready.
  BattleRelayConnector connector{engine, *this};
  std::string token, profile, secret;
  std::string heard;  // of the other player: emotes, "gone ", "back "
  int nextTurn = 0, actionId = 0, actionsOfOther = 0, failures = 0;
  std::map<int, int> received;  // how often each of the other player's actions has arrived
  uint64_t state = FNVIncrementalHash::OffsetBasis;
  bool playing = false, awarded = false, refused = false;

  void Connect() { connector.StartConnectionProcess(token, profile, secret); }
  void Process() { WaitForNetworkThread(engine), connector.Process(); }
  bool Plays(const std::function<bool()>& done) {
    return RunUntil([&] { return Process(), done(); });
  }

  ILog& log() override { return *this; }
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view) override {}
  void MarkWaitForBattleStartTime() override {}
  void SetPlayerIds(std::array<std::string, 2>) override {}
  void InitializeGame(uint32_t seed, int) override {
    // After a reconnection in mid-battle the hash must go on from the turns already played, so the
    // seed enters it only before the first turn.
    if (nextTurn == 0) state = FNVIncrementalHash::CalculateIncrementalHash(int64_t(seed), state);
    // Act() adds 2 before each use: player 0 sends the ids 2, 4, 6 and player 1 sends 3, 5, 7. The
    // two never share an id, so `received` can count by id alone.
    if (actionId == 0) actionId = connector.localPlayerIndex();
    // The connector gets the part of the token after its last colon, and the turn from which this
    // player wants to continue.
    connector.NotifyReadyForBattleStart(token.substr(token.rfind(':') + 1), nextTurn);
  }
  void StartOpeningGates() override {}
  void ReallyStartBattle() override { playing = true; }
  void InvalidMatch() override { refused = true; }
  void CommandReceived(const std::shared_ptr<ComboCommand>& command, int, int turn, bool) override {
    // A turn that comes twice or out of order must not enter the hash again, or the states of the
    // two players would differ.
    if (turn != nextTurn) return;
    ++nextTurn;
    for (const GameAction& action : command->gameActions) {
      state = FNVIncrementalHash::CalculateIncrementalHash(int64_t(action.actionId), state);
      if (action.playerId != connector.localPlayerIndex()) ++actionsOfOther, ++received[action.actionId];
    }
    const auto hash = std::make_shared<HashValueCommand>();
    hash->simulationHashValue = state;
    // As nextTurn is already raised, the hash of the state after turn 4 is sent for turn 5.
    connector.AskPlayersToConfirmCommand(nextTurn, hash);
    connector.NotifyPlayersOfConfirmation(turn);
    // This holds in the turns 0, 5, 10 up to 55, which makes twelve actions for each player in a
    // full battle.
    if (turn % 5 == 0) Act();
    if (nextTurn == LastTurn)
      connector.NotifyBattleCompleted({{}, WinningPlayer::Player1, {0, 3}, {false, true}}, 8 * LastTurn);
  }
  void Act() {
    const auto command = std::make_shared<PlayerActionCommand>();
    command->gameAction = {.playerId = connector.localPlayerIndex(), .actionId = actionId += 2, .actionNumber = 5};
    connector.AskPlayersToConfirmCommand(nextTurn, command);
  }
  void NotifyConfirmCommand(int, int) override {}
  void CatchUpToLockstepTurn(int) override {}
  void EmoteReceived(int, int emote) override { heard += std::to_string(emote) + " "; }
  void NotifyOpponentLeftGame() override { heard += "gone "; }
  void NotifyOpponentJoinedGame() override { heard += "back "; }
  void AwardsAvailable() override { awarded = true; }
  void UdpException() override {}
  void RelayConnectionFailed() override { ++failures; }
};
