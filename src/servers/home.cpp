/*
 * Runs a realm on a thread behind the client, or finds the one that another client already runs
 * from the same folder. The lock on the folder's realm file decides which: its holder starts the
 * thread and writes the addresses into the file, and the others read them there. The thread hands
 * its result over through a promise, for which `Servers` waits.
 */
#include "servers/home.h"

#include "core/log.h"
#include "core/record.h"
#include "core/texts.h"
#include "servers/realm.h"

namespace {
constexpr double LongestRest = 0.01;  // seconds: turns of a battle are due even if nobody says anything
constexpr double JoinSeconds = 5;     // in which the one who has just opened the realm says where it is
constexpr int MostPlayers = 8;
}  // namespace

Home::Home(std::string where) : folder(std::move(where)), playerFolder(folder) {
  for (int player = 1; player <= MostPlayers && !folder.empty(); ++player) {
    playerFolder = player == 1 ? folder : folder + "player-" + std::to_string(player) + "/";
    if (seat.emplace(playerFolder + "seat"); !seat->Taken()) break;
  }
  Open();
}

Home::~Home() {
  ends = true;
  if (thread.joinable()) thread.join();
}

void Home::Open() {
  if (!folder.empty()) {
    realm.emplace(folder + "realm");
    if (realm->Taken()) return;
    // Addresses left by an earlier run are wiped at once, so that `Join` waits for the new ones.
    if (*realm) realm->Say("");
  }
  std::promise<ServerSettings> opened;
  opening = opened.get_future();
  thread = std::thread([this, opened = std::move(opened)]() mutable { Run(std::move(opened)); });
}

ServerSettings Home::Servers() {
  problem.clear();
  // Without a thread, another client held the realm last time. It may be gone by now, so each call
  // tries to take over before joining.
  if (!thread.joinable()) Open();
  if (!thread.joinable()) return Join();
  if (opening.valid()) try {
      servers = opening.get();
      if (realm && !*realm) problem = Localised("NotKept", folder);
    } catch (const std::exception& error) {
      problem = error.what();
    }
  return servers;
}

ServerSettings Home::Join() {
  for (const double end = SecondsSinceStart() + JoinSeconds; SecondsSinceStart() < end;) {
    const auto said = ReadFile(folder + "realm");
    ServerSettings theirs;
    // No file ends the wait at once, but an empty one means that the realm is still opening.
    if (!said) break;
    if (!said->empty() && ReadInto(theirs, *said, problem)) return theirs;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  problem = folder + "realm cannot be opened";
  return {};
}

void Home::Run(std::promise<ServerSettings> opened) {
  Engine engine;
  engine.clock.realSource = SecondsSinceStart;
  std::optional<Realm> inside;
  try {
    inside.emplace(engine, Realm::Options{.folder = folder, .home = true});
  } catch (const std::exception&) {
    return opened.set_exception(std::current_exception());
  }
  if (realm && *realm) realm->Say(WriteJson(inside->web.Settings()));
  opened.set_value(inside->web.Settings());
  for (double before = SecondsSinceStart(); !ends;) {
    const double now = SecondsSinceStart();
    engine.Frame(now - std::exchange(before, now));
    Guard("the realm", [&] { inside->Process(); });
    engine.Use<Network>().Wait(LongestRest);
  }
}
