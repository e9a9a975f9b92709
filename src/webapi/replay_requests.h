// Past battles and their players. The types of the records are chosen by the caller:
//
//   FetchBattleLog::Send<BattleLog>(matchGUID, [](const BattleLog& log) { ... }, {.answered = ...});
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "session/gains.h"
#include "shared_data/json.h"

struct PlayerProfile;

// Reads the text of a reply; false if it cannot be read.
using ReadsReply = std::function<bool(const std::string& text, std::string& problem)>;
template <class Payload>
ReadsReply Reads(Got<Payload> got) {
  return [got = std::move(got)](const std::string& text, std::string& problem) {
    Read<Payload> payload{std::string_view(text)};
    if (!payload) return problem = payload.Problem(), false;
    got(*payload);
    return true;
  };
}

struct GetBattleHeaderWebRequest {
  template <class BattleHeader>
  static void Send(const std::string& matchGUID, Got<BattleHeader> got, Asker asker) {
    SendText(matchGUID, Reads(std::move(got)), std::move(asker));
  }
  static void SendText(const std::string& matchGUID, ReadsReply reads, Asker asker);
};

struct FetchBattleLog {
  template <class BattleLog>
  static void Send(const std::string& matchGUID, Got<BattleLog> got, Asker asker) {
    SendText(matchGUID, Reads(std::move(got)), std::move(asker));
  }
  static void SendText(const std::string& matchGUID, ReadsReply reads, Asker asker);
};

struct FetchReplayHeaders {
  template <class BattleHeader>
  static void Send(const std::string& publicProfileId, Got<std::vector<BattleHeader>> got, Asker asker) {
    SendText(publicProfileId, Reads(std::move(got)), std::move(asker));
  }
  // Only the latest ones. For developers: it needs the servers' key (ServerSettings::replayKey).
  template <class BattleHeader>
  static void Send(const std::string& publicProfileId, Got<std::vector<BattleHeader>> got, int maxHeaders,
                   std::string_view currentVersion, Asker asker) {
    SendText(publicProfileId, Reads(std::move(got)), maxHeaders, currentVersion, std::move(asker));
  }
  static void SendText(const std::string& publicProfileId, ReadsReply reads, Asker asker);
  static void SendText(const std::string& publicProfileId, ReadsReply reads, int maxHeaders,
                       std::string_view currentVersion, Asker asker);
};

struct PublicProfileWebRequest {
  static void Send(const std::string& publicProfileId, Got<PlayerProfile> got, Asker asker);
};
