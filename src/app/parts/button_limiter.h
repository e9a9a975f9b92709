// For a button that asks the server for something: while another such request is under way, it keeps a tap. This counts
// as soon as the request has ended, unless something else has covered the button by then.
#pragma once

#include "ui/kit/buttons.h"

class ButtonLimiter final : public Component {
  void WhenCreated() override;
  void EachFrame() override;
  void WhenDeactivated() override;
  Ref<kit::PushButton> button;
  bool serverBusy = false;
  double lastBusy = -1e9;  // in unscaled time
};
