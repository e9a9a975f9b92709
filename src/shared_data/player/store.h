// The shop as one player sees it, and its history.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// Describes the shop's daily deals, the limits on refreshing them, and the special offers shown to
// a player. StoreContents holds the current deals and discounts, while PlayerStoreHistory
// remembers earlier rotations. Offers are kept separately: OfferState maps each track to its
// current and previous CurrentOffer and keeps a list of counters per offer. An offer can be
// cleared while its map entry remains, so finding an entry does not prove that there is something
// to sell.
struct DailyDeal {
  ::PurchaseType PurchaseType = {};
  DailyDealType DealType = {};
  int CardId = 0;
  int Quantity = 0;
  int DisplayUnlockLevel = 0;  // displayed instead of the deal while the slot is locked
  int Price = 0;
  int ChestId = 0;
  int ChestPrestigeTier = 0;
  bool Purchased = false;
  bool Locked = false;
  int DailyDealID = 0;

  bool GrantsCard() const;
  std::string ToString() const;

  // The last entry points to a method, not to a data member. GrantsCard is therefore worked out
  // from DealType whenever it is read, and has no stored value that could disagree with it.
  static constexpr auto Fields =
      FieldList(Field("PurchaseType", &DailyDeal::PurchaseType), Field("DealType", &DailyDeal::DealType),
                Field("CardId", &DailyDeal::CardId), Field("Quantity", &DailyDeal::Quantity),
                Field("DisplayUnlockLevel", &DailyDeal::DisplayUnlockLevel), Field("Price", &DailyDeal::Price),
                Field("ChestId", &DailyDeal::ChestId), Field("ChestPrestigeTier", &DailyDeal::ChestPrestigeTier),
                Field("Purchased", &DailyDeal::Purchased), Field("Locked", &DailyDeal::Locked),
                Field("DailyDealID", &DailyDeal::DailyDealID), Field("GrantsCard", &DailyDeal::GrantsCard));
};

struct StoreContents {
  OrNull<std::vector<DailyDeal>> DailyDeals;
  OrNull<std::vector<int>> ChestTypesBought;
  DateTime NextStoreRotation;
  int RotationCount = 0;
  // An entry of 80 makes a chest with a full price of 500 cost 400, so a smaller number is a
  // bigger discount.
  OrNull<std::map<std::string, int>> ChestDiscounts;  // name -> percentage of the full price; no discount if below 1
  OrNull<std::map<std::string, int>> GoldDiscounts;
  int RezoroRad = 0;  // if not 0, only the server checks whether the player has enough gems

  static constexpr auto Fields = FieldList(
      Field("DailyDeals", &StoreContents::DailyDeals), Field("ChestTypesBought", &StoreContents::ChestTypesBought),
      Field("NextStoreRotation", &StoreContents::NextStoreRotation),
      Field("RotationCount", &StoreContents::RotationCount), Field("ChestDiscounts", &StoreContents::ChestDiscounts),
      Field("GoldDiscounts", &StoreContents::GoldDiscounts), Field("RezoroRad", &StoreContents::RezoroRad));
};

// By default no refresh is allowed and none are left, so a state that was never filled in does not
// offer one.
struct PlayerStoreDealState {
  bool CanRefreshDeals = false;
  DateTime LastTimePlayerRefreshedDeals;
  int NumberOfDealRefreshesLeftToday = 0;
  int GemCostToRefreshDeals = 0;
  int TierToUnlockFeature = 0;

  static constexpr auto Fields =
      FieldList(Field("CanRefreshDeals", &PlayerStoreDealState::CanRefreshDeals),
                Field("LastTimePlayerRefreshedDeals", &PlayerStoreDealState::LastTimePlayerRefreshedDeals),
                Field("NumberOfDealRefreshesLeftToday", &PlayerStoreDealState::NumberOfDealRefreshesLeftToday),
                Field("GemCostToRefreshDeals", &PlayerStoreDealState::GemCostToRefreshDeals),
                Field("TierToUnlockFeature", &PlayerStoreDealState::TierToUnlockFeature));
};

struct PlayerStoreHistory {
  int HistoricalStoreDay = 0;
  OrNull<std::map<Rarity, std::vector<int>>> ShownCards;
  OrNull<std::map<int, int>> LastRotationPurchasedDeal;  // indexed by DailyDealID

  static constexpr auto Fields =
      FieldList(Field("HistoricalStoreDay", &PlayerStoreHistory::HistoricalStoreDay),
                Field("ShownCards", &PlayerStoreHistory::ShownCards),
                Field("LastRotationPurchasedDeal", &PlayerStoreHistory::LastRotationPurchasedDeal));
};

