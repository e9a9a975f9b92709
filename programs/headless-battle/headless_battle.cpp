// Runs battles without graphics: replays a log, lets bots fight, or measures the balance of the rules over hundreds of
// battles.
#include <array>
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "balance.h"
#include "battle/session/game_replayer.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "core/assets.h"
#include "core/command_line.h"
#include "core/files.h"
#include "core/format.h"
#include "days.h"
#include "shared_data/json.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tournament.h"

namespace {

// Printed with refusals of the command line. It is the place to list each new command, option,
// table and strategy.
constexpr const char* Usage =
    R"(headless-battle replay LOG [--rules RULES.json] [--hashes] [--units]
  replays the battle of a log, and reports whether it ends as recorded; --hashes writes the state hash of each frame
  to ReplayHashLog_MATCH.txt, --units lists all units in each frame
headless-battle bots [--seed N] [--count M] [--threads T] [--rules RULES.json] [--red STRATEGY] [--blue STRATEGY]
  runs M battles between bots with random decks, starting at seed N
headless-battle balance [TABLE ...] [--seed N] [--count M] [--threads T] [--rules RULES.json] [--meta META.json]
  measures the balance with M battles per row. Tables: lengths, cards, trainers, moments,
  troops, runes; by default all
headless-battle days [--player STRATEGY] [--count DAYS] [--battles A_DAY] [--seed N]
  simulates a new player's days, and prints the results of each

Strategies: bot (the game's own), taps, single, aims, wastes and answers; docs/rules.md describes them.
)";

// main returns these as exit codes, so scripts can tell the outcomes apart: 0 for success, 1 for a
// replay that ends otherwise than recorded, 2 for files or rules that cannot be used. Reordering
// the names changes the codes.
enum Result { Good, Different, Bad };

// Fills the record from a JSON file. The first problem text covers an unreadable file, as ReadInto
// is not reached then. On failure the reason goes to stderr, and callers need only stop.
template <class Record>
bool Load(const std::string& path, Record& record) {
  const auto text = ReadFile(path);
  std::string problem = "cannot be read";
  if (text && ReadInto(record, *text, problem)) return true;
  std::fprintf(stderr, "%s: %s\n", path.c_str(), problem.c_str());
  return false;
}

// Runs as the replayer's frameRun callback. Simulants that are not units yield null from AsUnit
// and are skipped; units that are no longer alive are still listed, with a mark.
void PrintUnits(const GameSimulationContext& context) {
  std::printf("frame %lld\n", static_cast<long long>(context.lockstepSimulation->SimulationFrame()));
  context.lockstepSimulation->Process([](ILockstepSimulant* simulant) {
    const Unit* unit = AsUnit(simulant);
    if (!unit) return;
    std::printf("  unit %d id %d player %d at %lld %lld rotation %lld life %lld%s\n", unit->GetUnitNumber(),
                unit->unitStats().unitId, unit->playerIndex(), static_cast<long long>(unit->Position.X),
                static_cast<long long>(unit->Position.Y), static_cast<long long>(unit->Rotation),
                static_cast<long long>(unit->unitLife->currentLife()), unit->Alive ? "" : " (not alive)");
  });
}

// Bad means that the battle could not be replayed at all, Different that it ran to an end other
// than the recorded one.
Result Replay(const std::string& path, BattleRuleset& rules, bool hashes, bool units) {
  BattleLog log;
  if (!Load(path, log)) return Bad;
  GameReplayer replayer;
  if (units) replayer.frameRun = PrintUnits;
  const auto complain = [](std::string_view problem) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(problem.size()), problem.data());
  };
  if (!replayer.ReplayGame(log, rules, hashes, complain)) return Bad;

  const CompletionInfo& end = replayer.completionInfo;
  const auto& recorded = log.header.playerDestructionPoints;
  // The recorded points are copied into a vector because the two containers differ in type. A log
  // whose last frame is 0 is not compared by length: recorded 0 and replayed 5400 still match,
  // while recorded 5399 and replayed 5400 do not.
  const bool same = end.completedReason == log.header.completionReason && end.winner == log.header.winningPlayer &&
                    end.playerDestructionPoints == std::vector<int>(recorded.begin(), recorded.end()) &&
                    (!log.lastSimulationFrame || log.lastSimulationFrame == replayer.lastSimulationFrame);
  // With --units the list of units fills stdout, so the verdict moves to stderr to keep the list
  // easy to process.
  std::fprintf(units ? stderr : stdout, "%s: winner %d, points %d to %d, %lld frames\n",
               same ? "ends as recorded" : "ENDS OTHERWISE", static_cast<int>(end.winner),
               end.playerDestructionPoints[0], end.playerDestructionPoints[1],
               static_cast<long long>(replayer.lastSimulationFrame));
  return same ? Good : Different;
}

