/*
 * Holds the offers that can be shown: those in the player's record whose picture has arrived and
 * whose time has not run out. UpdateSpecialOffers follows the record and fetches pictures,
 * GotPicture adds an offer when its picture is there, and EachFrame drops those that have ended.
 * Each change of the list raises `changed`. Greet uses the same list to open the launch offer and
 * then to lead the player to the shop.
 */
#include "ui/menu/shop/special_offers.h"

#include <algorithm>

#include "app/client_settings.h"
#include "app/screens.h"
#include "core/texts.h"
#include "engine/window/window.h"
#include "shared_data/player/player.h"
#include "ui/menu/shop/offer_carousel_ui.h"
#include "webapi/image_cache.h"
#include "webapi/store_requests.h"

namespace {

// Stores, for each track, the last offer that has drawn attention to the shop.
std::string FollowedCall(const CurrentOffer& offer) { return "GoStoreLastOffer_" + offer.Track; }

// The offer with this id, if it is still in the record.
const CurrentOffer* Standing(const CurrentOffer& offer) {
  // A track has one current offer. If another has taken its place, the ids differ and the old one
  // no longer stands.
  const CurrentOffer* now = Mine().OfferState.GetCurrentOffer(offer.Track);
  return now && now->Offer == offer.Offer ? now : nullptr;
}

}  // namespace

// The date on the countdown depends on the timer mode; other modes show none, though the offer may
// still end.
std::optional<DateTime> SpecialOffers::Shown::CountsTo() const {
  using enum CurrentOffer::OfferTimerMode;
  switch (offer.TimerMode) {
    case End:
      return offer.End;
    case Maximum:
      return offer.DropAfter;
    case Minimum:
      return offer.KeepUntil;
    default:
      return {};
  }
}

DateTime SpecialOffers::Shown::Ends() const {
  const DateTime never = DateTime::Latest();
  // A missing date counts as never, so the earliest real one wins. In mode Minimum, with KeepUntil
  // at 10:00 and End at 12:00, the offer ends at 10:00. KeepUntil has no effect in the other
  // modes.
  return std::min({CountsTo().value_or(never), offer.End.value_or(never), offer.DropAfter.value_or(never)});
}

bool SpecialOffers::OneEndsSoon() const {
  const DateTime soon = Session::Now()->ClientTimeUTC() + TimeSpan::Seconds(5);
  return std::ranges::any_of(shown, [&](const Shown& s) { return s.Ends() < soon; });
}

// The pointer leads into `shown` and is good only until an offer is added or removed.
const SpecialOffers::Shown* SpecialOffers::Find(std::string_view offer) const {
  const auto found = std::ranges::find(shown, offer, [](const Shown& s) { return std::string_view(s.offer.Offer); });
  return found == shown.end() ? nullptr : &*found;
}

const SpecialOffers::Shown* SpecialOffers::LaunchOffer() const {
  const CurrentOffer* launch = Mine().OfferState.GetCurrentOffer(LaunchTrack);
  // Gives nothing until the picture has arrived, as Find knows only offers that are ready.
  return launch && !launchShown ? Find(launch->Offer) : nullptr;
}
const SpecialOffers::Shown* SpecialOffers::CallToShop() const {
  const Preferences& store = Session::Now()->TheStore();
  const auto calls = std::ranges::find_if(shown, [&](const Shown& s) {
    return s.offer.Promo == CurrentOffer::PromoMode::GoStore && s.offer.Track != LaunchTrack &&
           store.GetText(FollowedCall(s.offer)) != s.offer.Offer;
  });
  return calls == shown.end() ? nullptr : &*calls;
}
void SpecialOffers::Greet() {
  if (const Shown* launch = LaunchOffer()) {
    // Set before the popup opens. When it closes, Greet runs again, now passes over the launch
    // offer and can go on to the call to the shop.
    launchShown = true;
    const auto layout = [](Site at, const std::string& offer) {
      const Ref<kit::Popup> popup = BuildOffer(at, offer);
      popup->lasts = true;
      return popup;
    };
    Listen(kit::OpenPopup(engine, layout, launch->offer.Offer)->closed, &SpecialOffers::Greet);
  } else if (const Shown* call = CallToShop()) {
    // Remembers the id for its track, so each offer sends the player to the shop once, while a
    // later offer on that track can do so again.
    Session::Now()->TheStore().Set(FollowedCall(call->offer), std::string(call->offer.Offer));
    Tell(&IMainMenu::ScrollToPage, kit::Tab::Shop);
  }
}

