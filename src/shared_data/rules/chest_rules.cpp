/*
 * Computes how many cards, coins and gems a chest can hold, and pays out opened chests. SharesOf
 * turns the card total into average numbers by rarity, and GuaranteedCards rounds these to the
 * bounds that the minimum and maximum methods return. On the payout side, a reward without choices
 * is credited at once, while one with choices waits in the player's pending list until
 * ApplyDraftChoices receives the picks.
 */
#include "shared_data/rules/chest_rules.h"

#include <algorithm>
#include <stdexcept>

#include "catalogue/cards.h"
#include "core/format.h"
#include "core/record.h"
#include "lockstep/math/arithmetic.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Must not exceed 5, the length of the `shares` and RarityConstant arrays that the loops below
// index with it.
constexpr size_t Priorities = size_t(RarityPriority::MAX);

int Priority(Rarity rarity) { return int(SharedConstants::ToRarityPriority(rarity)); }

enum class Count { AtLeast, AtMost };

// Returns the lower or upper bound for one rarity. The rarities above the most common one are
// rounded one way, and the most common one gets what is left after rounding them the other way.
// With 20 cards and shares of 4.3, 1.5 and 0.2, the minimum is 4, 1 and 0 with 12 common cards,
// and the maximum is 5, 2 and 1 with 15.
int GuaranteedCards(const ChestContentsRarityRule* chest, Rarity rarity, int amountTier, int unlockTier,
                    const MetaRuleset& rules, const Player* player, Count count) {
  if (!chest) return 0;
  const CardShares cards = chest->SharesOf(amountTier, unlockTier, rules, player);
  std::array<int64_t, Priorities> counts{};
  int64_t given = 0;
  for (size_t r = cards.rest + 1; r < Priorities; ++r) {
    const int up = lockstep::Truncated<int>(std::ceil(cards.shares[r])),
              down = lockstep::Truncated<int>(cards.shares[r]);
    counts[r] = count == Count::AtLeast ? down : up;
    given += count == Count::AtLeast ? up : down;
  }
  counts[cards.rest] = cards.total - given;
  // Raises the rarities between the common and the last one by the last one's bound: 5, 2, 1, 1
  // becomes 6, 3, 2, 1.
  if (count == Count::AtMost)
    for (size_t r = cards.rest + 1; r < Priorities - 1; ++r) counts[r] += counts[Priorities - 1];
  // Fixed awards come on top of the total, so they raise both bounds equally. Cards without a rule
  // are skipped.
  for (const BonusCardAward& award : chest->FixedCardAwards)
    if (const MetaCardRule* card = rules.GetCardRule(award.CardId))
      counts[size_t(Priority(card->Rarity))] += award.CardQuantity;
  return lockstep::Truncated<int>(double(counts[size_t(Priority(rarity))]));
}

// Relies on `true` yielding a card even if the player has none yet, since the result is
// dereferenced at once. A quantity of 0 leaves both counters unchanged.
void Grant(const CardRewardObject& reward, Player& player) {
  Card& card = *player.GetCardById(reward.CardId, true);
  card.Quantity += reward.Quantity;
  card.TotalReceived += reward.Quantity;
}

}  // namespace

// `amountTier` sets the total, while `unlockTier` selects the divisor and the available cards.
// With 40 cards in total, 10 kinds of a rarity, a constant of 5 and a divisor of 20, the share is
// 40 * 10 / (5 * 20) = 4.
CardShares ChestContentsRarityRule::SharesOf(int amountTier, int unlockTier, const MetaRuleset& rules,
                                             const Player* player) const {
  const std::vector<float>& divisors = rules.ChestRewardRuleset.UniversalRarityConstant;
  // Tiers outside the table use its nearest entry. An empty table gives 0, which leaves all shares
  // at 0 and so the whole total to the most common rarity.
  const float divisor = divisors.empty() ? 0 : divisors[size_t(std::clamp(unlockTier, 0, int(divisors.size()) - 1))];
  // The "Magic" chest starts one priority higher, so it has no share for priority 0. The share of
  // `rest` itself also stays 0, as callers derive its number from the total.
  CardShares cards{.total = CardCountBase + amountTier * CardCountPerTier,
                   .rest = ChestId == rules.GetChestIDByName("Magic") ? 1u : 0u};
  for (size_t r = cards.rest + 1; r < Priorities; ++r) {
    const int kinds =
        rules.CardsOfRarityAvailableByTier(unlockTier, SharedConstants::ToRarity(int(r)), player, true, false);
    if (RarityConstant[r] != 0 && divisor != 0)
      cards.shares[r] = 1 / RarityConstant[r] * float(cards.total) * float(kinds) / divisor;
  }
  return cards;
}

