#include "servers/lessons.h"

#include <algorithm>

#include "catalogue/cards.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"

void BeginLessons(Player& player, const MetaRuleset& rules) {
  const StartingDeckRules& hand = rules.StartingTutorialHand;
  for (Deck& deck : player.Decks) deck.SpellCards = hand.SpellCards, deck.TroopCards = hand.TroopCards;
  std::erase_if(player.PlayerProgress.Cards,
                [&](const Card& card) { return std::ranges::find(hand.Cards, card.CardId) == hand.Cards.end(); });
  player.currentActiveTutorial = Tutorial::TutorialFirstMatch;
  player.completedTutorialActions = 0;
}

void OfferTitan(Player& player, bool paysForIt) {
  constexpr size_t Place = 2;
  constexpr int Price = 100;
  auto& deals = player.StoreContents.DailyDeals;
  if (player.HasCard(CardId::Phantom)) return;
  if (deals.size() <= Place) deals.resize(Place + 1);
  deals[Place] = {.DealType = DailyDealType::SpecificCard, .CardId = CardId::Phantom, .Quantity = 1, .Price = Price};
  if (paysForIt) player.PlayerProgress.Gold = std::max(player.PlayerProgress.Gold, Price);
}

void EndLessons(Player& player, const MetaRuleset& rules) {
  const StartingDeckRules& hand = rules.StartingHand;
  for (const Card& card : Player::StartingCards(rules)) player.PlayerProgress.AddCard(card.CardId);
  for (Deck& deck : player.Decks)
    for (int& place : deck.SpellCards)
      for (const int card : hand.SpellCards)
        if (!place && std::ranges::find(deck.SpellCards, card) == deck.SpellCards.end()) place = card;
  player.currentActiveTutorial = Tutorial::None;
}
