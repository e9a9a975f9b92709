#include "app/boot.h"

#include "app/game_master.h"
#include "app/loading_ui.h"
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
    open = kit::OpenPopup(
        engine, kit::BuildQuestion,
        kit::Question{.title = alert.title, .text = alert.text, .yes = alert.button, .no = alert.otherButton},
        [alert, pressed](bool yes) { pressed(yes ? alert.button : alert.otherButton); });
  }

 private:
  Engine& engine;
  Ref<kit::Popup> open;
};

void BuildBoot(Site scene) {
  Engine& engine = scene->engine;
  Object& lasting = engine.scenes.Lasting();
  if (!SplashLoadingUI::instance) {
    lasting.Make(BuildSplash);
    lasting.Make(BuildLoadingUI);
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
