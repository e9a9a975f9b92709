// Plays cards: a card in hand and paid for becomes units or a spell.
#pragma once

#include <array>
#include <map>

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

struct CardRule;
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
  // How a card is played follows from its rule: it casts a spell, sends a formation out of the castle, or puts one unit
  // on the field.
  CardStat& AddCard(int playerIndex, const CardRule& rule, int cardLevel);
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

}  // namespace battle
