/*
 * Replaces the phone's services by test doubles and checks how SocialManager reacts to them and to
 * the player's record. UseTestServices must come before a double is fetched from Services and cast
 * to its test type; the casts are unchecked and rely on it.
 */
#include "app/social_manager.h"
#include "core/texts.h"
#include "programs/walk/services_double.h"
#include "replies/game_version.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"

namespace {

TEST(Social, FailedRequestsForFriendsAreRetried) {
  OfflineClient client;
  UseTestServices(client.engine);
  auto& friends = static_cast<TestSocial&>(*client.engine.Use<Services>().friends);
  friends.failures = 2;
  SocialManager::Now()->CallFBLogin();
  EXPECT_TRUE(client.Session().friendIds.empty());
  // Both failed attempts and the successful third must fit into these 11 seconds.
  client.Run(11);
  EXPECT_EQ(client.Session().friendIds, (std::vector<std::string>{"id of Ann", "id of Wren"}));
  EXPECT_TRUE(SocialManager::Now()->GetFriendSprite("id of Ann"));
}

TEST(Social, OnlyActiveWinnersAreAskedToRate) {
  // The first row meets all conditions and each other row breaks one: 20 of 30 wins is 0.67 and
  // above the ratio of 0.5, 20 of 100 is 0.2 and below it.
  const struct {
    const char* what;
    int wins, games, winsNow;
    std::string rated;
    int arrivals;
    bool asked;
  } cases[] = {
      {"the player wins", 20, 30, 5, "", 2, true},
      {"the player has just arrived", 20, 30, 5, "", 1, false},
      {"the first victory", 1, 1, 5, "", 2, false},
      {"the player loses", 20, 100, 5, "", 2, false},
      {"the player has not won today", 20, 30, 0, "", 2, false},
      {"the player has rated this version", 20, 30, 5, GameVersion, 2, false},
  };
  for (const auto& c : cases) {
    OfflineClient client;
    UseTestServices(client.engine);
    Session& session = client.Session();
    session.offlineMode = false;
    // Rules and player are shared objects, so changed copies take their place.
    auto rules = std::make_shared<MetaRuleset>(*session.metaRuleset);
    ReviewAskCriteriaRules ask;
    ask.MinimumWinsSession = 1, ask.MinWinRatio = 0.5f;
    rules->askReviewRuleset = ask;
    session.metaRuleset = rules;
    auto player = std::make_shared<::Player>(client.Player());
    player->Stats.Wins = c.wins, player->Stats.TotalGames = c.games, player->Stats.LastRatedVersion = c.rated;
    session.player = player;
    SocialManager& social = *SocialManager::Now();
    social.GamesWonThisSession = c.winsNow;
    for (int i = 0; i < c.arrivals; ++i) social.OnMainMenuLoaded();
    EXPECT_EQ(social.isReadyForRatingPrompt, c.asked) << c.what;
    // Online only for the decision, and offline again before the client runs on.
    session.offlineMode = true;
    if (!c.asked) continue;
    social.DoAppRating();
    client.Run(0.5);
    client.Tap(*client.engine.scenes.Lasting().FindObject("Yes")->AsRect());
    EXPECT_EQ(static_cast<TestStore&>(*client.engine.Use<Services>().store).opened, 1);
    EXPECT_FALSE(social.isReadyForRatingPrompt);
  }
}

}  // namespace
