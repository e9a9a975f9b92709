/*
 * Registers the boot and menu scenes, then loads the boot scene, whose builder puts its objects
 * among the engine's lasting ones rather than into the scene. The builder can run again within one
 * run of the program: the game master and the loading screen are then destroyed and made anew,
 * while an existing splash screen marks that the alerts and the social manager are already there.
 * The language is set before the loading screen and the game master are built, so that their texts
 * come out in it.
 */
#include "app/boot.h"

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/notification_manager.h"
#include "app/panels/language_switch.h"
#include "app/panels/login_ui.h"
#include "app/panels/options_ui.h"
#include "app/parts/alerts.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/network_issue_display.h"
#include "app/social_manager.h"
#include "app/sound/audio_manager.h"
#include "app/splash_loading_ui.h"
#include "engine/services/services.h"

namespace {

// For platforms without a native alert.
class PopupAlerts final : public IAlertService {
 public:
  void Show(const Alert& alert, std::function<void(const std::string&)> pressed) override {
    if (open) open->Close();
    // A button without text gets an empty answer. Otherwise pressing it hands its text to the one
    // callback both buttons share. The inner lambda copies what it needs, because it runs after
    // Show has returned.
    const auto answer = [&](const std::string& text) {
      if (text.empty()) return InfoPopupUI::Answer{};
      return InfoPopupUI::Answer{text, [pressed, text] { pressed(text); }};
    };
    const InfoPopupUI::Info info{.info = alert.text,
                                 .title = alert.title,
                                 .token = std::string(SplashLoadingUI::Now()->stoppedBy),
                                 .primary = answer(alert.button),
                                 .secondary = answer(alert.otherButton)};
    open = OpenAlert([&](Site at) { return BuildInfoPopup(at, info); });
  }

 private:
  Ref<kit::Popup> open;
};

void BuildBoot(Site scene) {
  Engine& engine = scene->engine;
  Object& lasting = engine.scenes.Lasting();
  if (GameMaster* previous = GameMaster::Now()) previous->object.Destroy();
  LanguageSwitch::UseChosenLanguage(engine);
  if (LoadingUI::Now()) LoadingUI::Now()->object.Destroy();  // its texts may be in another language
  lasting.Make(BuildLoadingUI);
  if (!SplashLoadingUI::Now()) {
    lasting.Make(BuildSplash);
    engine.Use<Services>().alerts = std::make_unique<PopupAlerts>();
    lasting.AddComponent<SocialManager>();
  }
  lasting.Make([](Site at) {
    auto root = at.Add<GameMaster>("Game master", {});
    root.AddComponent<AudioManager>();
    root.AddComponent<InfoPopupUI>();
    root.AddComponent<NetworkIssueDisplay>();
    root.AddComponent<LoginUI>();
    root.AddComponent<OptionsUI>();
    root.AddComponent<NotificationManager>();
  });
}

}  // namespace

void StartClient(Engine& engine) {
  engine.scenes.Register(scene::Boot, BuildBoot);
  engine.scenes.Register(scene::Menu, [](Site) {});  // empty: the interface adds its own roots to it
  engine.scenes.LoadAlone(scene::Boot);
}
