// Battles without a picture, for whoever wants their outcome: run again from a log, fought by bots, or by the hundred
// to see what the rules are worth.
#include <array>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "balance.h"
#include "battle/session/game_replayer.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "core/assets.h"
#include "core/files.h"
#include "days.h"
#include "shared_data/json.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tournament.h"

namespace {

constexpr char Usage[] =
    "headless-battle replay LOG [--rules RULES.json] [--hashes] [--units]\n"
    "  runs the battle of a log again and says whether it ends as recorded; writes the state hash of each frame into\n"
    "  ReplayHashLog_MATCH.txt, or lists all units in each frame\n"
    "headless-battle bots [--seed N] [--count M] [--threads T] [--rules RULES.json] [--red WAY] [--blue WAY]\n"
    "  lets bots fight M battles with random decks, from seed N on; or others: taps, single, aims, wastes, answers\n"
    "headless-battle balance [TABLE ...] [--seed N] [--count M] [--threads T] [--rules RULES.json] [--meta META.json]\n"
    "  measures the rules with M battles a row: lengths, cards, moments, troops, trainers, or all of these\n"
    "headless-battle days [--player WAY] [--count DAYS] [--battles A_DAY] [--seed N]\n"
    "  lets somebody new live in the realm, and tells what each day has brought him\n";

enum Result { Good, Different, Bad };

template <class Record>
bool Load(const std::string& path, Record& record) {
  const auto text = ReadFile(path);
  std::string problem = "cannot be read";
  if (text && ReadInto(record, *text, problem)) return true;
  std::fprintf(stderr, "%s: %s\n", path.c_str(), problem.c_str());
  return false;
}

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
  const bool same = end.completedReason == log.header.completionReason && end.winner == log.header.winningPlayer &&
                    end.playerDestructionPoints == std::vector<int>(recorded.begin(), recorded.end()) &&
                    (!log.lastSimulationFrame || log.lastSimulationFrame == replayer.lastSimulationFrame);
  std::fprintf(units ? stderr : stdout, "%s: winner %d, points %d to %d, %lld frames\n",
               same ? "ends as recorded" : "ENDS OTHERWISE", static_cast<int>(end.winner),
               end.playerDestructionPoints[0], end.playerDestructionPoints[1],
               static_cast<long long>(replayer.lastSimulationFrame));
  return same ? Good : Different;
}

// "--name value" and "--name", in any order.
class Options {
 public:
  Options(int count, char** words) {
    for (int i = 0; i < count; ++i) {
      const std::string word = words[i];
      const bool hasValue = i + 1 < count && std::string_view(words[i + 1]).substr(0, 2) != "--";
      if (word.substr(0, 2) != "--")
        other.push_back(word);
      else
        named[word.substr(2)] = hasValue && !IsSwitch(word) ? words[++i] : "";
    }
  }
  bool Has(const char* name) const { return named.contains(name); }
  std::string Text(const char* name, const std::string& otherwise) const {
    return Has(name) ? named.at(name) : otherwise;
  }
  template <class Number>
  bool Read(const char* name, Number& number) const {
    if (!Has(name)) return true;
    const std::string& text = named.at(name);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
  }
  std::vector<std::string> other;

 private:
  static bool IsSwitch(std::string_view word) { return word == "--hashes" || word == "--units"; }
  std::map<std::string, std::string> named;
};

void ListBattles(const BattleRuleset& rules, uint32_t seed, int count, int threads, std::array<Way, 2> ways) {
  std::vector<Battle> battles = DrawBattles(rules, seed, count, 0, SharedConstants::MaxCardLevel - 1);
  for (Battle& battle : battles)
    for (size_t i = 0; i < ways.size(); ++i) battle.fighters[i].way = ways[i];
  const auto start = std::chrono::steady_clock::now();
  Fight(battles, rules, threads);
  const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  for (const Battle& battle : battles)
    std::printf("seed %u winner %d frames %lld hash %llu\n", battle.seed, int(battle.winner),
                static_cast<long long>(battle.frames), static_cast<unsigned long long>(battle.lastHash));
  std::printf("%.1f battles a second\n", double(count) / seconds);
}

Result MeasureBalance(const Options& options, const BattleRuleset& rules, uint32_t seed, int battles, int threads) {
  MetaRuleset meta;
  if (!Load(options.Text("meta", AssetPath("rules/meta.json")), meta)) return Bad;
  const std::vector<std::string> tables(options.other.begin() + 1, options.other.end());
  if (Balance(rules, meta, seed, battles, threads).Print(tables)) return Good;
  std::fputs(Usage, stderr);
  return Bad;
}

}  // namespace

int main(int count, char** words) {
  const Options options(count - 1, words + 1);
  const std::string command = options.other.empty() ? "" : options.other[0];
  BattleRuleset rules;
  if (command == "replay" && options.other.size() == 2) {
    if (!Load(options.Text("rules", AssetPath("rules/battle.json")), rules)) return Bad;
    rules.FillOutRuleStats();
    return Replay(options.other[1], rules, options.Has("hashes"), options.Has("units"));
  }
  uint32_t seed = 1;
  if (int days = 30, battlesADay = 9; command == "days") {
    const auto way = WayNamed(options.Text("player", "aims"));
    if (way && options.Read("count", days) && options.Read("battles", battlesADay) && options.Read("seed", seed) &&
        days > 0 && battlesADay >= 0) {
      LiveDays(*way, days, battlesADay, seed);
      return Good;
    }
  }
  int battles = command == "bots" ? 1 : 100, threads = 0;
  const auto red = WayNamed(options.Text("red", "bot")), blue = WayNamed(options.Text("blue", "bot"));
  if ((command == "bots" || command == "balance") && options.Read("seed", seed) && options.Read("count", battles) &&
      options.Read("threads", threads) && battles > 0 && red && blue) {
    if (!Load(options.Text("rules", AssetPath("rules/battle.json")), rules)) return Bad;
    rules.FillOutRuleStats();
    if (command == "balance") return MeasureBalance(options, rules, seed, battles, threads);
    ListBattles(rules, seed, battles, threads, {*red, *blue});
    return Good;
  }
  std::fputs(Usage, stderr);
  return Bad;
}
