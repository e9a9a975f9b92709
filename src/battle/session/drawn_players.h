// Random players to fight battles with.
#pragma once

#include "core/random.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/battle_ruleset.h"

// Without cards. Bots take him seriously, and he aims well if he is one.
PlayerProfile MakeProfile(int level, const std::string& name = "Bot");
PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, int level,
                         const std::string& name = "Bot");
