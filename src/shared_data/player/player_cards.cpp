/*
 * Manages the cards a player owns and the decks built from them: what a newcomer starts with,
 * which choices make a valid deck, and how copies and gold turn into card levels. Most lookups go
 * through GetCardById, which either creates a missing entry or reports null. Deck changes are
 * validated completely before anything is written. Card and player levels are stored from 0, while
 * the level rules are asked for displayed levels, hence the repeated steps of one. LevelUpCard
 * also feeds experience and achievements, in that order.
 */
#include <algorithm>

#include "catalogue/cards.h"
#include "shared_data/player/level_goals.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

// Indexed by the numeric value of Rarity, so the order here must match the order of that
// enumeration.
static constexpr std::array Universal{CardId::UniversalCommon, CardId::UniversalUncommon, CardId::UniversalRare,
                                      CardId::UniversalHeroic, CardId::UniversalTitan};

Card* Player::GetUniversalCardProgress(Rarity rarity) {
  const CardId::Id* card = EntryAt(Universal, int(rarity));
  return card ? GetCardById(*card, true) : nullptr;
}

const Card* Player::GetUniversalCardProgress(Rarity rarity) const {
  const CardId::Id* card = EntryAt(Universal, int(rarity));
  return card ? GetCardById(*card) : nullptr;
}

int Player::GetUniversalCardCount(Rarity rarity) {
  const Card* card = GetUniversalCardProgress(rarity);
  return card ? card->Quantity : -1;
}

// Choosing the deck that is already current also returns false: the result tells whether something
// changed, not whether the index is valid.
bool Player::SwitchDeck(int newDeckIndex) {
  if (!EntryAt(Decks, newDeckIndex) || newDeckIndex == CurrentDeck) return false;
  CurrentDeck = newDeckIndex;
  return true;
}

bool Player::CanCopyDeck(const MetaRuleset& metaRules, const std::vector<int>& troopChoices,
                         const std::vector<int>& spellChoices) const {
  // Takes the cards by value because it sorts them; the caller's order survives and is what
  // CopyDeck stores. After sorting, equal cards are neighbours, so one pass finds duplicates: 7,
  // 3, 7 becomes 3, 7, 7 and is refused.
  const auto good = [&](std::vector<int> cards, int count) {
    std::sort(cards.begin(), cards.end());
    return cards.size() == size_t(count) && std::adjacent_find(cards.begin(), cards.end()) == cards.end() &&
           std::all_of(cards.begin(), cards.end(),
                       [&](int card) { return metaRules.IsCardPlayable(card) && HasCard(card); });
  };
  return good(troopChoices, SharedConstants::TroopHandSize) && good(spellChoices, SharedConstants::SpellDeckSize);
}

bool Player::CopyDeck(const MetaRuleset& metaRules, int copyDeckIndex, const std::vector<int>& troopChoices,
                      const std::vector<int>& spellChoices) {
  Deck* deck = EntryAt(Decks, copyDeckIndex);
  // Both lists are checked before either is assigned, so a refused copy leaves the deck as it was.
  if (!deck || !CanCopyDeck(metaRules, troopChoices, spellChoices)) return false;
  deck->TroopCards = troopChoices;
  deck->SpellCards = spellChoices;
  return true;
}

Player Player::Newcomer(const MetaRuleset& rules) {
  Player player;
  player.DisplayName = std::string(UnchosenName);
  player.Decks = StartingDeck(rules);
  player.PlayerProgress = Empty;
  player.PlayerProgress.Cards = StartingCards(rules);
  player.PlayerProgress.Gold = rules.StartingHand.Gold;
  player.PlayerProgress.Gems = rules.StartingHand.Gems;
  player.Stats = Empty;
  return player;
}

std::vector<Deck> Player::StartingDeck(const MetaRuleset& rules) {
  constexpr size_t Decks = 3;
  return std::vector<Deck>(Decks, {rules.StartingHand.SpellCards, rules.StartingHand.TroopCards});
}

std::deque<Card> Player::StartingCards(const MetaRuleset& rules) {
  std::deque<Card> cards;
  for (const int card : rules.StartingHand.Cards) Append(cards, &Card::CardId, card);
  return cards;
}

