// Measures whole battles without visuals, on one core. To run only some of them, pass part of their name:
// battle_session_speed "80 units". Use a release build.
#include <cstdio>
#include <ctime>

#include "battle/session/extensions.h"
#include "battle/session/game_replayer.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "core/files.h"
#include "shared_data/json.h"

using namespace battle;

namespace {

constexpr int fourMinutes = 4 * 60 * GameConstants::GameFramesPerSecond;

struct Outcome {
  int64_t frames;
  uint64_t hash;  // state hash of the last frame; optimisations must not change it
};

// Runs a battle several times and reports the shortest time. Measures CPU time, because it is less affected by other
// load.
class Measurement {
 public:
  explicit Measurement(std::string only) : only(std::move(only)) {}

  template <class Battle>
  void operator()(const std::string& what, const Battle& runBattle) const {
    if (what.find(only) == what.npos) return;
    double best = 1e9;
    Outcome outcome{};
    for (int round = 0; round < 10; ++round) {
      const std::clock_t begin = std::clock();
      outcome = runBattle();
      best = std::min(best, static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC);
    }
    std::printf("%-30s %5lld frames %7.1f ms %8.0f frames a second, hash %016llx\n", what.c_str(),
                static_cast<long long>(outcome.frames), best * 1000, static_cast<double>(outcome.frames) / best,
                static_cast<unsigned long long>(outcome.hash));
  }

 private:
  std::string only;
};

// A battle with invulnerable castles and towers, and a constant number of units: each dead unit is replaced
// immediately.
Outcome RunCrowdedBattle(BattleRuleset& rules, const BattleLog& log, int unitCount) {
  SideBySideNetworkMessenger messenger;
  GameSimulationContext context;
  context.extensions = AllBattleExtensions();
  context.ruleset = &rules;
  context.playerProfiles = log.header.players;
  context.InitializeSimulationContext({.networkMessenger = &messenger, .randomSeed = log.gameSeed});
  context.CreateCastlesAndTowers();
  std::vector<UnitStats*> kinds;
  for (int player = 0; player < 2; ++player) {
    for (Unit* building : context.unitTracker->activePlayerUnits[player]) building->unitLife->SetDamageImmune();
    for (const CardRule& card : rules.Cards)
      if (card.SpawnsUnit != 0) {  // also found by id, since graves look for their Phantoms so
        context.unitFactory->AddUnitStat(card.SpawnsUnit, player, 5, 0);
        kinds.push_back(&context.unitFactory->GetUnitStats(card.SpawnsUnit, player));
      }
  }
  RandomSystem random;
  random.init_genrand(1);
  for (int frame = 0; frame < fourMinutes; ++frame) {
    const auto& count = context.unitTracker->activePlayerUnitCount;
    while (count[0] + count[1] < unitCount) {
      UnitStats& kind = *kinds[random.genrand_intToN(static_cast<int>(kinds.size()))];
      const int side = kind.playerIndex == 0 ? -1 : 1;
      const int along = side * random.genrand_intOnInterval(10000, 50000);
      const Vector2Fixed place(random.genrand_intOnInterval(-8000, 8000), along);
      context.unitFactory->SpawnUnitOnField(kind.playerIndex, kind, place);
    }
    context.lockstepSimulation->SimulateOneFrame();
  }
  return {fourMinutes, context.lockstepSimulation->frameHashValue()};
}

}  // namespace

int main(int count, char** words) {
  const Measurement measure(count > 1 ? words[1] : "");
  const std::string folder = REFERENCE_BATTLES;
  Read<BattleRuleset> rules(ReadFile(folder + "rules.json").value());
  rules->FillOutRuleStats();
  for (const std::string name : {"battle-1", "battle-2", "battle-3"}) {
    Read<BattleLog> log(ReadFile(folder + name + ".json").value());
    measure(name + ", replayed", [&]() -> Outcome {
      GameReplayer replayer;
      replayer.ReplayGame(*log, *rules);
      return {replayer.lastSimulationFrame, replayer.frameHashes.back()};
    });
    if (name == "battle-1")
      for (const int units : {40, 80})
        measure("four minutes with " + std::to_string(units) + " units",
                [&] { return RunCrowdedBattle(*rules, *log, units); });
  }
}
