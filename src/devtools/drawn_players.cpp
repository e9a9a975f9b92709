/*
 * Builds a strong random opponent: DrawPlayer fills in fixed stats and asks DrawCards for a troop
 * hand and a spell deck from the given rules.
 */
#include "devtools/drawn_players.h"

#include "shared_data/rules/constants.h"

static std::vector<PublicCard> DrawCards(const BattleRuleset& rules, CardType type, int count, core::Random& random) {
  constexpr int Level = 5;
  std::vector<PublicCard> all, drawn;
  for (const CardRule& card : rules.Cards)
    if (card.CardType == type) all.push_back({card.CardId, Level});
  // Erasing the drawn card keeps the hand free of repeats. If the rules have fewer cards of the
  // type than count, the result is shorter.
  while (int(drawn.size()) < count && !all.empty()) {
    const auto next = all.begin() + random.Whole(0, int(all.size()));
    drawn.push_back(*next);
    all.erase(next);
  }
  return drawn;
}

PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, const std::string& name) {
  PlayerProfile player;
  player.DisplayName = name;
  player.Level = 5, player.Tier = SharedConstants::MaxGameTier - 1, player.Wins = 1000;
  player.CurrentKingdom = kingdom;
  PublicDeck deck;
  deck.TroopCards = DrawCards(rules, CardType::Troop, SharedConstants::TroopHandSize, random);
  deck.SpellCards = DrawCards(rules, CardType::Spell, SharedConstants::SpellDeckSize, random);
  player.ActiveDeck = deck;
  return player;
}
