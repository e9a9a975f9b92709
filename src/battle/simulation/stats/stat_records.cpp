#include <stdexcept>

#include "battle/simulation/stats/unit_stats.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

StatRecord::StatRecord(const UnitRule& rule, const UnitStats& stats)
    : rule(&rule), level(stats.level), playerIndex(stats.playerIndex) {}

int StatRecord::Read(std::string_view key) const {
  try {
    return rule->Stats.At(key, level);
  } catch (const std::exception& fault) {
    throw std::runtime_error("Unit " + std::to_string(rule->UnitId) + ": " + fault.what());
  }
}

int StatRecord::Read(std::string_view key, int otherwise) const { return Has(key) ? Read(key) : otherwise; }

bool StatRecord::Has(std::string_view key) const { return rule->Stats.Has(key); }

MultipleAttackStat::MultipleAttackStat(const UnitRule& rule, const UnitStats& stats) : SingleAttackStat(rule, stats) {
  if (numberOfAttacks < 0) throw std::runtime_error("Unit " + std::to_string(rule.UnitId) + ": numberOfAttacks < 0");
  const int side = playerIndex == GameConstants::player1Index ? -1 : 1;
  for (int attack = 1; attack <= numberOfAttacks; ++attack) {
    const auto key = [&](std::string name) { return name + std::to_string(attack); };
    const bool hasOffset = Has(key("attackPositionOffsetsX")) && Has(key("attackPositionOffsetsY"));
    attackPositionOffsets.push_back(
        hasOffset ? Vector2Fixed(side * Read(key("attackPositionOffsetsX")), side * Read(key("attackPositionOffsetsY")))
                  : Vector2Fixed::Zero);
    const bool hasTimes = Has(key("attackDuration")) && Has(key("durationUntilDamage"));
    attackDurations.push_back(hasTimes ? Read(key("attackDuration")) : attackDuration);
    durationsUntilDamage.push_back(hasTimes ? Read(key("durationUntilDamage")) : durationUntilDamage);
    attackRanges.push_back(Read(key("attackRange"), attackRange));
  }
}

UnitSpawnDeathStat::UnitSpawnDeathStat(const UnitRule& rule, const UnitStats& stats)
    : DeathStat(rule, stats), spawnUnitId(rule.SpawnsUnit) {}

SpawnUnitStat::SpawnUnitStat(const UnitRule& rule, const UnitStats& stats)
    : StatRecord(rule, stats), spawnUnitId(rule.SpawnsUnit) {}

}  // namespace battle
