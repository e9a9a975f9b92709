// The champion's chest grows with every tower that falls while it waits: what it holds now, what the next one would.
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
