// The player's session: service status, version check, login, pings, player name.
#pragma once

#include <functional>
#include <string>

#include "session/gains.h"

struct VersionCheckPayload;

struct ServiceStatus {
  bool up = false;
  std::string loginKey = {}, message = {};
};

struct ServerStatusWebRequest {
  static void Send(std::function<void(const ServiceStatus&)> answered);
};

struct VersionCheckWebRequest {
  static void Send(const std::string& passcode, const std::string& platform,
                   std::function<void(const VersionCheckPayload&)> answered);
};

// Its answer starts the way through the rules (webapi/ruleset_requests.h), at whose end the player record is handed
// over.
struct LoginWebRequest {
  static void Send(const std::string& deviceID, const std::string& platform, const std::string& build);
};

struct ServerPingWebRequest {
  static void Send();
};

struct SessionCheckWebRequest {
  static void Send(std::function<void(bool isOpen)> completionAction);  // false also if it is unknown
};

struct ClearSessionTokenWebRequest {
  static void Send();  // of the last login; nothing if there was none
};

struct SetPlayerNameWebRequest {
  static void Send(const std::string& newName, Asker asker);
};
