// Disables a button that asks the server for something while such a request is under way.
#pragma once

#include "engine/ui/controls.h"

class ButtonLimiter final : public Component {
 public:
  std::function<void()> onInteractible, onUninteractible;

 private:
  void WhenCreated() override;
  void Limit(bool serverBusy);
  Ref<Control> myButton;
  bool disabled = false;  // by this component: it must not enable a button that others have disabled
};
