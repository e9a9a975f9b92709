/*
 * Chooses what the shop's daily deal slots offer and converts gold prices to gems. A slot filters
 * its possible deals by level, tier and purchase history, then draws one by weight; the card of
 * the day is matched by rarity instead. Chosen deals are returned as pointers into the slot's own
 * list, so they last only as long as that list stays unchanged.
 */
#include "shared_data/rules/store_rules.h"

#include <algorithm>

#include "lockstep/math/arithmetic.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

int DailyDealRule::CompareTo(const DailyDealRule* compare) const {
  if (!compare || SpecialDeal) return 1;
  return Weight == compare->Weight ? 0 : Weight > compare->Weight ? -1 : 1;
}

void DailyDealRule::Sort(std::vector<DailyDealRule>& deals) {
  std::stable_sort(deals.begin(), deals.end(), [](const DailyDealRule& a, const DailyDealRule& b) {
    return a.SpecialDeal != b.SpecialDeal ? b.SpecialDeal : a.Weight > b.Weight;
  });
}

const DailyDealRule* DailyDealSlotRule::GetDailyDeal(const Player& player, const MetaRuleset& rules) const {
  const auto boughtTooRecently = [&](const DailyDealRule& deal) {
    // Bought in rotation 10 with an interval of 3, a deal is held back up to rotation 13 and may
    // return in 14.
    if (!deal.MinimumInterval || !deal.DailyDealID) return false;
    const auto last = player.StoreHistory.LastRotationPurchasedDeal.find(deal.DailyDealID);
    return last != player.StoreHistory.LastRotationPurchasedDeal.end() &&
           last->second + deal.MinimumInterval >= player.StoreContents.RotationCount;
  };
  std::vector<const DailyDealRule*> deals;
  int weights = 0;
  for (const DailyDealRule& deal : PossibleDailyDeals) {
    const int level = player.PlayerProgress.Level;
    if (level < deal.MinLevel || level > deal.MaxLevel || boughtTooRecently(deal)) continue;
    if (deal.DealCardRarity == Rarity::Heroic && player.PlayerProgress.Tier < rules.StoreRules.MinimumHeroicOfferTier)
      continue;
    deals.push_back(&deal);
    weights += deal.Weight;
  }
  // With weights 5 and 3, a draw of 0 to 4 takes the first deal and 5 to 7 the second. A deal of
  // weight 0 is never taken.
  int drawn = ThreadSafeRandom::GetRandom().Whole(0, weights);
  for (const DailyDealRule* deal : deals) {
    if (deal->Weight > drawn) return deal;
    drawn -= deal->Weight;
  }
  return nullptr;
}

const DailyDealRule* DailyDealSlotRule::GetCardOfTheDayDeal(const MetaCardRule& cardOfTheDayRule) const {
  for (const DailyDealRule& deal : PossibleDailyDeals)
    if (deal.Type == DailyDealType::CardOfTheDay && deal.DealCardRarity == cardOfTheDayRule.Rarity) return &deal;
  return nullptr;
}

// With GoldPerGem = 0, gold is unaffordable.
int StoreRule::GemCostForGold(int gold) const {
  // Rounds up, so 250 gold at 100 per gem costs 3 gems.
  return lockstep::Truncated<int>(std::ceil(float(gold) / float(GoldPerGem)));
}

int StoreRule::GemsRequiredForGoldBalance(int cost, const PlayerProgress& progress) const {
  return progress.Gold >= cost ? 0 : GemCostForGold(cost - progress.Gold);
}

const GoldStoreItemRule* StoreRule::GetGoldRule(int itemID) const {
  return FindBy(GoldItems, &GoldStoreItemRule::GoldId, GoldStoreItemId(itemID));
}
