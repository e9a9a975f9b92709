/*
 * Works out upgrade progress for cards, and checks and changes the cards of decks. Card compares
 * its copies with what MetaRuleset demands for the next displayed level. Both kinds of swap share
 * one check and leave the deck untouched if it fails. The mean mana of private and public decks is
 * calculated by the same helper, so both treat unknown cards alike.
 */
#include "shared_data/player/cards.h"

#include <algorithm>

#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

bool Contains(const std::vector<int>& cards, int card) {
  return std::find(cards.begin(), cards.end(), card) != cards.end();
}

// A card already in the list is refused, even at the same index. The index is checked here because
// the swaps then write to it unchecked.
bool CanSwap(const std::vector<int>& cards, int card, int index) {
  return !Contains(cards, card) && EntryAt(cards, index);
}

class ManaMean {
 public:
  explicit ManaMean(const BattleRuleset& rules) : rules(rules) {}
  void Add(int cardId) {
    const CardRule* rule = rules.GetCardRule(cardId);
    // Cards without a rule count neither in the sum nor in the divisor: costs 3 and 5 plus an
    // unknown card give 4, not 2.67.
    if (!rule) return;
    mana += float(rule->ManaCost);
    ++count;
  }
  float Value() const { return mana / float(count); }

 private:
  const BattleRuleset& rules;
  float mana = 0;
  int count = 0;
};

}  // namespace

// The limit is in displayed levels, so the highest stored Level is one less.
bool Card::IsMaxLevel() const { return DisplayLevel() == SharedConstants::MaxCardLevel; }

bool Card::CanUpgrade(const MetaRuleset& rules) const {
  // Level 3 is displayed as 4, so this asks for the copies needed to reach 5. The result may be
  // empty, and is tested before it is read.
  const auto copies = rules.CopiesToReach(CardId, DisplayLevel() + 1);
  return !IsMaxLevel() && copies && Quantity >= *copies;
}

float Card::ProgressBarValue(const MetaRuleset& rules, int count) const {
  const auto copies = rules.CopiesToReach(CardId, DisplayLevel() + 1);
  // A card with no known requirement shows a full bar. Otherwise the value is not limited to 1: 30
  // copies of 20 give 1.5.
  return IsMaxLevel() || !copies ? 1 : float(count) / float(*copies);
}

std::string Card::ProgressBarDisplayText(const MetaRuleset& rules, int count) const {
  if (IsMaxLevel()) return Format("{0} ({1})", Localised("MaxedOut"), count);
  const auto copies = rules.CopiesToReach(CardId, DisplayLevel() + 1);
  // Unlike the bar, the text stays empty if no requirement is known.
  return copies ? Format("{0}/{1}", count, *copies) : "";
}

std::vector<int> Card::GetUpcomingCards(const MetaRuleset& ruleset, DateTime utcTime, CardType cardType) {
  std::vector<const MetaCardRule*> upcoming;
  for (const MetaCardRule& card : ruleset.Cards)
    if (card.ReleaseDate > utcTime && card.CardType != CardType::Unplayable &&
        (cardType == CardType::Any || card.CardType == cardType))
      upcoming.push_back(&card);
  // Cards with the same release date keep their order from the ruleset.
  std::stable_sort(upcoming.begin(), upcoming.end(),
                   [](const MetaCardRule* a, const MetaCardRule* b) { return a->ReleaseDate < b->ReleaseDate; });
  std::vector<int> ids;
  for (const MetaCardRule* card : upcoming) ids.push_back(card->CardId);
  return ids;
}

// The type picks the list to search, so CardType::Any finds nothing.
bool Deck::ContainsCard(int card, CardType type) const {
  return (type == CardType::Troop && Contains(TroopCards, card)) ||
         (type == CardType::Spell && Contains(SpellCards, card));
}

// This pair works on spells only; troops have their own below.
bool Deck::CanSwapCardForCard(int newCard, int cardIndex) const { return CanSwap(SpellCards, newCard, cardIndex); }
bool Deck::SwapCardForCard(int newCard, int cardIndex) {
  if (!CanSwapCardForCard(newCard, cardIndex)) return false;
  SpellCards[size_t(cardIndex)] = newCard;
  return true;
}

bool Deck::CanSwapTroop(int troopCard, int troopIndex) const { return CanSwap(TroopCards, troopCard, troopIndex); }
bool Deck::SwapTroop(int troopCard, int troopIndex) {
  if (!CanSwapTroop(troopCard, troopIndex)) return false;
  TroopCards[size_t(troopIndex)] = troopCard;
  return true;
}

float Deck::AverageMana(const BattleRuleset& rules) const {
  ManaMean mean(rules);
  for (const int card : TroopCards) mean.Add(card);
  for (const int card : SpellCards) mean.Add(card);
  return mean.Value();
}

// Only the ids matter here; levels and runes do not affect the mean.
float PublicDeck::AverageMana(const BattleRuleset& rules) const {
  ManaMean mean(rules);
  for (const PublicCard& card : TroopCards) mean.Add(card.CardId);
  for (const PublicCard& card : SpellCards) mean.Add(card.CardId);
  return mean.Value();
}
