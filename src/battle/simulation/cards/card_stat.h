// A card of one player in one battle: the values of its rule at the player's card level, and what happens when it is
// played. Shared by all plays of the card.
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
  CardStat(int cardId, int playerIndex, int cardLevel);  // for cards without a rule: all other values start at 0
  virtual ~CardStat() = default;
  // Called once the cost is paid, with a position within the card's bounds. Does nothing by default, which also covers
  // spells that this client does not know yet.
  virtual void Play(GameSimulationContext& /*context*/, Vector2Fixed /*position*/) const {}

  int cardId;
  int playerIndex;
  int cardLevel;
  int manaCost;  // whole mana
  CardBounds bounds;
};

// Spawns one unit at the chosen position, most of them only in the player's own area.
struct SpawnUnitCardStat : CardStat {
  SpawnUnitCardStat(const CardRule& rule, int playerIndex, int cardLevel);
  using CardStat::CardStat;
  void Play(GameSimulationContext& context, Vector2Fixed position) const override;
  int unitId = 0;
  bool spawnInTerritory = Is("spawnInTerritory", false);
  int64_t noAvoidanceForMilliseconds = Read("noAvoidanceForMilliseconds", 0);
};

// Spawns a formation that marches out of the castle.
struct SpawnUnitAtCastleCardStat : SpawnUnitCardStat {
  using SpawnUnitCardStat::SpawnUnitCardStat;
  void Play(GameSimulationContext& context, Vector2Fixed position) const override;
  int spawnCount = ReadWithin("spawnCount", 0, MostAtOnce);  // runes may change it temporarily
  int spawnPattern = ReadWithin("spawnPattern", 0, static_cast<int>(GameConstants::spawnPointOffsets.size()) - 1);
};

}  // namespace battle
