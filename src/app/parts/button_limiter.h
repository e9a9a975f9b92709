// Turns a button that asks the server for something off while another such request is under way.
#pragma once

#include "ui/kit/buttons.h"

class ButtonLimiter final : public Component {
  void WhenCreated() override { button = object.Find<kit::PushButton>(); }
  void EachFrame() override;
  Ref<kit::PushButton> button;
};
