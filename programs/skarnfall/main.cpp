// The game.
#include <cstdio>
#include <filesystem>
#include <optional>
#include <thread>
#include <vector>

#include "app/client_settings.h"
#include "app/game_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/splash_loading_ui.h"
#include "core/command_line.h"
#include "core/files.h"
#include "core/random.h"
#include "core/record.h"
#include "engine/sound/speaker.h"
#include "engine/window/device.h"
#include "programs/skarnfall/client.h"
#include "servers/home_realm.h"
#include "shared_data/player/player.h"
#include "webapi/session_requests.h"

namespace {

constexpr const char* Usage =
    R"(skarnfall [--data FOLDER] [--servers SETTINGS.json | --offline] [--size 720x1280] [--picture FILE [--seconds S]]
          [--measure]

By default the game runs its own servers and saves everything in the data folder. --servers connects to others, with the
settings that local-servers prints; --offline plays against trainers only. Without --size, the window takes most of the
screen's height. --picture saves a picture of the menu, without a display. --measure reports how long it takes until the
menu can be used. It plays in a copy of the data folder.
)";

// What is played there leaves no trace in the player's own folder.
struct CopiedFolder {
  // The random part of the name keeps programs that measure at the same time out of each other's
  // folder.
  const std::filesystem::path path = std::filesystem::temp_directory_path() / ("skarnfall-" + SecretGuid());
  explicit CopiedFolder(const std::string& of) {
    std::vector<std::filesystem::path> files;  // listed first, since the copy may lie in the same folder
    // A folder that doesn't exist, or an empty name, gives an empty copy. main passes "" when
    // --servers is given.
    if (std::filesystem::exists(of)) files.assign(std::filesystem::directory_iterator(of), {});
    std::filesystem::create_directories(path);
    for (const auto& file : files)
      std::filesystem::copy(file, path / file.filename(), std::filesystem::copy_options::recursive);
  }
  // The destructor deletes the folder, so a second owner would remove it while the first still
  // uses it.
  CopiedFolder(const CopiedFolder&) = delete;
  ~CopiedFolder() {
    // With an error code, remove_all reports a failed removal instead of throwing, which would end
    // the program inside a destructor.
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
};

// Runs the start frame by frame without a display, and prints the time of each stage.
void MeasureStart(Client& client) {
  const auto tell = [](const char* what) { std::printf("%5.0f ms  %s\n", SecondsSinceStart() * 1000, what); };
  tell("the window is there");
  bool usable = false, named = false;
  // "after" counts only once the menu is usable. The frame that sets "usable" brings it to 1, so
  // 29 more frames run and slow pictures just after the start are reported too.
  for (int i = 0, after = 0; after < 30; ++i, after += usable) {
    const double begun = SecondsSinceStart();
    // Finish is called inside the timed span, so its time counts as part of the picture.
    client.Step(1.0 / 60), client.drawer.Finish();
    const double all = (SecondsSinceStart() - begun) * 1000, own = client.lastWork * 1000;
    if (all > 25) std::printf("          picture %d: %.0f ms, of which %.0f before it is drawn\n", i, all, own);
    const Session* session = Session::Now();
    // The exchange stands last so that it runs only when all else holds. The name is then sent
    // once, though the condition may stay true for several frames while the answer is on its way.
    if (session && session->player && session->player->DisplayName == UnchosenName && IMainMenu::Now() == nullptr &&
        !std::exchange(named, true)) {
      tell("a new player is asked for a name");
      SetPlayerNameWebRequest::Send("Measured", {});
    }
    // A second way out: this player is led into a battle instead of the menu, so the loop would go
    // on waiting.
    if (session && session->guide.active == Tutorial::TutorialSecondMatch)
      return tell("the tutorial goes on in a battle");
    // The menu may exist while the splash screen still lies over it. It counts as usable once the
    // splash's fade no longer takes touches.
    if (usable || !IMainMenu::Now() || SplashLoadingUI::Now()->parts.fade->touchable) continue;
    usable = true;
    tell("the menu can be used");
  }
}

}  // namespace

