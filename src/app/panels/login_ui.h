// Asks a new player for his name, before anything else.
#pragma once

#include "app/screens.h"
#include "ui/kit/inputs.h"

class LoginUI final : public Component, public ILoginUI {
 public:
  void Show() override;
  void PlayerNameAccepted() override;
  void PlayerNameRejected(const std::string& errorCode) override;  // a key of the texts

 private:
  void OnLoginButtonClick();
  Ref<Object> screen;  // while it is shown
  Ref<kit::Field> usernameField;
  Ref<kit::PushButton> button;
};
