#include "app/boot.h"

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/panels/language_switch.h"
#include "app/panels/login_ui.h"
#include "app/panels/options_ui.h"
#include "app/parts/button_limiter.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/network_issue_display.h"
#include "app/sound/audio_manager.h"
#include "app/splash_loading_ui.h"
#include "engine/services/services.h"

namespace {

// Where the platform has no alert of its own: a board of ours.
class BoardAlerts final : public IAlertService {
 public:
  explicit BoardAlerts(Engine& engine) : engine(engine) {}
  void Show(const Alert& alert, std::function<void(const std::string&)> pressed) override {
    if (open) open->Close();
    SplashLoadingUI::instance->stayActive = true;
    const auto answer = [&](const std::string& text) {
      if (text.empty()) return InfoPopupUI::Answer{};
      return InfoPopupUI::Answer{text, [pressed, text] { pressed(text); }};
    };
    open = kit::OpenPopup(engine, BuildInfoPopup,
                          InfoPopupUI::Info{.info = alert.text,
                                            .title = alert.title,
                                            .primary = answer(alert.button),
                                            .secondary = answer(alert.otherButton)});
  }

 private:
  Engine& engine;
  Ref<kit::Popup> open;
};

void BuildBoot(Site scene) {
  Engine& engine = scene->engine;
  Object& lasting = engine.scenes.Lasting();
  if (GameMaster* former = GameMaster::Now()) former->object.Destroy();
  LanguageSwitch::SpeakChosenLanguage(engine);
  if (LoadingUI::instance) LoadingUI::instance->object.Destroy();  // its words may be those of another language
  lasting.Make(BuildLoadingUI);
  if (!SplashLoadingUI::instance) {
    lasting.Make(BuildSplash);
    engine.Use<Services>().alerts = std::make_unique<BoardAlerts>(engine);
  }
  lasting.Make([](Site at) {
    auto root = at.Add<GameMaster>("Game master", {});
    root.AddComponent<AudioManager>();
    root.AddComponent<InfoPopupUI>();
    root.AddComponent<ServerButtons>();
    root.AddComponent<NetworkIssueDisplay>();
    root.AddComponent<LoginUI>();
    root.AddComponent<OptionsUI>();
  });
}

}  // namespace

void StartClient(Engine& engine) {
  engine.scenes.Register(scene::Boot, BuildBoot);
  engine.scenes.Register(scene::Menu, [](Site) {});  // the roots of the interface are made in it
  engine.scenes.LoadAlone(scene::Boot);
}
