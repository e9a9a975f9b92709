// Runs whole battles without graphics and as fast as possible, either from a log or between two bots.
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

  // Returns false if the log was recorded with different rules, or the hash log cannot be written. The battle ends
  // according to its own rules, even if the log is longer or shorter.
  bool ReplayGame(const BattleLog& log, BattleRuleset& ruleset, bool writeHashLogFile = false,
                  LogErrorAction logError = {});
  // Plays a battle between the two players in the log's header, and records it in the log. The same botSeed always
  // produces the same battle.
  void PlayBotVsBotGame(BattleLog& log, BattleRuleset& ruleset, uint64_t botSeed, LogErrorAction logError = {});

  int64_t lastSimulationFrame = -1;
  CompletionInfo completionInfo;
  std::vector<uint64_t> frameHashes;
  std::function<void(GameSimulationContext&)> frameRun;  // called after each frame
  std::array<MakeBot, 2> makeBots;                       // replaces the standard bots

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
