// All servers of the game in one program, for play on this machine. Nothing outlives it.
#include <chrono>
#include <cstdio>
#include <string>
#include <thread>

#include "core/record.h"
#include "servers/battle_relay_server.h"
#include "servers/clan_chat_server.h"
#include "servers/matchmaking.h"

int main(int count, char** arguments) {
  const uint16_t port = count == 1 ? 8080 : count == 2 ? ReadPort(arguments[1]) : 0;
  if (port == 0 || port > 65533) {
    std::fprintf(stderr,
                 "local-servers [PORT]\n"
                 "  serves the web API there (8080), the battle relay one port above, the clan chat two; prints the\n"
                 "  settings that a client needs\n");
    return 2;
  }
  try {
    Engine engine;
    engine.clock.realSource = SecondsSinceStart;
    WebServer web(engine, port);
    BattleRelayServer relay(engine, uint16_t(port + 1));
    ClanChatServer chat(engine, web, uint16_t(port + 2));
    Introduce(web, relay);
    std::printf("%s\n", WriteJson(web.Settings(), true).c_str());
    std::fflush(stdout);
    for (double before = SecondsSinceStart();;) {
      const double now = SecondsSinceStart();
      engine.Frame(now - std::exchange(before, now));
      web.Process(), relay.Process(), chat.Process();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
