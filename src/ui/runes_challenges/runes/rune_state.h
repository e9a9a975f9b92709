// The state of a rune for the player, as its stone shows it.
#pragma once

#include "app/sprite_manager.h"
#include "shared_data/rules/season_rule.h"

struct ClanRuneStat;

namespace RuneStates {

constexpr int Ranks = 4;  // the clan's, and the player's three

std::vector<const SeasonRuneInfo*> OfRank(RuneRank rank);  // an invalid rank counts as RankOne
int Cost(const SeasonRuneInfo& rune, int level);           // beyond the list, its last cost applies
bool AtTop(const SeasonRuneInfo& rune);
TimeSpan Rests(int runeId);  // the rest of the cooldown; zero: ready, or locked
kit::RuneState StoneOf(const SeasonRuneInfo& rune, bool showsRest);

// The clan's contributions towards the next level; the very first one unlocks it.
struct ClanProgress {
  int spent = 0, needed = 0;
};
ClanProgress ProgressOfClan(const SeasonRuneInfo& rune, bool unlocked);
const ClanRuneStat* OfClan(int runeId);  // null: nothing was given yet, or there is no clan

std::string TimeToSeasonEnd();

}  // namespace RuneStates
