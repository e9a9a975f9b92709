#include "app/parts/popup_handler.h"

#include "app/parts/scroll_locks.h"

void PopupHandler::WhenCreated() {
  if (disabler) disabler->SetActive(false);
  if (backButtonHandler) backButtonHandler->SetEnabled(false);
}
void PopupHandler::WhenDestroyed() { Lock(false); }

void PopupHandler::Lock(bool locked) { engine.Use<ScrollLocks>().Set(locked, handlerID); }

bool PopupHandler::IsDisplayed() const { return board ? popup && !popup->Closing() : disabler && disabler->Active(); }

void PopupHandler::Show() {
  if (IsDisplayed() || (!board && !disabler)) return;
  Lock(true);
  if (board) {
    popup = kit::OpenPopup(engine, board);
    closing = popup->closed.Subscribe(WhileAlive([this] { Lock(false), hidden.Raise(); }));
    return;
  }
  disabler->SetActive(true);
  if (backButtonHandler) backButtonHandler->SetEnabled(true);
}

void PopupHandler::Hide() {
  if (!IsDisplayed()) return;
  if (board) return popup->Close();
  disabler->SetActive(false);
  if (backButtonHandler) backButtonHandler->SetEnabled(false);
  Lock(false);
  hidden.Raise();
}
