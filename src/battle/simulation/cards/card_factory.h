// Plays cards: turns a card from a player's hand into units or a spell, for its mana cost.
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
  void Initialize();  // builds the stats of both players' decks

  // Builds the stats of a player's spell or troop cards. Call them again when card levels have changed.
  PublicDeck& GenerateSpellStats(int playerIndex);
  PublicDeck& GenerateTroopStats(int playerIndex);
  // The rule decides how the card is played: it casts a spell, spawns a formation at the castle, or places one unit on
  // the field.
  CardStat& AddCard(int playerIndex, const CardRule& rule, int cardLevel);
  CardStat& GetCardStat(int playerIndex, int cardId) const;  // raises an error if the player does not have the card
  bool HasCard(int playerIndex, int cardId) const;
  int GetCardManaCost(int cardId, int playerIndex) const { return GetCardStat(playerIndex, cardId).manaCost; }

  // The position where a card aimed at `position` actually lands.
  Vector2Fixed RestrictCardToPlayableBounds(int cardId, int playerIndex, Vector2Fixed position) const;

  // Does nothing if the card is not in the player's hand or they cannot afford it.
  void PlayCard(int cardId, int playerIndex, Vector2Fixed position);

 private:
  void GenerateStats(int playerIndex, const std::vector<PublicCard>& cards);

  GameSimulationContext& context;
  std::array<std::map<int, CardStat*>, 2> playerCardStats;
};

}  // namespace battle
