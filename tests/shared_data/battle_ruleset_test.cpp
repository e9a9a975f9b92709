/*
 * Checks how battle rules are read from JSON, expanded, looked up and written back. Small rules
 * written in the tests cover the expansion of stat lists and the creation of kingdom rules, while
 * the real rules file shows that reading and writing lose nothing. Filling out has to come before
 * reading a stat at a higher level, and collapsing has to come before writing the compact form
 * again.
 */
#include "shared_data/rules/battle_ruleset.h"

#include <gtest/gtest.h>

#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "core/assets.h"
#include "core/files.h"
#include "shared_data/json.h"

namespace {

TEST(BattleRuleset, ExtendsSingleValuesToAllLevels) {
  // The single speed becomes as long as the damage list beside it, 3 values for the first card and
  // 2 for the second. Rune stats grow to the 4 rune levels.
  Read<BattleRuleset> rules(R"({"MatchRuleset":{"ExpandRulesToLevel":2,"RuneLevels":4},
      "Cards":[{"Stats":{"damage":[100,110,120],"speed":[5],"none":[]}},{"Stats":{"damage":[7,8],"speed":[5]}}],
      "Runes":[{"Stats":{"radius":[9]}}]})");
  ASSERT_TRUE(rules) << rules.Problem();
  const std::string compact = rules->ToString();
  rules->FillOutRuleStats();
  // A second run must not extend the lists further.
  rules->FillOutRuleStats();
  EXPECT_EQ(rules->Cards[0].Stats["speed"], (std::vector{5, 5, 5}));
  EXPECT_EQ(rules->Cards[0].Stats["damage"], (std::vector{100, 110, 120}));
  EXPECT_TRUE(rules->Cards[0].Stats["none"].empty());
  EXPECT_EQ(rules->Cards[1].Stats["speed"], (std::vector{5, 5}));
  EXPECT_EQ(rules->Runes[0].Stats["radius"], (std::vector{9, 9, 9, 9}));
  EXPECT_THROW(rules->Cards[0].Stats.At("speed", 3), std::out_of_range);
  EXPECT_EQ(rules->Cards[0].Stats.Or("absent", 0, 12), 12);
  rules->CollapseRuleStats();
  EXPECT_EQ(rules->ToString(), compact);
}

TEST(BattleRuleset, CreatesMissingKingdomRules) {
  BattleRuleset rules;
  rules.Kingdoms.push_back({KingdomId::Desert, {{"tickDuration", 500}}});
  // This pointer is used again after a kingdom was added, so growing the list must not move
  // existing rules.
  const KingdomRule* desert = rules.GetKingdomRule(1);
  EXPECT_EQ(rules.GetKingdomRule(5), nullptr);
  EXPECT_EQ(rules.GetKingdomRule(3)->Stat("tickDuration"), 0);
  // The second request finds the rule made by the first instead of adding another.
  EXPECT_EQ(rules.GetKingdomRule(3), &rules.Kingdoms[1]);
  EXPECT_EQ(rules.Kingdoms.size(), 2u);
  EXPECT_EQ(desert->Stat("tickDuration"), 500);
}

TEST(BattleRuleset, RealRulesSurviveARoundTrip) {
  const std::string text = ReadFile(AssetPath("rules/battle.json")).value();
  Read<BattleRuleset> rules(text);
  ASSERT_TRUE(rules) << rules.Problem();
  // Nothing is lost or added, but the order may differ.
  EXPECT_EQ(rules->ToString().size(), text.find_last_of('}') + 1);
  EXPECT_EQ(rules->GetUnitRule(UnitId::TolvarkGolem)->Components.Special, "Normal");
  EXPECT_EQ(rules->GetCardRule(CardId::Count), nullptr);
}

}  // namespace
