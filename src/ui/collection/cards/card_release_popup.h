// Announces newly released cards, one after the other. Cards released during a tutorial are not announced.
#pragma once

#include "app/parts/celebration.h"

class CardReleasePopup final : public Component {
 private:
  void WhenCreated() override;
  void EachFrame() override;
  std::vector<int> cardQueue;
};
