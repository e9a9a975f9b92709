/*
 * Turns orders written in words into actions on a Driver. Parse splits an order into a name and
 * arguments, finds the name in the Orders table and binds the row's function to the arguments.
 * FollowOrders parses the whole list before it runs the first step, so a mistyped order stops the
 * program before anything is played. Steps report failure by throwing, and FollowOrders turns that
 * into an exit code. Between orders, this code itself keeps only the log of the last trainer
 * battle, which "fight" writes and "replay" reads.
 */
#include "programs/walk/orders.h"

#include <cstring>
#include <functional>
#include <iostream>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "app/client_settings.h"
#include "app/game_master.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "battle/coordinators/trainer_game_coordinator.h"
#include "core/command_line.h"
#include "core/format.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/window/in_picture.h"
#include "engine/window/pads.h"
#include "programs/walk/fight.h"
#include "programs/walk/services_double.h"
#include "replies/game_version.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/popup.h"
#include "webapi/replay_requests.h"

// Lets game time pass in single steps. With servers involved it also sleeps for each step, so that
// at least as much real time passes for their answers; offline it runs as fast as it can.
void Wait(Driver& player, double seconds) {
  const ClientSettings& settings = player.client.engine.Use<ClientSettings>();  // known only after the first frame
  for (; seconds > 0; seconds -= player.step) {
    player.Run(player.step);
    if (!settings.Offline()) std::this_thread::sleep_for(std::chrono::duration<double>(player.step));
  }
}

