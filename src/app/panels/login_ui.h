// Asks new players for their name, before anything else.
#pragma once

#include "ui/kit/inputs.h"

class LoginUI final : public Component {
 public:
  void Show();
  bool Shown() const { return bool(screen); }

 private:
  void OnLoginButtonClick();
  void PlayerNameAccepted();
  Ref<Object> screen;  // while it is shown
  Ref<kit::TextField> usernameField;
  Ref<kit::PushButton> button;
};
