// Follows a battle between others by running the same turns. It knows who has won and the state hash of each turn, and
// keeps the log. Bots can take the seats of players; their actions are reported to whoever creates the turns, as a
// player's would be.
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
  // The log names the match, both players and the seed. Raises an error if no battle can be made of them.
  Witness(BattleLog record, const BattleRuleset& rules);
  ~Witness() override;

  struct Player {
    std::function<void(const GameAction&)> act;
    std::function<void(int emoteIndex)> emote;  // none between two bots, since nobody sees it
  };
  void Seat(int playerIndex, Player bot);  // before the first turn

  void RunTurn(const ComboCommand& command);  // the next one; nothing once the battle is over
  void HearEmote(int playerIndex, int emoteIndex);
  void SeePlayer(int playerIndex, bool leaves);  // or comes back

  bool Over() const { return over; }
  CompletionInfo Result() const;
  const BattleLog& Record() const { return record; }  // whole once it is over
  uint64_t Hash() const { return hash; }              // after the latest turn, as players report it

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
  std::unique_ptr<BattleRuleset> rules;  // a battle has its own
  std::unique_ptr<GameSimulationContext> context;
  GameSimulationManager* driver = nullptr;
  std::array<IBot*, 2> minds = {};  // of players whose seat is taken by a bot
  std::array<Player, 2> bots;
  int turn = 0;
  uint64_t hash = 0;
  bool over = false;
};

}  // namespace battle
