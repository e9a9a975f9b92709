// Miniature cards for showing a whole deck in a row: without name or number, and not tappable.
#pragma once

#include "ui/kit/cards.h"

namespace kit {

class SmallCard final : public Widget {
 public:
  Ref<Image> frame, art;
  void Show(const CardLook* card, bool boosted = false);  // null shows an empty slot
};
Built<SmallCard> AddSmallCard(Site at, const Placement& placement);

}  // namespace kit
