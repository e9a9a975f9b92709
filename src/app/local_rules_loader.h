// The rules that come with the client, for playing without a server. Without them there is no game: each raises an
// error that names what is missing or wrong.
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
