// The battles between players: what both bring along, and what comes of it for them.
#pragma once

#include "servers/realm_state.h"

const std::string ChallengeBracket = "challenge ";  // and its id: only players in the same challenge meet

const Match* FightOf(const RealmState& realm, const Account& account);  // with an opponent, while it is not decided
int BoostedCardOf(const RealmState& realm, const Match& match);
battle::BattleLog BeginBattle(RealmState& realm, const std::string& guid);
void SettleBattle(RealmState& realm, const std::string& guid, battle::BattleLog log);