// The handler belongs to the whole body, so locals are already destroyed when it runs, and a
// copied folder is removed even if the start fails. The exit code is 1 for an exception or an
// unsaved picture, 2 for unreadable server settings.
int main(int count, char** values) try {
  const CommandLine words(count, values, Usage, {"--offline", "--measure"});
  words.LimitOthers(0);
  const std::string picture = words.Text("--picture"), servers = words.Text("--servers");
  const Vec2 size = words.Pair("--size", Vec2{720, 1280}, PictureSides);
  const bool measures = words.Has("--measure");
  Window::FetchMemory(192);
  std::string folder = words.Text("--data", HomeFolder("skarnfall"));
  // Declared before the realm, the seat and the client, so it is destroyed after them and the
  // folder stays while they use it.
  std::optional<CopiedFolder> copy;
  if (measures) folder = copy.emplace(servers.empty() ? folder : "").path;
  // Gives a folder from --data the same ending as one from HomeFolder. An empty name stays empty,
  // since "/" alone would mean the root.
  if (!folder.empty() && folder.back() != '/') folder += '/';
  SecondsSinceStart();  // starts the clock

  std::optional<HomeRealm> home;  // starts while the window opens
  std::optional<PlayerSeat> seat;
  // Own servers start only without --servers and --offline; otherwise a seat takes the folder.
  // Both hand back the folder that the client is to use.
  if (servers.empty() && !words.Has("--offline"))
    folder = home.emplace(folder, !measures).PlayerFolder();
  else
    folder = seat.emplace(folder).Folder();
  // Must be kept in a variable: the future of std::async waits for its thread when destroyed, so
  // dropping it here would hold up the window.
  const std::future<void> models = MakeFirstModels();
  const bool offscreen = !picture.empty() || measures;
  Client client(
      {.title = "Tolvark: Skarnfall", .size = size, .offscreen = offscreen, .fillsScreen = !words.Has("--size")});
  ClientSettings& settings = client.engine.Use<ClientSettings>();
  // Pictures and measurements open no sound and don't take over the language of the device.
  if (!offscreen) client.engine.Use<Sounds>().Open(), settings.language = Device::Facts().language;
  if (!servers.empty()) {
    // This text is reported when the file itself can't be read, as ReadInto is not reached then.
    std::string problem = "cannot be read";
    const auto text = ReadFile(servers);
    if (!text || !ReadInto(settings.servers, *text, problem))
      return std::fprintf(stderr, "%s: %s\n", servers.c_str(), problem.c_str()), 2;
  }
  if (home) TakeHome(client, *home);
  PrepareSkarnfall(client, folder);
  // Has to follow PrepareSkarnfall, which sets the builder that is wrapped here. The lambda holds
  // a copy of the former builder; through the reference it would call itself without end.
  auto& buildMenu = client.engine.Use<UIFactory>().mainMenuUI;
  buildMenu = [build = buildMenu](Site at) {
    Window::FetchMemory(64);  // for its first second; any earlier, it delays the start
    return build(at);
  };
  if (measures) return MeasureStart(client), 0;
  if (!offscreen) return client.Run(), 0;
  // Only lets time pass, about 120 frames for the default of 2 seconds; the pictures are drawn
  // afterwards.
  for (double s = words.Number("--seconds", 2.0); s > 0; s -= 1.0 / 60) {
    client.engine.Frame(1.0 / 60);
    // Gives the servers time to reply.
    if (!settings.Offline()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
  }
  for (int i = 0; i < 8; ++i) client.Step(0);  // until static objects are drawn with antialiasing
  return client.drawer.SavePicture(picture) ? 0 : 1;
} catch (const std::exception& problem) {
  return std::fprintf(stderr, "%s\n", problem.what()), 1;
}