// Goes through the cards of this older record, so a card found only in newPlayer is not reported.
// Going from 5 copies to 8 gives 3, and from 8 to 5 gives -3.
std::vector<Card> Player::GetCardDiff(const Player& newPlayer) const {
  std::vector<Card> changed;
  for (const Card& old : PlayerProgress.Cards) {
    const Card* now = newPlayer.GetCardById(old.CardId);
    if (now && now->Quantity != old.Quantity)
      changed.push_back({.CardId = old.CardId, .Quantity = now->Quantity - old.Quantity});
  }
  return changed;
}

// Adds up the copies for each level from the card's next one to the player's level, less the
// copies in hand. For a card at stored level 1 with 10 copies and a player at level 3, it asks for
// displayed levels 3 and 4; if they take 20 and 50 copies, the result is 60. A surplus gives 0.
int Player::GetMaximumCraftableCardCount(const MetaRuleset& rules, int cardId) const {
  const Card* card = GetCardById(cardId);
  int copies = card ? -card->Quantity : 0;
  for (int level = card ? card->Level + 1 : 1; level <= PlayerProgress.Level; ++level)
    copies += rules.CopiesToReach(cardId, level + 1).value_or(0);
  return std::max(0, copies);
}

UpgradeCardPayload Player::LevelUpCard(const MetaRuleset& ruleset, int cardId, bool useGems) {
  ::PlayerProgress& progress = PlayerProgress;
  UpgradeCardPayload report;
  // The work sits in a lambda so that each early return still reaches the end of the method, where
  // the report receives its copy of the player.
  const auto upgrade = [&] {
    Card* card = GetCardById(cardId, false);
    if (!card || card->IsMaxLevel()) return;
    const int next = card->DisplayLevel() + 1;
    const auto copies = ruleset.CopiesToReach(cardId, next);
    const CardLevelRule* level = EntryAt(ruleset.CardLevelsRule, next);
    if (!copies || !level || card->Quantity < *copies) return;

    const int cost = level->UpgradeGoldCost;
    // Must be calculated before any gold is taken, since it depends on the current balance. With a
    // cost of 100 and 30 gold, the 30 are spent and gems stand in for the rest, provided that
    // useGems allows it.
    const int gems = ruleset.StoreRules.GemsRequiredForGoldBalance(cost, progress);
    if (gems && (!useGems || progress.Gems < gems)) return;
    report.gemsSpent = gems;
    report.goldSpent = std::min(cost, progress.Gold);
    progress.Gems -= report.gemsSpent;
    progress.Gold -= report.goldSpent;

    report.Succeeded = true;
    card->Quantity -= *copies;
    ++card->Level;
    ++Season.CardsUpgraded;
    report.PlayerLeveledUp = AddExperience(ruleset, level->XPForUpgrade);

    // Runs after AddExperience, because the level goals are compared with the level just reached.
    const auto step = [&](AchievementId id) {
      report.achievementPayloads.push_back(progress.AddProgressToAchievement(*this, ruleset, id, 1));
    };
    for (const LevelGoal& goal : LevelGoals)
      if (report.PlayerLeveledUp && progress.Level == goal.level) step(goal.id);
    for (const AchievementId id : {AchievementId::UpgradeA, AchievementId::UpgradeB, AchievementId::UpgradeC}) step(id);
  };
  upgrade();
  report.Player = std::make_shared<Player>(*this);
  return report;
}

// Adds copies to cards the player already has as well, so repeated calls pile up. Cards that
// cannot be played are removed at the end.
void Player::AddAllMissingCards(const MetaRuleset& metaRules) {
  constexpr int Plenty = 9999;
  for (const MetaCardRule& rule : metaRules.Cards) {
    if (!metaRules.IsCardPlayable(rule.CardId)) continue;
    Card& card = *GetCardById(rule.CardId, true);
    card.Quantity += Plenty;
    card.TotalReceived += Plenty;
  }
  std::erase_if(PlayerProgress.Cards, [&](const Card& card) { return !metaRules.IsCardPlayable(card.CardId); });
}

void Player::AdjustCardsForLevel(const MetaRuleset& rules) {
  for (const MetaCardRule& rule : rules.Cards) {
    // A card from a higher tier is taken away completely. The others follow the player's level up
    // to the last zero-based card level and lose their copies.
    if (PlayerProgress.Tier < rule.AvailableTier) {
      std::erase_if(PlayerProgress.Cards, [&](const Card& card) { return card.CardId == rule.CardId; });
    } else {
      Card& card = *GetCardById(rule.CardId, true);
      card.Level = std::min(PlayerProgress.Level, SharedConstants::MaxCardLevel - 1);
      card.Quantity = 0;
    }
  }
}