void SpecialOffers::WhenCreated() {
  Listen(Session::Now()->changed, &SpecialOffers::UpdateSpecialOffers);
  UpdateSpecialOffers();
}

// Offers that are about to end are not loaded any more.
void SpecialOffers::UpdateSpecialOffers() {
  const Session& session = *Session::Now();
  // Offers that left the record go first, and listeners hear of it at once instead of waiting for
  // new pictures.
  if (std::erase_if(shown, [](const Shown& s) { return !Standing(s.offer); })) changed.Raise();
  for (const auto& [track, offer] : session.player->OfferState.CurrentOffers) {
    // The record changes often, so an offer that is shown or still loading is passed over. One
    // that ends at 12:00:00 is not fetched after 11:59:00.
    if (offer.Offer.empty() || Find(offer.Offer) || fetching.contains(offer.Offer) ||
        session.ClientTimeUTC() > Shown{offer, {}}.Ends() - TimeSpan::Minutes(1))
      continue;
    fetching.insert(offer.Offer);
    ImageCache::Fetch(offer.ImageURL, ImageCache::Offers,
                      WhileAlive([this, offer](const PictureRef& picture) { GotPicture(offer, picture); }));
  }
}

void SpecialOffers::GotPicture(const CurrentOffer& offer, const PictureRef& picture) {
  // Cleared even if the picture failed, which lets the next change of the session try again.
  fetching.erase(offer.Offer);
  if (!picture) return LogWarning("Special offer image failed to load texture: " + offer.ImageURL);
  // The offer may have been replaced while its picture was loading.
  if (!Standing(offer)) return;
  shown.push_back({offer, picture});
  changed.Raise();
}

void SpecialOffers::EachFrame() {
  if (Time().unscaled < nextCheck) return;
  nextCheck = Time().unscaled + 1;
  const DateTime now = Session::Now()->ClientTimeUTC();
  // Without an ended offer nothing is raised or requested, so the server is asked only when a
  // place has become free.
  if (!std::erase_if(shown, [&](const Shown& s) { return s.Ends() < now; })) return;
  changed.Raise();
  CheckNewOffersRequest::Send();
}

// "Caption", "Caption#TARGET" or "#KeyOfTheCaption#TARGET".
OfferLink OfferLink::Of(const CurrentOffer& offer) {
  // "#OfferGo#GOLD" begins at 1 and has its gap at 8, which gives the key "OfferGo" and the target
  // "GOLD". Without a second mark the gap is npos; substr then takes all the rest, and the target
  // stays empty.
  const std::string& all = offer.ButtonText;
  const bool byKey = all.starts_with('#');
  const size_t begin = byKey ? 1 : 0, gap = all.find('#', begin);
  const std::string caption = all.substr(begin, gap - begin);
  return {.text = byKey && !caption.empty() ? Localised(caption) : caption,
          .target = gap == all.npos ? "" : all.substr(gap + 1, all.find('#', gap + 1) - gap - 1)};
}

void OfferLink::Follow(Engine& engine) const {
  // A target without a dot names a place in the app, and an empty one does nothing. With a dot it
  // is taken as an address, which Window::Openable must accept before it is opened.
  if (target.find('.') == target.npos) {
    if (IMainMenu* menu = IMainMenu::Now(); menu && !target.empty()) menu->DoAppNavigation(target);
  } else if (const std::string address = Window::Openable(target); !address.empty()) {
    engine.Use<ClientSettings>().openAddress(address);
  } else {
    LogWarning("unknown target of an offer: " + target);
  }
}
