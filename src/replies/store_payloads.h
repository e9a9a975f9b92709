// Replies of the shop.
#pragma once

#include <string>

#include "replies/reward_payloads.h"

struct PurchaseGoldPayload : APIPlayerPayload {
  bool Succeeded = false;
  int GoldAmount = 0;
  bool NewStoreContent = false;
  int gemsSpent = 0;

  static constexpr auto Fields = FieldList(
      Field("Succeeded", &PurchaseGoldPayload::Succeeded), Field("GoldAmount", &PurchaseGoldPayload::GoldAmount),
      Field("NewStoreContent", &PurchaseGoldPayload::NewStoreContent),
      Field("gemsSpent", &PurchaseGoldPayload::gemsSpent), Field("Player", &PurchaseGoldPayload::Player));
};

struct PurchaseDailyDealPayload : GenericRewardPayload {
  bool Succeeded = false;
  bool NewStoreContent = false;
  int gemsSpent = 0;
  int goldSpent = 0;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields = FieldList(Field("Succeeded", &PurchaseDailyDealPayload::Succeeded),
                                           Field("NewStoreContent", &PurchaseDailyDealPayload::NewStoreContent),
                                           Field("gemsSpent", &PurchaseDailyDealPayload::gemsSpent),
                                           Field("goldSpent", &PurchaseDailyDealPayload::goldSpent),
                                           Field("ErrorMessage", &PurchaseDailyDealPayload::ErrorMessage),
                                           Field("GoldAwarded", &PurchaseDailyDealPayload::GoldAwarded),
                                           Field("GemsAwarded", &PurchaseDailyDealPayload::GemsAwarded),
                                           Field("DustAwarded", &PurchaseDailyDealPayload::DustAwarded),
                                           Field("RunesAwarded", &PurchaseDailyDealPayload::RunesAwarded),
                                           Field("ChestPayloads", &PurchaseDailyDealPayload::ChestPayloads),
                                           Field("CardPayloads", &PurchaseDailyDealPayload::CardPayloads),
                                           Field("AchievementPayloads", &PurchaseDailyDealPayload::AchievementPayloads),
                                           Field("Player", &PurchaseDailyDealPayload::Player));
};

struct PurchaseOfferPayload : GenericRewardPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields = FieldList(Field("Succeeded", &PurchaseOfferPayload::Succeeded),
                                           Field("ErrorMessage", &PurchaseOfferPayload::ErrorMessage),
                                           Field("GoldAwarded", &PurchaseOfferPayload::GoldAwarded),
                                           Field("GemsAwarded", &PurchaseOfferPayload::GemsAwarded),
                                           Field("DustAwarded", &PurchaseOfferPayload::DustAwarded),
                                           Field("RunesAwarded", &PurchaseOfferPayload::RunesAwarded),
                                           Field("ChestPayloads", &PurchaseOfferPayload::ChestPayloads),
                                           Field("CardPayloads", &PurchaseOfferPayload::CardPayloads),
                                           Field("AchievementPayloads", &PurchaseOfferPayload::AchievementPayloads),
                                           Field("Player", &PurchaseOfferPayload::Player));
};

struct PurchaseCardPayload : APIPlayerPayload {
  bool Succeeded = false;
  int PurchasedCard = 0;
  int NewCardCount = 0;
  bool NewStoreContent = false;
  int gemsSpent = 0;
  int goldSpent = 0;
  int goldValue = 0;
  int quantity = 0;

  static constexpr auto Fields = FieldList(
      Field("Succeeded", &PurchaseCardPayload::Succeeded), Field("PurchasedCard", &PurchaseCardPayload::PurchasedCard),
      Field("NewCardCount", &PurchaseCardPayload::NewCardCount),
      Field("NewStoreContent", &PurchaseCardPayload::NewStoreContent),
      Field("gemsSpent", &PurchaseCardPayload::gemsSpent), Field("goldSpent", &PurchaseCardPayload::goldSpent),
      Field("goldValue", &PurchaseCardPayload::goldValue), Field("quantity", &PurchaseCardPayload::quantity),
      Field("Player", &PurchaseCardPayload::Player));
};

struct RefreshDealsPayload : APIPlayerPayload {
  bool Succeeded = false;
  int GoldAward = 0;

  static constexpr auto Fields =
      FieldList(Field("Succeeded", &RefreshDealsPayload::Succeeded),
                Field("GoldAward", &RefreshDealsPayload::GoldAward), Field("Player", &RefreshDealsPayload::Player));
};

struct StoreContentsPayload : APIPlayerPayload {
  bool NewStoreContent = false;

  static constexpr auto Fields = FieldList(Field("NewStoreContent", &StoreContentsPayload::NewStoreContent),
                                           Field("Player", &StoreContentsPayload::Player));
};
