#include "app/parts/button_limiter.h"

#include <utility>

void ButtonLimiter::WhenCreated() {
  myButton = object.Find<Control>();
  buttonCollection.push_back(*this);
}

void ButtonLimiter::WhenDestroyed() {
  const auto isThis = [this](const Ref<ButtonLimiter>& limiter) { return !limiter || limiter.Get() == this; };
  std::erase_if(buttonCollection, isThis), std::erase_if(disabledButtons, isThis);
}

void ButtonLimiter::DisableServerButtons() {
  for (const Ref<ButtonLimiter>& limiter : std::vector(buttonCollection)) {
    if (!limiter || !limiter->myButton || !limiter->myButton->interactable) continue;
    limiter->myButton->interactable = false;
    disabledButtons.push_back(limiter);
    if (limiter->onUninteractible) limiter->onUninteractible();
  }
}

void ButtonLimiter::EnableServerButtons() {
  for (const Ref<ButtonLimiter>& limiter : std::exchange(disabledButtons, {})) {
    if (!limiter || !limiter->myButton) continue;
    limiter->myButton->interactable = true;
    if (limiter->onInteractible) limiter->onInteractible();
  }
}
