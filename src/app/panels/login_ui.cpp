/*
 * Builds a screen with a name field over the active scene and removes it once the server accepts
 * the name. The button and the keyboard's enter key share one path: the name is checked on the
 * device, stored, then sent. A refusal from either check appears at the field, and the screen
 * stays for another try.
 */
#include "app/panels/login_ui.h"

#include "app/parts/animated.h"
#include "app/parts/asks.h"
#include "app/sound/audio_manager.h"
#include "core/texts.h"
#include "engine/object/scenes.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/page.h"
#include "webapi/session_requests.h"

using namespace kit;

namespace {
constexpr int LoginOrder = 80;
constexpr const char* TypedName = "Username";  // the typed name survives a restart of the client
}  // namespace

void LoginUI::Show() {
  // A second call while the screen is up would build another one on top of it.
  if (screen) return;
  Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
  screen = engine.scenes.Active().Make([this](Site at) {
    auto canvas = AddCanvas(at, "Login", LoginOrder);
    AddWall(canvas);
    // Everything is placed above the on-screen keyboard.
    const char* const troop[] = {"Archer", "ShieldKnight", "Swordsman", "Sorcerer", "Ninja"};
    for (int i = 0; i < 5; ++i) {
      const float size = i == 2 ? 200 : 160;
      auto figure = AddPicture(canvas, FromTop({float(i - 2) * 130, 220 + size / 4}, {size, size}), Token(troop[i]));
      const Ref<UIBouncer> hops = figure.AddComponent<UIBouncer>();
      // The hops start a quarter of a second apart, from 0 for the first figure to 1 second for
      // the fifth, so they run along the row.
      hops->bounceHeight = 10, hops->time = 0.3, hops->delay = 1.2, hops->initializationDelay = 0.25 * i;
      hops->ease = Ease::OutQuad;
    }
    AddText(canvas, FromTop({0, 448}, {660, 56}), Localised("EnterName"), Title(40));
    usernameField = AddField(canvas, FromTop({0, 548}, {600, 92}), Localised("Name"), Player::LongestName);
    usernameField->input->SetText(Session::Now()->TheStore().GetText(TypedName));
    button = AddButton(canvas, FromTop({0, 720}, {420, 104}), Localised("Ok"), Press::Call);
    button->Does([this] { OnLoginButtonClick(); });
    // Hands back the object that holds the canvas, so destroying it removes everything built
    // above.
    return Ref<Object>(canvas->rect);
  });
  Listen(usernameField->input->entered, [this](const std::string&) { OnLoginButtonClick(); });
  usernameField->input->Focus();
}

void LoginUI::OnLoginButtonClick() {
  const std::string name = usernameField->input->Text();
  // A name that breaks the rules is refused here, without a request.
  if (!Player::IsNameValid(name)) return usernameField->Refuse(Localised("NameLengthIssue"));
  Session::Now()->TheStore().Set(TypedName, name);
  Asker asker = Asks(*button, WhileAlive([this] { PlayerNameAccepted(); }));
  // Bound to the field rather than to this component, since the field is what the answer writes
  // to.
  asker.refused = usernameField->WhileAlive([this](const std::string& why) { usernameField->Refuse(why); });
  SetPlayerNameWebRequest::Send(name, std::move(asker));
}

void LoginUI::PlayerNameAccepted() {
  if (screen) screen->Destroy();
}
