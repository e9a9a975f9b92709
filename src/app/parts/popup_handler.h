// The switch of one popup that is shown again and again. While it is shown, the menu's pages stay where they are.
//
//   handler = object.AddComponent<PopupHandler>();
//   handler->board = [this](Site at) { return BuildBoard(at); };    // made anew each time: nothing waits in memory
//   handler->Show();
//
// Popups that are shown once need none: OpenPopup (ui/kit/popup.h).
#pragma once

#include "app/parts/scroll_locks.h"
#include "ui/kit/popup.h"

class PopupHandler final : public Component {
 public:
  std::function<Ref<kit::Popup>(Site)> board;  // how it is made

  Event<> hidden;  // by anyone: the screen, or the player who closed it

  void Show();
  void Hide();
  bool IsDisplayed() const { return popup && !popup->Closing(); }
  const int handlerID = ScrollLocks::NewHolder();

 private:
  void WhenDestroyed() override;
  void Lock(bool locked);
  Ref<kit::Popup> popup;
  Subscription closing;
};
