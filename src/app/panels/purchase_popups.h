// What to do when a price is too high:
//
//   SellForGold(*buy, [=](bool useGems) { PurchaseDailyDealWebRequest::Send(slot, rotation, useGems, Asks(*buy)); });
#pragma once

#include "ui/kit/buttons.h"
#include "ui/kit/popup.h"

// A button with a price in gold. The player can pay a missing amount in gems; if there are too few, `BuildNoGems`
// opens.
void SellForGold(kit::PushButton& button, std::function<void(bool useGems)> buy);
Ref<kit::Popup> BuildNoGems(Site at, int64_t missing);  // leads to where gems can be won; `missing` 0: unknown
