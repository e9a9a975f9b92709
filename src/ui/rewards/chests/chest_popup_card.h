// One of the cards that a chest or a tier may contain, with its amount and probability.
#pragma once

#include "ui/kit/cards.h"

class ChestPopupCard final : public Widget {
 public:
  void Initialize(int card, int quantity, int chance);  // `chance` in percent
  void SetEmpty() { tile->object.SetActive(false); }    // keeps its place in the layout
  void OnClick();
  int cardId = 0;

  Ref<kit::CardTile> tile;
  Ref<Label> quantityText;
};

Built<ChestPopupCard> AddChestCard(Site at, const Placement& placement);
