// The shop.
#pragma once

#include <string>

#include "engine/object/ref.h"
#include "shared_data/rules/enums.h"

class ISpecialOfferUI;

struct PurchaseGoldWebRequest {
  static void Send(GoldStoreItemId item);
};

struct PurchaseChestWebRequest {
  static void Send(int chestId);
};

struct PurchaseDailyDealWebRequest {
  static void Send(int slot, int rotation, bool useGems);
};

struct PurchaseOfferWebRequest {
  static void Send(const std::string& track, const std::string& offer, const std::string& verificationData,
                   Ref<ISpecialOfferUI> offerSource, bool spendGems);
};

struct FetchStoreContentsWebRequest {
  static void Send();
};

struct CheckNewOffersRequest {
  static void Send();
  static inline bool OfferInRoute = false;  // cleared by whoever shows the offers, once he has read them anew
};
