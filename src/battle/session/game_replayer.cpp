/*
 * Runs a battle in a fresh context and keeps its results in public fields. Both public methods
 * call BuildBattle and then give RunGame a function that supplies the command of each turn:
 * ReplayGame takes it from the log, PlayBotVsBotGame from the queue that its bots fill. RunGame
 * feeds these commands to the driver until the battle ends, then stores the last frame, the
 * completion info and the state hashes.
 */
#include "battle/session/game_replayer.h"

#include <chrono>

#include "battle/session/bots/tolvark_bot.h"
#include "battle/session/extensions.h"
#include "battle/simulation/context/turn_drivers.h"
#include "core/files.h"
#include "core/format.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// Converts a GUID to its standard form: 8-4-4-4-12 lower-case digits. Returns all zeros if it is invalid.
std::string StandardGuid(std::string_view text, bool& good) {
  std::string digits;
  // Hyphens and brackets are skipped. Any other character that is not a hexadecimal digit becomes
  // '?', which makes the GUID invalid even if the length is right.
  for (const char c : text)
    if (c >= 'A' && c <= 'F')
      digits += static_cast<char>(c + 32);
    else if ((c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'))
      digits += c;
    else if (std::string_view("-{}()").find(c) == std::string_view::npos)
      digits += '?';
  good = digits.size() == 32 && digits.find('?') == std::string::npos;
  if (!good) digits.assign(32, '0');
  // Inserting from the back keeps the earlier positions valid, so they can be given as counts of
  // digits.
  for (const size_t at : {20, 16, 12, 8}) digits.insert(at, "-");
  return digits;
}

bool WriteHashLog(const BattleHeader& header, const std::vector<uint64_t>& hashes) {
  std::string lines;
  for (size_t i = 0; i < hashes.size(); ++i) lines += Format("{0}: {1}\n", i, hashes[i]);
  bool good = false;
  const std::string guid = StandardGuid(header.matchGUID, good);
  return WriteFile("ReplayHashLog_" + std::string(good ? "" : "badGUID_") + guid + ".txt", lines);
}

}  // namespace

GameReplayer::GameReplayer() = default;
GameReplayer::~GameReplayer() = default;

bool GameReplayer::ReplayGame(const BattleLog& log, BattleRuleset& ruleset, bool writeHashLogFile,
                              LogErrorAction logError) {
  // A log refused here leaves the results of an earlier run untouched. The error goes directly to
  // logError, because LogError would still use the function of the previous run.
  const bool sameRules = ruleset.RulesetVersion == log.rulesetId;
  if (!sameRules || !log.IsPlayable()) {
    if (logError)
      logError(sameRules ? "Log file does not name two players with their decks"
                         : Format("Log file asked for battle ruleset version {0}, but provided ruleset version is {1}",
                                  log.rulesetId, ruleset.RulesetVersion));
    return false;
  }
  try {
    BuildBattle(log, ruleset, std::move(logError));
  } catch (const std::exception& problem) {  // for example an unknown kingdom
    LogError(problem.what());
    return false;
  }
  // The function object keeps next between turns, so ActionsOf gets the same variable each time,
  // starting at 0.
  RunGame([&, next = size_t{0}](int turn) mutable {
    auto command = std::make_shared<ComboCommand>();
    command->gameActions = log.ActionsOf(turn, next);
    DropForeignCards(*command, *gameSimulationContext);
    return command;
  });
  if (!writeHashLogFile || WriteHashLog(log.header, frameHashes)) return true;
  LogError("The file with the state hashes cannot be written");
  return false;
}

void GameReplayer::PlayBotVsBotGame(BattleLog& log, BattleRuleset& ruleset, uint64_t botSeed, LogErrorAction logError) {
  // With this version in the log, ReplayGame accepts it for the same rules.
  log.rulesetId = ruleset.RulesetVersion;
  BuildBattle(log, ruleset, std::move(logError));
  GameSimulationContext& context = *gameSimulationContext;
  MergedCommandQueue queue;
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    auto* forwarder = context.Make<LocalCommandForwarder>(context, player, queue);
    // Each player gets a different seed: a botSeed of 5 gives 10 to player 0 and 11 to player 1.
    const core::Random random(botSeed * 2 + player);
    const MakeBot& make = makeBots[size_t(player)];
    IBot* bot =
        make ? make(context, *forwarder, random) : context.Make<TolvarkBotImplementation>(context, *forwarder, random);
    // Each pass wraps the simulation of the pass before, so in the end player 1's bot encloses
    // player 0's, and both run with the battle.
    context.lockstepSimulation = context.Make<BotLockstepSimulation>(*context.lockstepSimulation, *bot);
  }
  RunGame([&](int turn) {
    auto command = queue.TakeCommand();
    // Turns without actions are recorded too, with an empty list.
    log.lockstepFrameActions.push_back({turn, command->gameActions});
    return command;
  });
}

void GameReplayer::BuildBattle(const BattleLog& log, BattleRuleset& ruleset, LogErrorAction logError) {
  // This is stored first, so that errors while the battle is prepared reach the caller.
  logErrorAction = std::move(logError);
  gameSimulationContext = std::make_unique<GameSimulationContext>();
  PrepareBattle(*gameSimulationContext, log, ruleset, *this, messenger);
}

void GameReplayer::RunGame(const NextCommand& nextCommand) {
  using Clock = std::chrono::steady_clock;
  // This limits real time, not battle time, and stops a battle that would otherwise run on
  // endlessly.
  constexpr auto LongestRun = std::chrono::seconds(30);
  GameSimulationContext& context = *gameSimulationContext;
  auto& driver = static_cast<GameSimulationManager&>(*context.simulationManager);
  const auto start = Clock::now();
  const auto fail = [&](std::string_view problem) {
    LogError(problem);
    // A battle that has already ended keeps its own result.
    if (context.gameRunning) context.EndGameSimulation(BattleCompletedReason::BadState);
  };

  context.StartGame();
  while (context.gameRunning) {
    // The next turn's command is requested only when the driver has no frames left to complete.
    // This lets the bots' actions gather in the queue until then.
    if (driver.simulationFramesCompletable() == 0)
      driver.OtherPlayerSentCommand(nextCommand(driver.LockStepTurnID), 0, 0);
    // A call to ProcessElapsedTime need not complete a frame. A new hash shows that it did, and
    // only then is frameRun called.
    const size_t framesBefore = driver.simulationFrameHashes.size();
    try {
      driver.ProcessElapsedTime(GameConstants::GameFrameTurnLength);
    } catch (const std::exception&) {  // already logged by the driver, which is now in a bad state
    }
    if (frameRun && driver.simulationFrameHashes.size() > framesBefore) frameRun(context);
    if (driver.badStateDetected) fail("Replay detected bad state");
    if (Clock::now() - start > LongestRun) fail("Replay ran for 30 seconds");
  }
  lastSimulationFrame = context.lockstepSimulation->SimulationFrame();
  completionInfo = context.GetCompletionInfo();
  frameHashes = std::move(driver.simulationFrameHashes);
}

void GameReplayer::LogError(std::string_view message) {
  if (logErrorAction) logErrorAction(message);
}

}  // namespace battle
