// Hands out the rewards in a reply: first they are announced as a gain, then the record that includes them is applied.
#pragma once

#include "replies/reward_payloads.h"
#include "session/gains.h"
#include "webapi/web_api_request.h"

Gain GainOf(const GenericRewardPayload& reward);  // including the contents of its chests
void TakeReward(const GenericRewardPayload& reward, const Asker& asker);

// A chest appears when it is requested, and waits for its contents.
void ShowChest(int chestId);
bool TakeChest(const ChestOpenPayload& chest, const Asker& asker);  // false: it stays closed; the player knows why
std::function<void()> ClosesChest();                                // for a request without an answer

// After a lost reply, the difference between two records tells what the player has won.
ChestReward RewardBetween(const Player& before, const Player& now);
using RecordsShow = std::function<bool(const Player& before, const Player& now)>;
Recovery RecoversReward(const Asker& asker, RecordsShow collected);
Recovery RecoversChest(int chestId, const Asker& asker, RecordsShow opened);
