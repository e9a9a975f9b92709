// What a card is for one player in one battle: its rule, read at the player's card level, and what playing it does.
// Shared by all plays of it.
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
  // The player has paid, and the position is within the card's bounds. Does nothing by default, which is also what a
  // spell newer than this client does.
  virtual void Play(GameSimulationContext& /*context*/, Vector2Fixed /*position*/) const {}

  int cardId;
  int playerIndex;
  int cardLevel;
  int manaCost;  // whole mana
  CardBounds bounds;
};

// One unit at the chosen place. TowerLimited cards keep it in the player's own area.
struct SpawnUnitCardStat : CardStat {
  SpawnUnitCardStat(const CardRule& rule, int playerIndex, int cardLevel);
  using CardStat::CardStat;
  void Play(GameSimulationContext& context, Vector2Fixed position) const override;
  int unitId = 0;
  bool spawnInTerritory = Is("spawnInTerritory", false);
  int64_t noAvoidanceForMilliseconds = Read("noAvoidanceForMilliseconds", 0);
};

// A formation that marches out of the castle.
struct SpawnUnitAtCastleCardStat : SpawnUnitCardStat {
  using SpawnUnitCardStat::SpawnUnitCardStat;
  void Play(GameSimulationContext& context, Vector2Fixed position) const override;
  int spawnCount = ReadWithin("spawnCount", 0, MostAtOnce);  // runes may change it for a while
  int spawnPattern = ReadWithin("spawnPattern", 0, static_cast<int>(GameConstants::spawnPointOffsets.size()) - 1);
};

}  // namespace battle
