// What a card is for one player in one battle: its rule, read at the player's card level. Shared by all plays of it.
#pragma once

#include <cstdint>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/stat_reader.h"
#include "shared_data/rules/enums.h"

struct CardRule;

namespace battle {

struct CardStat : protected StatReader {
  CardStat(const CardRule& rule, int playerIndex, int cardLevel);
  CardStat(int cardId, int playerIndex, int cardLevel);  // without a rule: all else is 0 until it is set
  virtual ~CardStat() = default;
  int cardId;
  int playerIndex;
  int cardLevel;
  int manaCost;  // whole mana
  CardBounds bounds;
};

struct SpawnUnitCardStat : CardStat {
  SpawnUnitCardStat(const CardRule& rule, int playerIndex, int cardLevel);
  using CardStat::CardStat;
  int unitId = 0;
  bool spawnInTerritory = Is("spawnInTerritory", false);
  int64_t noAvoidanceForMilliseconds = Read("noAvoidanceForMilliseconds", 0);
};

struct SpawnUnitAtCastleCardStat : SpawnUnitCardStat {
  using SpawnUnitCardStat::SpawnUnitCardStat;
  int spawnCount = ReadWithin("spawnCount", 0, MostAtOnce);  // runes may change it for a while
  int spawnPattern = ReadWithin("spawnPattern", 0, static_cast<int>(GameConstants::spawnPointOffsets.size()) - 1);
};

}  // namespace battle
