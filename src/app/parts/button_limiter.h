// For a button that asks the server for something: while another such request is under way, it keeps a tap, which then
// counts as soon as the request has ended.
#pragma once

#include "ui/kit/buttons.h"

class ButtonLimiter final : public Component {
  void WhenCreated() override;
  void EachFrame() override;
  Ref<kit::PushButton> button;
};
