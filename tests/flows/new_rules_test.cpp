// The servers change their rules at a season's end, while the game is running.
#include "replies/ruleset_payloads.h"
#include "tests/flows/game.h"

namespace {

TEST(NewRulesFlow, ArriveWithinAPing) {
  Game game({.seasonEndsTonight = true});
  game.Start();
  game.atMidnight = [&] {
    game.ChangeRules([](MetaRuleset& rules) { rules.clanRuleset.creationGoldCost = 7; });
    game.ChangeChallenges([](ChallengesRuleset& rules) { rules.MinPlayerLevel = 17; });
  };
  game.PassMidnight();
  EXPECT_EQ(WriteJson(Rules()), WriteJson(game.realm.state.meta));
  EXPECT_EQ(Session::Now()->currentChallenges->minPlayerLevel, 17);
}

}  // namespace
