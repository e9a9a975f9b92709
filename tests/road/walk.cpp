// Plays the game off screen as it is told, and takes pictures: for those who make screens.
//
//   walk --data /tmp/ann "tap Options" "wait 0.5" "picture options.png"
//   walk "tap Battle" fight "until Continue" "picture end.png"
//
// --size 1080x2400 --notch 90 shows it on another screen, part of which is covered above and below.
// With --servers SETTINGS.json (what local-servers prints) it plays against them, with --home FOLDER in a realm of its
// own that is kept there; then it waits as long as it takes.
//
// tap NAME or X Y (from the lower left corner)   drag X Y X Y   press, move, release X Y   key back   type TEXT
// wait SECONDS
// until NAME (can be seen)   picture FILE   names (of all that can be seen)
// fight (to the battle's end)   replay (of the last fight against a trainer)
// tight (texts that are too long for their place)   restart (the client, as after a long absence)
#include <cstring>
#include <iostream>
#include <sstream>
#include <thread>

#include "app/client_settings.h"
#include "app/game_master.h"
#include "battle/coordinators/trainer_game_coordinator.h"
#include "core/files.h"
#include "core/record.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "programs/skarnfall/client.h"
#include "servers/home.h"
#include "tests/road/fight.h"

namespace {

void PrintNames(const Object& object, const std::string& indent) {
  if (!object.Active()) return;
  std::cout << indent << object.name << "\n";
  for (const Object* child : object.Children()) PrintNames(*child, indent + "  ");
}

// Texts that are too long for their place, and by how much: they stand out of it, or are shown smaller.
void PrintTight(const Object& object) {
  if (!object.Active()) return;
  for (const Ref<Label>& label : object.FindAll<Label>()) {
    const Vec2 place = label->rect.Area().Size(), text = label->TextSize(label->wraps ? place.x : 0);
    const float excess = std::max(text.x / std::max(place.x, 1.0f), text.y / std::max(place.y, 1.0f));
    if (excess > 1.05f && !label->Text().empty() && place.x > 1)
      std::cout << (label->shrinks ? "smaller " : "beyond  ") << excess << "  " << label->Text() << "\n";
  }
  for (const Object* child : object.Children()) PrintTight(*child);
}

void Wait(Driver& player, double seconds) {
  const bool online = !player.client.engine.Use<ClientSettings>().Offline();
  for (; seconds > 0; seconds -= player.step) {
    player.Run(player.step);
    if (online) std::this_thread::sleep_for(std::chrono::duration<double>(player.step));
  }
}

void WaitUntilSeen(Driver& player, const std::string& name) {
  constexpr double Patience = 600, Pause = 0.1;
  for (double waited = 0; !player.Seen(name); waited += Pause) {
    if (waited > Patience) throw std::runtime_error(name + " has not come");
    Wait(player, Pause);
  }
}

battle::BattleLog lastBattle;  // against a trainer

void Fight(Driver& player) {
  for (WaitUntilSeen(player, "Tray"); BattleRuns(); Wait(player, 0.5)) PlaySomething(player);
  if (const auto* trainer = dynamic_cast<TrainerGameCoordinator*>(IGameCoordinator::Now())) lastBattle = trainer->Log();
}

void Do(Driver& player, const std::string& order) {
  std::istringstream words(order);
  std::string what, rest;
  words >> what >> std::ws;
  std::getline(words, rest);
  Vec2 from, to;
  const int numbers = std::sscanf(rest.c_str(), "%f %f %f %f", &from.x, &from.y, &to.x, &to.y);
  if (what == "tap")
    numbers == 2 ? player.Tap(from) : player.Tap(rest);
  else if (what == "drag")
    player.Drag(from, to);
  else if (what == "press")
    player.Press(from);
  else if (what == "move")
    player.Move(from);
  else if (what == "release")
    player.Release(from);
  else if (what == "key")
    player.PressKey(Key::Back);
  else if (what == "fight")
    Fight(player);
  else if (what == "replay")
    GameMaster::Now()->OnReplayLogDownloaded(lastBattle, 0);
  else if (what == "type")
    player.Type(rest);
  else if (what == "wait")
    Wait(player, from.x);
  else if (what == "until")
    WaitUntilSeen(player, rest);
  else if (what == "picture")
    player.SavePicture(rest);
  else if (what == "names")
    for (const Object* scene : player.Scenes()) PrintNames(*scene, "");
  else if (what == "restart")
    GameMaster::Now()->TryARestart();
  else if (what == "tight")
    for (const Object* scene : player.Scenes()) PrintTight(*scene);
  else
    throw std::runtime_error("unknown: " + order);
}

}  // namespace

int main(int count, char** words) {
  std::string folder, servers;
  Vec2 size{720, 1280};
  float notch = 0;
  std::optional<Home> home;
  int first = 1;
  for (; first + 1 < count && words[first][0] == '-'; first += 2) {
    if (!std::strcmp(words[first], "--data")) folder = std::string(words[first + 1]) + "/";
    if (!std::strcmp(words[first], "--home")) folder = home.emplace(std::string(words[first + 1]) + "/").PlayerFolder();
    if (!std::strcmp(words[first], "--servers")) servers = ReadFile(words[first + 1]).value_or("{}");
    if (!std::strcmp(words[first], "--notch")) notch = std::strtof(words[first + 1], nullptr);
    if (!std::strcmp(words[first], "--size")) std::sscanf(words[first + 1], "%fx%f", &size.x, &size.y);
  }
  Driver player(size);
  player.client.engine.interface.screen.unsafe = {0, 0, notch, notch / 2};
  std::string problem;
  if (!servers.empty() && !ReadInto(player.client.engine.Use<ClientSettings>().servers, servers, problem))
    return std::cerr << "--servers: " << problem << "\n", 2;
  if (home) TakeHome(player.client, *home);
  PrepareSkarnfall(player.client, folder);
  Wait(player, servers.empty() ? 1 : 4);
  try {
    for (int i = first; i < count; ++i) Do(player, words[i]);
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << "\n";
    return 1;
  }
  for (const std::string& error : player.errors) std::cerr << "error: " << error << "\n";
  return player.errors.empty() ? 0 : 1;
}
