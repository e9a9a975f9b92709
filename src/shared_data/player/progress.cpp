/*
 * Works out tiers, achievement progress, chest costs and card lookups from a player's progress and
 * the rules. Lookups by id go through FindBy, and entries for achievements and cards are appended
 * only on first use.
 */
#include "shared_data/player/progress.h"

#include <algorithm>

#include "lockstep/math/arithmetic.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

int PlayerProgress::CalculateTier(const MetaRuleset& ruleset, int victoryPoints, int tier) {
  constexpr int LastSheltered = 8;  // above this tier, players are demoted immediately
  int reached = 0;
  while (size_t(reached) < ruleset.TierRules.size() && victoryPoints >= ruleset.TierRules[size_t(reached)]) ++reached;
  // The loop counts the thresholds met, and the tier is the index of the last one. With thresholds
  // 0, 100 and 200, 150 points meet two, giving tier 1.
  reached = std::max(0, reached - 1);
  if (tier > LastSheltered || reached >= tier) return reached;
  // With a threshold of 300 and a loss margin of 50, a sheltered player keeps the tier at 250
  // points and drops at 249.
  return victoryPoints < ValueAt(ruleset.TierRules, tier) - ruleset.TierLossThreshold ? reached : tier;
}

Achievement& PlayerProgress::GetAchievementProgress(AchievementId id) {
  if (Achievement* begun = FindBy(Achievements, &Achievement::AchievementId, id)) return *begun;
  return Append(Achievements, &Achievement::AchievementId, id);
}

AchievementReportPayload PlayerProgress::AddProgressToAchievement(Player& player, const MetaRuleset& ruleset,
                                                                  AchievementId id, int progressAmount) {
  AchievementReportPayload report;
  report.AchievementId = id;
  const AchievementRule* rule = ruleset.GetAchievementRule(id);
  if (!rule) return report;
  ::PlayerProgress& progress = player.PlayerProgress;
  Achievement& achievement = progress.GetAchievementProgress(id);
  if (achievement.Achieved) return report;

  report.NewProgress = report.Succeeded = true;
  // Cuts off the excess: at 8 of 10, adding 5 gives an increment of 2.
  report.Increment = std::min(progressAmount, rule->NumberToComplete - achievement.Progress);
  achievement.Progress += report.Increment;
  if (achievement.Progress < rule->NumberToComplete) return report;

  // Achieved makes later calls return early, so the reward is paid once.
  report.JustCompleted = achievement.Achieved = true;
  report.GemReward = rule->GemReward;
  report.GoldReward = rule->GoldReward;
  progress.Gems += rule->GemReward;
  progress.Gold += rule->GoldReward;
  achievement.Rewarded = rule->GemReward || rule->GoldReward;
  return report;
}

bool PlayerProgress::CanAffordGold(const GoldStoreItemRule& rule) const { return Gems >= rule.GemCost; }

int PlayerProgress::GetChestCost(const MetaRuleset& rules, int chestId) const {
  const ChestContentsRarityRule* chest = rules.GetChestById(chestId);
  if (!chest) return 0;
  // The surcharge is truncated: base 50, factor 0.25 and capped tier 3 give 37.5, so the cost is
  // 87.
  const float more =
      rules.StoreRules.ChestTierCostFactor * float(chest->BaseStoreCost) * float(ChestContentsRarityRule::Capped(Tier));
  return chest->BaseStoreCost + lockstep::Truncated<int>(more);
}

const Card* PlayerProgress::GetCardById(int cardId) const { return FindBy(Cards, &Card::CardId, cardId); }
Card* PlayerProgress::GetCardById(int cardId, bool createNewProgress) {
  Card* card = FindBy(Cards, &Card::CardId, cardId);
  return card || !createNewProgress ? card : &Append(Cards, &Card::CardId, cardId);
}

int PlayerProgress::HighestCardLevel() const {
  int highest = 0;
  for (const Card& card : Cards) highest = std::max(highest, card.Level);
  return highest;
}
