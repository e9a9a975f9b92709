// Cards as signs of themselves, where a whole deck stands in a row: without a name or a number, and nothing to tap.
#pragma once

#include "ui/kit/cards.h"

namespace kit {

class SmallCard final : public Widget {
 public:
  Ref<Image> frame, art;
  void Show(const CardLook* card, bool boosted = false);  // null: an empty place
};
Built<SmallCard> AddSmallCard(Site at, const Placement& placement);

}  // namespace kit
