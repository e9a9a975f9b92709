// A realm of one's own behind the client: it runs on a thread of its own, so that no picture waits for it, and is kept
// in the data folder. There is one for each folder. Whoever comes second joins it, as another player; when the one who
// opened it has gone, the next one takes it over.
//
//   Home home("data/");                 // begins to open
//   settings.servers = home.Servers();  // waits until it has
#pragma once

#include <atomic>
#include <future>
#include <optional>
#include <string>
#include <thread>

#include "core/files.h"
#include "webapi/server_paths.h"

class Home {
 public:
  explicit Home(std::string folder);  // ends in "/"; empty: nothing outlives it
  ~Home();

  // Where the servers are now. Without an address there are none, and the problem says why.
  ServerSettings Servers();
  const std::string& Problem() const { return problem; }
  const std::string& PlayerFolder() const { return playerFolder; }  // the folder itself, if nobody plays from it yet

 private:
  void Open();
  void Run(std::promise<ServerSettings> opened);
  ServerSettings Join();

  std::string folder, playerFolder, problem;
  std::optional<HeldFile> seat, realm;
  std::future<ServerSettings> opening;
  ServerSettings servers;
  std::atomic<bool> ends = false;
  std::thread thread;
};
