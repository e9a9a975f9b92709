// Gains of the player, from the reply until all of them have been shown.
#include "app/parts/celebration.h"
#include "catalogue/cards.h"
#include "core/texts.h"
#include "replies/reward_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/ui/menu/menu_client.h"
#include "ui/collection/cards/growth.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/words.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/rewards/chests/chest_popup_ui.h"

namespace {

struct GainingClient : MenuClient {
  ChestPopupUI& Reveal() const { return *ChestPopupUI::Now(); }
  bool shown = false;
  // Gold that flies and cards that are revealed, with a callback at the very end. It holds a
  // pointer to the client, which must therefore outlive the gain.
  Gain Deal() {
    return {.gold = 30, .cards = {{.CardId = CardId::Swordsman, .Quantity = 2}}, .shown = [this] { shown = true; }};
  }
};

TEST(Gains, FlyAndAreRevealedBeforeTheNewLevel) {
  GainingClient client;
  Session& session = client.Session();
  EXPECT_FALSE(client.PagesHeld());
  // The level is set as pending right after the gain was raised, yet it has to wait for both the
  // coins and the cards.
  session.gained.Raise(client.Deal());
  session.levelUpPending = true;
  client.Run(0.5);
  EXPECT_FALSE(client.Reveal().IsDisplayed()) << "the coins still fly";
  EXPECT_TRUE(client.PagesHeld());
  client.Run(2);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
  EXPECT_TRUE(client.PagesHeld());
  EXPECT_TRUE(session.levelUpPending && !client.shown);
  // Each tap leads one step further through the reveal, with a second for its animation.
  // Afterwards the callback has run and the level is being celebrated.
  for (int tap = 0; tap < 3; ++tap) client.Tap(client.Menu().rect), client.Run(1);
  EXPECT_TRUE(client.shown);
  EXPECT_FALSE(session.levelUpPending);
  Celebration::Now()->Close();
  EXPECT_FALSE(client.PagesHeld());
}

// The first tap skips the animation, the second closes the screen; then the experience flies.
TEST(Gains, AnUpgradedCardIsCelebratedBeforeTheNewLevel) {
  GainingClient client;
  Session& session = client.Session();
  int experience = 0;
  // Adds up the experience of all gains, so the checks can tell when it is handed out. The
  // subscription is kept in a variable to last for the whole test.
  const Subscription gains = session.gained.Subscribe([&](const Gain& gain) { experience += gain.xp; });
  Card& card = *session.player->GetCardById(CardId::Swordsman, false);
  // Enough copies and gold for one upgrade, from stored level 0 to shown level 2.
  card.Level = 0, card.Quantity = 28;
  session.player->PlayerProgress.Gold = 1000;
  InfoPanelUI::Open({CardId::Swordsman, 0}, true);
  InfoPanelUI::Now()->UpgradeCard(false);
  session.levelUpPending = true;
  client.Run(0.5);
  ASSERT_TRUE(Celebration::Now());
  const Ref<Label> copies = Celebration::Now()->object.FindBelow<kit::Meter>()->object.FindBelow<Label>();
  const std::string needed = std::to_string(*Rules().CopiesToReach(CardId::Swordsman, 2));
  // The meter starts full with the number that the upgrade needed, not with the 28 copies that the
  // player had, and then runs down to zero.
  EXPECT_EQ(copies->Text(), needed + "/" + needed);
  Celebration::Now()->GoOn(), client.Run(0.5);
  // The celebration is still open after the first tap, so no experience may have been given yet.
  EXPECT_TRUE(Celebration::Now() && experience == 0);
  EXPECT_EQ(copies->Text(), "0/" + needed);
  Celebration::Now()->GoOn(), client.Run(4);
  // The rules of card levels are indexed by the shown level, here 2.
  EXPECT_EQ(experience, Rules().CardLevelsRule[2].XPForUpgrade);
  ASSERT_TRUE(Celebration::Now() && !session.levelUpPending) << "the player's own level";
  const std::vector<Ref<GrowthRow>> rows = Celebration::Now()->object.FindAllBelow<GrowthRow>();
  ASSERT_EQ(rows.size(), 4u);
  const MatchRuleset& match = session.battleRuleset->MatchRuleset;
  for (size_t i = 0; i < rows.size(); ++i) {
    // The four rows are health and damage of the castle, then health and damage of the tower: the
    // first two rows belong to the castle, and odd ones show damage.
    const StatTable& walls = session.battleRuleset->GetUnitRule(i < 2 ? match.CastleUnit : match.TowerUnit)->Stats;
    // Takes a shown level, while the table starts at zero, and turns thousandths into whole
    // points. Level 2 reads entry 1, and the gain is its difference from entry 0.
    const auto value = [&](int level) { return walls.At(i % 2 ? "damage" : "maxHealth", level - 1) / 1000; };
    EXPECT_EQ(rows[i]->value->Text() + " " + rows[i]->gain->Text(),
              kit::Grouped(value(2)) + " " + kit::Gained(value(2) - value(1)));
  }
  Celebration::Now()->Close(), client.Run(0.5);
  EXPECT_FALSE(Celebration::Now());
}

TEST(Gains, WaitUntilTheBattleIsOver) {
  GainingClient client;
  // While the menu is hidden, a gain is kept and not lost. It is revealed after the menu's return.
  client.Menu().SetShown(false);
  client.Session().gained.Raise(client.Deal());
  client.Run(3);
  EXPECT_FALSE(client.Reveal().IsDisplayed());
  client.Menu().SetShown(true);
  client.Run(3);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
}

TEST(Gains, AreCountedEvenIfABattleBeginsWhileTheyFly) {
  // Interrupts the flight at an early, a middle and a late moment. Gold is still being counted at
  // each of them.
  for (const double seconds : {0.1, 0.5, 1.0}) {
    MenuClient client;
    const auto& purse = client.engine.Use<kit::Purse>();
    client.Session().gained.Raise({.gold = 30, .gems = 5});
    client.Run(seconds);
    EXPECT_LT(purse.Shown(kit::Currency::Gold), purse.Has(kit::Currency::Gold));
    // Nothing runs after the menu is back, so the purse must already show the full amounts at that
    // moment.
    client.Menu().SetShown(false), client.Run(3), client.Menu().SetShown(true);
    EXPECT_EQ(purse.Shown(kit::Currency::Gold), purse.Has(kit::Currency::Gold)) << seconds;
    EXPECT_EQ(purse.Shown(kit::Currency::Gems), purse.Has(kit::Currency::Gems)) << seconds;
    EXPECT_FALSE(client.PagesHeld());
  }
}

// The reward is not counted before the goal is announced, and nothing else appears meanwhile.
TEST(Gains, OfAGoalAreAnnouncedBeforeTheyCount) {
  GainingClient client;
  const auto gold = [&] { return client.engine.Use<kit::Purse>().Shown(kit::Currency::Gold); };
  const auto before = gold();
  auto after = std::make_shared<::Player>(client.Player());
  // The record contains the reward before the goal is reported. The purse must still show the old
  // number until the announcement is over.
  after->PlayerProgress.Gold += 100;
  client.Session().RefreshRemotePlayer(after);
  client.Session().ReportAchievements({{.JustCompleted = true, .GoldReward = 100, .NewProgress = true}});
  client.Run(0.5);
  // The report names no goal, so it stands for the default id, and the same id finds the number in
  // the text.
  const std::string goal = Localised("GoalWins", Rules().GetAchievementRule(AchievementId{})->NumberToComplete);
  EXPECT_TRUE(std::ranges::any_of(client.Menu().rect.FindAllBelow<Label>(),
                                  [&](const Ref<Label>& label) { return label->Text() == goal; }));
  EXPECT_EQ(gold(), before);
  EXPECT_TRUE(client.PagesHeld());
  client.Run(5);
  EXPECT_EQ(gold(), before + 100);
  EXPECT_FALSE(client.PagesHeld());
}

// A challenge's one-time reward follows the battle's own, even if the challenge no longer exists.
TEST(Gains, OfAChallengeAreHandedOutInTheMenu) {
  GainingClient client;
  const auto gold = [&] { return client.engine.Use<kit::Purse>().Has(kit::Currency::Gold); };
  const auto before = gold();
  client.Menu().SetShown(false);
  client.Session().battle.oneTimeReward = Gain{.chests = {{.reward = {.Gold = 100}}}};
  client.Session().changed.Raise();
  // The chest's 100 gold counts as part of the record but not yet handed out, so the purse shows
  // that much less until the reveal.
  EXPECT_EQ(gold(), before - 100);
  client.Menu().SetShown(true);
  client.Run(3);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
  EXPECT_EQ(gold(), before);
}

// Returns from a battle with rewards. Each is counted once it has landed.
struct Homecoming : MenuClient {
  Ref<VictoryRewardUI> rewards = engine.scenes.Active().Make(BuildVictoryReward);
  bool left = false;
  // BattleBegins must come before the new record, because the menu later counts from the state
  // before the battle up to the new one. The menu is hidden in between, so nothing is shown early.
  void Fight(BattleKind kind, const std::function<void(::Player&)>& reward) {
    Session().battle.kind = kind;
    Session().player->ChampionChestCount = 1;
    Session().BattleBegins();
    Menu().SetShown(false);
    auto after = std::make_shared<::Player>(Player());
    reward(*after);
    Session().RefreshRemotePlayer(after);
  }
  // Lifts the rewards off the battle's screen and then brings the menu back. `left` tells whether
  // the animation has called back to say that the battle can be left.
  void Leave(const VictoryRewardUI::Won& won) {
    rewards->AnimateEndGame(won, [this] { left = true; });
    Run(1.5);
    Menu().SetShown(true), Menu().OnMenuSceneActivated(false);
  }
  // All values that the number takes, in order.
  std::vector<int64_t> Watch(const std::function<int64_t()>& number) {
    // Looks at the number once per frame for 400 frames and notes it only when it differs from the
    // last one: 0, 0, 1, 1, 2 becomes 0, 1, 2. The first value is read before any frame has
    // passed.
    std::vector<int64_t> seen;
    for (int i = 0; i < 400; ++i, Frame())
      if (const int64_t now = number(); seen.empty() || seen.back() != now) seen.push_back(now);
    return seen;
  }
};

TEST(Homecoming, CountsRewardsWhenTheyLand) {
  // Without shields, rune points count up one by one. Three shields share ten points as 3, 3 and
  // 4, which gives 0, 3, 6, 10, while each adds one point to the champion's chest. A friendly
  // battle gives nothing, even with shields.
  const struct {
    const char* what;
    int runePoints, shields;
    BattleKind kind;
    std::vector<int64_t> runes, champion;
  } cases[] = {{"nothing", 0, 0, BattleKind::Relay, {0}, {0}},
               {"two points", 2, 0, BattleKind::Relay, {0, 1, 2}, {0}},
               {"three shields carry them", 10, 3, BattleKind::Relay, {0, 3, 6, 10}, {0, 1, 2, 3}},
               {"none in a friendly battle", 0, 3, BattleKind::Friendly, {0}, {0}}};
  for (const auto& c : cases) {
    // Watching uses up the animation and follows a single number, so each case is played twice
    // with a new client.
    for (const bool champion : {false, true}) {
      Homecoming client;
      const auto& home = client.Menu().battleScreen->parts;
      client.Fight(c.kind, [&](::Player& player) {
        player.Season.RunePoints += c.runePoints;
        if (c.kind != BattleKind::Friendly) player.ChampionChestPoints += c.shields;
      });
      // The menu's own area serves as the starting point of all the shields. Each shield needs a
      // place, and three are enough for every case.
      const Ref<Rect> place(client.Menu().rect);
      client.Leave({.shields = c.shields, .shieldPlaces = {place, place, place}});
      EXPECT_TRUE(client.left);
      if (champion)
        EXPECT_EQ(client.Watch([&] { return int64_t(home.championProgress->have); }), c.champion) << c.what;
      else
        EXPECT_EQ(client.Watch([&] { return home.runePoints->value; }), c.runes) << c.what;
      EXPECT_FALSE(client.rewards->Shown());
      // The state from before the battle is dropped once everything has been counted.
      EXPECT_FALSE(client.Session().battle.before);
    }
  }
}

TEST(Homecoming, HoldsBackGoldAndChest) {
  Homecoming client;
  const auto& home = client.Menu().battleScreen->parts;
  const int64_t gold = client.Player().PlayerProgress.Gold;
  client.Fight(BattleKind::Relay, [](::Player& player) {
    player.PlayerProgress.Gold += 30;
    player.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = 2};
  });
  client.Leave({.chestId = 2, .chestPlace = client.Menu().rect});
  const auto shown = [&] {
    // Puts two things into one number: the gold gained, times ten, plus one if the chest is
    // visible. Thus 1 is the chest without gold, and 301 is the chest with all 30 gold.
    return (client.engine.Use<kit::Purse>().Shown(kit::Currency::Gold) - gold) * 10 +
           home.chests[0]->parts.chest->object.Active();
  };
  const std::vector<int64_t> seen = client.Watch(shown);
  ASSERT_GT(seen.size(), 3u);
  EXPECT_EQ(seen[0], 0);
  EXPECT_EQ(seen[1], 1) << "the chest first";
  // Rising values mean that the gold never falls back and that the chest does not vanish again.
  EXPECT_TRUE(std::ranges::is_sorted(seen));
  EXPECT_EQ(seen.back(), 301);
}

