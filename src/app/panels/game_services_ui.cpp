/*
 * Builds a popup with a button that signs in or out and another that opens the achievements. Both
 * take their state from the games service, once at the start and again whenever SocialManager
 * reports a change.
 */
#include "app/panels/game_services_ui.h"

#include "app/social_manager.h"
#include "core/texts.h"

using namespace kit;

Ref<Popup> BuildGameServices(Site at) {
  auto popup = AddPopup(at, {.title = Localised("GameServices"), .size = {600, 370}});
  const Ref<PushButton> connection = AddButton(popup, FromTop({0, 134}, {440, 96}), "", Press::Quiet);
  const Ref<PushButton> list = AddButton(popup, FromTop({0, 250}, {440, 96}), Localised("Achievements"), Press::Call);
  const auto signedIn = [services = &at->engine.Use<Services>()] { return services->games->SignedIn(); };
  const auto refresh = [=] {
    connection->text = Localised(signedIn() ? "Connected" : "Disconnected");
    connection->press = signedIn() ? Press::More : Press::Quiet;
    list->interactable = signedIn();
  };
  refresh();
  SocialManager& social = *SocialManager::Now();
  popup->Listen(social.changed, refresh);
  // Asks for the state at the moment of the tap, so the action fits even if it has changed since
  // the button was drawn.
  connection->Does([&social, signedIn] { signedIn() ? social.LogOutSocial() : social.DoSocialAuthentication(); });
  list->Does([&social] { social.ShowAchievementsUI(); });
  list->Listen(list->refused, [&social] { social.ShowAchievementsUI(); });  // tells the player to sign in
  return popup;
}
