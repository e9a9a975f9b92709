// On a button that asks the server for something: it cannot be pressed while such a request is under way.
#pragma once

#include "engine/ui/controls.h"
#include "webapi/shell.h"

class ButtonLimiter final : public Component {
 public:
  std::function<void()> onInteractible, onUninteractible;

  // All of them. Enabling brings back those that disabling has switched off, and no others.
  static void DisableServerButtons();
  static void EnableServerButtons();

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  Ref<Control> myButton;
  static inline std::vector<Ref<ButtonLimiter>> buttonCollection, disabledButtons;
};

// Through which requests reach them.
class ServerButtons final : public Component, public IButtonLimiter {
 public:
  void DisableServerButtons(const std::string&) override { ButtonLimiter::DisableServerButtons(); }
  void EnableServerButtons() override { ButtonLimiter::EnableServerButtons(); }
};
