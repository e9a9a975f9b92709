// The special offers in the shop: they rotate by themselves while visible, and a tap opens one. A wide screen shows all
// at once. Without offers it is hidden.
#pragma once

#include <limits>

#include "engine/ui/pager.h"
#include "ui/kit/popup.h"

class OfferCarouselUI final : public Widget {
 public:
  void SetSeen(bool seen);  // begins with the first offer each time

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

Ref<kit::Popup> BuildOffer(Site at, const std::string& offer);  // `offer`: the id of a current one
