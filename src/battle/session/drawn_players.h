// Creates random players for simulated battles.
#pragma once

#include "core/random.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/battle_ruleset.h"

// Creates a profile without cards. As a bot, this player aims well; opposing bots do not hold back.
PlayerProfile MakeProfile(int level, const std::string& name = "Bot");
PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, int level,
                         const std::string& name = "Bot");
