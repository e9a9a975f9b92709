// The shop.
#pragma once

#include <string>

#include "session/gains.h"
#include "shared_data/rules/enums.h"

struct PurchaseGoldWebRequest {
  static void Send(GoldStoreItemId item, Asker asker);
};

struct PurchaseChestWebRequest {
  // Shows the chest at once, without waiting for the server.
  static void Send(int chestId, Asker asker);
};

struct PurchaseDailyDealWebRequest {
  static void Send(int slot, int rotation, bool useGems, Asker asker);
};

struct PurchaseOfferWebRequest {
  // verificationData travels in the form, the other values in the address.
  static void Send(const std::string& track, const std::string& offer, const std::string& verificationData,
                   bool spendGems, Asker asker);
};

struct FetchStoreContentsWebRequest {
  static void Send();
};

struct CheckNewOffersRequest {
  // Does nothing while an earlier check is still under way.
  static void Send();
};
