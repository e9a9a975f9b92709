#include "battle/simulation/cards/card_stat.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_factory.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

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

void SpawnUnitCardStat::Play(GameSimulationContext& context, Vector2Fixed position) const {
  if (bounds == CardBounds::TowerLimited)
    context.unitFactory->SpawnUnitOnField(playerIndex, unitId, position);
  else
    context.unitFactory->SpawnUnitOnFullField(playerIndex, unitId, position);
}

void SpawnUnitAtCastleCardStat::Play(GameSimulationContext& context, Vector2Fixed) const {
  UnitFactory& units = *context.unitFactory;
  units.SpawnUnitsAtCastle(playerIndex, units.GetUnitStats(unitId, playerIndex), spawnCount, spawnPattern);
}

}  // namespace battle
