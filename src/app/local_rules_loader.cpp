/*
 * Reads the rules that come with the program from JSON assets and wraps challenges and hints in
 * the same payload types that the session uses. Nothing is cached: each call reads its file again.
 */
#include "app/local_rules_loader.h"

#include <stdexcept>

#include "core/assets.h"
#include "core/files.h"
#include "replies/ruleset_payloads.h"
#include "shared_data/json.h"

namespace LocalRulesLoader {
namespace {

// Never returns null: a missing or unreadable file throws a runtime_error that names it, so the
// callers use the result unchecked.
template <class Rules>
std::unique_ptr<Rules> Load(const char* name) {
  const auto text = ReadFile(AssetPath(name));
  if (!text) throw std::runtime_error(std::string(name) + " is missing");
  Read<Rules> rules{*text};
  if (!rules) throw std::runtime_error(std::string(name) + ": " + rules.Problem());
  return std::make_unique<Rules>(std::move(*rules));
}

}  // namespace

std::unique_ptr<MetaRuleset> LocalMetaRules() { return Load<MetaRuleset>("rules/meta.json"); }
std::unique_ptr<BattleRuleset> LocalBattleRules() { return Load<BattleRuleset>("rules/battle.json"); }

std::shared_ptr<const CurrentChallengesPayload> LocalChallengesPayload() {
  const std::unique_ptr<ChallengesRuleset> rules = Load<ChallengesRuleset>("rules/challenges.json");
  auto payload = std::make_shared<CurrentChallengesPayload>();
  payload->Challenges = std::move(rules->Challenges), payload->minPlayerLevel = rules->MinPlayerLevel;
  payload->challengeRulesHash = "temp";
  return payload;
}

std::shared_ptr<const CurrentHintsPayload> LocalHints() {
  auto payload = std::make_shared<CurrentHintsPayload>();
  // The temporary rules live until the end of this statement, so their contents can be moved out.
  payload->hints = std::move(*Load<HintsRuleset>("rules/hints.json"));
  return payload;
}

}  // namespace LocalRulesLoader
