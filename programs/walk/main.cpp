// Plays the game off screen, following orders, and takes pictures.
#include <iostream>
#include <optional>

#include "app/client_settings.h"
#include "core/command_line.h"
#include "core/files.h"
#include "core/record.h"
#include "programs/skarnfall/client.h"
#include "programs/walk/orders.h"
#include "programs/walk/services_double.h"
#include "servers/home_realm.h"

static const std::string Usage =
    R"(walk [OPTION...] [ORDER...]
  walk --data /tmp/ann "tap Options" "wait 0.5" "picture options.png"
  walk "tap Battle" fight "until Continue" "picture end.png"

  --data FOLDER       where the player is kept
  --home FOLDER       plays in a realm of its own that is kept there; --lessons FOLDER: newcomers begin with the tutorial
  --servers SETTINGS  plays against these, as local-servers prints them, and waits as long as it takes
  --phone yes         lends it the services of a phone: friends, games, a store
  --size 1080x2400    another screen; --notch 90: part of which is covered above and below

)" + OrdersInWords();

int main(int count, char** values) {
  const CommandLine words(count, values, Usage.c_str());
  std::string folder = words.Has("--data") ? words.Text("--data") + "/" : "", problem;
  std::optional<HomeRealm> home;
  for (const char* option : {"--home", "--lessons"})
    if (words.Has(option))
      folder = home.emplace(words.Text(option) + "/", option == std::string("--lessons")).PlayerFolder();
  Driver player(words.Pair("--size", Vec2{720, 1280}));
  const float notch = words.Number("--notch", 0.0f);
  player.client.engine.interface.screen.unsafe = {0, 0, notch, notch / 2};
  if (words.Text("--phone") == "yes") UseTestServices(player.client.engine);
  const bool online = words.Has("--servers");
  if (online && !ReadInto(player.client.engine.Use<ClientSettings>().servers,
                          ReadFile(words.Text("--servers")).value_or("{}"), problem))
    return std::cerr << "--servers: " << problem << "\n", 2;
  if (home) TakeHome(player.client, *home);
  PrepareSkarnfall(player.client, folder);
  Wait(player, online ? 4 : 1);
  return FollowOrders(player, words.others);
}
