#include "app/parts/button_limiter.h"

#include "engine/ui/interface.h"
#include "session/session.h"

void ButtonLimiter::WhenCreated() {
  button = object.Find<kit::PushButton>();
  if (Session* session = Session::Now())
    Listen(session->serverBusy, [this](bool busy) { serverBusy = busy, button->waits |= busy; });
}

void ButtonLimiter::EachFrame() {
  constexpr double ReplyOpensPopups = 0.1;  // seconds until these cover the button
  const double now = Time().unscaled;
  if (serverBusy) lastBusy = now;
  button->waits = now < lastBusy + ReplyOpensPopups;
  Ref<kit::PushButton>& kept = engine.Use<kit::KeptTap>().button;
  if (button->waits || !(kept == button)) return;
  kept = {};
  const Rect* top = engine.interface.Hit(button->rect.ScreenMiddle());
  if (top && top->IsBelow(object)) button->Click();
}

void ButtonLimiter::WhenDeactivated() {
  if (Ref<kit::PushButton>& kept = engine.Use<kit::KeptTap>().button; kept == button) kept = {};
}
