// The shop: deals of the day, chests, gold for gems, and ways to earn gems. It shows the contents of the player's
// record. New deals are requested when they are due, and turn over when the player first sees them.
#pragma once

#include <array>

#include "engine/ui/scroll_view.h"
#include "ui/kit/page.h"
#include "ui/menu/shop/goods.h"
#include "ui/menu/shop/offer_carousel_ui.h"

class ShopUI final : public Widget {
 public:
  void ScrollTo(std::string_view part);  // "GOLD", "GEMS", "CHESTS", "CARDS"; empty: the top
  void OnScrollToComplete();             // the player has opened the page
  void ResetUI();                        // the player has left the page

  // Made by the layout.
  struct Parts {
    Ref<ScrollView> window;
    Ref<OfferCarouselUI> offers;
    Ref<Rect> dealsHeading, chestsHeading, goldHeading, gemsHeading;
    Ref<Rect> firstGems;  // only shown while the tutorial explains gems
    Ref<kit::Countdown> shopResetTimer;
    Ref<Rect> dealGrid, chestGrid, goldGrid;
    std::vector<Ref<ShopTile>> deals, chests, gold;  // in these grids; the shop adds them
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void RefreshShopContents();
  void WatchRotation();
  void ShowDeals(bool shown);
  void DoDealAnimations();

  bool current = false;  // the page is visible
  double nextShopTimerUpdate = 0, mayAskAgain = 0;
};

Ref<ShopUI> BuildShop(Site page);
