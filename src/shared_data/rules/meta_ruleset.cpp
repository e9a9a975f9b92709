/*
 * Answers questions about cards, runes, achievements and chests from the loaded rules, and works
 * out the bonus cards of the prestige chests. Lookups scan a list from the front, and the checks
 * for playability, chest drops and upgrade copies all start from such a lookup. Unknown ids and
 * names end in null, 0, false, or no value. AutoFillPrestigeChests changes chest records, so the
 * cards, the season and the chests must be in place before it runs.
 */
#include "shared_data/rules/meta_ruleset.h"

#include "core/letters.h"
#include "shared_data/json.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"

namespace {
// Accepts null, so the result of a lookup can be passed in directly. Universal, Any and Unplayable
// cards are refused.
bool Playable(const MetaCardRule* card) {
  return card && (card->CardType == CardType::Troop || card->CardType == CardType::Spell);
}
}  // namespace

void StartingDeckRules::SetStartingHand() {
  SpellCards.assign(size_t(SharedConstants::SpellDeckSize), 0);
  TroopCards.assign(size_t(SharedConstants::TroopHandSize), 0);
  Cards.clear();
}

const MetaCardRule* MetaRuleset::GetCardRule(int cardId) const { return FindBy(Cards, &MetaCardRule::CardId, cardId); }
const AchievementRule* MetaRuleset::GetAchievementRule(AchievementId id) const {
  return FindBy(AchievementRules, &AchievementRule::Id, id);
}
const MetaRuneRule* MetaRuleset::GetRuneRule(int runeId) const {
  return FindBy(RuneRules, &MetaRuneRule::RuneId, runeId);
}
MetaCardRule& MetaRuleset::CreateCardRule(int cardId) { return Append(Cards, &MetaCardRule::CardId, cardId); }
MetaRuneRule& MetaRuleset::CreateRuneRule(int runeId) { return Append(RuneRules, &MetaRuneRule::RuneId, runeId); }

int MetaRuleset::GetChestIDByName(std::string_view name) const {
  for (const ChestContentsRarityRule& chest : ChestRewardRuleset.ChestRewardsV2)
    if (SameIgnoringCase(chest.ChestName, name)) return chest.ChestId;
  return 0;
}

bool MetaRuleset::IsPrestigeChest(int chestId) const {
  // The battle chests are recognised by an inclusive range of ids, so any id between the two named
  // chests counts as a prestige chest.
  return chestId == GetChestIDByName("Prestige") ||
         (chestId >= GetChestIDByName("GuardianBattle3") && chestId <= GetChestIDByName("LegendBattle1"));
}

int MetaRuleset::GetCardIDByShortId(std::string_view shortId) const {
  for (const MetaCardRule& card : Cards)
    if (SameIgnoringCase(card.ShortId, shortId)) return card.CardId;
  return 0;
}

bool MetaRuleset::IsCardPlayable(int cardId) const { return Playable(GetCardRule(cardId)); }

bool MetaRuleset::DoesCardDropInChest(int cardId, DateTime currentUtcDateTime) const {
  const MetaCardRule* card = GetCardRule(cardId);
  return Playable(card) && !card->CardInPreview && currentUtcDateTime >= card->ReleaseDate;
}

int MetaRuleset::GetNextCardUpgradeCost(int, int nextCardLevel) const {
  const CardLevelRule* level = EntryAt(CardLevelsRule, nextCardLevel);
  return level ? level->UpgradeGoldCost : -1;
}

std::optional<int> MetaRuleset::CopiesToReach(int cardId, int displayLevel) const {
  const MetaCardRule* card = GetCardRule(cardId);
  // The end iterator stands for an unknown card as well as for a rarity without counts, so one
  // test below covers both.
  const auto counts = card ? CardLevelCounts.find(card->Rarity) : CardLevelCounts.end();
  const int* count = counts == CardLevelCounts.end() ? nullptr : EntryAt(counts->second, displayLevel);
  return count ? std::optional(*count) : std::nullopt;
}

int MetaRuleset::CardsOfRarityAvailableByTier(int tier, Rarity rarity, const Player* p, bool considerLockedCards,
                                              bool limitLockedCardCount) const {
  // Read once, so that all cards are judged at the same moment.
  const DateTime now = Now();
  int count = 0;
  for (const MetaCardRule& card : Cards) {
    if (card.Rarity != rarity || card.AvailableTier > tier || card.CardInPreview || !Playable(&card)) continue;
    const bool owned = p && p->HasCard(card.CardId);
    // An owned card counts even if it is still coming soon, but not if it failed the checks above.
    if (!owned && (!considerLockedCards || SharedConstants::CardComingSoon(card.CardId, card, now))) continue;
    ++count;
    // One locked card is enough; from here on only owned ones count. With two owned and three
    // released locked cards, the result is 3 instead of 5.
    if (!owned && limitLockedCardCount) considerLockedCards = false;
  }
  return count;
}

void MetaRuleset::AutoFillPrestigeChests() {
  constexpr int FirstChest = 29, LastChest = 21, ChestsPerCard = 3, Cards = 3;
  struct Bonus {
    int card = 0, chance = 0, quantity = 0, decrease = 0, most = 0;
  };
  std::array<Bonus, Cards> bonuses;
  for (size_t i = 0; i < bonuses.size(); ++i) {
    const MetaCardRule* card = GetCardRule(ValueAt(SeasonRule.PrestigeCards, int(i)));
    // An unknown season card ends the method before any chest has been changed.
    if (!card) return;
    const int rarity = int(card->Rarity);
    bonuses[i] = {card->CardId, 0, ValueAt(SeasonRule.PrestigeBonusCardCountsByRarity, rarity),
                  ValueAt(SeasonRule.PrestigeBonusCardChanceDecreaseByRarity, rarity),
                  ValueAt(SeasonRule.PrestigeBonusCardChanceMaxByRarity, rarity)};
  }
  for (int id = FirstChest; id >= LastChest; --id) {
    const int index = FirstChest - id;
    // At the start of each group of three chests, one more card is dropped and the rest return to
    // their maximum: all three cards run at 29, the last two at 26, and only the third at 23.
    if (index % ChestsPerCard == 0)
      for (int i = 0; i < Cards; ++i)
        bonuses[size_t(i)].chance = i < index / ChestsPerCard ? 0 : bonuses[size_t(i)].most;
    std::vector<BonusCardAward> awards;
    for (size_t i = 0; i < bonuses.size(); ++i) {
      Bonus& bonus = bonuses[i];
      if (bonus.chance <= 0) continue;
      // The award takes the chance before it is lowered. With a maximum of 100 and a decrease of
      // 50, the first card has 100 in chest 29, 50 in chest 28 and no award in chest 27.
      awards.push_back({bonus.card, bonus.chance, bonus.quantity});
      // The chance of a card only decreases once that of the previous one is exactly 0.
      if (i == 0 || bonuses[i - 1].chance == 0) bonus.chance -= bonus.decrease;
    }
    // Replaces the bonus cards the chest had before, even if the new list is empty. Ids without a
    // chest record are skipped.
    if (auto* chest = FindBy(ChestRewardRuleset.ChestRewardsV2, &ChestContentsRarityRule::ChestId, id))
      chest->BonusCardAwards = std::move(awards);
  }
}

std::string MetaRuleset::ToString() const { return WriteJson(*this); }
