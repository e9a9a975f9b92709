// What a reply hands out: it is told as a gain, and then the record is taken up that has it.
#pragma once

#include "replies/reward_payloads.h"
#include "session/gains.h"

Gain GainOf(const GenericRewardPayload& reward);  // with all that is in its chests
void TakeReward(const GenericRewardPayload& reward, const Asker& asker);

// A chest stands there from the moment it is asked for, and waits for what it holds.
void ShowChest(int chestId);
bool TakeChest(const ChestOpenPayload& chest, const Asker& asker);  // false: it stays shut, and he hears why
std::function<void()> ClosesChest();                                // no answer has come
