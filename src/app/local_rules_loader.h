// The rules that ship with the client, for playing without a server. There is no game without them, so each function
// raises an error that names what is missing or wrong.
#pragma once

#include <memory>

struct BattleRuleset;
struct CurrentChallengesPayload;
struct CurrentHintsPayload;
struct MetaRuleset;

namespace LocalRulesLoader {

std::unique_ptr<MetaRuleset> LocalMetaRules();
std::unique_ptr<BattleRuleset> LocalBattleRules();
std::shared_ptr<const CurrentChallengesPayload> LocalChallengesPayload();
std::shared_ptr<const CurrentHintsPayload> LocalHints();

}  // namespace LocalRulesLoader
