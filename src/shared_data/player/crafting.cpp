/*
 * Turns copies of a card into dust, or makes copies from dust and gold or from universal cards.
 * Craft asks MostToCraft for the limit and changes the player only after that check, so its later
 * steps rely on what the limit has proved. Both get the price for the card's rarity from PriceOf.
 */
#include "shared_data/player/crafting.h"

#include <algorithm>

#include "core/random.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

const CraftingRarityRule* PriceOf(const MetaRuleset& rules, int cardId) {
  const MetaCardRule* card = rules.GetCardRule(cardId);
  return card && rules.CraftingRules.CraftingEnabled
             ? EntryAt(rules.CraftingRules.craftingRarityRules, int(card->Rarity))
             : nullptr;
}

// A price of zero or less allows no copies, which also avoids dividing by zero. A purse of 250 at
// a price of 100 gives 2.
int Affordable(int purse, int price) { return price > 0 ? purse / price : 0; }

}  // namespace

int MostToCraft(const Player& player, const MetaRuleset& rules, CraftingType type, int cardId) {
  const CraftingRarityRule* price = PriceOf(rules, cardId);
  const Card* card = player.GetCardById(cardId);
  if (!price || !card) return 0;
  if (type == CraftingType::Salvage) return card->Quantity;
  if (type == CraftingType::Dust)
    return std::min({player.GetMaximumCraftableCardCount(rules, cardId),
                     Affordable(player.PlayerProgress.CraftingDust, price->DustToCraft),
                     Affordable(player.PlayerProgress.Gold, price->GoldToCraft)});
  // The card rule can't be null here, since PriceOf found a price through it.
  const Card* universal = player.GetUniversalCardProgress(rules.GetCardRule(cardId)->Rarity);
  return universal ? universal->Quantity : 0;
}

CraftingPayload Craft(Player& player, const MetaRuleset& rules, CraftingType type, int cardId, int quantity,
                      core::Random& random) {
  CraftingPayload report;
  report.CraftType = type;
  // A missing card or price gives a limit of 0, so a request that passes has both, and the
  // pointers below can be dereferenced.
  if (quantity < 1 || quantity > MostToCraft(player, rules, type, cardId)) {
    report.ErrorMessage = "CraftCap";
    return report;
  }
  const CraftingRarityRule& price = *PriceOf(rules, cardId);
  const Rarity rarity = rules.GetCardRule(cardId)->Rarity;
  Card& card = *player.GetCardById(cardId, false);
  PlayerProgress& purse = player.PlayerProgress;
  if (type == CraftingType::Salvage) {
    report.CardsSalvaged = quantity;
    // Each copy gets a random draw of its own.
    for (int i = 0; i < quantity; ++i)
      report.DustGained += random.Whole(price.MinDustFromSalvage, price.MaxDustFromSalvage + 1);
    card.Quantity -= quantity;
    purse.CraftingDust += report.DustGained;
  } else {
    if (type == CraftingType::Dust) {
      // The cost is stored in the report first and then deducted: 3 copies at 40 dust record and
      // take 120.
      purse.CraftingDust -= report.DustConsumed = price.DustToCraft * quantity;
      purse.Gold -= report.GoldConsumed = price.GoldToCraft * quantity;
    } else {
      player.GetUniversalCardProgress(rarity)->Quantity -= report.UniversalCardsConsumed = quantity;
    }
    card.Quantity += quantity;
    report.cardAward = {cardId, rarity, quantity, false};
  }
  report.Succeeded = true;
  return report;
}
