// Sound, graphics, help, and moving to another device. Changes take effect at once.
#pragma once

#include "app/parts/popup_handler.h"
#include "core/only_one.h"
#include "ui/kit/inputs.h"

class OptionsUI final : public Component, public OnlyOne<OptionsUI> {
 public:
  void Show();
  int SupportMessages() const;  // unread answers from support

 private:
  void WhenCreated() override;
  void ShowDeviceLinkOptions();
  void AskForDeviceLink();
  void GotDeviceLinkString(const std::string& deviceLink);  // to be typed on the new device
  void SupportClick();
  void Open(const std::string& address);  // a page in the browser, if there is one
  Ref<kit::Popup> Build(Site at);
  Ref<PopupHandler> handler;
  Ref<kit::Popup> linking;
  double supportButtonLockUntil = 0;
};
