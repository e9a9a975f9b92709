/*
 * Fills chests with random rewards and hands out gifts, entering both in the player's record and
 * in what the client is shown. Give adds currencies, experience and cards first, then lets
 * RewardLevel count the levels reached, and fills the chests last. FillChest draws gold, gems,
 * dust and cards, sets some cards aside as choices, and applies the rest to the player itself, so
 * callers must not add them again.
 */
#include "servers/chests.h"

#include <algorithm>

#include "servers/refused.h"
#include "shared_data/player/level_goals.h"
#include "shared_data/rules/find.h"

namespace {

// The cards of a rarity that the player can find, including new ones. While there are none, a chest of a higher tier
// that promises some contains the first ones to come.
std::vector<int> KindsOf(Rarity rarity, int chestTier, const Player& player, const MetaRuleset& rules) {
  std::vector<int> kinds;
  // With a player of tier 3 and a chest of tier 5, tiers 3, 4 and 5 are tried until one has cards.
  // The player's own tier is tried even if the chest's is lower.
  int tier = player.PlayerProgress.Tier;
  do {
    for (const MetaCardRule& card : rules.Cards)
      if (card.Rarity == rarity && card.AvailableTier <= tier &&
          rules.DoesCardDropInChest(card.CardId, DateTime::UtcNow()))
        kinds.push_back(card.CardId);
  } while (kinds.empty() && ++tier <= chestTier);
  return kinds;
}

std::vector<CardRewardObject> DrawCards(const ChestContentsRarityRule& rule, int amountTier, int shareTier,
                                        const Player& player, const MetaRuleset& meta, Random& random) {
  std::vector<CardRewardObject> piles;
  // Unknown cards and empty piles are left out. Whether a card is new is judged before the chest
  // is applied to the player.
  const auto add = [&](int cardId, int count) {
    const MetaCardRule* card = meta.GetCardRule(cardId);
    if (card && count > 0) piles.push_back({cardId, card->Rarity, count, !player.HasCard(cardId)});
  };
  // The draw is from 0 to 99, so a chance of 30 succeeds 30 times in 100. These cards and the
  // fixed ones come on top of the chest's total.
  for (const BonusCardAward& award : rule.BonusCardAwards)
    if (random.Whole(0, 100) < award.IntChance) add(award.CardId, award.CardQuantity);
  for (const BonusCardAward& award : rule.FixedCardAwards) add(award.CardId, award.CardQuantity);

  // The rarest cards come first; the most common ones fill the rest of the chest.
  const CardShares cards = rule.SharesOf(amountTier, shareTier, meta, &player);
  const int last = int(cards.rest);
  int left = cards.total;
  // If a rarity has no cards to find, nothing is taken from left, so its share passes down to the
  // more common ones.
  for (int priority = int(RarityPriority::MAX) - 1; priority >= last && left > 0; --priority) {
    std::vector<int> kinds = KindsOf(SharedConstants::ToRarity(priority), shareTier, player, meta);
    const float share = cards.shares[size_t(priority)];
    // A share of 2.3 gives 2 cards, and a third with a chance of 0.3.
    int count = priority == last ? left : std::min(left, int(share) + random.Chance(share - float(int(share))));
    // The last rarity is split into as many piles as are missing: if 4 different cards are
    // promised and 1 pile exists, 3 more.
    int wanted = priority == last ? std::max(1, rule.MinUniqueCardCount - int(piles.size())) : 1;
    for (; count > 0 && !kinds.empty(); --wanted) {
      // Ten cards in 3 piles become 3, 3 and 4. The last pile, or the last kind left, takes all
      // that remain, so none are lost.
      const int pile = wanted <= 1 || kinds.size() == 1 ? count : std::max(1, count / wanted);
      add(random.TakeFrom(kinds), pile);
      count -= pile, left -= pile;
    }
  }
  return piles;
}

}  // namespace

// Lets a caller check a gift as a whole beforehand, as Give silently skips cards and chests that
// the rules do not know.
bool CanGive(const MetaRuleset& rules, const Handout& gift) {
  return std::ranges::all_of(gift.cards, [&](const auto& card) { return rules.GetCardRule(card.first) != nullptr; }) &&
         std::ranges::all_of(gift.chests,
                             [&](const auto& chest) { return rules.GetChestById(chest.first) != nullptr; });
}

