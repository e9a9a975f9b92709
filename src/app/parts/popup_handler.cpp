#include "app/parts/popup_handler.h"

void PopupHandler::WhenDestroyed() { Lock(false); }

void PopupHandler::Lock(bool locked) { engine.Use<ScrollLocks>().Set(locked, handlerID); }

void PopupHandler::Show() {
  if (IsDisplayed()) return;
  Lock(true);
  popup = kit::OpenPopup(engine, board);
  closing = popup->closed.Subscribe(WhileAlive([this] { Lock(false), hidden.Raise(); }));
}

void PopupHandler::Hide() {
  if (IsDisplayed()) popup->Close();
}
