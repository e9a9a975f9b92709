/*
 * Turns the pictures in SpecialOffers into banners, and builds the popup in which one of them is
 * bought. Show runs at creation, when the offers change and when the width crosses TwoPhones; it
 * rebuilds the banners only if the sorted ids differ from the last ones. EachFrame draws the page
 * dots and turns the pages, timed from seenSince, which SetSeen starts and stops. A tap on a
 * banner opens BuildOffer by id, so no banner holds on to an entry that may vanish.
 */
#include "ui/menu/shop/offer_carousel_ui.h"

#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"
#include "ui/menu/shop/purchases.h"
#include "ui/menu/shop/special_offers.h"
#include "webapi/store_requests.h"

using namespace kit;

namespace {

constexpr float BannerWidth = 688, Rim = 8;
constexpr float SideBySide = 0.66f;  // scale on a wide screen, which leaves room for the deals below

// For other types there is no price. The banner and the popup then leave out the button that pays.
std::optional<Price> PriceOf(const CurrentOffer& offer) {
  using enum CurrentOffer::OfferPurchaseType;
  if (offer.Type == Free) return Price{};
  if (offer.Type == Gem) return Price{Currency::Gems, offer.quantity};
  if (offer.Type == Coin) return Price{Currency::Gold, offer.quantity};
  return {};
}

// The height at which the picture fills this width.
float HeightOf(const PictureRef& picture, float width) {
  // The rim is taken off before scaling and added again afterwards: a picture of 1344 x 672 in a
  // width of 688 gives 672 * 672 / 1344 + 16 = 352. The lower bound of 1 avoids a division by
  // zero.
  return (width - 2 * Rim) * picture->size.y / std::max(picture->size.x, 1.0f) + 2 * Rim;
}
Built<Image> AddOfferPicture(Site at, const Placement& placement, const PictureRef& picture) {
  auto frame = AddPlate(at, placement, Framed(Rgb(0x4A2F30), Rgb(0x4A2F30), {14, 3, false, 8}, 6));
  AddPicture(frame, All(Rim), picture);
  return frame;
}

void AddTimeLeft(Site at, const Placement& placement, const SpecialOffers::Shown& shown) {
  if (const std::optional<DateTime> end = shown.CountsTo()) AddCountdown(at, placement, *end);
}

// The picture of the offer, with its price and the time left.
void AddBanner(Site page, const SpecialOffers::Shown& shown) {
  auto banner = page.Add<Button>("Offer", Middle({0, 0}, {BannerWidth, HeightOf(shown.picture, BannerWidth)}));
  auto frame = AddOfferPicture(banner, All(), shown.picture);
  // Copies the id, because the entry can be erased while the banner still stands. The lookup at
  // the tap matters: BuildOffer dereferences the result of Find without a check of its own.
  const auto open = [id = std::string(shown.offer.Offer), &engine = page->engine] {
    const SpecialOffers* offers = SpecialOffers::Now();
    if (offers && offers->Find(id)) OpenPopup(engine, BuildOffer, id);
  };
  banner->Listen(banner->clicked, open);
  const Placement low{.anchor = Anchor::BottomLeft, .size = {170, 76}, .position = {113, 64}, .pivot = Pivot::Center};
  if (const std::optional<Price> price = PriceOf(shown.offer)) {
    auto button = price->amount == 0 ? AddButton(frame, low, Localised("Free"), Press::Call)
                                     : AddPrice(frame, low, "", *price, Press::Offer);
    button->Does(open);
    // Nothing is bought on the banner itself. With or without enough gems or gold, its button
    // leads to the popup.
    button->whenUnaffordable = open;
  }
  Placement beside = low;
  // The button covers x from 28 to 198. The centre moves to 113 + 168 = 281, so the countdown
  // covers 206 to 356, with 8 between them.
  beside.size = {150, 46}, beside.position.x += 168;
  AddTimeLeft(frame, beside, shown);
}

}  // namespace

