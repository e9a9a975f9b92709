// Reports to the server that change nothing in the game.
#pragma once

#include <string>

struct AttributionData;
struct BattleExperience;
struct UserData;

struct WebTraceMessage {
  static void Send(const std::string& header, const std::string& message);
};

struct SendDeviceEvent {
  static inline bool timeIsUnknown = false;  // the app has been away: seconds since its start mean nothing
  static void Send(const std::string& eventName, const UserData* userData = nullptr);
};

// How this installation came about, as far as an attribution service has told.
struct AttributionDataUpdateWebRequest {
  static void SetAttributionData(const AttributionData& data);
  // Sends what the server does not have yet. Called each frame once the player is known, but not in battles.
  static void SendIfChanged();
};

struct PushTokenUpdateWebRequest {
  static void Send(const std::string& platform, const std::string& token);  // nothing while another is under way
  static bool RequestEnRoute();
};

struct ReportBattleExperience {
  static void Send(const BattleExperience& experience);
};

struct RatedGameWebRequest {
  static void Send();
};
