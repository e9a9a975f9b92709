// One of the cards that a chest or a tier may contain, with its amount and probability.
#pragma once

#include "ui/kit/cards.h"

class ChestPopupCard final : public Widget {
 public:
  void Initialize(int card, int quantity, int chance);  // in percent; 100: always inside
  void SetEmpty() { tile->object.SetActive(false); }    // its place stays
  void OnClick();
  int cardId = 0;

  Ref<kit::CardTile> tile;
  Ref<Label> quantityText;
};

Built<ChestPopupCard> AddChestCard(Site at, const Placement& placement);
