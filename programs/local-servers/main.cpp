// Runs all servers of the game in one program, for several players on this machine. Nothing is saved.
#include <cstdio>
#include <string>

#include "core/command_line.h"
#include "core/record.h"
#include "servers/realm.h"

constexpr const char* Usage =
    "local-servers [PORT]\n"
    "  runs the web API on this port (default: 8080), the battle relay on the next one, and the clan chat on\n"
    "  the one after that; prints the settings for skarnfall --servers\n";

int main(int count, char** values) {
  const CommandLine words(count, values, Usage);
  const uint16_t port = words.others.empty() ? 8080 : ReadPort(words.others[0]);
  if (words.others.size() > 1 || port == 0 || port > 65533) words.Refuse("PORT is one number from 1 to 65533");
  try {
    Engine engine;
    engine.clock.realSource = SecondsSinceStart;
    Realm realm(engine, {.port = port});
    realm.web.owns = [](const auto&, const auto&) { return true; };  // there is no service that could verify it
    std::printf("%s\n", WriteJson(realm.web.Settings(), true).c_str());
    std::fflush(stdout);
    for (double before = SecondsSinceStart();;) {
      const double now = SecondsSinceStart();
      engine.Frame(now - std::exchange(before, now));
      realm.Process();
      engine.Use<Network>().Wait(0.01);
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