void Give(RealmState& realm, const Handout& gift, Player& player, GenericRewardPayload& reply) {
  PlayerProgress& purse = player.PlayerProgress;
  purse.Gold += gift.gold, reply.GoldAwarded += gift.gold;
  purse.Gems += gift.gems, reply.GemsAwarded += gift.gems;
  purse.CraftingDust += gift.dust, reply.DustAwarded += gift.dust;
  player.Season.RunePoints += gift.runePoints, reply.RunesAwarded += gift.runePoints;
  player.AddExperience(realm.meta, gift.experience);
  for (const auto& [cardId, count] : gift.cards) {
    const MetaCardRule* rule = realm.meta.GetCardRule(cardId);
    if (!rule || count < 1) continue;
    // Must come before the card is added below, or it would no longer count as new.
    reply.CardPayloads.push_back({cardId, rule->Rarity, count, !player.HasCard(cardId)});
    Card& card = *player.GetCardById(cardId, true);
    card.Quantity += count, card.TotalReceived += count;
  }
  // After the experience, which may have raised the level.
  RewardLevel(realm, player, reply.AchievementPayloads);
  for (const auto& [chestId, tier] : gift.chests) {
    if (!realm.meta.GetChestById(chestId)) continue;
    ChestOpenPayload& chest = reply.ChestPayloads.emplace_back();
    chest.ChestId = chestId, chest.Tier = tier, chest.Succeeded = true;
    chest.Reward = FillChest(realm, chestId, tier, player);
  }
}

// Goes through all goals up to the player's level, not just the newest, so several levels gained
// at once are covered. Only goals that moved are reported.
void RewardLevel(RealmState& realm, Player& player, std::vector<AchievementReportPayload>& changed) {
  for (const LevelGoal& goal : LevelGoals)
    if (player.PlayerProgress.Level >= goal.level) {
      const auto report = player.PlayerProgress.AddProgressToAchievement(player, realm.meta, goal.id, 1);
      if (report.NewProgress) changed.push_back(report);
    }
  OpenDeals(realm, player);
}

// The goal's three steps have consecutive ids, starting with first, and each receives the same
// progress. Zero or less changes nothing.
void CountForGoals(const MetaRuleset& rules, Player& player, AchievementId first, int progress,
                   std::vector<AchievementReportPayload>& changed) {
  for (int step = 0; step < 3 && progress > 0; ++step) {
    const auto id = AchievementId(int(first) + step);
    const auto report = player.PlayerProgress.AddProgressToAchievement(player, rules, id, progress);
    if (report.NewProgress) changed.push_back(report);
  }
}

ChestReward FillChest(RealmState& realm, int chestId, int tier, Player& player) {
  const ChestContentsRarityRule* rule = realm.meta.GetChestById(chestId);
  if (!rule) throw Refused(400, "no such chest");
  const auto capped = &ChestContentsRarityRule::Capped;
  // The amounts follow the chest's tier, but in a prestige chest the rarities and kinds of cards
  // follow the player's.
  const int shareTier = realm.meta.IsPrestigeChest(chestId) ? player.PlayerProgress.Tier : tier;
  ChestReward reward = FillChest(realm, *rule, capped(tier), capped(shareTier), player);
  // The other overload has noted the capped tier; the client is told the one that was asked for.
  reward.ChestTier = tier;
  return reward;
}

ChestReward FillChest(RealmState& realm, const ChestContentsRarityRule& rule, int amountTier, int shareTier,
                      Player& player) {
  ChestReward reward;
  reward.ChestId = rule.ChestId;
  reward.ChestTier = amountTier;
  reward.Gold =
      realm.random.Whole(rule.GoldMinForTierUncapped(amountTier), rule.GoldMaxForTierUncapped(amountTier) + 1);
  if (realm.random.Chance(rule.GemsChance)) reward.Gems = rule.GemsForTierUncapped(amountTier);
  if (realm.random.Chance(rule.DustChance)) reward.Dust = rule.DustForTier(amountTier);
  reward.CardRewards = DrawCards(rule, amountTier, shareTier, player, realm.meta, realm.random);
  // Each draft turns one pile into a choice between it and another card of the same rarity and
  // number. The two lists run in parallel: entry 0 of both belongs to the first draft.
  for (int draft = 0; draft < rule.Drafts && !reward.CardRewards.empty(); ++draft) {
    const CardRewardObject pile = realm.random.TakeFrom(reward.CardRewards);
    CardRewardObject other = pile;
    std::vector<int> kinds = KindsOf(pile.Rarity, shareTier, player, realm.meta);
    std::erase(kinds, pile.CardId);
    // If the rarity has no other card, both choices are the same.
    if (!kinds.empty()) other.CardId = realm.random.TakeFrom(kinds), other.NewCard = !player.HasCard(other.CardId);
    reward.CardRewardChoices.resize(2);
    reward.CardRewardChoices[0].push_back(pile), reward.CardRewardChoices[1].push_back(other);
  }
  reward.SortRewards(realm.meta);
  reward.ApplyRewardsToPlayer(player);  // except cards to choose from, which stay in the record until then
  return reward;
}
