// The champion's chest grows with every tower that falls while it waits: what it holds now, what the next one would.
#pragma once

#include "app/parts/popup_handler.h"
#include "app/screens.h"

class ChampionChestUI final : public Component, public IChampionChest {
 public:
  void Show() override { disabler->Show(); }
  void Hide() { disabler->Hide(); }
  void OnOpenNowPress();

 private:
  void WhenCreated() override;
  Ref<PopupHandler> disabler;
};
