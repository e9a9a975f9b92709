// Plays cards: a card in hand and paid for becomes units or a spell.
#pragma once

#include <array>
#include <map>

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

struct PublicCard;
struct PublicDeck;

namespace battle {

class CardFactory {
 public:
  explicit CardFactory(GameSimulationContext& context) : context(context) {}
  void Initialize();  // the stats of both players' decks

  // Builds the stats of a player's spell or troop cards, again when their levels have changed.
  PublicDeck& GenerateSpellStats(int playerIndex);
  PublicDeck& GenerateTroopStats(int playerIndex);
  void SetCardStat(int playerIndex, int cardId, CardStat* cardStat) {
    playerCardStats.at(playerIndex)[cardId] = cardStat;
  }
  CardStat& GetCardStat(int playerIndex, int cardId) const;  // an error if the player has no such card
  bool HasCard(int playerIndex, int cardId) const;
  int GetCardManaCost(int cardId, int playerIndex) const { return GetCardStat(playerIndex, cardId).manaCost; }

  // Where a card aimed at a position lands.
  Vector2Fixed RestrictCardToPlayableBounds(int cardId, int playerIndex, Vector2Fixed position) const;

  // Does nothing if the card is not in hand or costs too much.
  void PlayCard(int cardId, int playerIndex, Vector2Fixed position);

 private:
  void GenerateStats(int playerIndex, const std::vector<PublicCard>& cards);

  GameSimulationContext& context;
  std::array<std::map<int, CardStat*>, 2> playerCardStats;
};

// What each card does, by its id.
class TolvarkCardImplementation {
 public:
  static void InitializeForCard(GameSimulationContext& context, int playerIndex, const CardRule& cardRule,
                                int cardLevel);
  static void PlayCard(GameSimulationContext& context, int playerIndex, int cardId, Vector2Fixed position);
};

}  // namespace battle
