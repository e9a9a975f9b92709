// The switch of one popup that is shown again and again. While it is shown, the menu's pages stay where they are.
//
//   disabler = object.AddComponent<PopupHandler>();
//   disabler->board = [this](Site at) { return BuildBoard(at); };    // made anew each time: nothing waits in memory
//   disabler->Show();
//
// Popups that are shown once need none: OpenPopup (ui/kit/popup.h).
#pragma once

#include "ui/kit/popup.h"

// What the back key does while something is shown.
using BackButtonComponent = kit::BackKey;

class PopupHandler final : public Component {
 public:
  // One of the two: how the popup is made, or an object that is there all along.
  std::function<Ref<kit::Popup>(Site)> board;
  Ref<Object> disabler;
  Ref<BackButtonComponent> backButtonHandler;  // of the latter; enabled while it is shown

  Event<> hidden;  // by anyone: the screen, or the player who closed it

  void Show();
  void Hide();
  bool IsDisplayed() const;
  const int handlerID;

  PopupHandler() : handlerID(handlerCount++) {}

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void Lock(bool locked);
  Ref<kit::Popup> popup;
  Subscription closing;
  static inline int handlerCount = 0;
};
