/*
 * Opens a popup from the board builder unless one is displayed. Each popup locks the pages under a
 * number of its own, so that closing one leaves the locks of others in place.
 */
#include "app/parts/popup_handler.h"

namespace {

class PagesLock final : public Component {
 public:
  explicit PagesLock(Event<>* closed) {
    engine.Use<ScrollLocks>().Set(true, holder);
    Listen(*closed, &PagesLock::WhenDestroyed);
  }

  // May run twice, on closing and on destruction; erasing an absent number changes nothing.
  void WhenDestroyed() override { engine.Use<ScrollLocks>().Set(false, holder); }

 private:
  const int holder = ScrollLocks::NewHolder();
};

}  // namespace

void LockPagesWhileOpen(kit::Popup& popup) { popup.object.AddComponent<PagesLock>(&popup.closed); }

void PopupHandler::Show() {
  if (IsDisplayed()) return;
  popup = kit::OpenPopup(engine, board);
  LockPagesWhileOpen(*popup);
  closing = popup->closed.Subscribe(WhileAlive([this] { hidden.Raise(); }));
}

void PopupHandler::Hide() {
  if (IsDisplayed()) popup->Close();
}
