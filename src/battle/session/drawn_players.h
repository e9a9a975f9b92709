// Random players to fight battles with.
#pragma once

#include "core/random.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/battle_ruleset.h"

// Without cards. As a bot, this player aims well; other bots take it seriously.
PlayerProfile MakeProfile(int level, const std::string& name = "Bot");
PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, int level,
                         const std::string& name = "Bot");
