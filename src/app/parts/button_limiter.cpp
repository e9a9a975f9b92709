#include "app/parts/button_limiter.h"

#include "session/session.h"

void ButtonLimiter::WhenCreated() {
  button = object.Find<kit::PushButton>();
  if (Session* session = Session::Now())
    Listen(session->serverBusy, [this](bool serverBusy) { button->waits = serverBusy; });
}

void ButtonLimiter::EachFrame() {
  if (!button->waits && std::exchange(button->keepsTap, false)) button->Click();
}