// Ten base cards, 2 per tier and a fixed award of 5 make 21 cards at tier 3.
int ChestContentsRarityRule::CardCountForTierUncapped(int tier) const {
  int count = CardCountBase + tier * CardCountPerTier;
  for (const BonusCardAward& award : FixedCardAwards) count += award.CardQuantity;
  return count;
}

// With steps of 10, 20 and 40, a bump of 5 gives 40 and a negative one gives 10.
int ChestRewardRuleset::ChampionPointsNeeded(int rarityBump) const {
  const std::vector<int>& steps = ChampionUpgradePointsRequired;
  return steps.empty() ? 0 : steps[size_t(std::clamp(rarityBump, 0, int(steps.size()) - 1))];
}

const ChestContentsRarityRule* ChestRewardRuleset::GetChestById(int id) const {
  return FindBy(ChestRewardsV2, &ChestContentsRarityRule::ChestId, id);
}

// Gives "100-150", or just "100" if both ends are equal. An unknown chest gives an empty text, as
// in the next two methods.
std::string ChestRewardRuleset::PotentialCoinStringForChest(int chestId, int tier) const {
  const ChestContentsRarityRule* chest = GetChestById(chestId);
  if (!chest) return "";
  const int least = chest->GoldMinForTier(tier), most = chest->GoldMaxForTier(tier);
  return least == most ? std::to_string(least) : Format("{0}-{1}", least, most);
}
std::string ChestRewardRuleset::PotentialGemStringForChest(int chestId, int tier) const {
  const ChestContentsRarityRule* chest = GetChestById(chestId);
  const int gems = chest ? chest->GemsForTier(tier) : 0;
  // The range starts at 0 because a chest's gems depend on a chance.
  return gems ? Format("{0}-{1}", 0, gems) : "";
}
std::string ChestRewardRuleset::PotentialCardStringForChest(int chestId, int tier) const {
  const ChestContentsRarityRule* chest = GetChestById(chestId);
  return chest ? std::to_string(chest->CardCountForTier(tier)) : "";
}

int ChestRewardRuleset::MinimumCardCountForRarity(int chestId, Rarity rarity, int tierAmtValue,
                                                  const MetaRuleset& rules, const Player* p,
                                                  int tierUnlockOverride) const {
  // Capping the amount also caps the unlock tier that is derived from it, but not an override:
  // tier 10 counts as 8, while an override of 10 stays 10.
  return MinimumCardCountForRarityUncapped(chestId, rarity, ChestContentsRarityRule::Capped(tierAmtValue), rules, p,
                                           tierUnlockOverride);
}
int ChestRewardRuleset::MinimumCardCountForRarityUncapped(int chestId, Rarity rarity, int tierAmtValue,
                                                          const MetaRuleset& rules, const Player* p,
                                                          int tierUnlockOverride) const {
  const int unlockTier = tierUnlockOverride == -1 ? tierAmtValue : tierUnlockOverride;
  return GuaranteedCards(GetChestById(chestId), rarity, tierAmtValue, unlockTier, rules, p, Count::AtLeast);
}
int ChestRewardRuleset::MaximumCardCountForRarity(int chestId, Rarity rarity, int tier, const MetaRuleset& rules,
                                                  int tierUnlockOverride) const {
  const int capped = ChestContentsRarityRule::Capped(tier);
  const int unlockTier = tierUnlockOverride == -1 ? capped : tierUnlockOverride;
  return GuaranteedCards(GetChestById(chestId), rarity, capped, unlockTier, rules, nullptr, Count::AtMost);
}

// `cardsGiven` matters only for the base rarity, which takes whatever the others leave.
int ChestCardScalingContentsRule::GetCardCount(int totalCards, int cardsGiven, bool isBase) const {
  // The offset compensates for rounding errors, which would turn 30% of 50 into 16.
  if (!isBase) return lockstep::Truncated<int>(std::ceil(PercentOfTotalCards * float(totalCards) - 0.001f));
  // Rounding up can hand out more than the total: two shares of 50% of 5 cards take 3 each, which
  // leaves -1.
  return std::max(0, totalCards - cardsGiven);
}

// Needs the counts of all additional rarities, not just the requested one, to know what is left
// for the base. With 50 cards and additions of 30% and 5%, these get 15 and 3, and the base gets
// 32. A rarity that is both base and addition gets the sum.
int ChestRewardOptionRule::GetCardCount(Rarity rarity, int totalCards) const {
  int given = 0, ofRarity = 0;
  for (const ChestCardScalingContentsRule& more : AdditionalContents) {
    const int count = more.GetCardCount(totalCards, 0, false);
    given += count;
    if (more.CardRarity == rarity) ofRarity += count;
  }
  return ofRarity + (BaseContents.CardRarity == rarity ? BaseContents.GetCardCount(totalCards, given, true) : 0);
}

