/*
 * Builds the stats of both players' cards and plays cards through them. GenerateStats walks
 * through a deck and passes each card's rule and boosted level to AddCard, which chooses the kind
 * of stat and stores it by player and card id. Costs, HasCard and PlayCard all rely on these
 * stored stats, so they must be built before a card is used.
 */
#include "battle/simulation/cards/card_factory.h"

#include <stdexcept>
#include <string>

#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"
#include "lockstep/math/arithmetic.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void CardFactory::Initialize() {
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    GenerateSpellStats(player);
    GenerateTroopStats(player);
  }
}

PublicDeck& CardFactory::GenerateSpellStats(int playerIndex) {
  PublicDeck& deck = context.playerProfiles.at(playerIndex).ActiveDeck;
  GenerateStats(playerIndex, deck.SpellCards);
  return deck;
}

PublicDeck& CardFactory::GenerateTroopStats(int playerIndex) {
  PublicDeck& deck = context.playerProfiles.at(playerIndex).ActiveDeck;
  GenerateStats(playerIndex, deck.TroopCards);
  return deck;
}

void CardFactory::GenerateStats(int playerIndex, const std::vector<PublicCard>& cards) {
  for (const PublicCard& card : cards) {
    if (card.CardId == CardId::None) continue;  // an empty slot
    const CardRule* rule = context.ruleset->GetCardRule(card.CardId);
    if (!rule) throw std::runtime_error("Card " + std::to_string(card.CardId) + " has no rule");
    AddCard(playerIndex, *rule, context.GetCardBoostedLevel(playerIndex, card.CardId, card.Level));
  }
}

CardStat& CardFactory::AddCard(int playerIndex, const CardRule& rule, int cardLevel) {
  const auto addUnit = [&](int count) {
    // The cost is shared among the units in thousandths of mana: a card for 5 mana that spawns 4
    // units counts as 1250 for each.
    const int64_t milliManaPerUnit = Div(int64_t{rule.ManaCost} * 1000, count);
    context.unitFactory->AddUnitStat(rule.SpawnsUnit, playerIndex, cardLevel, static_cast<int>(milliManaPerUnit));
  };
  // This happens before the extension is asked, so the unit is also marked when the extension
  // supplies the stat. In that case addUnit is not called here.
  if (rule.SpawnsUnit != 0) context.unitFactory->MarkUnitRequired(rule.SpawnsUnit);
  // The extension has the first choice. If it returns null, the rule decides between a plain
  // spell, a formation and a single unit.
  CardStat* stat = context.extensions.spellCards->MakeCardStat(context, rule, playerIndex, cardLevel);
  if (!stat && rule.SpawnsUnit == 0) {
    if (rule.CardType != CardType::Spell)
      throw std::runtime_error("Card " + std::to_string(rule.CardId) + " is a troop card without a unit");
    stat = context.Make<CardStat>(rule, playerIndex, cardLevel);
  } else if (!stat && rule.Stats.Has("spawnPattern")) {
    auto* formation = context.Make<SpawnUnitAtCastleCardStat>(rule, playerIndex, cardLevel);
    addUnit(formation->spawnCount);
    stat = formation;
  } else if (!stat) {
    stat = context.Make<SpawnUnitCardStat>(rule, playerIndex, cardLevel);
    addUnit(1);
  }
  // An existing stat for the same player and card is replaced, which is how a new level takes
  // effect. References obtained earlier do not follow.
  return *(playerCardStats.at(playerIndex)[rule.CardId] = stat);
}

CardStat& CardFactory::GetCardStat(int playerIndex, int cardId) const {
  const auto& stats = playerCardStats.at(playerIndex);
  const auto stat = stats.find(cardId);
  if (stat == stats.end())
    throw std::out_of_range("Player " + std::to_string(playerIndex) + " has no card " + std::to_string(cardId));
  return *stat->second;
}

bool CardFactory::HasCard(int playerIndex, int cardId) const {
  // The index is tested first, because it can come from a command and the array access is
  // unchecked.
  return (playerIndex == 0 || playerIndex == 1) && playerCardStats[size_t(playerIndex)].contains(cardId);
}

Vector2Fixed CardFactory::RestrictCardToPlayableBounds(int cardId, int playerIndex, Vector2Fixed position) const {
  // Every card is kept within the unit bounds, even one without a rule. Tower-limited cards are
  // then restricted further, starting from the clamped position.
  position = GameConstants::unitBounds.Clamp(position);
  const CardRule* rule = context.ruleset->GetCardRule(cardId);
  const bool isTowerLimited = rule && rule->Bounds == CardBounds::TowerLimited;
  return isTowerLimited ? context.unitFactory->RestrictToSpawnArea(playerIndex, position) : position;
}

void CardFactory::PlayCard(int cardId, int playerIndex, Vector2Fixed position) {
  // This raises an error if the player has no stats for the card, even before the hand is checked.
  // Commands from outside must therefore pass through DropForeignCards first.
  const int manaCost = GetCardManaCost(cardId, playerIndex);
  if (!context.deckDealer->CardInHand(playerIndex, cardId)) return;
  // Mana is spent only after the hand check, so a card that is not in the hand costs nothing. If
  // the mana is short, the card stays in the hand.
  if (!context.manaManager->SpendMana(playerIndex, manaCost)) return;
  context.deckDealer->CardWasPlayed(playerIndex, cardId);
  // The dealer's new state enters the hash before the card takes effect. All clients must keep
  // this order to get equal hashes.
  context.lockstepSimulation->ApplyHashContribution(context.deckDealer);
  GetCardStat(playerIndex, cardId).Play(context, RestrictCardToPlayableBounds(cardId, playerIndex, position));
}

}  // namespace battle
