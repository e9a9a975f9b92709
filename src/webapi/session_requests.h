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

// After its answer the rules are loaded (webapi/ruleset_requests.h); then the session receives the player's record.
struct LoginWebRequest {
  static void Send(const std::string& deviceID, const std::string& platform, const std::string& build);
};

struct ServerPingWebRequest {
  static void Send();
};

// Fetches the player's record. The player is not told of a failure.
struct CatchUpWebRequest {
  static void Send(std::function<void(bool granted)> answered);
};

struct SessionCheckWebRequest {
  static void Send(std::function<void(bool isOpen)> completionAction);  // false also if it could not be checked
};

struct ClearSessionTokenWebRequest {
  static void Send();  // for the last login; does nothing if there was none
};

struct SetPlayerNameWebRequest {
  static void Send(const std::string& newName, Asker asker);
};
