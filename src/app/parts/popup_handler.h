// Shows and hides one popup that is used again and again. The menu's pages are locked while it is shown.
//
//   handler = object.AddComponent<PopupHandler>();
//   handler->board = [this](Site at) { return BuildBoard(at); };    // built anew each time: nothing stays in memory
//   handler->Show();
//
// Popups that are shown once don't need this: use OpenPopup (ui/kit/popup.h).
#pragma once

#include "app/parts/scroll_locks.h"
#include "ui/kit/popup.h"

void LockPagesWhileOpen(kit::Popup& popup);  // until it is closed or destroyed

class PopupHandler final : public Component {
 public:
  std::function<Ref<kit::Popup>(Site)> board;  // builds the popup

  Event<> hidden;  // by the caller or by the player

  void Show();
  void Hide();
  bool IsDisplayed() const { return popup && !popup->Closing(); }

 private:
  Ref<kit::Popup> popup;
  Subscription closing;
};
