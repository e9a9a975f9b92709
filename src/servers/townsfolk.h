// Simulated people who are always there, with names, decks, clans and points. Battles against them are fought by a bot.
#pragma once

#include "servers/realm_state.h"

// Each day, their points move a little closer to their natural strength, whatever battles and seasons did to them.
void Populate(RealmState& realm, const std::map<std::string, DateTime>& joinDates = {});
void RestorePoints(RealmState& realm);
void SetPoints(const RealmState& realm, Player& player, int points);

// Each of them gives the clan's runes a few points for each day of the season, also for days on which nobody has
// played.
void GiveRunePoints(RealmState& realm, const std::function<void(Account& giver, const ClanMessage&)>& act);

bool IsTownsfolks(const Clan& clan);                               // rather than founded by a player
std::string MottoOf(const Clan& clan, std::string_view language);  // townsfolk's clans have one in each language

// One of the townsfolk of about the same strength who is free, or null. In ranked battles, victories in a row lead to
// stronger ones.
Account* FindOpponent(RealmState& realm, const Account& player, bool ranked);
