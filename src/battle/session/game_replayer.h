// Runs whole battles without graphics, as fast as possible: from a log, or between two bots.
//
//   GameReplayer replayer;
//   if (replayer.ReplayGame(log, rules)) Show(replayer.completionInfo);
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/session/battle_log.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "core/random.h"

namespace battle {

class GameSimulationManager;
class IBot;

class GameReplayer final : private ILog {
 public:
  using LogErrorAction = std::function<void(std::string_view)>;
  using MakeBot = std::function<IBot*(GameSimulationContext&, ICommandForwarder&, core::Random)>;

  GameReplayer();
  ~GameReplayer();

  // False if the log was made by other rules. The battle ends by its own rules, not where the log does.
  bool ReplayGame(const BattleLog& log, BattleRuleset& ruleset, bool writeHashLogFile = false,
                  LogErrorAction logError = {});
  // Writes what the bots do into the log, whose header names the players. The same seed for the bots gives the same
  // battle.
  void PlayBotVsBotGame(BattleLog& log, BattleRuleset& ruleset, uint64_t botSeed, LogErrorAction logError = {});

  int64_t lastSimulationFrame = -1;
  CompletionInfo completionInfo;
  std::vector<uint64_t> frameHashes;
  std::function<void(GameSimulationContext&)> frameRun;  // told after each frame
  std::array<MakeBot, 2> makeBots;                       // in place of the game's own bot

 private:
  using NextCommand = std::function<std::shared_ptr<ComboCommand>(int turn)>;

  void BuildBattle(const BattleLog& log, BattleRuleset& ruleset, LogErrorAction logError);
  void RunGame(const NextCommand& nextCommand);

  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view message) override;

  LogErrorAction logErrorAction;
  SideBySideNetworkMessenger messenger;
  std::unique_ptr<GameSimulationContext> gameSimulationContext;
};

}  // namespace battle
