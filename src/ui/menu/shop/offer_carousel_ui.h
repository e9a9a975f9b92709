// The offers that stand in the shop, side by side: they turn by themselves, and a tap opens one. Without any there is
// nothing.
#pragma once

#include "engine/ui/pager.h"
#include "ui/kit/popup.h"

class OfferCarouselUI final : public Widget {
 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Show();
  Ref<Rect> inside, dots;
  Ref<Pager> pager;
  std::vector<std::string> offers;  // by their ids
  int dotsShown = -1;
  Tween growing;
};
Built<OfferCarouselUI> AddOfferCarousel(Site page);

Ref<kit::Popup> BuildOffer(Site at, const std::string& offer);  // which is there
