// Crafting one card: copies from dust and gold or from universal cards, or dust from copies. The result is shown before
// the player pays.
#pragma once

#include <optional>

#include "session/gains.h"
#include "shared_data/rules/enums.h"
#include "ui/kit/page.h"
#include "ui/kit/popup.h"

class CraftingUI final : public Component {
 public:
  int cardId = 0;

  // Made by the layout.
  struct Parts {
    Ref<kit::Popup> popup;
    Ref<kit::Tabs> tabs;
    Ref<Rect> table;  // ingredients and result
    Ref<Label> count, limit, price;
    Ref<Slider> slider;
    Ref<kit::PushButton> less, more, make;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void RefreshUI();  // for a new tab or record
  void ShowNumbers();
  void StepBy(int count);
  void Make();
  void HandOutResult();

  CraftingType type = {};
  int most = 0, shownCount = -1;
  bool craftingInProgress = false;
  std::optional<Gain> result;  // has arrived, but is not shown yet
  Ref<Label> ingredient, secondIngredient, yield;
  Ref<kit::Meter> meter;
  Ref<Rect> from, to;
};

Ref<kit::Popup> BuildCrafting(Site at, int cardId);
