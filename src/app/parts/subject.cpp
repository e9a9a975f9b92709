/*
 * Attaches a component to a popup or celebration that asks a condition in each frame and on each
 * session change, and closes the screen once it is true. The functions at the end build such
 * conditions from the state at the time they are called.
 */
#include "app/parts/subject.h"

#include "app/parts/celebration.h"
#include "session/session.h"
#include "shared_data/player/player.h"

namespace {

template <class Screen>
class ScreenSubject final : public Component {
 public:
  ScreenSubject(Ref<Screen> screen, std::function<bool()> gone) : screen(screen), gone(std::move(gone)) {
    Listen(Session::Now()->changed, &ScreenSubject::EachFrame);
  }

  void EachFrame() override {
    if (!screen->Closing() && Session::Now() && Session::Now()->player && gone()) screen->Close();
  }

 private:
  Ref<Screen> screen;
  std::function<bool()> gone;
};

}  // namespace

void CloseWhen(kit::Popup& popup, std::function<bool()> gone) {
  popup.object.AddComponent<ScreenSubject<kit::Popup>>(Ref<kit::Popup>(popup), std::move(gone));
}

void CloseWhen(Celebration& celebration, std::function<bool()> gone) {
  celebration.object.AddComponent<ScreenSubject<Celebration>>(Ref<Celebration>(celebration), std::move(gone));
}

void CloseWith(kit::Popup& popup, Ref<kit::Popup> sheet) {
  // A sheet that is already destroyed counts as closed.
  CloseWhen(popup, [sheet] { return !sheet || sheet->Closing(); });
}

std::function<bool()> RulesChange() {
  return [rules = Session::Now()->metaRuleset] { return Session::Now()->metaRuleset != rules; };
}

std::function<bool()> ClanIsLeft() {
  // The id is copied into a string of its own, so that it can be compared after the player's
  // record has changed.
  return [clan = std::string(Mine().ClanID)] { return Mine().ClanID != clan; };
}