// One offer on one track, with its texts, price and dates. A default-constructed offer has Type
// Free, while a cleared one has NONE, so the two are not equivalent.
struct CurrentOffer {
  enum class PromoMode : int { None, Tab, GoStore, PopUp };
  // Counts down to nothing, End, DropAfter or KeepUntil.
  enum class OfferTimerMode : int { Off, End, Maximum, Minimum };
  // The values are Free 0, Gem 2, Coin 3 and NONE 4, with 1 unused. Inserting an enumerator before
  // the end would renumber the later ones and change the meaning of stored numbers.
  enum class OfferPurchaseType : int { Free, Gem = 2, Coin, NONE };

  OrNull<std::string> Offer;  // empty if there is no offer
  OrNull<std::string> Track;
  // Without a value the offer has no end date, which is different from an end date equal to the
  // default DateTime.
  std::optional<DateTime> End;
  OrNull<std::string> ImageURL;
  OrNull<std::string> ButtonText;
  PromoMode Promo = {};
  // Maximum selects DropAfter and Minimum selects KeepUntil. Each of these dates is optional, so
  // check that the selected one has a value before counting down to it.
  OfferTimerMode TimerMode = {};
  OfferPurchaseType Type = {};
  // Only meaningful together with Type: 100 with Gem is a price of 100 gems, and 100 with Coin is
  // 100 coins.
  int quantity = 0;  // the price
  DateTime StartRun;
  std::optional<DateTime> KeepUntil;
  std::optional<DateTime> DropAfter;
  OrNull<std::string> Rules;
  OrNull<std::string> Debug;

  // Resets everything except Promo, including Offer and Track. It does not touch the map that
  // holds the offer, so GetCurrentOffer still returns a pointer to the cleared entry.
  void Clear();

  static constexpr auto Fields =
      FieldList(Field("Offer", &CurrentOffer::Offer), Field("Track", &CurrentOffer::Track),
                Field("End", &CurrentOffer::End), Field("ImageURL", &CurrentOffer::ImageURL),
                Field("ButtonText", &CurrentOffer::ButtonText), Field("Promo", &CurrentOffer::Promo),
                Field("TimerMode", &CurrentOffer::TimerMode), Field("Type", &CurrentOffer::Type),
                Field("quantity", &CurrentOffer::quantity), Field("StartRun", &CurrentOffer::StartRun),
                Field("KeepUntil", &CurrentOffer::KeepUntil), Field("DropAfter", &CurrentOffer::DropAfter),
                Field("Rules", &CurrentOffer::Rules), Field("Debug", &CurrentOffer::Debug));
};

struct OfferHistory {
  OrNull<std::string> Offer;
  int Seen = 0;
  int Bought = 0;
  DateTime FirstSeen;
  DateTime LastSeen;
  DateTime LastBought;
  int SeenSameDay = 0;
  int BoughtSameDay = 0;
  int BoughtSameRun = 0;
  int SeenSameSession = 0;
  int BoughtSameSession = 0;

  static constexpr auto Fields = FieldList(
      Field("Offer", &OfferHistory::Offer), Field("Seen", &OfferHistory::Seen), Field("Bought", &OfferHistory::Bought),
      Field("FirstSeen", &OfferHistory::FirstSeen), Field("LastSeen", &OfferHistory::LastSeen),
      Field("LastBought", &OfferHistory::LastBought), Field("SeenSameDay", &OfferHistory::SeenSameDay),
      Field("BoughtSameDay", &OfferHistory::BoughtSameDay), Field("BoughtSameRun", &OfferHistory::BoughtSameRun),
      Field("SeenSameSession", &OfferHistory::SeenSameSession),
      Field("BoughtSameSession", &OfferHistory::BoughtSameSession));
};

struct OfferState {
  static constexpr int OfferTracks = 3;

  // std::less<> allows a lookup with a string_view directly, without building a temporary
  // std::string for the key.
  OrNull<std::map<std::string, CurrentOffer, std::less<>>> CurrentOffers = Empty;  // indexed by track
  OrNull<std::map<std::string, CurrentOffer, std::less<>>> PreviousOffers = Empty;
  // The leading :: names the type, because the member of the same name hides it inside this
  // struct.
  OrNull<std::vector<::OfferHistory>> OfferHistory = Empty;

  // The pointer refers to the entry in CurrentOffers. Adding other tracks leaves it valid, but
  // erasing this entry or destroying the OfferState does not, so it should not be kept for long.
  const CurrentOffer* GetCurrentOffer(std::string_view track) const;  // null if the track has no offer

  static constexpr auto Fields =
      FieldList(Field("CurrentOffers", &OfferState::CurrentOffers),
                Field("PreviousOffers", &OfferState::PreviousOffers), Field("OfferHistory", &OfferState::OfferHistory));
};