void OfferCarouselUI::WhenCreated() {
  if (SpecialOffers* offers = SpecialOffers::Now()) Listen(offers->changed, &OfferCarouselUI::Show);
  // Begins flat and inactive, so the first offers unfold from nothing. Without offers, Show
  // returns early and it stays that way.
  rect.size.y = 0;
  object.SetActive(false);
  Show();
}

// The pointers in `now` lead into SpecialOffers::shown and hold only during this call.
void OfferCarouselUI::Show() {
  std::vector<const SpecialOffers::Shown*> now;
  std::vector<std::string> ids;
  if (const SpecialOffers* all = SpecialOffers::Now())
    for (const SpecialOffers::Shown& shown : all->shown)
      if (shown.offer.Track != SpecialOffers::LaunchTrack) now.push_back(&shown);
  // False sorts before true, so GoStore offers lead, then smaller quantities. The id settles ties,
  // which keeps the order independent of which picture arrived first; otherwise the comparison
  // below could see a change where there is none.
  std::ranges::sort(now, {}, [](const auto* shown) {
    const CurrentOffer& offer = shown->offer;
    return std::tuple(offer.Promo != CurrentOffer::PromoMode::GoStore, offer.quantity, offer.Offer);
  });
  for (const SpecialOffers::Shown* shown : now) ids.push_back(shown->offer.Offer);
  if (ids == offers) return;
  offers = ids;
  if (inside) inside->Destroy();
  // Both animations drive the same size. A collapse still running would go on to hide the offers
  // that are about to be shown.
  growing.Kill();
  if (now.empty()) {
    growing =
        Play(Change(rect, &Rect::size, Vec2{rect.size.x, 0}, 0.4).Eased(Ease::InCubic).RealTime().WhenDone([this] {
          object.SetActive(false);
        }));
    return;
  }
  object.SetActive(true);
  float high = 0;
  for (const SpecialOffers::Shown* shown : now) high = std::max(high, HeightOf(shown->picture, BannerWidth));
  const int count = int(now.size());
  // The banners share the width of TwoPhones, but never exceed SideBySide. If TwoPhones were 1376,
  // four banners would get 1376 / 688 / 4 = 0.5, while two would be held at 0.66.
  const float size = wide ? std::min(SideBySide, TwoPhones / BannerWidth / float(count)) : 1;
  const bool turns = count > 1 && !wide;
  rect.Make([&](Site at) {
    auto all = at.Add("Offers", All());
    inside = all;
    all->scale = {size, size};
    for (int i = 0; wide && i < count; ++i)
      AddBanner(all.Add("Offer", Beside(i, count, {BannerWidth, high}, 16)), *now[size_t(i)]);
    if (wide) return;
    auto strip = all.Add<Pager>("Strip", All({0, 0, 0, turns ? 24.0f : 0}));
    strip.AddComponent<Mask>();
    pager = strip;
    pager->endless = turns, pager->locked = !turns, pager->turnTime = 0.8f;
    for (const SpecialOffers::Shown* shown : now) {
      auto page = strip.Add("Page", All());
      AddBanner(page, *shown);
      pager->pages.push_back(page);
    }
    dots = all.Add("Dots", FromBottom({0, 8}, {300, 20}));
  });
  // Matches no page, so the next EachFrame draws the dots.
  dotsShown = -1;
  // The extra 36 holds the dots. With a picture height of 352, a turning strip becomes 388 high,
  // and a wide row at 0.66 about 240.
  growing = Play(Change(rect, &Rect::size, Vec2{rect.size.x, high * size + (turns ? 36.0f : 8.0f)}, 0.5)
                     .Eased(Ease::OutBack)
                     .RealTime());
}

void OfferCarouselUI::SetSeen(bool seen) {
  // Infinity plus the turn time is never reached, so the pages rest while the shop is out of
  // sight.
  seenSince = seen ? Time().unscaled : std::numeric_limits<double>::infinity();
  if (pager && !seen) pager->JumpTo(0);
}

