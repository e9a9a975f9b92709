// What a card is for one player in one battle: its rule, read at the player's card level. A missing value is an error
// that names the card and the key.
#pragma once

#include <cstdint>

#include "battle/simulation/names.h"
#include "shared_data/rules/enums.h"

struct CardRule;

namespace battle {

struct CardStat {
  int playerIndex = 0;
  int cardLevel = 0;
  int manaCost = 0;  // whole mana
  CardBounds bounds = {};

  virtual ~CardStat() = default;
  virtual void Initialize(const CardRule& rule, int playerIndex, int cardLevel);
};

struct SpawnUnitCardStat : CardStat {
  int unitId = 0;
  bool spawnInTerritory = false;
  int64_t noAvoidanceForMilliseconds = 0;
  void Initialize(const CardRule& rule, int playerIndex, int cardLevel) override;
};

struct SpawnUnitAtCastleCardStat : SpawnUnitCardStat {
  int spawnCount = 0;  // runes may change it for a while
  int spawnPattern = 0;
  void Initialize(const CardRule& rule, int playerIndex, int cardLevel) override;
};

}  // namespace battle
