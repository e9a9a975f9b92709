// What has been won, but not been turned over yet. The device remembers it, so that it is still shown after a restart
// or a lost line. Chests from which the player has still to choose wait in his record instead.
#pragma once

#include <vector>

#include "shared_data/rules/chest_rules.h"

namespace UnseenRewards {

void Keep(const std::vector<ChestReward>& rewards);  // cards that came without a chest have the chest 0
std::vector<ChestReward> Kept();                     // by this player
ChestReward Rest(ChestReward reward, size_t seen);   // when so many of its cards have been turned

}  // namespace UnseenRewards
