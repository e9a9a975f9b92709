// Follows a battle between other players by running the same turns. It knows the winner and the state hash of each
// turn, and records the log. Bots can take the seats of players; their actions are reported to the code that creates
// the turns, like those of a player.
//
//   Witness witness({.header = {.players = {red, blue}}, .gameSeed = 7}, rules);
//   witness.Seat(1, {.act = ..., .emote = ...});
//   while (!witness.Over()) witness.RunTurn(command);
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "battle/session/battle_log.h"
#include "battle/simulation/names.h"

struct BattleRuleset;

namespace battle {

class GameSimulationManager;
class IBot;

class Witness final : private ILog, private INetworkMessenger {
 public:
  // The log contains the match, both players and the seed. Raises an error if they do not make a playable battle.
  Witness(BattleLog record, const BattleRuleset& rules);
  ~Witness() override;

  struct Player {
    std::function<void(const GameAction&)> act;
    std::function<void(int emoteIndex)> emote;  // may be empty if nobody watches
  };
  void Seat(int playerIndex, Player bot);  // call this before the first turn

  void RunTurn(const ComboCommand& command);  // runs the next turn; does nothing once the battle is over
  void RecordEmote(int playerIndex, int emoteIndex);
  void RecordConnection(int playerIndex, bool disconnect);  // false: the player has reconnected

  GameSimulationContext& Context() { return *context; }
  bool Over() const { return over; }
  CompletionInfo Result() const;
  const BattleLog& Record() const { return record; }  // complete once the battle is over
  uint64_t Hash() const { return hash; }              // the state hash after the latest turn, as reported by players

 private:
  void RunFrames();

  int localPlayerIndex() const override { return 0; }
  void AskPlayersToConfirmCommand(int turn, const std::shared_ptr<LockstepCommand>& command) override;
  void NotifyPlayersOfConfirmation(int) override {}
  void SendEmoteMessage(int, int emoteIndex) override;
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view message) override;

  BattleLog record;
  std::unique_ptr<BattleRuleset> rules;  // each battle needs its own copy
  std::unique_ptr<GameSimulationContext> context;
  GameSimulationManager* driver = nullptr;
  std::array<IBot*, 2> seatedBots = {};  // null for seats without a bot
  std::array<Player, 2> bots;
  int turn = 0;
  uint64_t hash = 0;
  bool over = false;
};

}  // namespace battle
