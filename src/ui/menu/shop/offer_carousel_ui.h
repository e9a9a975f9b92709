// The offers that stand in the shop: they turn by themselves while they are seen, and a tap opens one. On a wide screen
// all are seen at once. Without any there is nothing.
#pragma once

#include <limits>

#include "engine/ui/pager.h"
#include "ui/kit/popup.h"

class OfferCarouselUI final : public Widget {
 public:
  void SetSeen(bool seen);  // each time from the first one on

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Show();
  Ref<Rect> inside, dots;
  Ref<Pager> pager;
  std::vector<std::string> offers;  // by their ids
  int dotsShown = -1;
  bool wide = false;
  double seenSince = std::numeric_limits<double>::infinity();
  Tween growing;
};
Built<OfferCarouselUI> AddOfferCarousel(Site page);

Ref<kit::Popup> BuildOffer(Site at, const std::string& offer);  // which is there
