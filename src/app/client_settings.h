// What a program decides before it starts the client, and what this device remembers between runs.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/preferences.h"
#include "engine/object/engine.h"
#include "webapi/server_paths.h"

// engine.Use<ClientSettings>()
class ClientSettings final : public Room {
 public:
  explicit ClientSettings(Engine& engine) : engine(engine) {}

  std::string dataFolder;  // ends in "/"; set it before anything is read. Empty: nothing is saved
  ServerSettings servers;  // without an address the client is offline, using the rules that ship with it
  bool atHome = false;     // the servers belong to this client, and answer at once
  std::function<void()> findServers = [] {};  // called at each start, since the previous servers may be gone
  std::string problem;          // why there are no servers, if there should be; or something else the player must know
  std::string language = "en";  // until the player chooses one
  std::function<bool()> canSave = [] { return true; };  // false: its own servers cannot save
  bool Offline() const { return servers.APIUrl.empty(); }

  bool developerKeys = false;  // off in the players' game, since they also type letters where there is no text field
  bool DeveloperPressed(char letter) const;

  // Supplied by the program, which owns the window.
  std::function<void()> quit = [] {};
  std::function<void(const std::string&)> openAddress = [](const std::string&) {};
  std::function<bool()> keyboardShown = [] { return false; };  // the on-screen keyboard
  std::function<void(int)> setQuality = [](int) {};            // 0: for slow devices, 1: normal

  Preferences& Store();        // dataFolder + "settings.json"
  std::string StoreProblem();  // reported once, and only if the player's record is kept there

 private:
  Engine& engine;
  std::unique_ptr<Preferences> store;
  bool storeProblemReported = false;
};
