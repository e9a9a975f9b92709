// People to fight battles with: strong ones, with cards drawn by chance.
#pragma once

#include "core/random.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/battle_ruleset.h"

PlayerProfile DrawPlayer(const BattleRuleset& rules, core::Random& random, int kingdom, const std::string& name = {});
