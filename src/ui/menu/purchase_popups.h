// What is offered when something is too dear: the missing gold for gems, and where gems are won. Both are opened by
// their interfaces, from anywhere.
#pragma once

#include "app/screens.h"
#include "engine/object/component.h"
#include "ui/kit/popup.h"

class PurchaseCoinsForGemsPopup final : public Component, public IPurchaseCoinsForGemsPopup {
 public:
  void ShowPopup(int missingGold, int gems, std::function<void()> confirmed) override;
};

class NotEnoughGemsPopup final : public Component, public INotEnoughGemsPopup {
 public:
  void ShowPopup() override;
};