void ListBattles(const BattleRuleset& rules, uint32_t seed, int count, int threads,
                 std::array<Strategy, 2> strategies) {
  // Both level bounds are included. The drawn fighters still have the default strategy, which the
  // loop below replaces; fighter 0 gets --red and fighter 1 --blue.
  std::vector<Battle> battles = DrawBattles(rules, seed, count, 0, SharedConstants::MaxCardLevel - 1);
  for (Battle& battle : battles)
    for (size_t i = 0; i < strategies.size(); ++i) battle.fighters[i].strategy = strategies[i];
  // Started after the drawing, so that the rate covers the battles alone. A steady clock is not
  // disturbed when the system time is changed.
  const auto start = std::chrono::steady_clock::now();
  Fight(battles, rules, threads);
  const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  // The order is that of the seeds, whichever thread finished first, so the output of two runs can
  // be compared line by line.
  for (const Battle& battle : battles)
    std::printf("seed %u winner %d frames %lld hash %llu\n", battle.seed, int(battle.winner),
                static_cast<long long>(battle.frames), static_cast<unsigned long long>(battle.lastHash));
  std::printf("%.1f battles a second\n", double(count) / seconds);
}

Result MeasureBalance(const CommandLine& words, const BattleRuleset& rules, uint32_t seed, int battles, int threads) {
  MetaRuleset meta;
  if (!Load(words.Text("--meta", AssetPath("rules/meta.json")), meta)) return Bad;
  // The first word is the command itself; the tables follow it. Without any, the list is empty.
  const std::vector<std::string> tables(words.others.begin() + 1, words.others.end());
  if (!Balance(rules, meta, seed, battles, threads).Print(tables)) words.Refuse("unknown table");
  return Good;
}

Strategy StrategyOf(const CommandLine& words, const char* option, const char* otherwise) {
  const std::string name = words.Text(option, otherwise);
  const auto strategy = StrategyNamed(name);
  // Refuse must not return, since the next line reads the strategy that was not found.
  if (!strategy) words.Refuse(Format("{0}: there is no strategy named {1}", option, name));
  return *strategy;
}

}  // namespace

int main(int count, char** values) {
  // The two options named here are flags: they stand alone, and are queried with Has.
  const CommandLine words(count, values, Usage, {"--hashes", "--units"});
  const std::string command = words.others.empty() ? "" : words.others[0];
  const uint32_t seed = words.Number("--seed", 1u);
  // Handled before the rules are loaded, as LiveDays takes none. With a further word, as in "days
  // 5", the condition fails and the command is refused below.
  if (command == "days" && words.others.size() == 1) {
    const int days = words.Number("--count", 30, {1}), battlesADay = words.Number("--battles", 9, {0});
    // LiveDays returns nothing, so the comma supplies the exit code.
    return LiveDays(StrategyOf(words, "--player", "aims"), days, battlesADay, seed), Good;
  }
  // Replay needs exactly one log, bots take no further words, and balance takes any number of
  // tables, which are checked later.
  const bool replays = command == "replay" && words.others.size() == 2, measures = command == "balance";
  if (!replays && !measures && (command != "bots" || words.others.size() > 1))
    words.Refuse(command.empty() ? "a command is missing" : "unknown command, or wrong number of arguments");
  BattleRuleset rules;
  if (!Load(words.Text("--rules", AssetPath("rules/battle.json")), rules)) return Bad;
  // Must come before the rules are used: the worker threads copy them as they are then.
  rules.FillOutRuleStats();
  if (replays) return Replay(words.others[1], rules, words.Has("--hashes"), words.Has("--units"));
  const int battles = words.Number("--count", measures ? 100 : 1, {1}), threads = words.Number("--threads", 0, {0});
  // Errors within the worker threads of Fight also arrive here, because it collects their futures.
  try {
    if (measures) return MeasureBalance(words, rules, seed, battles, threads);
    ListBattles(rules, seed, battles, threads, {StrategyOf(words, "--red", "bot"), StrategyOf(words, "--blue", "bot")});
    return Good;
  } catch (const std::exception& error) {  // the rules allow no battle
    std::fprintf(stderr, "%s\n", error.what());
    return Bad;
  }
}
