// For each player: the troop cards that are always at hand, the spell cards in hand, and the rest of them in the order
// in which they will be drawn.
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
  core::Event<> DeckInitialized;          // dealt anew, or card levels have changed
  core::Event<int, int, int> CardPlayed;  // (playerIndex, cardId, slot), as the next two
  core::Event<int, int, int> UnitPlayed;
  core::Event<int, int, int> CardEnteredHand;

  explicit DeckDealer(GameSimulationContext& context) : context(context) {}
  void Initialize();  // shuffles and deals; may run again

  int GetUnitInSlot(int playerIndex, int unitIndex) const;  // card ids
  int GetCardInSlot(int playerIndex, int cardIndex) const;
  bool CardInHand(int playerIndex, int cardId) const;  // among troops or spells

  // A spell card goes to the end of the deck, and the next one takes its slot.
  void CardWasPlayed(int playerIndex, int cardIdentifier);
  void SetHandForTutorial(int playerIndex, const std::vector<int>& units, const std::vector<int>& handAndDeckSpells);
  void CardLevelsChanged() { DeckInitialized.Raise(); }

  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  struct PlayerCards {
    std::array<int, GameConstants::unitsInDeck> units{};
    std::array<int, GameConstants::cardsInHand> hand{};
    std::vector<int> deck;  // the next one to draw first
  };
  void ShuffleSpells(std::vector<int>& deck);
  void DealHand(PlayerCards& cards);

  GameSimulationContext& context;
  std::array<PlayerCards, 2> players;
};

}  // namespace battle
