// What members of a clan share: cards, runes, the weekly chest, and the clan's score.
#pragma once

#include "servers/realm_state.h"

struct DonationReward {
  int cards = 0, gold = 0, experience = 0;
  std::vector<AchievementReportPayload> goals = {};
};
DonationReward Donate(RealmState& realm, ClanMessage& request, Account& giver, int count);

void Enter(RealmState& realm, Player& player, Clan& clan, ClanRank rank);
// Lets the player in, or tells the clan's officers, who can invite players to a private clan.
JoinClanRequestResult Join(RealmState& realm, Account& account, Clan& clan);
void KeepLed(Clan& clan);  // if the leader has left, the member with the highest rank takes over

void ShareClanRunes(const RealmState& realm, Player& player);  // a player knows the runes of their own clan only
bool RaiseClanRune(ClanRuneStat& rune, const SeasonRuneInfo& rule);  // if its points have paid for a higher level
void CountScore(RealmState& realm, Clan& clan);                // the sum of its members' points
void StartClanWeek(RealmState& realm, Clan& clan);             // if the last one is over
bool Apply(const ClanOptions& options, Clan& clan);            // false: not allowed, nothing changes
