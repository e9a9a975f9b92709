// Plays the game off screen as it is told, and takes pictures: for those who make screens.
//
//   walk --data /tmp/ann "tap Options" "wait 0.5" "picture options.png"
//   walk "tap Battle" fight "until Continue" "picture end.png"
//
// --phone yes lends it the services of a phone: friends, games, a store. --size 1080x2400 --notch 90 shows it on
// another screen, part of which is covered above and below. With --servers SETTINGS.json (what local-servers prints) it
// plays against them, with --home FOLDER in a realm of its own that is kept there (--lessons FOLDER: where newcomers
// begin with the tutorial); then it waits as long as it takes. What can be told: orders.h.
#include <cstring>
#include <iostream>
#include <optional>

#include "app/client_settings.h"
#include "core/files.h"
#include "core/record.h"
#include "programs/skarnfall/client.h"
#include "servers/home_realm.h"
#include "tests/app/services_double.h"
#include "tests/road/orders.h"

int main(int count, char** words) {
  std::string folder, servers;
  Vec2 size{720, 1280};
  float notch = 0;
  bool phone = false;
  std::optional<HomeRealm> home;
  int first = 1;
  for (; first + 1 < count && words[first][0] == '-'; first += 2) {
    if (!std::strcmp(words[first], "--data")) folder = std::string(words[first + 1]) + "/";
    if (const bool teaches = !std::strcmp(words[first], "--lessons"); teaches || !std::strcmp(words[first], "--home"))
      folder = home.emplace(std::string(words[first + 1]) + "/", teaches).PlayerFolder();
    if (!std::strcmp(words[first], "--servers")) servers = ReadFile(words[first + 1]).value_or("{}");
    if (!std::strcmp(words[first], "--notch")) notch = std::strtof(words[first + 1], nullptr);
    if (!std::strcmp(words[first], "--phone")) phone = !std::strcmp(words[first + 1], "yes");
    if (!std::strcmp(words[first], "--size")) std::sscanf(words[first + 1], "%fx%f", &size.x, &size.y);
  }
  Driver player(size);
  player.client.engine.interface.screen.unsafe = {0, 0, notch, notch / 2};
  if (phone) UseTestServices(player.client.engine);
  std::string problem;
  if (!servers.empty() && !ReadInto(player.client.engine.Use<ClientSettings>().servers, servers, problem))
    return std::cerr << "--servers: " << problem << "\n", 2;
  if (home) TakeHome(player.client, *home);
  PrepareSkarnfall(player.client, folder);
  Wait(player, servers.empty() ? 1 : 4);
  return FollowOrders(player, {words + first, words + count});
}
