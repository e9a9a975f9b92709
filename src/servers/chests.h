// What players are given: the contents of chests, and anything that does not come from one.
#pragma once

#include <utility>
#include <vector>

#include "servers/realm_state.h"

// Gives a player the contents of a chest. Cards that the player must choose from wait in the record.
ChestReward FillChest(RealmState& realm, int chestId, int tier, Player& player);
// The tiers say how much there is, and how many of the cards are rare.
ChestReward FillChest(RealmState& realm, const ChestContentsRarityRule& rule, int amountTier, int shareTier,
                      Player& player);

struct Goods {
  int gold = 0, gems = 0, dust = 0, runePoints = 0, experience = 0;
  std::vector<std::pair<int, int>> chests = {}, cards = {};  // id and tier, id and number
};
void Give(RealmState& realm, const Goods& goods, Player& player, GenericRewardPayload& reply);  // which lists them

// Counts progress towards three goals of the same kind, of which this is the first; the reply reports them.
void CountForGoals(const MetaRuleset& rules, Player& player, AchievementId first, int progress,
                   std::vector<AchievementReportPayload>& told);
