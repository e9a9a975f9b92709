// Rules sent by the server. The client sends the hash of the version it already has.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/challenge_rules.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/hints.h"

// Delivers rules together with a hash that identifies their version. If the client's hash still
// matches, the reply leaves out the rules, so the client has to keep its earlier copy and must not
// replace it with the empty one.
struct MetaRulesPayload {
  OrNull<std::string> metaRulesJSON;  // empty if unchanged
  OrNull<std::string> metaRulesHash;

  static constexpr auto Fields = FieldList(Field("metaRulesJSON", &MetaRulesPayload::metaRulesJSON),
                                           Field("metaRulesHash", &MetaRulesPayload::metaRulesHash));
};

struct BattleRulesPayload {
  OrNull<std::string> battleRulesJSON;  // empty if unchanged
  OrNull<std::string> battleRulesHash;

  static constexpr auto Fields = FieldList(Field("battleRulesJSON", &BattleRulesPayload::battleRulesJSON),
                                           Field("battleRulesHash", &BattleRulesPayload::battleRulesHash));
};

struct CurrentChallengesPayload {
  OrNull<std::string> challengeRulesHash;
  int minPlayerLevel = 0;
  std::vector<ChallengeRule> Challenges;  // empty if unchanged

  // Searches from the front and returns the first rule with this id, or null. The pointer leads
  // into Challenges, so it must not be used after that vector is changed or the payload is
  // destroyed. Challenges is also empty if the rules are unchanged, so null from such a reply does
  // not mean that the challenge is gone.
  const ChallengeRule* FindChallenge(std::string_view id) const {
    for (const ChallengeRule& rule : Challenges)
      if (rule.Id == id) return &rule;
    return nullptr;
  }

  static constexpr auto Fields = FieldList(Field("challengeRulesHash", &CurrentChallengesPayload::challengeRulesHash),
                                           Field("minPlayerLevel", &CurrentChallengesPayload::minPlayerLevel),
                                           Field("Challenges", &CurrentChallengesPayload::Challenges));
};

struct CurrentHintsPayload {
  OrNull<std::string> hintsHash;
  OrNull<HintsRuleset> hints;  // null if unchanged

  static constexpr auto Fields =
      FieldList(Field("hintsHash", &CurrentHintsPayload::hintsHash), Field("hints", &CurrentHintsPayload::hints));
};
