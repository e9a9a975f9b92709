// The champion's chest, which grows with every tower destroyed while it is waiting: its current contents, and those of
// the next size.
#pragma once

#include "app/parts/popup_handler.h"
#include "core/only_one.h"

class ChampionChestUI final : public Component, public OnlyOne<ChampionChestUI> {
 public:
  void Show() { handler->Show(); }
  void Hide() { handler->Hide(); }
  void OnOpenNowPress();

 private:
  void WhenCreated() override;
  Ref<PopupHandler> handler;
};
