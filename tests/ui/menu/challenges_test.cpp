// The challenges page, and the return to it after a battle.
#include "replies/ruleset_payloads.h"
#include "shared_data/player/player.h"
#include "tests/ui/menu/menu_client.h"
#include "ui/runes_challenges/challenges/challenge_progress_ui.h"
#include "ui/runes_challenges/challenges/challenges_ui.h"

namespace {

struct ChallengeClient : MenuClient {
  ChallengesUI& Page() const { return *ChallengesUI::Now(); }
  const ChallengeProgressUI::Parts& Progress() const { return Page().progress->parts; }
  const ChallengeRule& Rule(size_t i = 0) const { return Session().currentChallenges->Challenges[i]; }
  // What the purse counts as owned, which can be less than the gold in the player's record while a
  // reward is held back.
  int64_t Gold() { return engine.Use<kit::Purse>().Has(kit::Currency::Gold); }
  // Changes a copy and passes it on as a new record. Within this struct, Player is the client's
  // function, so the type needs its leading `::`.
  void Change(const std::function<void(::Player&)>& change) {
    auto after = std::make_shared<::Player>(Player());
    change(*after);
    Session().RefreshRemotePlayer(after);
  }
  // The order matters: the battle begins before the record changes, so that the old state is
  // known, and the change arrives while the menu is hidden. Only then does the menu return, with
  // `false` for an arrival that is not the first.
  void Fight(const std::function<void(::Player&)>& change) {
    Session().battle.kind = BattleKind::Challenge;
    Session().BattleBegins();
    Menu().SetShown(false);
    Change(change);
    Menu().SetShown(true), Menu().OnMenuSceneActivated(false);
  }
};

TEST(Challenges, ShowTheResultOfABattleOnce) {
  ChallengeClient client;
  EXPECT_TRUE(client.Page().listPage->Active());
  const ChallengeRule& rule = client.Rule();
  const int step = rule.OneTimeRewards[0].WinsRequired;
  client.Session().player->PlayerProgress.Level = client.Session().currentChallenges->minPlayerLevel;
  // One win short of the first one-time reward and one loss short of the end, so each of the two
  // battles below crosses one limit.
  client.Change(
      [&](Player& player) { player.ChallengeState = {.id = rule.Id, .Wins = step - 1, .Losses = rule.MaxLosses - 1}; });
  ASSERT_TRUE(client.Page().progressPage->Active());
  EXPECT_EQ(client.Progress().track->have, float(step - 1));

  // A win with a one-time reward, which is not counted until the player collects it.
  const int64_t gold = client.Gold();
  client.Fight([&](Player& player) {
    ++player.ChallengeState.Wins;
    player.PlayerProgress.Gold += 100;
    // The history names a claimed reward by the challenge's id, an arrow and the number of wins.
    player.ChallengeHistory.ClaimedChallengeRewards.push_back(rule.Id + "-->" + std::to_string(step));
    client.Session().battle.oneTimeReward = Gain{.gold = 100};
  });
  EXPECT_EQ(client.Menu().menu->pager->PageIndex(), int(kit::Tab::Challenges));
  EXPECT_EQ(client.Progress().track->have, float(step - 1)) << "it has yet to be shown";
  client.Run(3);
  EXPECT_EQ(client.Progress().track->have, float(step));
  ASSERT_TRUE(kit::TopPopup(client.engine));
  // The record already has the 100 gold, but the purse leaves it out while the popup is open.
  EXPECT_EQ(client.Gold(), gold);
  kit::TopPopup(client.engine)->Close();
  client.Run(3);
  EXPECT_EQ(client.Gold(), gold + 100);
  EXPECT_FALSE(kit::TopPopup(client.engine) || client.PagesHeld());

  // After the last loss only the chest is left, and no greeting appears before it has been opened.
  client.Fight([](Player& player) { ++player.ChallengeState.Losses; });
  client.Run(3);
  // The button for the chest replaces those for battle and return, and the pages stay locked so
  // that the player cannot pass it by.
  EXPECT_TRUE(client.Progress().open->Active() && client.PagesHeld());
  EXPECT_FALSE(client.Progress().battle->Active() || client.Progress().back->Active());
  client.Page().progress->OpenChest();
  EXPECT_FALSE(client.PagesHeld());
  // An empty state means that no challenge is running, which brings the list back.
  client.Change([](Player& player) { player.ChallengeState = {}; });
  EXPECT_TRUE(client.Page().listPage->Active());
}

// The player can finish a challenge that has ended, and finds it in the list until then. It comes back a year later.
TEST(Challenges, CanBeFinishedAfterTheirEnd) {
  ChallengeClient client;
  auto ended = std::make_shared<CurrentChallengesPayload>(*client.Session().currentChallenges);
  ended->minPlayerLevel = 0;
  const auto after = [&](int days) { return client.Session().ClientTimeUTC() + TimeSpan::Days(days); };
  for (ChallengeRule& rule : ended->Challenges) {
    rule.isStandard = false;
    // All dates lie ahead, and even the announcement is 200 days away. To the list, a challenge
    // that has ended and returns next year looks just like this.
    rule.DisplayUpcomingStart = after(200), rule.StartDate = after(260), rule.EndDate = after(364);
  }
  client.Session().GotCurrentChallengeRules(ended);
  EXPECT_TRUE(Challenges::Offered().empty());
  // One win makes the second challenge the running one, which is enough to open its page in spite
  // of the dates.
  client.Change([&](Player& player) { player.ChallengeState = {.id = ended->Challenges[1].Id, .Wins = 1}; });
  EXPECT_TRUE(client.Page().progressPage->Active() && client.Progress().battle->Active());
  EXPECT_FALSE(client.Progress().clock->board->Active()) << "its time is over";
  client.Menu().menu->pager->JumpTo(int(kit::Tab::Challenges));
  client.Page().ShowList();
  client.Run(0.1);
  // Of all the challenges only the one in progress is offered, and a tap on it leads back to its
  // page.
  ASSERT_EQ(Challenges::Offered().size(), 1u);
  client.Tap(*client.Page().list->object.FindObject("Challenge " + Challenges::Name(client.Rule(1)))->AsRect());
  EXPECT_TRUE(client.Page().progressPage->Active());
}

}  // namespace
