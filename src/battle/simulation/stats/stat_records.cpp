/*
 * Turns the value table of a rule into typed records, and those records into the numbers that
 * effects can change. Records read by key through StatReader, which picks the entry for the unit's
 * level and adds the rule to error messages. UnitNumbers then copies the finished records, so they
 * must be complete before it is built.
 */
#include <stdexcept>
#include <string>

#include "battle/simulation/stats/unit_stats.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

int StatReader::Read(std::string_view key) const {
  // A default-constructed record has no table, so each key reads as 0 instead of failing.
  if (!table) return 0;
  try {
    return table->At(key, level);
  } catch (const std::exception& fault) {
    // The table's own message is kept, and the kind and id in front tell which rule is at fault.
    throw std::runtime_error(std::string(kind) + ' ' + std::to_string(id) + ": " + fault.what());
  }
}

int StatReader::ReadWithin(std::string_view key, int min, int max) const {
  const int value = Read(key);
  if (value >= min && value <= max) return value;
  throw std::runtime_error(std::string(kind) + ' ' + std::to_string(id) + ": " + std::string(key) + " must be from " +
                           std::to_string(min) + " to " + std::to_string(max) + ", not " + std::to_string(value));
}

bool StatReader::Has(std::string_view key) const { return table && table->Has(key); }

StatRecord::StatRecord(const UnitRule& rule, const UnitStats& stats)
    : StatReader(rule.Stats, "Unit", rule.UnitId, stats.level), playerIndex(stats.playerIndex) {}

MultipleAttackStat::MultipleAttackStat(const UnitRule& rule, const UnitStats& stats) : AttackStat(rule, stats) {
  // Offsets are mirrored for one player: 300 and 500 become -300 and -500.
  const int side = playerIndex == GameConstants::player1Index ? -1 : 1;
  const int numberOfAttacks = ReadWithin("numberOfAttacks", 0, MostAtOnce);
  // Keys are numbered from 1, as in "attackRange1" and "attackRange2".
  for (int attack = 1; attack <= numberOfAttacks; ++attack) {
    const auto key = [number = std::to_string(attack)](std::string name) { return name + number; };
    const bool hasOffset = Has(key("attackPositionOffsetsX")) && Has(key("attackPositionOffsetsY"));
    // The two times are used only as a pair. If either key is missing, both come from the base
    // attack, which the AttackStat constructor has already read.
    const bool hasTimes = Has(key("attackDuration")) && Has(key("durationUntilDamage"));
    attacks.push_back({.attackRange = Read(key("attackRange"), attackRange),
                       .attackDuration = hasTimes ? Read(key("attackDuration")) : attackDuration,
                       .durationUntilDamage = hasTimes ? Read(key("durationUntilDamage")) : durationUntilDamage});
    if (hasOffset)
      attacks.back().positionOffset = {side * Read(key("attackPositionOffsetsX")),
                                       side * Read(key("attackPositionOffsetsY"))};
  }
}

SpawnUnitStat::SpawnUnitStat(const UnitRule& rule, const UnitStats& stats)
    : StatRecord(rule, stats), spawnUnitId(rule.SpawnsUnit) {}

namespace {

UnitNumbers::Damage DamageOf(const DamageStat* stat) {
  using L = LongModifier;
  if (!stat) return {L(0), L(0), L(0), L(0)};
  return {L(stat->damage), L(stat->damageVsBuilding), L(stat->damageVsTitan), L(stat->splashRadius)};
}

template <class Attack>
UnitNumbers::Attack AttackOf(const Attack& stat) {
  return {IntModifier(stat.attackRange), DurationModifier(stat.attackDuration),
          DurationModifier(stat.durationUntilDamage)};
}

}  // namespace

// The life, search and movement records are dereferenced unchecked and must exist; facing, attack
// and damage may be null.
UnitNumbers::UnitNumbers(const UnitStats& stats)
    : maxHealth(stats.lifeStat->maxHealth),
      targetSearchRadius(stats.targetSearchStat->targetSearchRadius),
      movementSpeed(stats.movementStat->movementSpeed),
      avoidancePriority(stats.movementStat->avoidancePriority),
      turnSpeed(stats.facingStat ? stats.facingStat->turnSpeed : 0),
      attack(stats.attackStat ? AttackOf(*stats.attackStat) : AttackOf(AttackStat::Part{})),
      damage(DamageOf(stats.damageStat)) {
  if (!stats.attackStat) return;
  for (const AttackStat::Part& part : stats.attackStat->attacks) attacks.push_back(AttackOf(part));
}

}  // namespace battle
