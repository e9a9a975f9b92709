// The tutorial, from a new player's first start to the first real battle.
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "tests/flows/pupil.h"
#include "ui/battle/spawn_unit_button.h"

namespace {

using enum Tutorial;
// A piece of the guide's last text. It is looked for inside the pointer's text, so the rest of the
// wording may change.
constexpr const char* LastPointer = "real opponent";

// Follows the guide to the end, which must come without a repair by the server, and leave the usual account.
void Graduate(Pupil& me) {
  me.FollowUntil([&] { return me.Graduated(); }, 1000);
  EXPECT_EQ(me.Calls("fixtutorial"), 0);
  EXPECT_EQ(Belongings(me.Record()), AfterTheTutorial);
}

TEST(TutorialFlow, TeachesBothBattlesAndTheMenu) {
  Pupil me(TutorialFirstMatch);
  me.fights = true;
  Graduate(me);
  for (const char* lesson : {"WelcomeToTolvark", "DefendCastle",        "DestroyCastle",     "SwipeHome",
                             "RecruitSwordsmen", "RecruitMoreArchers",  "ManaTip",           "CastSpells",
                             "AimSpell",         "TolvarkEnemyCastle",  "TapYourChest",      "FireballUpgradable",
                             "TryNewTitan",      "GameTimer",           "SummonTitan",       "AimTitan",
                             "SpellsTip",        "FirstOneOnUs",        "OpenNowWithGems",   "NewTitan",
                             "OpenYourChest",    "OpensSoon",           "AddToHand",         "ViewWarriors",
                             "GetGems",          "SwordsmanUpgradable", "BattleRealOpponent"})
    EXPECT_TRUE(me.Said(Localised(lesson))) << lesson;
  EXPECT_EQ(me.Record().DisplayName, "Wren");
  // InBattle is asked first, so the session's battle is read only once there is one.
  EXPECT_TRUE(me.WaitFor([] { return Pupil::InBattle() && Session::Now()->battle.Online(); }, 60));
}

TEST(TutorialFlow, FirstSpellBurnsACrowdAlsoForSlowReaders) {
  Pupil me(TutorialFirstMatch);
  me.fights = true;
  std::string read;
  me.FollowUntil([&] {
    // Comparing with the text read last makes this block run once per change of step, however
    // often the condition is checked. The run of 3 plays the slow reader.
    if (const std::string step = me.Pointer(); step != read) {
      read = step, me.Run(3);
      // The battle may not be there after the wait, and then there is no spawn button to look at.
      if (!Pupil::InBattle()) return false;
      const Ref<UIFlasher>& flash = GameplayUI::Now()->parts.spawnButtons[0]->successFlash;
      EXPECT_EQ(flash->object.Find<Image>()->color.a, 0) << read;
    }
    return read.find(Localised("AimSpell")) != read.npos;
  });
  // Counts the opponent's units, which the tracker keeps at index 1, without the buildings, so
  // that castles and the like do not blur the effect of the spell.
  const auto enemies = [] {
    return std::ranges::count_if(GameplayUI::Now()->OwnSeat().context->unitTracker->activePlayerUnits[1],
                                 [](const battle::Unit* unit) { return !battle::IsBuilding(*unit); });
  };
  const auto before = enemies();
  me.GoOn(), me.Run(2);
  // This is a net loss: enemies that arrive during the run would lower the difference.
  EXPECT_GE(before - enemies(), 10);

  // The lessons are over: the lane can be scrolled, and the opponent plays on.
  const Place& eye = TolvarkCameraControl::Seeing()->place;
  // The eye refers to the live place of the camera, so its old position must be copied before the
  // wheel turns.
  const float from = eye.position.z;
  me.client.engine.interface.pointer.Wheel(4), me.Run(1);
  EXPECT_GT(std::abs(eye.position.z - from), 2);
  int troops = 0;
  // The handler writes to troops, so the subscription is declared after it and is destroyed before
  // it. Only what player 1, the opponent, plays is counted.
  const Subscription playing = GameplayUI::Now()->OwnSeat().context->deckDealer->UnitPlayed.Subscribe(
      [&](int player, int, int) { troops += player == 1; });
  me.Run(30);
  EXPECT_GT(troops, 0);
}

TEST(TutorialFlow, RepeatsALostBattleAndKeepsAWonOne) {
  Pupil me(TutorialSecondMatch);
  me.FollowUntil(Pupil::InBattle), me.DecideLesson(false);
  // The lost lesson has to lead the pupil into a battle again, this time with words of comfort.
  me.FollowUntil(Pupil::InBattle);
  EXPECT_TRUE(me.Shows(Localised("DontBeDiscouraged")));
  me.DecideLesson(true);
  ASSERT_TRUE(me.WaitFor([] { return GameplayUI::Now()->parts.endGame->Shown(); }));
  me.Run(0.2);
  EXPECT_FALSE(me.Seen("Skip")) << "the player has won";
  // The win must outlast a restart at the end screen: the guide then goes on to the chest and not
  // back to the battle.
  me.Restart();
  EXPECT_TRUE(me.Shows(Localised("TapYourChest")));
}

// Each of these happens once at every step in the menu: just before the player's tap, or just after it.
TEST(TutorialFlow, GoesOnAfterAnInterruptionAtEveryStep) {
  const struct {
    const char* what;
    bool afterTap;
    void (*happen)(Pupil&);
  } interruptions[] = {
      {"the back key", false, [](Pupil& me) { me.Back(); }},
      {"a record arrives", false, [](Pupil& me) { me.Sync(); }},
      {"a restart", true, [](Pupil& me) { me.Restart(); }},
  };
  for (const auto& [what, afterTap, happen] : interruptions) {
    SCOPED_TRACE(what);
    Pupil me(TutorialFirstMetagame);
    // Holds the steps that were interrupted already. The tutorial is part of the key, because the
    // same text in another tutorial is another step. Without this set, the back key would strike
    // again and again at one step.
    std::set<std::pair<Tutorial, std::string>> known;
    me.FollowUntil([&, afterTap = afterTap, happen = happen] {
      const std::string step = me.Pointer();
      if (step.find(LastPointer) != step.npos) return true;
      // An empty pointer is no step yet. For a known step emplace reports false, and the guide is
      // simply followed on.
      if (step.empty() || !known.emplace(Session::Now()->guide.active, step).second) return false;
      // For the restart the step's tap comes first, so the client goes down right after the player
      // has acted.
      if (afterTap) FollowGuide(me);
      return happen(me), false;
    });
    Graduate(me);
  }
}

TEST(TutorialFlow, GoesOnAfterLostRepliesAndAnAlert) {
  Pupil me(TutorialFirstMetagame, {.screen = {1280, 800}});  // low, so that most pages must scroll
  for (const char* endpoint :
       {"tutorialonechest", "settutorial", "startunlockchest", "levelupcard", "awardtutorialgems"})
    me.Lose(endpoint);
  me.FollowTo("Troops");
  // The ping is made to fail only now, so that the alert comes up while the guide is in the middle
  // of its way through the menu.
  me.Fail("ping"), me.Forgive("(500)");
  ASSERT_TRUE(me.WaitFor([&] { return me.CanTap("Try Again"); }, 40)) << me.Screen();
  Graduate(me);
  // What is sent again after a lost reply must not reach the player as a refusal.
  EXPECT_FALSE(me.Said(Localised("NotPossibleNow")));
}

TEST(TutorialFlow, GuideGivesWayToWhatCoversItsTarget) {
  Pupil me(TutorialFirstMetagame);
  me.FollowTo("try your new titan"), me.GoOn();  // to the home page
  // The message covers the guide's target. The pointer has to vanish while it is open, and the
  // same lesson has to return once it is closed.
  Session::Now()->messages.Raise("The disk is full.", "");
  me.Run(1);
  EXPECT_EQ(me.Pointer(), "");
  me.Tap("OK");
  EXPECT_TRUE(me.Shows(Localised("TryNewTitan")));
}

TEST(TutorialFlow, TargetThatIsSwipedAwaySoonComesBack) {
  Pupil me(TutorialFirstMetagame);
  me.FollowTo("Orc Thrasher"), me.Run(0.5);
  // The swipe starts on the target itself and carries it 300 away in 0.15, after which the guide
  // has 1.5 to bring it back.
  const Vec2 at = ShownGuide(me)->target->ScreenMiddle();
  me.Drag(at, at + Vec2{0, 300}, 0.15), me.Run(1.5);
  EXPECT_NE(me.Pointer(), "");
}

TEST(TutorialFlow, ServerMovesThePlayerPastATargetThatStaysHidden) {
  Pupil me(TutorialSecondMetagame);
  me.FollowTo(Localised("TapYourChest"));
  // The target is switched off, not just covered or scrolled away, so waiting cannot bring it
  // back. The way out is to move on to the entry of the name, with the same belongings as after a
  // tutorial that was played.
  ShownGuide(me)->target->SetActive(false);
  me.Run(1);
  EXPECT_EQ(me.Pointer(), "");
  ASSERT_TRUE(me.Shows(Localised("EnterName"), 30));
  EXPECT_EQ(Belongings(Mine()), AfterTheTutorial);
}

TEST(TutorialFlow, MenuTakesNoTapsWhileAStepIsUnderWay) {
  Pupil me(TutorialSecondMetagame);
  // The long delay keeps the purchase open while the back key and the menu are tried. Skip has to
  // stay within reach even then.
  me.Delay("purchasedailydeal", 10);
  me.FollowTo("Buy"), me.Tap("Buy"), me.Back();
  EXPECT_EQ(me.Pointer(), "") << "the titan is bought already";
  EXPECT_FALSE(me.CanTap("Decks"));
  EXPECT_TRUE(me.CanTap("Skip"));
  Graduate(me);
}

TEST(TutorialFlow, LastsUntilTheFirstRealBattleIsPressed) {
  // 23 * 60 + 58 = 1438 minutes is 23:58, two minutes before the midnight that also ends the
  // season. The change of day thus falls into the last step.
  Pupil me(TutorialSecondMetagame, {.seasonEndsTonight = true, .timeOfDay = TimeSpan::Minutes(23 * 60 + 58)});
  me.FollowTo(LastPointer), me.GoOn();  // to the home page
  me.PassMidnight();
  EXPECT_TRUE(me.CanTap("Skip"));
  EXPECT_FALSE(me.Graduated());
  me.GoOn();
  EXPECT_TRUE(me.Graduated());
  EXPECT_TRUE(me.WaitFor(Pupil::InBattle, 60)) << me.Screen();
}

TEST(TutorialFlow, SkippingAtAnyStepGivesWhatPlayingGivesForGood) {
  Pupil me(TutorialFirstMatch);
  Account& twin = me.AddPerson("Twin");
  // At each check the twin gets a fresh copy of the pupil's record and skips from there, while the
  // pupil plays on undisturbed. When the pupil graduates, the final state is compared too before
  // the loop ends.
  me.FollowUntil([&] {
    *twin.player = me.Record(), twin.given = me.Me().given;
    // The order matters: the skip comes first, and the calls after it must neither wake the
    // tutorial again nor add to the belongings.
    for (const char* call : {"fixtutorial/0/0", "settutorial/2/0", "tutorialtwochest/", "awardtutorialgems/"})
      me.Call(twin, std::string("player/$/") + call);  // the last three were on their way
    EXPECT_EQ(twin.player->currentActiveTutorial, None);
    EXPECT_EQ(Belongings(*twin.player), AfterTheTutorial) << me.Pointer();
    return me.Graduated();
  });
}

TEST(TutorialFlow, SkipRestartsWithoutWaitingForTheReply) {
  for (const Tutorial from : {TutorialFirstMatch, TutorialSecondMetagame}) {
    Pupil me(from);
    me.Lose("fixtutorial");
    // What was heard is cleared between the two taps, so the music awaited below must have started
    // after the skip was confirmed.
    me.Tap("Skip"), me.heard.clear(), me.Tap("Yes");
    ASSERT_TRUE(me.Shows(Localised("EnterName"), 30));
    EXPECT_TRUE(me.WaitFor([&] { return me.heard.contains("mainMenuMusic"); }));
    EXPECT_EQ(Belongings(Mine()), AfterTheTutorial);
    // No name has been typed here, so OK must bring up the complaint about its length.
    me.Tap("OK");
    EXPECT_TRUE(me.Shows(Localised("NameLengthIssue")));
    me.GoOn(), me.Run(2), me.CloseAll();
    EXPECT_FALSE(me.Seen("Skip"));
  }
}

}  // namespace