namespace {

void PrintNames(const Object& object, const std::string& indent) {
  // An inactive object hides everything below it, so its children are left out too.
  if (!object.Active()) return;
  std::cout << indent << object.name << "\n";
  for (const Object* child : object.Children()) PrintNames(*child, indent + "  ");
}

// Prints all texts that overflow or had to be shrunk, and by how much.
void PrintTight(const Object& object) {
  if (!object.Active()) return;
  for (const Ref<Label>& label : object.FindAll<Label>()) {
    // Text that wraps is measured within the width of its place; other text gets 0 and is measured
    // without that limit.
    const Vec2 place = label->rect.Area().Size(), text = label->TextSize(label->wraps ? place.x : 0);
    // The worse of both directions counts: text of 130 by 20 in a place of 100 by 40 gives 1.3.
    // The lower bound of 1 prevents a division by zero.
    const float excess = std::max(text.x / std::max(place.x, 1.0f), text.y / std::max(place.y, 1.0f));
    // Up to 5 percent too much is tolerated, and places with hardly any width are passed over.
    if (excess > 1.05f && !label->Text().empty() && place.x > 1)
      std::cout << (label->shrinks ? "smaller " : "beyond  ") << excess << "  " << label->Text() << "\n";
  }
  for (const Object* child : object.Children()) PrintTight(*child);
}

void WaitUntilSeen(Driver& player, const std::string& name) {
  // Both in seconds of game time, so offline the ten minutes pass much faster. What is visible at
  // once costs no wait.
  constexpr double Patience = 600, Pause = 0.1;
  for (double waited = 0; !player.Seen(name); waited += Pause) {
    if (waited > Patience) throw std::runtime_error(name + " has not appeared");
    Wait(player, Pause);
  }
}

// Kept outside Fight, since "replay" is an order of its own and runs later.
battle::BattleLog lastBattle;  // the last one against a trainer

void Fight(Driver& player) {
  // Waits for the hand first, because BattleRuns is false before the battle has been set up and
  // the loop would end at once. PlaySomething relies on the screen that BattleRuns has just
  // checked.
  for (WaitUntilSeen(player, "Tray"); BattleRuns(); Wait(player, 0.5)) PlaySomething(player);
  // After a battle of another kind the cast gives null, and the log of the earlier trainer battle
  // stays.
  if (const auto* trainer = dynamic_cast<TrainerGameCoordinator*>(IGameCoordinator::Now()))
    lastBattle = trainer->GetBattleLog();
}

// For orders that make sense only with a relay connection; without one, the exception ends the
// walk with exit code 1.
BattleRelayGameCoordinator& Online() {
  if (BattleRelayGameCoordinator* battle = BattleRelayGameCoordinator::Now()) return *battle;
  throw std::runtime_error("this needs an online battle");
}

// Plays like a new player for some seconds, or until an element with this name is visible.
void Follow(Driver& player, double seconds, const std::string& name) {
  constexpr double Pause = 0.5;
  // Looks for the name before each action, so nothing is tapped once it is visible. Ten seconds
  // allow 20 actions. Only names that a guide pointed at are printed, as the other actions return
  // an empty one.
  for (; seconds > 0 && !player.Seen(name); seconds -= Pause, Wait(player, Pause))
    if (const std::string done = FollowGuide(player); !done.empty()) std::cout << done << "\n";
}

// The arguments of an order: its text, and the numbers in it.
struct Arguments {
  std::string text;
  // Up to four leading numbers, in pairs: "drag 10 20 30 40" goes from 10, 20 to 30, 40.
  Vec2 from, to;
  int numbers;
};

void KeepLogs(Driver& player, const Arguments& given) {
  // The folder is what follows the first space: "3 /tmp/logs" gives "/tmp/logs", while the 3 has
  // already been read into from.x.
  const std::string folder = given.text.substr(given.text.find(' ') + 1);
  // Counts the open requests, beginning with the one for the headers. Three battles make four
  // requests, and the loop at the end waits for all of them.
  int awaited = 1;
  // Counts an answer whatever its bool says. The callbacks refer to locals of this function, which
  // is sound only because it doesn't return while a request is open.
  const Asker asker{.answered = [&](bool) { --awaited; }};
  const auto fetch = [&](const std::vector<battle::BattleHeader>& headers) {
    for (const battle::BattleHeader& header : headers) {
      // Counted before it is sent, so the number can't reach zero with this log still to come.
      ++awaited;
      // Holds the file name by value, since the answer comes after this round of the loop is over.
      const auto keep = [file = folder + "/" + std::string(header.matchGUID) + ".json"](const battle::BattleLog& log) {
        WriteResult(file, WriteJson(log));
        std::cout << file << "\n";
      };
      FetchBattleLog::Send<battle::BattleLog>(header.matchGUID, keep, asker);
    }
  };
  FetchReplayHeaders::Send<battle::BattleHeader>(Mine().PublicProfileID, fetch, int(given.from.x), GameVersion, asker);
  while (awaited > 0) Wait(player, player.step);
}

// The server's answers take real time, and some buttons are off until then.
void Tap(Driver& player, const Arguments& given) {
  const auto busy = [] { return GameMaster::Now() && GameMaster::Now()->WaitsForServer(); };
  // Waits no longer than LongestLook and then taps in any case.
  for (double left = Driver::LongestLook; left > 0 && busy(); left -= player.step) Wait(player, player.step);
  // Exactly two leading numbers mean a point, as in "tap 360 560"; anything else is taken as a
  // name, as in "tap Sign Gear".
  given.numbers == 2 ? player.Tap(given.from) : player.Tap(given.text);
}

// Like a tap, a drag and the back key wait until the player can have seen what they act on.
void Drag(Driver& player, const Arguments& given) {
  const Interface& screen = player.client.engine.interface;
  // Where nothing is hit, there is nothing to wait for, and the drag begins at once.
  const auto counts = [&] {
    const Rect* thing = screen.Hit(given.from);
    return !thing || screen.WasOnTop(*thing, given.from);
  };
  player.WaitFor(counts, Driver::LongestLook);
  player.Drag(given.from, given.to);
}

void PressBack(Driver& player) {
  player.WaitFor([&] { return kit::BackKey::Counts(player.client.engine); }, Driver::LongestLook);
  player.PressKey(Key::Back);
}

void Hold(Driver& player, const std::string& order) {
  char key[16] = {};
  double seconds = 0;
  // 15 characters and the closing zero fill the array. For "hold Left 2" the key is "Left" and the
  // time 2; without a number the time stays 0.
  std::sscanf(order.c_str(), "%15s %lf", key, &seconds);
  static const std::map<std::string, Key> named{
      {"Enter", Key::Enter}, {"Left", Key::Left}, {"Right", Key::Right}, {"Up", Key::Up}, {"Down", Key::Down}};
  const auto name = named.find(key);
  // A key that is not in the table must be a single character, so an empty order is refused as
  // well.
  if (name == named.end() && std::strlen(key) != 1) throw std::invalid_argument(std::string("unknown key: ") + key);
  // A letter carries its character along; the named keys have none.
  const std::pair<Key, char> held = name == named.end() ? std::pair(Key::Letter, *key) : std::pair(name->second, '\0');
  player.client.engine.interface.keys.Press(held.first, held.second);
  // At least one step, so that a frame runs while the key is down.
  Wait(player, std::max(seconds, player.step));
  player.client.engine.interface.keys.Release(held.first, held.second);
  // One more step lets the client see the release before the next order begins.
  player.Run(player.step);
}

// Simulates a game pad.
void PressOnPad(Driver& player, const std::string& name) {
  static const std::map<std::string, PadButton> named{
      {"West", PadButton::West},   {"North", PadButton::North},    {"East", PadButton::East},
      {"South", PadButton::South}, {"Left", PadButton::Left},      {"Up", PadButton::Up},
      {"Right", PadButton::Right}, {"L", PadButton::LeftShoulder}, {"R", PadButton::RightShoulder}};
  Pads& pads = player.client.engine.Use<Pads>();
  pads.pads[0].name = "Game pad";
  const auto button = named.find(name);
  if (button == named.end()) throw std::invalid_argument("a game pad has no button " + name);
  // Each report gets a step of its own; in the same step, the button would go down and up with no
  // frame between.
  for (const bool down : {true, false}) pads.Report(0, button->second, down), player.Run(player.step);
}

// Parse and OrdersInWords both read this table, so a new row is at once understood and listed in
// the help. The number is a minimum, 0 where the text is free.
constexpr struct {
  const char *name, *what;
  void (*does)(Driver& player, const Arguments& given);
  int numbers = 0;  // that its arguments must begin with
} Orders[] = {
    {"tap", "NAME, or X Y from the lower left corner", Tap},
    {"drag", "X Y X Y", Drag, 4},
    {"press", "X Y", [](Driver& player, const Arguments& given) { player.Press(given.from); }, 2},
    {"move", "X Y", [](Driver& player, const Arguments& given) { player.Move(given.from); }, 2},
    {"release", "X Y", [](Driver& player, const Arguments& given) { player.Release(given.from); }, 2},
    {"key", "back",
     [](Driver& player, const Arguments& given) {
       // Thrown when the order's turn comes, not while parsing, so the orders before it have
       // already been carried out.
       if (given.text != "back") throw std::invalid_argument("unknown key: " + given.text);
       PressBack(player);
     }},
    {"hold", "KEY SECONDS", [](Driver& player, const Arguments& given) { Hold(player, given.text); }},
    {"pad", "BUTTON: presses West, North, East, South, Left, Up, Right, L or R on a game pad",
     [](Driver& player, const Arguments& given) { PressOnPad(player, given.text); }},
    {"type", "TEXT", [](Driver& player, const Arguments& given) { player.Type(given.text); }},
    {"wait", "SECONDS", [](Driver& player, const Arguments& given) { Wait(player, given.from.x); }, 1},
    {"until", "NAME: waits until it is visible",
     [](Driver& player, const Arguments& given) { WaitUntilSeen(player, given.text); }},
    {"fight", "plays until the end of the battle", [](Driver& player, const Arguments&) { Fight(player); }},
    {"replay", "replays the last battle against a trainer",
     [](Driver&, const Arguments&) { GameMaster::Now()->OnReplayLogDownloaded(lastBattle, 0); }},
    {"follow", "SECONDS, or NAME until it is visible: does what the tutorial points at",
     [](Driver& player, const Arguments& given) {
       given.numbers ? Follow(player, given.from.x, "") : Follow(player, 600, given.text);
     }},
    {"cut", "cuts the connection to the relay, so that the client must reconnect",
     [](Driver&, const Arguments&) { Online().Connector().CarefulDisconnectFromBattleRelay(); }},
    {"line", "prints the traffic and response times of the relay connection",
     [](Driver&, const Arguments&) { std::cout << Online().Connector().Report() << "\n"; }},
    {"logs", "COUNT FOLDER: saves the logs of the latest online battles, for headless-battle replay", KeepLogs, 1},
    {"message", "PLACE: opens a push message that leads there, such as SHOP:GOLD; needs --phone",
     [](Driver& player, const Arguments& given) {
       // Only the simulated phone has notifications of this type, so without it the cast gives
       // null.
       const auto* phone = dynamic_cast<TestNotifications*>(player.client.engine.Use<Services>().notifications.get());
       if (!phone || !phone->open) throw std::runtime_error("this needs --phone");
       phone->open({{"NAV", given.text}});
     }},
    {"restart", "restarts the client, as after a long absence",
     [](Driver&, const Arguments&) { GameMaster::Now()->TryARestart(); }},
    {"picture", "FILE",
     [](Driver& player, const Arguments& given) {
       if (!player.SavePicture(given.text)) throw std::runtime_error(given.text + " cannot be written");
     }},
    {"see", "prints what is in the picture: models, and texts",
     [](Driver& player, const Arguments&) { std::cout << InPicture(player.client.engine) << "\n"; }},
    {"names", "prints the names of everything that exists now",
     [](Driver& player, const Arguments&) {
       for (const Object* scene : player.Scenes()) PrintNames(*scene, "");
     }},
    {"tight", "prints texts that are too long for their place",
     [](Driver& player, const Arguments&) {
       for (const Object* scene : player.Scenes()) PrintTight(*scene);
     }},
};

// Throws std::invalid_argument if the order is not one of the known ones.
std::function<void(Driver&)> Parse(const std::string& order) {
  std::istringstream words(order);
  std::string name;
  Arguments given;
  // Skips the blanks after the name but leaves those inside the text: "tap Sign Gear" becomes
  // "tap" and "Sign Gear".
  words >> name >> std::ws;
  std::getline(words, given.text);
  Vec2 &from = given.from, &to = given.to;
  // Reads as many leading numbers as there are and stops at the first other word. For an empty
  // text sscanf returns a negative value, which is why the comparison below raises it to 0.
  given.numbers = std::sscanf(given.text.c_str(), "%f %f %f %f", &from.x, &from.y, &to.x, &to.y);
  // Too few numbers count as an unknown order: "press 10" has one of the two it needs and is
  // refused. The returned step holds the arguments by value, since it runs after this function has
  // ended.
  for (const auto& known : Orders)
    if (known.name == name && std::max(given.numbers, 0) >= known.numbers)
      return [does = known.does, given](Driver& player) { does(player, given); };
  throw std::invalid_argument("unknown order: " + order + "; these are available:\n" + OrdersInWords());
}

}  // namespace

std::string OrdersInWords() {
  std::string text;
  for (const auto& known : Orders) text += Format("  {0} {1}\n", known.name, known.what);
  return text;
}

int FollowOrders(Driver& player, std::span<const std::string> orders) {
  try {
    // Filled completely before the first step runs.
    std::vector<std::function<void(Driver&)>> steps;
    for (const std::string& order : orders) steps.push_back(Parse(order));
    for (const auto& step : steps) step(player);
  } catch (const std::invalid_argument& wrong) {
    // invalid_argument is itself a std::exception, so its handler must come first. It also catches
    // what a running step throws about a wrong argument, such as an unknown key.
    std::cerr << wrong.what() << "\n";
    return 2;
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << "\n";
    return 1;
  }
  // Errors that the driver has collected make the walk fail even though every order was carried
  // out.
  for (const std::string& error : player.errors) std::cerr << "error: " << error << "\n";
  return player.errors.empty() ? 0 : 1;
}
