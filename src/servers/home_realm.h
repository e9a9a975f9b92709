// A private realm behind the client. It runs on its own thread, so that no frame waits for it, and is saved in the data
// folder. There is one per folder: a second client joins it as another player, and if the client that opened it was
// killed, the next one takes over.
//
//   HomeRealm home("data/");            // starts to open
//   settings.servers = home.Servers();  // waits until it is open
#pragma once

#include <atomic>
#include <future>
#include <optional>
#include <string>
#include <thread>

#include "core/files.h"
#include "replies/server_settings.h"

class Realm;

// Reserves a folder for the player of this window: the data folder, or one below it if another window uses that.
class PlayerSeat {
 public:
  explicit PlayerSeat(const std::string& folder);  // ends in "/"; empty: nothing is saved
  const std::string& Folder() const { return folder; }
  std::string Name() const { return "seat " + std::to_string(number); }

 private:
  int number = 1;
  std::string folder;
  std::optional<LockFile> lock;
};

class HomeRealm {
 public:
  // `teaches`: newcomers begin with the tutorial, if their client has one.
  explicit HomeRealm(std::string folder, bool teaches = false);
  // Waits until no one else plays in this realm. After Ctrl+C it waits only for battles: the next client takes over.
  ~HomeRealm();

  // The current addresses of the servers. If they are empty, there are no servers, and `Problem` says why. Otherwise
  // `Problem` is what the player must know about the saved realm, or empty.
  ServerSettings Servers();
  const std::string& Problem() const { return problem; }
  const std::string& PlayerFolder() const { return playerFolder; }
  bool CanSave() const { return canSave; }  // false: progress cannot be saved at the moment

 private:
  struct Opened {
    ServerSettings servers;
    BackedUpFile::Found found;
  };
  void Open();
  void Run(std::promise<Opened> opened);
  bool IsLeft(Realm& inside) const;
  ServerSettings Theirs();

  std::string folder, problem;
  const bool teaches;
  std::optional<PlayerSeat> seat;
  const std::string playerFolder, seatName;
  std::optional<LockFile> lock;  // held while this client runs the realm
  std::future<Opened> opening;
  ServerSettings servers;
  std::atomic<bool> canSave = true;
  std::atomic<double> left = 0;  // when this client left, in seconds since the start; 0: it is still here
  std::thread thread;
};
