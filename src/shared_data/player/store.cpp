/*
 * Implements the small queries and the reset declared in store.h.
 */
#include "shared_data/player/store.h"

#include "core/record.h"

bool DailyDeal::GrantsCard() const {
  switch (DealType) {
    case DailyDealType::RandomCard:
    case DailyDealType::SpecificCard:
    case DailyDealType::UniversalCard:
    case DailyDealType::MysteryCard:
    case DailyDealType::CardOfTheDay:
      return true;
    default:
      return false;
  }
}

std::string DailyDeal::ToString() const { return WriteJson(*this); }

void CurrentOffer::Clear() {
  // Saved first, because the assignment below resets every member.
  const PromoMode promo = Promo;
  *this = {};
  Promo = promo;
  // The default value 0 means Free, so a cleared offer needs NONE set explicitly.
  Type = OfferPurchaseType::NONE;
}

const CurrentOffer* OfferState::GetCurrentOffer(std::string_view track) const {
  const auto found = CurrentOffers.find(track);
  return found == CurrentOffers.end() ? nullptr : &found->second;
}