// The battle's own gold lands first, and the reward of a goal is not counted before the goal is announced.
TEST(Homecoming, AnnouncesGoalsAfterTheRewards) {
  Homecoming client;
  const int64_t gold = client.Player().PlayerProgress.Gold;
  // The record holds both sums at once: 30 from the battle and 100 from the goal that is reported
  // next.
  client.Fight(BattleKind::Relay, [](::Player& player) { player.PlayerProgress.Gold += 130; });
  client.Session().ReportAchievements({{.JustCompleted = true, .GoldReward = 100, .NewProgress = true}});
  client.Leave({});
  const std::vector<int64_t> seen =
      client.Watch([&] { return client.engine.Use<kit::Purse>().Shown(kit::Currency::Gold) - gold; });
  EXPECT_TRUE(std::ranges::is_sorted(seen));
  // The counter must stand at exactly 30 at some point, which is the battle's gold without the
  // goal's.
  EXPECT_TRUE(std::ranges::count(seen, 30));
  EXPECT_EQ(seen.back(), 130);
}

// After an error on the way, or a battle left early, the menu returns and shows the current record.
TEST(Homecoming, NeverBlocksTheMenu) {
  // First a return whose animation fails, because one shield has no place to start from, then one
  // where the menu comes back with no animation at all.
  for (const bool fault : {true, false}) {
    Homecoming client;
    client.errorsExpected = true;
    client.Fight(BattleKind::Relay, [](::Player& player) { player.Season.RunePoints += 5; });
    if (fault)
      client.Leave({.shields = 1});  // without a place: an error
    else
      client.Menu().SetShown(true), client.Menu().OnMenuSceneActivated(false);
    // Even after the error the callback has been made. In the other case no animation was started,
    // so nothing could call back.
    EXPECT_EQ(client.left, fault);
    EXPECT_FALSE(client.rewards->Shown());
    // Read at once, with no further frames: the number jumps to the record's value in place of
    // counting up.
    EXPECT_EQ(client.Menu().battleScreen->parts.runePoints->value, 5);
    EXPECT_FALSE(client.PagesHeld());
  }
}

}  // namespace
