/*
 * Deals each player's cards and rotates the spells as they are played. A deal is built in a local
 * PlayerCards and then replaces the player's old one as a whole, so dealing again leaves nothing
 * behind. Playing a spell changes hand and deck, while playing a troop card only raises an event.
 * All of this state goes into the simulation hash.
 */
#include "battle/simulation/context/deck_dealer.h"

#include <algorithm>
#include <stdexcept>

#include "battle/simulation/context/game_simulation_context.h"

namespace battle {

void DeckDealer::Initialize() {
  for (int playerIndex = 0; playerIndex < GameConstants::playerCount; ++playerIndex) {
    const PublicDeck& active = context.playerProfiles[playerIndex].ActiveDeck;
    PlayerCards cards;
    if (active.TroopCards.size() > cards.units.size())
      throw std::invalid_argument("Player " + std::to_string(playerIndex) + " has more than four troop cards");
    for (size_t i = 0; i < active.TroopCards.size(); ++i) cards.units[i] = active.TroopCards[i].CardId;
    for (const PublicCard& card : active.SpellCards) cards.deck.push_back(card.CardId);
    ShuffleSpells(cards.deck);
    DealHand(cards);
    players[playerIndex] = std::move(cards);
  }
  DeckInitialized.Raise();
}

void DeckDealer::ShuffleSpells(std::vector<int>& deck) {
  // Fisher-Yates shuffle from the back: each draw picks among the first `left` cards and fixes one
  // position. Eight cards take seven draws from the battle's shared random sequence, so changing
  // the number of draws shifts every later random result.
  for (int left = static_cast<int>(deck.size()); left > 1;) {
    const int drawn = context.randomSystem.genrand_intToN(left);
    --left;
    std::swap(deck[drawn], deck[left]);
  }
}

void DeckDealer::DealHand(PlayerCards& cards) {
  // Exactly three cards are enough to deal, but leave the deck empty, and CardWasPlayed needs a
  // card to draw.
  if (cards.deck.size() < cards.hand.size()) throw std::invalid_argument("A hand needs three spell cards");
  const auto rest = cards.deck.begin() + cards.hand.size();
  std::copy(cards.deck.begin(), rest, cards.hand.begin());
  cards.deck.erase(cards.deck.begin(), rest);
}

void DeckDealer::SetHandForTutorial(int playerIndex, const std::vector<int>& units,
                                    const std::vector<int>& handAndDeckSpells) {
  PlayerCards cards;
  if (units.size() != cards.units.size()) throw std::invalid_argument("A tutorial hand needs four troop cards");
  std::ranges::copy(units, cards.units.begin());
  // Not shuffled: the first three spells become the hand, and the rest are drawn in the given
  // order.
  cards.deck = handAndDeckSpells;
  DealHand(cards);
  players.at(playerIndex) = std::move(cards);
  DeckInitialized.Raise();
}

int DeckDealer::GetUnitInSlot(int playerIndex, int unitIndex) const {
  return players.at(playerIndex).units.at(unitIndex);
}

int DeckDealer::GetCardInSlot(int playerIndex, int cardIndex) const {
  return players.at(playerIndex).hand.at(cardIndex);
}

bool DeckDealer::CardInHand(int playerIndex, int cardId) const {
  const PlayerCards& cards = players.at(playerIndex);
  return std::ranges::count(cards.hand, cardId) || std::ranges::count(cards.units, cardId);
}

void DeckDealer::CardWasPlayed(int playerIndex, int cardIdentifier) {
  PlayerCards& cards = players.at(playerIndex);
  for (size_t slot = 0; slot < cards.hand.size(); ++slot) {
    if (cards.hand[slot] != cardIdentifier) continue;
    if (cards.deck.empty()) throw std::logic_error("Player " + std::to_string(playerIndex) + " has no spell to draw");
    // Raised before the slot changes, so listeners still find the played card in the hand;
    // CardEnteredHand follows once the new one is in place.
    CardPlayed.Raise(playerIndex, cardIdentifier, static_cast<int>(slot));
    cards.deck.push_back(cardIdentifier);
    // With hand 1, 2, 3 and deck 4, 5, playing 2 gives hand 1, 4, 3 and deck 5, 2.
    cards.hand[slot] = cards.deck.front();
    cards.deck.erase(cards.deck.begin());
    CardEnteredHand.Raise(playerIndex, cards.hand[slot], static_cast<int>(slot));
  }
  for (size_t slot = 0; slot < cards.units.size(); ++slot)
    if (cards.units[slot] == cardIdentifier) UnitPlayed.Raise(playerIndex, cardIdentifier, static_cast<int>(slot));
}

// The hash depends on order, so two simulations whose decks differ only in draw order already
// disagree before those cards are drawn.
uint64_t DeckDealer::ContributeToHash(uint64_t hashValue) {
  const auto fold = [&](const auto& cardIds) {
    for (const int cardId : cardIds) hashValue = FNVIncrementalHash::CalculateIncrementalHash(cardId, hashValue);
  };
  for (const PlayerCards& cards : players) {
    fold(cards.units);
    fold(cards.hand);
    fold(cards.deck);
  }
  return hashValue;
}

}  // namespace battle
