// Battles that were fought, and who fought them. The records of a battle are those of the room that asks:
//
//   FetchBattleLog::Send<BattleLog>(matchGUID, [](BattleLog log) { ... });
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "shared_data/json.h"

struct PlayerProfile;

// Reads the text of a reply; false if it cannot be read.
using ReadsReply = std::function<bool(const std::string& text, std::string& problem)>;
template <class Payload, class Action>
ReadsReply Reads(Action action) {
  return [action = std::move(action)](const std::string& text, std::string& problem) {
    Read<Payload> payload{std::string_view(text)};
    if (!payload) return problem = payload.Problem(), false;
    action(std::move(*payload));
    return true;
  };
}

// Both show that a replay is not to be had; then the action does not run.
struct GetBattleHeaderWebRequest {
  template <class BattleHeader>
  static void Send(const std::string& matchGUID, std::function<void(BattleHeader)> finishAction) {
    SendText(matchGUID, Reads<BattleHeader>(std::move(finishAction)));
  }
  static void SendText(const std::string& matchGUID, ReadsReply reads);
};

struct FetchBattleLog {
  template <class BattleLog>
  static void Send(const std::string& matchGUID, std::function<void(BattleLog)> completedAction) {
    SendText(matchGUID, Reads<BattleLog>(std::move(completedAction)));
  }
  static void SendText(const std::string& matchGUID, ReadsReply reads);
};

struct FetchReplayHeaders {
  template <class BattleHeader>
  static void Send(const std::string& publicProfileId, std::function<void(std::vector<BattleHeader>)> finishAction) {
    SendText(publicProfileId, Reads<std::vector<BattleHeader>>(std::move(finishAction)));
  }
  template <class BattleHeader>
  static void Send(const std::string& publicProfileId, std::function<void(std::vector<BattleHeader>)> finishAction,
                   int maxHeaders, const std::string& currentVersion) {
    SendText(publicProfileId, Reads<std::vector<BattleHeader>>(std::move(finishAction)), maxHeaders, currentVersion);
  }
  static void SendText(const std::string& publicProfileId, ReadsReply reads);
  static void SendText(const std::string& publicProfileId, ReadsReply reads, int maxHeaders,
                       const std::string& currentVersion);
};

struct PublicProfileWebRequest {
  static void Send(const std::string& publicProfileId, std::function<void(const PlayerProfile&)> callback);
};
