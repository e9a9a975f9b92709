#include "ui/menu/shop/special_offers.h"

#include <algorithm>

#include "app/client_settings.h"
#include "app/screens.h"
#include "core/texts.h"
#include "engine/window/window.h"
#include "shared_data/player/player.h"
#include "webapi/image_cache.h"
#include "webapi/store_requests.h"

namespace {

DateTime Deadline(const CurrentOffer& offer) {
  return std::min(offer.End.value_or(DateTime::Latest()), offer.DropAfter.value_or(DateTime::Latest()));
}

// The one of this id, if it still stands in his record.
const CurrentOffer* Standing(const CurrentOffer& offer) {
  const CurrentOffer* now = Mine().OfferState.GetCurrentOffer(offer.Track);
  return now && now->Offer == offer.Offer ? now : nullptr;
}

}  // namespace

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

const SpecialOffers::Shown* SpecialOffers::Find(std::string_view offer) const {
  const auto found = std::ranges::find(shown, offer, [](const Shown& s) { return std::string_view(s.offer.Offer); });
  return found == shown.end() ? nullptr : &*found;
}
const SpecialOffers::Shown* SpecialOffers::OfLaunch() const {
  const CurrentOffer* launch = Mine().OfferState.GetCurrentOffer(LaunchTrack);
  return launch ? Find(launch->Offer) : nullptr;
}

void SpecialOffers::WhenCreated() {
  Listen(Session::Now()->changed, &SpecialOffers::UpdateSpecialOffers);
  UpdateSpecialOffers();
}

// One that is about to end is not begun with any more.
void SpecialOffers::UpdateSpecialOffers() {
  Session& session = *Session::Now();
  session.offerInRoute = false;
  if (std::erase_if(shown, [](const Shown& s) { return !Standing(s.offer); })) changed.Raise();
  for (const auto& [track, offer] : session.player->OfferState.CurrentOffers) {
    if (offer.Offer.empty() || Find(offer.Offer) || fetching.contains(offer.Offer) ||
        session.ClientTimeUTC() > Deadline(offer) - TimeSpan::Minutes(1))
      continue;
    fetching.insert(offer.Offer);
    ImageCache::Fetch(offer.ImageURL, ImageCache::Offers,
                      WhileAlive([this, offer](const PictureRef& picture) { GotPicture(offer, picture); }));
  }
}

void SpecialOffers::GotPicture(const CurrentOffer& offer, const PictureRef& picture) {
  if (!picture) return LogWarning("Special offer image failed to load texture: " + offer.ImageURL);
  fetching.erase(offer.Offer);
  if (!Standing(offer)) return;
  shown.push_back({offer, picture});
  changed.Raise();

  // Some call him to the shop, once.
  Preferences& store = Session::Now()->TheStore();
  IMainMenu* menu = IMainMenu::Now();
  if (offer.Promo != CurrentOffer::PromoMode::GoStore || !menu || store.GetText("GoStoreLastOffer") == offer.Offer)
    return;
  store.Set("GoStoreLastOffer", std::string(offer.Offer));
  if (menu->currentTierPage != kit::Tab::Shop) menu->ScrollToPage(kit::Tab::Shop);
}

void SpecialOffers::EachFrame() {
  if (Time().unscaled < nextLook) return;
  nextLook = Time().unscaled + 1;
  Session& session = *Session::Now();
  const DateTime now = session.ClientTimeUTC();
  const auto over = [&](const Shown& s) {
    return std::min(s.CountsTo().value_or(DateTime::Latest()), Deadline(s.offer)) < now;
  };
  if (!std::erase_if(shown, over)) return;
  changed.Raise();
  if (!session.offerInRoute) CheckNewOffersRequest::Send();
}

// "Caption", "Caption#TARGET" or "#KeyOfTheCaption#TARGET".
OfferLink OfferLink::Of(const CurrentOffer& offer) {
  const std::string& all = offer.ButtonText;
  const bool byKey = all.starts_with('#');
  const size_t begin = byKey ? 1 : 0, gap = all.find('#', begin);
  const std::string caption = all.substr(begin, gap - begin);
  return {.text = byKey && !caption.empty() ? Localised(caption) : caption,
          .target = gap == all.npos ? "" : all.substr(gap + 1, all.find('#', gap + 1) - gap - 1)};
}

void OfferLink::Follow(Engine& engine) const {
  if (target.find('.') == target.npos) {
    if (IMainMenu* menu = IMainMenu::Now(); menu && !target.empty()) menu->DoAppNavigation(target);
  } else if (const std::string address = Window::Openable(target); !address.empty()) {
    engine.Use<ClientSettings>().openAddress(address);
  } else {
    LogWarning("an offer leads nowhere: " + target);
  }
}
