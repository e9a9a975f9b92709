// Leaderboards: lists of entries, best first, whose fields screens read by key.
#pragma once

#include <vector>

#include "core/json.h"
#include "session/gains.h"
#include "shared_data/rules/enums.h"

struct Player;
struct ServerStatTranslation;

// The filter and the player matter only for views other than Friends.
struct LeaderboardWebRequest {
  static void Send(LeaderboardView view, LeaderboardFilter filter, const Player& player, Got<Json> gotEntries,
                   Asker asker);
  static void SendFriendLB(Got<Json> gotEntries, Asker asker);
};

struct LastSeasonLeaderboardWebRequest {
  // An empty gotEntries is allowed: the reply is still checked, but handed to nobody.
  static void Send(Got<Json> gotEntries, Asker asker);
};

struct LastSeasonClanLeaderboardWebRequest {
  static void Send(Got<Json> gotEntries, Asker asker);
};

// Takes the region from the session's player, not from the caller, as the country board does with
// the country.
struct LastSeasonRegionLeaderboardWebRequest {
  static void Send(Got<Json> gotEntries, Asker asker);
};

struct LastSeasonCountryLeaderboardWebRequest {
  static void Send(Got<Json> gotEntries, Asker asker);
};

struct LastSeasonFriendLeaderboardWebRequest {
  static void Send(Got<Json> gotEntries, Asker asker);
};

// Hands over typed records, not Json entries like the boards.
struct SeasonStatsWebRequest {
  static void Send(Got<std::vector<ServerStatTranslation>> got, Asker asker);
};
