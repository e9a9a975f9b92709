// For each player: the troop cards, which are always available, the spell cards in hand, and the remaining spell cards
// in draw order.
#pragma once

#include <array>
#include <vector>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "core/event.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class DeckDealer final : public IHashContributor {
 public:
  core::Event<> DeckInitialized;          // cards were dealt, or card levels changed
  core::Event<int, int, int> CardPlayed;  // these three pass playerIndex, cardId and slot
  core::Event<int, int, int> UnitPlayed;
  core::Event<int, int, int> CardEnteredHand;

  explicit DeckDealer(GameSimulationContext& context) : context(context) {}
  void Initialize();  // shuffles and deals; can be called again

  int GetUnitInSlot(int playerIndex, int unitIndex) const;  // these two return card ids
  int GetCardInSlot(int playerIndex, int cardIndex) const;
  bool CardInHand(int playerIndex, int cardId) const;  // a troop card, or a spell card in hand

  // A spell card goes to the bottom of the deck, and the next card takes its slot.
  void CardWasPlayed(int playerIndex, int cardIdentifier);
  void SetHandForTutorial(int playerIndex, const std::vector<int>& units, const std::vector<int>& handAndDeckSpells);
  void CardLevelsChanged() { DeckInitialized.Raise(); }

  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  struct PlayerCards {
    std::array<int, GameConstants::unitsInDeck> units{};
    std::array<int, GameConstants::cardsInHand> hand{};
    std::vector<int> deck;  // the next card to draw is first
  };
  void ShuffleSpells(std::vector<int>& deck);
  void DealHand(PlayerCards& cards);

  GameSimulationContext& context;
  std::array<PlayerCards, 2> players;
};

}  // namespace battle
