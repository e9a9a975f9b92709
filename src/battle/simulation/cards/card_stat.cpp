/*
 * Fills the card stats from a rule and lets unit cards spawn their units. The constructors copy
 * the fixed values of the card, and Play later passes them to the unit factory of the battle.
 * Cards with a free position choose between two spawn calls by id and bounds, while castle cards
 * ignore the position.
 */
#include "battle/simulation/cards/card_stat.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

// The reader base is set up first, so the default initializers of derived stats can already read
// their values from the rule.
CardStat::CardStat(const CardRule& rule, int playerIndex, int cardLevel)
    : StatReader(rule.Stats, "Card", rule.CardId, cardLevel),
      cardId(rule.CardId),
      playerIndex(playerIndex),
      cardLevel(cardLevel),
      manaCost(rule.ManaCost),
      bounds(rule.Bounds) {}

CardStat::CardStat(int cardId, int playerIndex, int cardLevel)
    : cardId(cardId), playerIndex(playerIndex), cardLevel(cardLevel), manaCost(0), bounds() {}

// Takes precedence over the default of 0 in the declaration.
SpawnUnitCardStat::SpawnUnitCardStat(const CardRule& rule, int playerIndex, int cardLevel)
    : CardStat(rule, playerIndex, cardLevel), unitId(rule.SpawnsUnit) {}

// The bounds in the rule only decide for cards newer than the Warlock. All others are the same in every battle.
static bool CanBePlacedAnywhere(int cardId, CardBounds bounds) {
  switch (cardId) {
    case CardId::TitanKiller:
    case CardId::CorruptedPool:
    case CardId::Tentacle:
    case CardId::Warlock:
      return true;
    default:
      // An older card stays limited even if its rule has wider bounds, and a newer one is limited
      // only by TowerLimited.
      return cardId > CardId::Warlock && bounds != CardBounds::TowerLimited;
  }
}

void SpawnUnitCardStat::Play(GameSimulationContext& context, Vector2Fixed position) const {
  if (CanBePlacedAnywhere(cardId, bounds))
    context.unitFactory->SpawnUnitOnFullField(playerIndex, unitId, position);
  else
    context.unitFactory->SpawnUnitOnField(playerIndex, unitId, position);
}

void SpawnUnitAtCastleCardStat::Play(GameSimulationContext& context, Vector2Fixed) const {
  UnitFactory& units = *context.unitFactory;
  // The unit's stats are looked up for the owner of the card.
  units.SpawnUnitsAtCastle(playerIndex, units.GetUnitStats(unitId, playerIndex), spawnCount, spawnPattern);
}

}  // namespace battle
