// The prices and deals of the shop.
#pragma once

#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// The rules below take these only by reference, so declarations are enough and their headers stay
// out of this one.
struct MetaCardRule;
struct MetaRuleset;
struct Player;
struct PlayerProgress;

// GemCost gems buy GoldAmount gold. StoreRule::GetGoldRule looks the entry up by GoldId.
struct GoldStoreItemRule {
  GoldStoreItemId GoldId = {};
  int GemCost = 0;
  int GoldAmount = 0;

  // Written by hand, so a new member needs its own entry to appear in the list.
  static constexpr auto Fields =
      FieldList(Field("GoldId", &GoldStoreItemRule::GoldId), Field("GemCost", &GoldStoreItemRule::GemCost),
                Field("GoldAmount", &GoldStoreItemRule::GoldAmount));
};

struct KingdomStoreItemRule {
  ::KingdomId KingdomId = {};
  int GemCost = 0;

  static constexpr auto Fields =
      FieldList(Field("KingdomId", &KingdomStoreItemRule::KingdomId), Field("GemCost", &KingdomStoreItemRule::GemCost));
};

// An offer that a DailyDealSlotRule can pick. GetDailyDeal reads the level range, rarity, weight
// and purchase limits; GetCardOfTheDayDeal reads just the type and rarity.
struct DailyDealRule {
  DailyDealType Type = {};
  Rarity DealCardRarity = {};
  int SpecificCardId = 0;
  int ChestId = 0;
  int Quantity = 0;
  ::PurchaseType PurchaseType = {};
  int Price = 0;
  // Relative to the other eligible deals of the slot: 2 against 6 gives one chance in four.
  int Weight = 0;
  bool SpecialDeal = false;
  DateTime StartDate;
  DateTime EndDate;
  int DailyDealID = 0;  // 0 if the deal can be repeated at any time
  // Both ends of the level range are included, so a MaxLevel left at 0 shuts out every player from
  // level 1 up.
  int MinLevel = 0;
  int MaxLevel = 0;
  // Counts only for a deal with a nonzero DailyDealID, since past purchases are looked up by that
  // number; 0 means no wait.
  int MinimumInterval = 0;  // minimum number of rotations between two purchases

  // Not a strict order: of two special deals, each comes after the other.
  int CompareTo(const DailyDealRule* compare) const;
  // Puts ordinary deals before special ones and, within each group, heavier before lighter. Equals
  // keep their order.
  static void Sort(std::vector<DailyDealRule>& deals);

  static constexpr auto Fields =
      FieldList(Field("Type", &DailyDealRule::Type), Field("DealCardRarity", &DailyDealRule::DealCardRarity),
                Field("SpecificCardId", &DailyDealRule::SpecificCardId), Field("ChestId", &DailyDealRule::ChestId),
                Field("Quantity", &DailyDealRule::Quantity), Field("PurchaseType", &DailyDealRule::PurchaseType),
                Field("Price", &DailyDealRule::Price), Field("Weight", &DailyDealRule::Weight),
                Field("SpecialDeal", &DailyDealRule::SpecialDeal), Field("StartDate", &DailyDealRule::StartDate),
                Field("EndDate", &DailyDealRule::EndDate), Field("DailyDealID", &DailyDealRule::DailyDealID),
                Field("MinLevel", &DailyDealRule::MinLevel), Field("MaxLevel", &DailyDealRule::MaxLevel),
                Field("MinimumInterval", &DailyDealRule::MinimumInterval));
};

struct DailyDealSlotRule {
  // Neither lookup below reads it: GetDailyDeal tests only the level ranges of the single deals.
  int SlotUnlockLevel = 0;
  // The lookups return pointers into this vector, so changing it while such a pointer is held can
  // leave the pointer dangling.
  OrNull<std::vector<DailyDealRule>> PossibleDailyDeals;

  // These return null if there is no suitable deal.
  const DailyDealRule* GetDailyDeal(const Player& player, const MetaRuleset& rules) const;
  // Takes the first match in list order, whatever its weight, level range or earlier purchases.
  const DailyDealRule* GetCardOfTheDayDeal(const MetaCardRule& cardOfTheDayRule) const;

  static constexpr auto Fields = FieldList(Field("SlotUnlockLevel", &DailyDealSlotRule::SlotUnlockLevel),
                                           Field("PossibleDailyDeals", &DailyDealSlotRule::PossibleDailyDeals));
};

struct StoreRule {
  // The divisor in GemCostForGold; a higher value makes missing gold cheaper.
  int GoldPerGem = 0;
  float OfferCarouselTurnTime = 0;  // in seconds
  OrNull<std::vector<DailyDealSlotRule>> DailyDealSlotRules;
  OrNull<std::vector<GoldStoreItemRule>> GoldItems = Empty;
  OrNull<std::vector<KingdomStoreItemRule>> KingdomItems = Empty;
  int MaxChestsPerDayCN = 0;
  float ChestTierCostFactor = 0;
  // A player whose tier equals this already gets heroic deals.
  int MinimumHeroicOfferTier = 0;
  int DailyDealIDCount = 0;

  int GemCostForGold(int gold) const;
  // The price in gems of the missing gold.
  int GemsRequiredForGoldBalance(int cost, const PlayerProgress& progress) const;
  const GoldStoreItemRule* GetGoldRule(int itemID) const;

  static constexpr auto Fields = FieldList(
      Field("GoldPerGem", &StoreRule::GoldPerGem), Field("OfferCarouselTurnTime", &StoreRule::OfferCarouselTurnTime),
      Field("DailyDealSlotRules", &StoreRule::DailyDealSlotRules), Field("GoldItems", &StoreRule::GoldItems),
      Field("KingdomItems", &StoreRule::KingdomItems), Field("MaxChestsPerDayCN", &StoreRule::MaxChestsPerDayCN),
      Field("ChestTierCostFactor", &StoreRule::ChestTierCostFactor),
      Field("MinimumHeroicOfferTier", &StoreRule::MinimumHeroicOfferTier),
      Field("DailyDealIDCount", &StoreRule::DailyDealIDCount));
};

struct LimitedCardBundleRule {
  int CardId = 0;
  DateTime UTCStartSale;
  DateTime UTCEndSale;
  bool isNewCard = false;

  static constexpr auto Fields = FieldList(
      Field("CardId", &LimitedCardBundleRule::CardId), Field("UTCStartSale", &LimitedCardBundleRule::UTCStartSale),
      Field("UTCEndSale", &LimitedCardBundleRule::UTCEndSale), Field("isNewCard", &LimitedCardBundleRule::isNewCard));
};
