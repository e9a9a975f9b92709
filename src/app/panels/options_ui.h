// Sound, picture, help, and the way to another phone. What is changed counts at once.
#pragma once

#include "app/parts/popup_handler.h"
#include "app/screens.h"
#include "ui/kit/inputs.h"

class OptionsUI final : public Component, public IOptionsUI {
 public:
  void Show() override;
  void GotDeviceLinkString(const std::string& deviceLink) override;  // to be typed on the new phone
  void GotDeviceLinkError() override;

 private:
  void WhenCreated() override;
  void ShowDeviceLinkOptions();
  void AskForDeviceLink();
  void SupportClick();
  void Open(const std::string& address);  // a page in the browser, if there is one
  Ref<kit::Popup> Build(Site at);
  Ref<PopupHandler> disabler;
  Ref<kit::Popup> linking;
  double supportButtonLockUntil = 0;
};
