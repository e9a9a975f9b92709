// Reads and writes the large records. The templates for them are compiled only once, so include this instead of
// core/record.h wherever a Player or ruleset is converted to or from JSON, even as part of a reply.
#pragma once

#include "core/record.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/challenge_rules.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"

namespace core {

#define COMPILED_ONCE(Record)                                      \
  extern template bool ReadJson(const Json&, Record&, JsonPlace&); \
  extern template Json ToJson(const Record&);
COMPILED_ONCE(::BattleRuleset)
COMPILED_ONCE(::MetaRuleset)
COMPILED_ONCE(::ChallengeRule)
COMPILED_ONCE(::Clan)
COMPILED_ONCE(::Player)
COMPILED_ONCE(::PlayerProfile)
#undef COMPILED_ONCE

}  // namespace core
