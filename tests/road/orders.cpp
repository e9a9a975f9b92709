/*
 * Carries out written orders on a Driver, one after another, and turns the outcome into an exit
 * code. FollowOrders gives each order to Do, which splits it into a first word and the rest and
 * then calls the player or a helper. Helpers that wait do so through Wait, so the game goes on
 * meanwhile. An order that throws ends the list at once, while errors gathered by the player are
 * reported after the last order. The log of a trainer battle stays in lastBattle for a later
 * replay.
 */
#include "tests/road/orders.h"

#include <iostream>
#include <sstream>
#include <thread>

#include "app/client_settings.h"
#include "app/game_master.h"
#include "battle/coordinators/trainer_game_coordinator.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "tests/road/fight.h"

// Runs whole steps until the time is used up: 0.25 seconds with a step of 0.1 make three frames,
// and 0 seconds make none. Offline this goes as fast as the machine can; online each step also
// sleeps for its length, because servers elsewhere work in real time.
void Wait(Driver& player, double seconds) {
  const bool online = !player.client.engine.Use<ClientSettings>().Offline();
  for (; seconds > 0; seconds -= player.step) {
    player.Run(player.step);
    if (online) std::this_thread::sleep_for(std::chrono::duration<double>(player.step));
  }
}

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
    // The worse of width and height counts: a text of 150 by 20 in a place of 100 by 40 gives 1.5.
    // Places smaller than 1 are taken as 1, which avoids a division by zero.
    const float excess = std::max(text.x / std::max(place.x, 1.0f), text.y / std::max(place.y, 1.0f));
    // Up to 5 percent too much is let pass, and so are labels that have no width.
    if (excess > 1.05f && !label->Text().empty() && place.x > 1)
      std::cout << (label->shrinks ? "smaller " : "beyond  ") << excess << "  " << label->Text() << "\n";
  }
  for (const Object* child : object.Children()) PrintTight(*child);
}

// Returns at once if the object is already there. Patience is counted in the player's seconds, and
// the exception thrown after it ends the whole list of orders.
void WaitUntilSeen(Driver& player, const std::string& name) {
  constexpr double Patience = 600, Pause = 0.1;
  for (double waited = 0; !player.Seen(name); waited += Pause) {
    if (waited > Patience) throw std::runtime_error(name + " has not come");
    Wait(player, Pause);
  }
}

battle::BattleLog lastBattle;  // against a trainer

// Waits for the battle's screen first, since BattleRuns could otherwise end the loop before the
// battle begins. Afterwards any other kind of coordinator, or none, makes the cast null and leaves
// the earlier log in place.
void Fight(Driver& player) {
  for (WaitUntilSeen(player, "Tray"); BattleRuns(); Wait(player, 0.5)) PlaySomething(player);
  if (const auto* trainer = dynamic_cast<TrainerGameCoordinator*>(IGameCoordinator::Now())) lastBattle = trainer->Log();
}

// Plays as a newcomer until the seconds are over, or something can be seen.
void Follow(Driver& player, double seconds, const std::string& name) {
  constexpr double Pause = 0.5;
  for (; seconds > 0 && !player.Seen(name); seconds -= Pause, Wait(player, Pause))
    if (const std::string done = FollowGuide(player); !done.empty()) std::cout << done << "\n";
}

// "Left 2" holds the arrow for two seconds. A name that is not in the table stands for its first
// letter, so "a 0.5" holds the letter a.
void Hold(Driver& player, const std::string& order) {
  char key[16] = {};
  double seconds = 0;
  std::sscanf(order.c_str(), "%15s %lf", key, &seconds);
  static const std::map<std::string, Key> named{
      {"Enter", Key::Enter}, {"Left", Key::Left}, {"Right", Key::Right}, {"Up", Key::Up}, {"Down", Key::Down}};
  const auto name = named.find(key);
  const std::pair<Key, char> held = name == named.end() ? std::pair(Key::Letter, *key) : std::pair(name->second, '\0');
  player.client.engine.interface.keys.Press(held.first, held.second);
  // At least one frame has to pass while the key is down, also when no seconds are given. The
  // frame after the release lets the game notice that as well.
  Wait(player, std::max(seconds, player.step));
  player.client.engine.interface.keys.Release(held.first, held.second);
  player.Run(player.step);
}

void Do(Driver& player, const std::string& order) {
  std::istringstream words(order);
  std::string what, rest;
  // Skipping the spaces here lets the rest begin with the argument itself, and it may contain
  // spaces: "tap Deck 2" leaves "Deck 2".
  words >> what >> std::ws;
  std::getline(words, rest);
  Vec2 from, to;
  // The count tells points from names: "10 20" gives 2 and is tapped as a point, "Shop" gives 0
  // and is looked up as a name.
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
  else if (what == "hold")
    Hold(player, rest);
  else if (what == "fight")
    Fight(player);
  else if (what == "follow")
    numbers ? Follow(player, from.x, "") : Follow(player, 600, rest);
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
    throw std::runtime_error("unknown: " + order + " (tests/road/orders.h tells what is known)");
}

}  // namespace

int FollowOrders(Driver& player, std::span<char* const> orders) {
  try {
    for (const char* order : orders) Do(player, order);
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << "\n";
    return 1;
  }
  // The game can report errors although every order was followed, and that gives 1 as well.
  for (const std::string& error : player.errors) std::cerr << "error: " << error << "\n";
  return player.errors.empty() ? 0 : 1;
}
