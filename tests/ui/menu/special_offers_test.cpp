// Special offers on arrival and in the shop.
#include "ui/menu/shop/special_offers.h"

#include "engine/draw/bitmap.h"
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "tests/temporary_folder.h"
#include "ui/kit/popup.h"
#include "webapi/image_cache.h"

namespace {

TEST(SpecialOffers, ShowTheLaunchOfferOnceAndThenLeadToTheShop) {
  const TemporaryFolder folder;
  OfflineClient client(folder.path);
  Session& session = client.Session();
  // The picture has to be in the cache before the component is added, as offers without one are
  // not found.
  ImageCache::SaveImageToCache("https://example.org/offer.png", WritePng({1, 1, {255, 0, 0, 255}}), ImageCache::Offers);
  // Offers are keyed by their track, so a second one for the same track would replace the first.
  const auto offer = [&](const char* track, int seconds, const char* picture = "offer.png") {
    session.player->OfferState.CurrentOffers[track] = {
        .Offer = std::string("the ") + track,
        .Track = std::string(track),
        .End = session.ClientTimeUTC() + TimeSpan::Seconds(seconds),
        .ImageURL = std::string("https://example.org/") + picture,
        .Promo = CurrentOffer::PromoMode::GoStore,
        .TimerMode = CurrentOffer::OfferTimerMode::End,
    };
  };
  // 50 seconds left are too few to be offered and 100 are enough. The last one names a picture
  // that was never saved.
  offer("launch", 100), offer("call", 100), offer("late", 50), offer("blind", 100, "missing.png");
  const auto offers = client.Root().AddComponent<SpecialOffers>();
  EXPECT_TRUE(offers->Find("the launch") && offers->Find("the call"));
  EXPECT_FALSE(offers->Find("the late") || offers->Find("the blind"))
      << "one is about to end, the other has no picture";

  ASSERT_TRUE(offers->Greets());
  offers->Greet(), client.Run(0.5);
  EXPECT_EQ(client.Menu()->currentTierPage, kit::Tab::Battle);
  const Ref<kit::Popup> launch = kit::TopPopup(client.engine);
  // Closing the launch offer is what leads from the battle page to the shop, and it also ends the
  // greeting for this component.
  launch->Close();
  EXPECT_EQ(client.Menu()->currentTierPage, kit::Tab::Shop);
  EXPECT_FALSE(offers->Greets());

  session.player->OfferState.CurrentOffers.erase("call"), session.changed.Raise();
  EXPECT_FALSE(offers->Find("the call"));
  // What has been greeted is remembered by the component and not by the session, so a new one
  // greets again.
  offers->Destroy(), client.Frame();
  EXPECT_TRUE(client.Root().AddComponent<SpecialOffers>()->Greets()) << "the launch offer again, at the next start";
}

}  // namespace
