/*
 * Holds the single compiled copy of ReadJson and ToJson for the large records. The list must match
 * the extern declarations in json.h, or callers of a record that is absent here may fail to link.
 */
#include "shared_data/json.h"

namespace core {

template bool ReadJson(const Json&, ::BattleRuleset&, JsonPlace&);
template bool ReadJson(const Json&, ::MetaRuleset&, JsonPlace&);
template bool ReadJson(const Json&, ::ChallengeRule&, JsonPlace&);
template bool ReadJson(const Json&, ::Clan&, JsonPlace&);
template bool ReadJson(const Json&, ::Player&, JsonPlace&);
template bool ReadJson(const Json&, ::PlayerProfile&, JsonPlace&);
template Json ToJson(const ::BattleRuleset&);
template Json ToJson(const ::MetaRuleset&);
template Json ToJson(const ::ChallengeRule&);
template Json ToJson(const ::Clan&);
template Json ToJson(const ::Player&);
template Json ToJson(const ::PlayerProfile&);

}  // namespace core
