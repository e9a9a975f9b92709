#include "app/parts/button_limiter.h"

#include "session/session.h"

void ButtonLimiter::WhenCreated() {
  myButton = object.Find<Control>();
  if (Session* session = Session::Now()) Listen(session->serverBusy, &ButtonLimiter::Limit);
}

void ButtonLimiter::Limit(bool serverBusy) {
  if (!myButton || (serverBusy ? !myButton->interactable : !disabled)) return;
  disabled = serverBusy;
  myButton->interactable = !serverBusy;
  if (const auto& callback = serverBusy ? onUninteractible : onInteractible) callback();
}
