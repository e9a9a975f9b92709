// Rewards that have been won but not revealed yet. The device remembers them, so that they are still shown after a
// restart or a lost connection. Chests with a choice of cards are kept in the player's record instead.
#pragma once

#include <vector>

#include "shared_data/rules/chest_rules.h"

namespace UnseenRewards {

void Store(const std::vector<ChestReward>& rewards);     // for cards without a chest, the chest's id is 0
std::vector<ChestReward> Stored();                       // by this player
ChestReward Remaining(ChestReward reward, size_t seen);  // without the first `seen` cards

}  // namespace UnseenRewards
