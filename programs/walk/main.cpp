// Plays the game off screen by following orders, and saves pictures.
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
  walk --data /tmp/ann "tap Sign Gear" "wait 0.5" "picture options.png"
  walk "tap Battle" fight "until Continue" "picture end.png"

Plays the game off screen, following orders. Options:
  --data FOLDER       saves the player there, and plays offline
  --home FOLDER       runs servers, and saves everything there; --lessons FOLDER: new players begin with the tutorial
  --servers SETTINGS  connects to the servers with these settings, as printed by local-servers
  --phone yes         simulates the services of a phone: friends, games service, store
  --size 1080x2400    the size of the screen; --notch 90: how much of it is covered at the top

Orders:
)" + OrdersInWords();

int main(int count, char** values) {
  const CommandLine words(count, values, Usage.c_str());
  std::string folder = words.Has("--data") ? words.Text("--data") + "/" : "";
  // Declared before the player, so the realm is destroyed after the client whose settings call
  // into it.
  std::optional<HomeRealm> home;
  // Either option replaces a folder from --data. If both are given, the second realm replaces the
  // first.
  for (const char* option : {"--home", "--lessons"})
    if (words.Has(option))
      folder = home.emplace(words.Text(option) + "/", option == std::string("--lessons")).PlayerFolder();
  // The default "yes" lets an absent option pass, so only another value is refused.
  if (words.Text("--phone", "yes") != "yes") words.Refuse("--phone takes only \"yes\"");
  Driver player(words.Pair("--size", Vec2{720, 1280}, PictureSides));
  const float notch = words.Number("--notch", 0.0f);
  // The last edge gets half as much as the notch: 90 and 45.
  player.client.engine.interface.screen.unsafe = {0, 0, notch, notch / 2};
  // This and the server settings below come before PrepareSkarnfall, which starts the client.
  if (words.Has("--phone")) UseTestServices(player.client.engine);
  const bool online = words.Has("--servers");
  if (online) {
    std::string problem = "cannot be read";
    const auto text = ReadFile(words.Text("--servers"));
    if (!text || !ReadInto(player.client.engine.Use<ClientSettings>().servers, *text, problem))
      words.Refuse("--servers: " + problem);
  }
  if (home) TakeHome(player.client, *home);
  PrepareSkarnfall(player.client, folder);
  // Lets the client get through its start before the first order; with remote servers it gets more
  // time, since their answers have to arrive.
  Wait(player, online ? 4 : 1);
  // The words that belong to no option are the orders, in the order given, and their outcome is
  // the exit code.
  return FollowOrders(player, words.others);
}
