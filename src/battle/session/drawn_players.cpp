/*
 * Builds profiles for simulated players: MakeProfile sets fixed values and an empty deck, and
 * DrawPlayer adds a kingdom and random cards. Troops are drawn before spells from the same
 * generator, so changing that order changes the decks that a seed produces.
 */
#include "battle/session/drawn_players.h"

#include "shared_data/rules/constants.h"

static std::vector<PublicCard> DrawCards(const BattleRuleset& rules, CardType type, int count, int level,
                                         core::Random& random) {
  std::vector<PublicCard> all, drawn;
  for (const CardRule& card : rules.Cards)
    if (card.CardType == type) all.push_back({card.CardId, level});
  while (int(drawn.size()) < count && !all.empty()) drawn.push_back(random.TakeFrom(all));
  return drawn;
}

PlayerProfile MakeProfile(int level, const std::string& name) {
  PlayerProfile player;
  player.DisplayName = name;
  player.Level = level, player.Tier = SharedConstants::MaxGameTier - 1, player.Wins = 1000;
  player.ActiveDeck = PublicDeck();
  return player;
}

PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, int level,
                         const std::string& name) {
  PlayerProfile player = MakeProfile(level, name);
  player.CurrentKingdom = kingdom;
  player.ActiveDeck.TroopCards = DrawCards(rules, CardType::Troop, SharedConstants::TroopHandSize, level, random);
  player.ActiveDeck.SpellCards = DrawCards(rules, CardType::Spell, SharedConstants::SpellDeckSize, level, random);
  return player;
}
