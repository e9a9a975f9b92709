// The player's session: whether the service is up, which version may play, login, pings, name.
#pragma once

#include <functional>
#include <string>

struct ServerStatusWebRequest {
  static void Send();
};

struct VersionCheckWebRequest {
  static void Send(const std::string& passcode, const std::string& platform);
};

struct UseChinaRouteWebRequest {
  static void Send();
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
  static void Send(std::function<void(bool good)> completionAction);
};

struct ClearSessionTokenWebRequest {
  static void Send();  // of the last login; nothing if there was none
};

struct SetPlayerNameWebRequest {
  static void Send(const std::string& newName);
};