void OfferCarouselUI::EachFrame() {
  // The exchange stores the new width class and yields the old one. Clearing `offers` is what gets
  // Show past its early return, since the ids themselves have not changed.
  if (const bool now = rect.ParentRect()->Width() >= TwoPhones; std::exchange(wide, now) != now) offers = {}, Show();
  if (!pager || offers.size() < 2) return;
  if (pager->PageIndex() != dotsShown) {
    dotsShown = pager->PageIndex();
    dots->DestroyChildren();
    dots->Make([this](Site at) { AddPageDots(at, {}, int(offers.size()), dotsShown); });
  }
  if (TopPopup(engine)) seenSince = std::max(seenSince, Time().unscaled);  // does not turn just as a popup closes
  const double turns = Rules().StoreRules.OfferCarouselTurnTime;
  // Counts from the later of two moments: seen at 100 and last turned at 103, with a turn time of
  // 6, it turns after 109. It holds still when an offer is about to end, as its removal rebuilds
  // the strip anyway.
  if (turns > 0 && Time().unscaled > std::max(seenSince, pager->LastTurn()) + turns && !pager->Turning() &&
      !SpecialOffers::Now()->OneEndsSoon())
    pager->TurnBy(1);
}

Built<OfferCarouselUI> AddOfferCarousel(Site page) {
  return page.Add<OfferCarouselUI>("Special offers",
                                   {.anchor = Anchor::Top, .size = {BannerWidth, 0}, .pivot = Pivot::Top});
}

// The id must belong to an offer that is shown now. The entry is copied, because building goes on
// with it while the original belongs to a list that changes.
Ref<Popup> BuildOffer(Site at, const std::string& id) {
  const SpecialOffers::Shown shown = *SpecialOffers::Now()->Find(id);
  const CurrentOffer& offer = shown.offer;
  const OfferLink link = OfferLink::Of(offer);
  // The launch offer opens by itself, perhaps just as the player taps "Battle". So its price stands above the picture,
  // where the home page has no buttons.
  const bool opensByItself = offer.Track == SpecialOffers::LaunchTrack;
  constexpr float Wide = 690, Inside = 650, Edge = 20, RowHigh = 106, TimeHigh = 76, PriceHigh = 130, LinkHigh = 96;
  // For a picture with sides 2:1, the height is 634 / 2 + 16 = 333. An ordinary popup is then 20 +
  // 333 + 206 + 20 = 579 high, the launch popup 126 + 333 + 12 + 20 = 491, and a link adds 96 to
  // either.
  const float picture = HeightOf(shown.picture, Inside), linkHigh = link.text.empty() ? 0 : LinkHigh,
              top = Edge + (opensByItself ? RowHigh : 0), below = opensByItself ? 12 : TimeHigh + PriceHigh;
  const Placement time = opensByItself ? FromTop({-206, 68}, {210, 54})
                                       : FromTop({0, top + picture + TimeHigh / 2}, {240, 54}),
                  sale = opensByItself ? FromTop({80, 68}, {340, 92}) : FromBottom({0, 86 + linkHigh}, {600, 108});
  auto popup = AddPopup(at, {.size = {Wide, top + picture + below + linkHigh + Edge}});
  AddOfferPicture(popup, FromTop({0, top + picture / 2}, {Inside, picture}), shown.picture);
  AddTimeLeft(popup, time, shown);
  CloseWhen(*popup, [id] { return !SpecialOffers::Now() || !SpecialOffers::Now()->Find(id); });
  // `offer` is a reference here, but capturing it by value copies the whole offer, so the request
  // can still be sent after this function has returned.
  if (const std::optional<Price> price = PriceOf(offer))
    AddSale(popup, sale, *price, [offer](bool useGems, const Asker& asker) {
      PurchaseOfferWebRequest::Send(offer.Track, offer.Offer, "", useGems, asker);
    });
  if (!link.text.empty())
    AddButton(popup, FromBottom({0, 72}, {600, 84}), link.text)->Does([popup = Ref<Popup>(*popup), link] {
      popup->Close();
      link.Follow(popup->engine);
    });
  return popup;
}
