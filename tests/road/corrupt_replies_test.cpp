// The client against a server that corrupts its replies. It must never crash, hang or use too much memory, always show
// the player a message, and keep the player's data. To repeat a failure, use its seed: CORRUPT_RUNS=300 CORRUPT_FIRST=1
// road_tests --gtest_filter=CorruptReplies.*
#include "tests/road/corrupt_replies.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "app/battles.h"
#include "app/client_settings.h"
#include "app/game_master.h"
#include "app/screens.h"
#include "engine/ui/label.h"
#include "engine/window/driver.h"
#include "programs/skarnfall/client.h"
#include "programs/walk/services_double.h"
#include "servers/realm.h"
#include "tests/standing_time.h"
#include "tests/temporary_folder.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

namespace {

// Longer runs count as a hang: in seconds of work, and in real seconds for a run that does nothing.
constexpr unsigned MostWork = 120, LongestLife = 1200;
// 3 << 19 is 1,572,864 KB, or 1.5 GB. Linux gives ru_maxrss in KB too, so the two compare
// directly.
constexpr long MostMemory = 3 << 19;  // KB; under the sanitizers a sound run takes 1 GB
constexpr double SecondsOfCorruption = 25, Patience = 60, Start = 60;  // on the game's clock

// The server side with an engine and a clock of its own. The realm is built on the engine, so it
// has to be declared after it. Step lets time pass first, so that the frame and the realm already
// see the new time.
struct Servers {
  explicit Servers(uint32_t seed) : time(DateTime(2027, 1, 12, 12, 0, 0, DateTime::Zone::Utc), seed) {
    engine.clock.realSource = SecondsSinceStart;
  }
  void Step(double seconds) { time.Pass(seconds), engine.Frame(seconds), realm.Process(); }
  StandingTime time;
  Engine engine;
  Realm realm{engine, {}};
};

// A client whose every frame also moves the servers on by the same step, so both sides advance
// together in one thread. It keeps a reference to the servers, which must outlive it.
struct GameWithServers {
  GameWithServers(Servers& servers, const std::string& folder) {
    driver.afterFrame = [&] { servers.Step(driver.step); };
    driver.client.engine.Use<ClientSettings>().servers = servers.realm.web.Settings();
    UseTestServices(driver.client.engine);
    PrepareSkarnfall(driver.client, folder);
  }
  bool WaitFor(const std::function<bool()>& done, double seconds) { return driver.WaitFor(done, seconds); }
  bool MenuReady() const { return IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle(); }
  bool ShowsText() {
    return std::ranges::any_of(driver.Scenes(), [](const Object* scene) { return HasText(*scene); });
  }
  static bool HasText(const Object& object) {
    // A label needs at least 13 characters to count, so a lone "Login" is no message.
    constexpr size_t MoreThanATitle = 12;
    // Leaves out everything below an inactive object too, so a message on a hidden screen does not
    // count.
    if (!object.Active()) return false;
    const auto children = object.Children();
    return std::ranges::any_of(object.FindAll<Label>(),
                               [](const Ref<Label>& label) { return label->Text().size() > MoreThanATitle; }) ||
           std::ranges::any_of(children, [](const Object* child) { return HasText(*child); });
  }
  Driver driver;
};

// Plays one seed and returns what went wrong, or null if nothing did. Two clients use the same
// folder and servers one after the other: the first lives through the corruption, the second has
// to find the same player again.
const char* Fault(uint32_t seed) {
  LogListener quiet([](const LogLine&) {});
  const TemporaryFolder folder;
  Servers servers(seed);
  // These belong to the whole process. Each seed is played in a process of its own, so they do not
  // reach the test itself.
  WebAPIRequest::retryPause = 0.2, WebAPIRequest::replyTimeout = 3;
  std::string id;
  {
    GameWithServers game(servers, folder.path);
    if (!game.WaitFor([&] { return game.driver.Seen("Login") != nullptr; }, Start)) return "no first start";
    SetPlayerNameWebRequest::Send("Wren", {});
    if (!game.WaitFor([&] { return game.MenuReady(); }, Start)) return "no menu";
    id = Session::Now()->player->PublicProfileID;

    // Set only after a healthy start, when there is a player whose data could be lost. The restart
    // then makes the client load again through corrupted replies.
    servers.realm.web.changeAnswer = CorruptReplies(seed);
    GameMaster::Now()->TryARestart();
    // A generator of its own, so that the taps do not use up draws meant for the replies.
    Random finger(seed);
    game.WaitFor(
        [&] {
          if (finger.Whole(0, 10) == 0)
            game.driver.Tap(Vec2{float(finger.Whole(0, 720)), float(finger.Whole(0, 1280))});
          // Never satisfied, so WaitFor goes on for the full time and the condition serves to tap
          // now and then.
          return false;
        },
        SecondsOfCorruption);
    // The replies are still being corrupted here, so a readable text is as good as the menu.
    if (!game.WaitFor([&] { return game.MenuReady() || game.ShowsText(); }, Patience))
      return "the player has nothing to read";
  }
  servers.realm.web.changeAnswer = nullptr;
  GameWithServers again(servers, folder.path);
  // The taps may have started a battle, to which the player returns.
  if (!again.WaitFor([&] { return again.MenuReady() || IGameCoordinator::Now(); }, Start)) return "it does not recover";
  return Session::Now()->player->PublicProfileID == id ? nullptr : "the player is somebody else";
}

// The parent gets the child's id back at once. The child never returns from here: it leaves
// through _exit, which skips the exit handlers it inherited from the test program.
pid_t Begin(uint32_t seed) {
  const pid_t process = fork();
  if (process != 0) return process;
  // Set after the fork, so the limits hold for this run alone. The first counts processor time;
  // the alarm also ends a run that merely sleeps.
  const rlimit work{MostWork, MostWork};
  setrlimit(RLIMIT_CPU, &work), alarm(LongestLife);
  const char* fault = Fault(seed);
  if (fault) std::fprintf(stderr, "seed %u: %s\n", seed, fault);
  _exit(fault ? 1 : 0);
}

int Wanted(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : otherwise;
}

TEST(CorruptReplies, AreHandledSafely) {
  constexpr int AtOnce = 4;
  const int runs = Wanted("CORRUPT_RUNS", AtOnce), first = Wanted("CORRUPT_FIRST", 1);
  // Made before the first fork, so that the children inherit the finished string and need not
  // compress it again.
  CorruptReplies::Bomb();
  std::map<pid_t, int> running;
  // Keeps up to four children going. With six runs from seed 1, seeds 1 to 4 start at once, 5 and
  // 6 as places become free, and the loop ends when the last child has been collected.
  for (int next = first; next < first + runs || !running.empty();) {
    while (next < first + runs && running.size() < AtOnce) running[Begin(uint32_t(next))] = next, ++next;
    int status = 0;
    rusage used{};
    // Waits for whichever child ends first, and gets the memory use of just that one.
    const pid_t ended = wait4(-1, &status, 0, &used);
    const int seed = running[ended];
    running.erase(ended);
    // An exit code exists only if the process was not ended by a signal, hence the order of the
    // two checks.
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0)
        << "seed " << seed << (WIFSIGNALED(status) ? std::string(" ended by ") + strsignal(WTERMSIG(status)) : "");
    EXPECT_LT(used.ru_maxrss, MostMemory) << "KB, seed " << seed;
  }
}

}  // namespace
