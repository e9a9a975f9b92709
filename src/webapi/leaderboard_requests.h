// Leaderboards: lists of entries, the best first, which screens read by their keys.
#pragma once

#include <functional>
#include <vector>

#include "core/json.h"
#include "shared_data/rules/enums.h"

struct Player;
struct ServerStatTranslation;

using GotLeaderboard = std::function<void(const Json& entries, LeaderboardView view)>;

struct LeaderboadWebRequest {
  static void Send(LeaderboardView view, LeaderboardFilter filter, const Player& player, GotLeaderboard callback);
  static void SendFriendLB(GotLeaderboard callback);
};

struct LastSeasonLeaderboadWebRequest {
  static void Send(GotLeaderboard callback);
};

struct LastSeasonClanLeaderboadWebRequest {
  static void Send(GotLeaderboard callback);
};

struct LastSeasonRegionLeaderboadWebRequest {
  static void Send(GotLeaderboard callback);
};

struct LastSeasonCountryLeaderboadWebRequest {
  static void Send(GotLeaderboard callback);
};

struct LastSeasonFriendLeaderboadWebRequest {
  static void Send(GotLeaderboard callback);
};

struct SeasonStatsWebRequest {
  static void Send(std::function<void(const std::vector<ServerStatTranslation>&)> callback);
};
