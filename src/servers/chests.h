// What players are given: the contents of chests, and anything that does not come from one.
#pragma once

#include <utility>
#include <vector>

#include "servers/realm_state.h"

// Gives a player the contents of a chest. Cards to choose from stay in the player's record until the choice is made.
ChestReward FillChest(RealmState& realm, int chestId, int tier, Player& player);
// `amountTier` decides how much the chest contains, and `shareTier` how many of the cards are rare.
ChestReward FillChest(RealmState& realm, const ChestContentsRarityRule& rule, int amountTier, int shareTier,
                      Player& player);

// Pays for the goals of the levels that the player has reached, and opens the shop's deals for them. To be called after
// anything that may have added experience; it also makes up for what an earlier call has missed. Goals that change are
// added to `changed`.
void RewardLevel(RealmState& realm, Player& player, std::vector<AchievementReportPayload>& changed);

void OpenDeals(RealmState& realm, Player& player);  // those in the shop that the player's level no longer locks

struct Handout {
  int gold = 0, gems = 0, dust = 0, runePoints = 0, experience = 0;
  std::vector<std::pair<int, int>> chests = {}, cards = {};  // id and tier, id and number
};
bool CanGive(const MetaRuleset& rules, const Handout& gift);  // false if one of its cards or chests has been withdrawn
void Give(RealmState& realm, const Handout& gift, Player& player, GenericRewardPayload& reply);  // and lists them there

// Counts progress towards three goals of the same kind, beginning with `first`. Those that change are added to
// `changed`.
void CountForGoals(const MetaRuleset& rules, Player& player, AchievementId first, int progress,
                   std::vector<AchievementReportPayload>& changed);
