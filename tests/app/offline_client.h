// A complete session with the real rules, without a server or graphics: for tests of the shell and of everything built
// on it.
//
//   OfflineClient client;
//   auto page = client.Root().Make(BuildDeckPage);
//   client.Tap(*page->object.FindObject("Sort")->AsRect());
//   EXPECT_EQ(client.Player().CurrentDeck, 1);
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "app/boot.h"
#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "core/log.h"
#include "engine/ui/interface.h"

class OfflineClient {
 public:
  // Replaces the menu, and counts how often it would be redrawn.
  class TestMenu final : public Widget, public IGameUI, public IMainMenu {
   public:
    int refreshed = 0;
    bool shown = true;
    Routine InitializeMenuUI() override {
      Listen(Session::Now()->changed, [this] { ++refreshed; });
      co_return;
    }
    void ScrollToPage(kit::Tab page) override { currentTierPage = page; }
    std::string ledTo;
    void DoAppNavigation(std::string_view place) override { ledTo = place; }
    void OnMenuSceneActivated(bool) override {}
    void SetShown(bool nowShown) override { shown = nowShown; }
  };

  static Ref<IGameUI> BuildTestMenu(Site at) {
    return at.Add<Canvas>("Canvas", {}, Vec2{720, 1280}).AddComponent<TestMenu>();
  }

  // With a folder, progress is saved there between runs.
  explicit OfflineClient(const std::string& folder = "", Template<IGameUI> menu = BuildTestMenu) {
    engine.Use<ClientSettings>().dataFolder = folder;
    engine.Use<UIFactory>().mainMenuUI = std::move(menu);
    StartClient(engine);
    for (int i = 0; i < 60 && !(IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle()); ++i) Frame();
    Run(0.5);  // until the splash screen is gone
  }
  ~OfflineClient() { EXPECT_TRUE(errorsExpected || errors.empty()) << errors.front(); }

  std::vector<std::string> errors;
  bool errorsExpected = false;
  LogListener log{[this](const LogLine& line) {
    if (line.severity == Severity::Error) errors.emplace_back(line.text);
  }};
  Engine engine;

  TestMenu* Menu() const { return static_cast<TestMenu*>(IMainMenu::Now()); }
  Rect& Root() const { return Menu()->rect; }
  ::Session& Session() const { return *::Session::Now(); }
  const ::Player& Player() const { return *Session().player; }

  void Frame() { engine.Frame(1.0 / 60); }
  void Run(double seconds) {
    for (double left = seconds; left > 1e-6; left -= 1.0 / 60) Frame();
  }
  void Tap(const Rect& rect) {
    const Vec2 at = rect.ToScreen() * rect.Area().Center();
    engine.interface.pointer.Press(at), Frame();
    engine.interface.pointer.Release(at), Frame();
  }
};
