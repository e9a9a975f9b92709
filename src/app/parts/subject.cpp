#include "app/parts/subject.h"

#include "session/session.h"

namespace {

class PopupSubject final : public Component {
 public:
  PopupSubject(Ref<kit::Popup> popup, std::function<bool()> gone) : popup(popup), gone(std::move(gone)) {
    Listen(Session::Now()->changed, &PopupSubject::EachFrame);
  }

  void EachFrame() override {
    if (!popup->Closing() && Session::Now() && Session::Now()->player && gone()) popup->Close();
  }

 private:
  Ref<kit::Popup> popup;
  std::function<bool()> gone;
};

}  // namespace

void CloseWhen(kit::Popup& popup, std::function<bool()> gone) {
  popup.object.AddComponent<PopupSubject>(Ref<kit::Popup>(popup), std::move(gone));
}
