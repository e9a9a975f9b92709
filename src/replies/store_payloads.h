// Replies of the shop.
#pragma once

#include <string>

#include "replies/reward_payloads.h"

// Reports what a purchase in the shop cost and what it brought. Daily deals and offers extend
// GenericRewardPayload, so they can bring a mix of currencies, chests and cards, while the other
// replies extend APIPlayerPayload directly and declare the few results they need. NewStoreContent
// is just a flag: none of the fields declared here holds the shop's new content.
struct PurchaseGoldPayload : APIPlayerPayload {
  bool Succeeded = false;
  int GoldAmount = 0;
  bool NewStoreContent = false;
  int gemsSpent = 0;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("Succeeded", &PurchaseGoldPayload::Succeeded), Field("GoldAmount", &PurchaseGoldPayload::GoldAmount),
      Field("NewStoreContent", &PurchaseGoldPayload::NewStoreContent),
      Field("gemsSpent", &PurchaseGoldPayload::gemsSpent));
};

// Keeps costs and gains apart. A deal that costs 50 gold and brings 20 gems would have a goldSpent
// of 50 and an inherited GemsAwarded of 20, and no field holds the difference.
struct PurchaseDailyDealPayload : GenericRewardPayload {
  bool Succeeded = false;
  bool NewStoreContent = false;
  int gemsSpent = 0;
  int goldSpent = 0;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields =
      FieldList<GenericRewardPayload>(Field("Succeeded", &PurchaseDailyDealPayload::Succeeded),
                                      Field("NewStoreContent", &PurchaseDailyDealPayload::NewStoreContent),
                                      Field("gemsSpent", &PurchaseDailyDealPayload::gemsSpent),
                                      Field("goldSpent", &PurchaseDailyDealPayload::goldSpent),
                                      Field("ErrorMessage", &PurchaseDailyDealPayload::ErrorMessage));
};

// Unlike a daily deal, this has no fields for gems or gold spent, so code that handles both cannot
// expect a price in the shared base.
struct PurchaseOfferPayload : GenericRewardPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields = FieldList<GenericRewardPayload>(
      Field("Succeeded", &PurchaseOfferPayload::Succeeded), Field("ErrorMessage", &PurchaseOfferPayload::ErrorMessage));
};

struct PurchaseCardPayload : APIPlayerPayload {
  bool Succeeded = false;
  int PurchasedCard = 0;
  int NewCardCount = 0;
  bool NewStoreContent = false;
  // The two currencies have separate fields, so code that reports the cost has to look at both.
  int gemsSpent = 0;
  int goldSpent = 0;
  int goldValue = 0;
  int quantity = 0;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("Succeeded", &PurchaseCardPayload::Succeeded), Field("PurchasedCard", &PurchaseCardPayload::PurchasedCard),
      Field("NewCardCount", &PurchaseCardPayload::NewCardCount),
      Field("NewStoreContent", &PurchaseCardPayload::NewStoreContent),
      Field("gemsSpent", &PurchaseCardPayload::gemsSpent), Field("goldSpent", &PurchaseCardPayload::goldSpent),
      Field("goldValue", &PurchaseCardPayload::goldValue), Field("quantity", &PurchaseCardPayload::quantity));
};

struct RefreshDealsPayload : APIPlayerPayload {
  bool Succeeded = false;
  int GoldAward = 0;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Succeeded", &RefreshDealsPayload::Succeeded),
                                                             Field("GoldAward", &RefreshDealsPayload::GoldAward));
};

// There is no Succeeded flag, so false means only that no new content is announced, not that the
// request failed.
struct StoreContentsPayload : APIPlayerPayload {
  bool NewStoreContent = false;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("NewStoreContent", &StoreContentsPayload::NewStoreContent));
};
