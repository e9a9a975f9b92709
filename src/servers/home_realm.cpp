#include "servers/home_realm.h"

#include <algorithm>
#include <csignal>

#include "core/log.h"
#include "core/record.h"
#include "engine/web/http.h"
#include "servers/realm.h"

namespace {

// Seconds between two looks at the clock. Turns of a battle are due even if no messages arrive.
constexpr double LongestRest = 0.03, LongestRestInBattle = 0.01;
constexpr double JoinSeconds = 5;  // how long a client that has just opened the realm may take to publish its address

std::atomic<bool> interrupted = false;

class SignalHandler {
 public:
  SignalHandler(int signal, void (*handle)(int)) : signal(signal), former(std::signal(signal, handle)) {}
  ~SignalHandler() { std::signal(signal, former); }
  SignalHandler(const SignalHandler&) = delete;

 private:
  const int signal;
  void (*const former)(int);
};

bool IsOpen(const ServerSettings& servers) {
  constexpr double Patience = 1;
  if (servers.statusUrl.empty()) return false;
  Engine engine;
  const auto reply = engine.Use<Http>().Ask({.address = servers.statusUrl, .totalSeconds = Patience});
  engine.Use<Http>().Wait(Patience);
  return reply->Good();
}

}  // namespace

PlayerSeat::PlayerSeat(const std::string& all) : folder(all) {
  while (!all.empty() && lock.emplace(folder + "seat").HeldByAnother())
    folder = all + "player-" + std::to_string(++number) + "/";
}

HomeRealm::HomeRealm(std::string where, bool teaches)
    : folder(std::move(where)), teaches(teaches), seat(folder), playerFolder(seat->Folder()), seatName(seat->Name()) {
  Open();
}

// Other players may be in the middle of a battle, so the realm keeps running until they have left. This player's seat
// is free for a new window at once.
HomeRealm::~HomeRealm() {
  seat.reset();
  interrupted = false;
  const auto interrupt = [](int) { interrupted = true; };
  const SignalHandler keyboard(SIGINT, interrupt), others(SIGTERM, interrupt), closedTerminal(SIGHUP, SIG_IGN);
  left = SecondsSinceStart();
  if (thread.joinable()) thread.join();
}

bool HomeRealm::IsLeft(Realm& inside) const {
  if (left == 0) return false;
  if (interrupted) return !inside.relay.HasPlayers();
  return std::ranges::none_of(inside.state.accounts, [&](const auto& entry) {
    const Account& account = *entry.second;
    const bool own = account.devices.contains(seatName) && account.lastCall < left;
    return !account.bot && !own && account.IsOnline();
  });
}

void HomeRealm::Open() {
  if (!folder.empty()) {
    lock.emplace(folder + "realm");
    if (lock->HeldByAnother()) return;
    if (*lock) lock->Write("");
  }
  std::promise<Opened> opened;
  opening = opened.get_future();
  thread = std::thread([this, opened = std::move(opened)]() mutable { Run(std::move(opened)); });
}

// A client that was killed holds the folder until the system has cleaned up, and its address no longer answers. So this
// keeps trying for a while.
ServerSettings HomeRealm::Servers() {
  for (const double end = SecondsSinceStart() + JoinSeconds; !thread.joinable();) {
    Open();
    if (thread.joinable()) break;
    const ServerSettings theirs = Theirs();
    if (IsOpen(theirs) || SecondsSinceStart() > end) return theirs;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  problem.clear();
  if (opening.valid()) try {
      const Opened opened = opening.get();
      servers = opened.servers, servers.seat = seatName;
      problem = BackedUpFile::Message(opened.found, folder);
    } catch (const std::exception& error) {
      problem = error.what();
    }
  return servers;
}

ServerSettings HomeRealm::Theirs() {
  ServerSettings theirs;
  const std::string text = ReadFile(folder + "realm").value_or("");
  if (text.empty() || !ReadInto(theirs, text, problem)) return problem = folder + "realm cannot be opened", theirs;
  problem.clear();
  theirs.seat = seatName;
  return theirs;
}

void HomeRealm::Run(std::promise<Opened> opened) {
  Engine engine;
  engine.clock.realSource = SecondsSinceStart;
  std::optional<Realm> inside;
  try {
    inside.emplace(engine, Realm::Options{.folder = folder, .doorKey = SecretGuid(), .teaches = teaches});
  } catch (const std::exception&) {
    return opened.set_exception(std::current_exception());
  }
  if (lock && *lock) lock->Write(WriteJson(inside->web.Settings()));
  opened.set_value({inside->web.Settings(), inside->Found()});
  bool explained = false;
  for (double before = SecondsSinceStart(); !IsLeft(*inside);) {
    if (left > 0 && !std::exchange(explained, true))
      LogInfo(
          "Another window still uses the servers in this one, so they run until it closes. "
          "Ctrl+C stops them sooner, but not during a battle.");
    const double now = SecondsSinceStart();
    engine.Frame(now - std::exchange(before, now));
    Guard("the realm", [&] { inside->Process(); });
    canSave = inside->CanSave();
    engine.Use<Network>().Wait(inside->state.matches.empty() ? LongestRest : LongestRestInBattle);
  }
  // Closing the window saves nobody from a defeat, and costs nobody a victory.
  Guard("the open battles", [&] { inside->relay.FinishBattles(); });
}
