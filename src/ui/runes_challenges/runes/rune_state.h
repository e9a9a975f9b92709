// The state of a rune for the player, as its stone shows it.
#pragma once

#include "app/sprite_manager.h"
#include "shared_data/rules/season_rule.h"

struct ClanRuneStat;

namespace RuneStates {

constexpr int Ranks = 4;  // the clan's, and the player's three

std::vector<const SeasonRuneInfo*> OfRank(RuneRank rank);  // invalid ranks count as RankOne
int Cost(const SeasonRuneInfo& rune, int level);           // beyond the list, its last cost applies
bool AtTop(const SeasonRuneInfo& rune);
TimeSpan CooldownLeft(int runeId);  // zero if the rune is ready or locked
kit::RuneState StoneOf(const SeasonRuneInfo& rune, bool showsCooldown);

// The clan's contributions towards the next level of a rune; the first level unlocks it.
struct ClanProgress {
  int spent = 0, needed = 0;
};
ClanProgress ProgressOfClan(const SeasonRuneInfo& rune, bool unlocked);
const ClanRuneStat* ClanStatOf(int runeId);  // null if nobody has contributed yet, or without a clan

std::string TimeToSeasonEnd();
std::function<bool()> SeasonChanges();  // for CloseWhen

}  // namespace RuneStates
