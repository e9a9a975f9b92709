#include <stdexcept>
#include <string>

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/stats/unit_stats.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

int StatReader::Read(std::string_view key) const {
  if (!table) return 0;
  try {
    return table->At(key, level);
  } catch (const std::exception& fault) {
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

MultipleAttackStat::MultipleAttackStat(const UnitRule& rule, const UnitStats& stats) : SingleAttackStat(rule, stats) {
  const int side = playerIndex == GameConstants::player1Index ? -1 : 1;
  for (int attack = 1; attack <= numberOfAttacks; ++attack) {
    const auto key = [number = std::to_string(attack)](std::string name) { return name + number; };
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

SpawnUnitStat::SpawnUnitStat(const UnitRule& rule, const UnitStats& stats)
    : StatRecord(rule, stats), spawnUnitId(rule.SpawnsUnit) {}

CardStat::CardStat(const CardRule& rule, int playerIndex, int cardLevel)
    : StatReader(rule.Stats, "Card", rule.CardId, cardLevel),
      cardId(rule.CardId),
      playerIndex(playerIndex),
      cardLevel(cardLevel),
      manaCost(rule.ManaCost),
      bounds(rule.Bounds) {}

CardStat::CardStat(int cardId, int playerIndex, int cardLevel)
    : cardId(cardId), playerIndex(playerIndex), cardLevel(cardLevel), manaCost(0), bounds() {}

SpawnUnitCardStat::SpawnUnitCardStat(const CardRule& rule, int playerIndex, int cardLevel)
    : CardStat(rule, playerIndex, cardLevel), unitId(rule.SpawnsUnit) {}

}  // namespace battle
