// Battles between players: what both bring with them, and what they get afterwards.
#pragma once

#include "servers/realm_state.h"

const std::string ChallengeBracket = "challenge ";  // followed by its id; only players in the same challenge meet

const Match* FightOf(const RealmState& realm, const Account& account);  // undecided, with an opponent; or null
int BoostedCardOf(const RealmState& realm, const Match& match);
battle::BattleLog BeginBattle(RealmState& realm, const std::string& guid);
void SettleBattle(RealmState& realm, const std::string& guid, battle::BattleLog log);