// The tutorial's later steps depend on these cards: the first two get enough copies for level 2,
// because the player is asked to upgrade both, and OrcThrasher is to be put into the deck. The
// cards are appended, so call this once per reward.
void ChestReward::CreateTutorialOneCardRewards(const MetaRuleset& rules, const Player&) {
  for (const int id : {CardId::Swordsman, CardId::Fireball})
    if (const MetaCardRule* card = rules.GetCardRule(id))
      CardRewards.push_back({id, card->Rarity, rules.CopiesToReach(id, 2).value_or(0), false});
  if (const MetaCardRule* titan = rules.GetCardRule(CardId::OrcThrasher))
    CardRewards.push_back({CardId::OrcThrasher, titan->Rarity, 0, true});
}

void ChestReward::CreateTutorialTwoCardRewards(const MetaRuleset& rules) {
  for (const int id : {CardId::Sorcerer, CardId::GravityWell})
    if (const MetaCardRule* card = rules.GetCardRule(id)) CardRewards.push_back({id, card->Rarity, 0, true});
}

// Walks through the weights: with 5, 3 and 2, a draw of 6 passes the first option, leaves 1, and
// selects the second. `totalWeight` must be the sum of all weights; if it is larger, the draw can
// pass the last option and yield null. The result points into `options`.
const ChestRewardOptionRule* ChestReward::ChooseAReward(const std::vector<ChestRewardOptionRule>& options,
                                                        int totalWeight, Random& random) {
  int drawn = random.Whole(0, totalWeight);
  for (const ChestRewardOptionRule& option : options) {
    if (option.RewardChance > drawn) return &option;
    drawn -= option.RewardChance;
  }
  return nullptr;
}

// A reward with choices is stored whole, so its gold, gems and certain cards also wait for the
// draft.
void ChestReward::ApplyRewardsToPlayer(Player& player) const {
  if (CardRewardChoices.empty())
    ApplyDraftChoices({}, player);
  else
    player.PendingDraftRewards.push_back(*this);
}

// Each entry of `choices` is the option taken for the pick at that position: 1, 0 grants the first
// card of option 1 and the second card of option 0. The pending list is not touched here, so
// removing the reward from it is up to the caller.
void ChestReward::ApplyDraftChoices(const std::vector<int>& choices, Player& player) const {
  player.PlayerProgress.Gold += Gold;
  player.PlayerProgress.Gems += Gems;
  player.PlayerProgress.CraftingDust += Dust;
  for (size_t pick = 0; pick < choices.size(); ++pick) {
    const auto* option = EntryAt(CardRewardChoices, choices[pick]);
    // The first invalid choice ends the draft, but earlier picks and the certain cards below are
    // still granted.
    if (!option || pick >= option->size()) break;
    Grant((*option)[pick], player);
  }
  for (const CardRewardObject& reward : CardRewards) Grant(reward, player);
}

// Sorts by rarity priority, then by quantity, both ascending. Equal entries keep their order.
void ChestReward::SortRewards(const MetaRuleset&) {
  const auto order = [](const CardRewardObject& a, const CardRewardObject& b) {
    const int first = Priority(a.Rarity), second = Priority(b.Rarity);
    return first != second ? first < second : a.Quantity < b.Quantity;
  };
  std::stable_sort(CardRewards.begin(), CardRewards.end(), order);
  if (CardRewardChoices.empty()) return;

  // Each option contains one card per pick. Sort whole picks, so that the cards of each one stay together.
  auto& options = CardRewardChoices;
  try {
    std::vector<std::vector<CardRewardObject>> picks(options[0].size());
    // `at` raises an error if an option has fewer cards than the first one. Nothing has been
    // written back by then, so the choices keep their order.
    for (size_t pick = 0; pick < picks.size(); ++pick)
      for (const auto& option : options) picks[pick].push_back(option.at(pick));
    // The card of the first option decides where a whole pick goes.
    std::stable_sort(picks.begin(), picks.end(), [&](const auto& a, const auto& b) { return order(a[0], b[0]); });
    for (size_t option = 0; option < options.size(); ++option) {
      options[option].clear();
      for (const auto& pick : picks) options[option].push_back(pick[option]);
    }
  } catch (const std::exception& error) {
    const std::string text =
        Format("CardChoiceException: For chest {0}, at chest tier {1}, with choices {2} and exception {3}", ChestId,
               ChestTier, WriteJson(options), error.what());
    // Sorting the same reward again records the same error only once.
    if (std::find(Errors.begin(), Errors.end(), text) == Errors.end()) Errors.push_back(text);
  }
}

std::string ChestReward::ToString() const { return WriteJson(*this); }
