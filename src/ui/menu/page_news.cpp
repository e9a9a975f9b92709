/*
 * Recomputes the footer's marks and callouts whenever the session, the open page or the special
 * offers change. What was seen is written to the session's store during the same pass that
 * compares against it, so being on a page clears its mark at once.
 */
#include "ui/menu/page_news.h"

#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/menu/shop/special_offers.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

using kit::Tab;

void PageNews::WhenCreated() {
  Listen(Session::Now()->changed, &PageNews::Refresh);
  Listen(menu->pager->turned, [this](int) { Refresh(); });
  if (SpecialOffers* offers = SpecialOffers::Now()) Listen(offers->changed, &PageNews::Refresh);
  Refresh();
}

void PageNews::Refresh() {
  menu->footer->News(Tab::Decks).count = CardsThatCanGrow(CardType::Spell) + CardsThatCanGrow(CardType::Troop);
  if (Session::Now()->offlineMode) return;
  RefreshShop();
  RefreshChallenges();
}

void PageNews::RefreshShop() {
  const Session& session = *Session::Now();
  Preferences& store = session.TheStore();
  const int rotation = session.player->StoreContents.RotationCount;
  // Must precede the comparison at the end: on the shop page both numbers are then equal and the
  // mark goes out.
  if (IsAt(Tab::Shop)) store.Set("StoreRotation", rotation);
  bool calls = false;
  for (const SpecialOffers::Shown& shown : SpecialOffers::Now()->shown) {
    const std::string key = "LastSpecialOfferStore_" + shown.offer.Track;
    // The last offer seen is remembered per track, so a new offer in one track calls even if the
    // others are known.
    if (shown.offer.Promo != CurrentOffer::PromoMode::Tab || store.GetText(key) == shown.offer.Offer) continue;
    IsAt(Tab::Shop) ? store.Set(key, std::string(shown.offer.Offer)) : void(calls = true);
  }
  specialShopOffer.Show(*menu, calls);
  // The callout takes precedence: with rotation 7 stored and 8 current the count is 1, but 0 while
  // an offer calls.
  menu->footer->News(Tab::Shop).count = !calls && store.GetInt("StoreRotation") != rotation;
}

void PageNews::RefreshChallenges() {
  if (IsAt(Tab::Challenges)) Challenges::NoteAsSeen();
  specialChallenge.Show(*menu, !Challenges::Unseen().empty());
}
