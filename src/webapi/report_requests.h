// Reports to the server that change nothing in the game.
#pragma once

#include <functional>
#include <string>

struct AttributionData;
struct BattleExperience;
struct UserData;

struct WebTraceMessage {
  static void Send(const std::string& header, const std::string& message);
};

struct SendDeviceEvent {
  static inline bool timeIsUnknown = false;  // after a time in the background
  // Each event is sent once per process, however often the client restarts.
  static void Send(const std::string& eventName, const UserData* userData = nullptr);
};

struct AttributionDataUpdateWebRequest {
  static void Send(const AttributionData& data, std::function<void()> taken);
};

struct PushTokenUpdateWebRequest {
  static void Send(const std::string& platform, const std::string& token);  // ignored while another one is under way
  static bool RequestEnRoute();
};

struct ReportBattleExperience {
  static void Send(const BattleExperience& experience);
};

struct RatedGameWebRequest {
  static void Send();
};
