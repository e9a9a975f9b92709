// What is heard in the menu, in a battle, and back in the menu. And the sounds of single moments: each belongs to a
// flow that reaches its moment, and fails if it stays silent.
#include "art/sounds/sounds.h"

#include <algorithm>

#include "app/battles.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "core/split.h"
#include "shared_data/rules/find.h"
#include "tests/flows/game.h"
#include "ui/collection/cards/info_panel_ui.h"

namespace {

// The name of a list stands for any of its sounds.
constexpr std::pair<const char*, const char*> Heard[] = {
    {"SoundFlow.MenuAndBattleHaveTheirMusicAndTheLaneItsNoise",
     "mainMenuMusic,inGameMusic,inGameMusic last minute,Ambience Volcano,UI_ToggleOn,unstageCardSfx,Last minute,"
     "Countdown 9,Countdown 5,Countdown 0,Overtime,championChestUpgradeSound"},
    {"SoundFlow.WhatIsWonIsHeard",
     "xpRewardSpawnSound,xpRewardMoveSound,xpRewardApplySound,dustRewardSpawnSound,dustRewardMoveSound,"
     "dustRewardApplySound,runeRewardSpawnSound,runeRewardMoveSound,runeRewardApplySound,goldRewardSpawnSound,"
     "goldRewardMoveSound,goldRewardApplySound,gemRewardSpawnSound,gemRewardMoveSound,gemRewardApplySound,"
     "flipCardSounds 0,flipCardSounds 1,flipCardSounds 2,placeCardImpactSounds 0,placeCardImpactSounds "
     "1,placeCardImpactSounds 2,goldSfx,"
     "gemSfx,"
     "dustSfx,levelUpSound,levelUpAmbienceSfx,kingdomUnlockSound"},
    {"SoundFlow.TheWorkshopIsHeard", "UI_CraftUniversal,dustDecreaseSound,dustIncreaseSound,UI_Salvage"},
    {"SoundFlow.ANewRankOfRunesAndAWokenOneAreHeard",
     "unlockRankCheckSound,unlockRankSound,cooldownBoostSound,cooldownEndSound"},
    {"BattleFlow.TheResultIsShownAndCounted",
     "shieldBurstSound,Gates close,gatesSfx,drawCardSfx,Countdown,endGameSound,towerShieldBlueSound,"
     "towerShieldRedSound,castleShieldBlueSound,castleShieldRedSound,victorySound,victoryCheer,drawSound,"
     "championChestPointSound"},
    {"BattleFlow.TheServerTellsHowAMissedBattleEnded", "lossShowSfx,lossHitSfx,statCounterSound,defeatSound"},
    {"BattleFlow.TwoPlayersSeeAndMissEachOther", "UI_Emote 3"},
    {"ChallengeFlow.TheLastWinLeadsToTheChest", "winBurstSfx,goldIncreaseSfx,castNoVoteSound"},
    {"ClanFlow.FoundsAClanChangesItAndLeaves", "UI_Tab,UI_Refuse,UI_Message"},
    {"ClanFlow.OpensTheChestOnce",
     "chestOpenAmbienceSfx,openChestSounds,placeFaceDownCardSound,drawCardSound,flipCardSounds,placeCardImpactSounds,"
     "cardIncreaseSfx,upgradeAvailableSound,recieveChestSound"},
    {"MidnightFlow.TheVotedCardIsPresentedOnTheNextDay",
     "titleAppearSound,cardFlipSound,voteButtonMoveSound,castVoteSound,cardDisplaySound"},
    {"OptionsFlow.SettingsSurviveTheRestartForAnotherLanguage", "UI_Tap,UI_Open,UI_Close,UI_ToggleOff"},
    {"RuneFlow.ASlowUpgradeIsPaidOnce", "runePointStartSound,runePointApplySound,upgradeStartSound,upgradeApplySound"},
    {"RuneInBattleFlow.AnAvalancheIsUsedOnceAndThenRests",
     "selectedSound,runeAvailableSound,activationStartSound,activationHitSound,Castle attacked,Battle noise"},
    {"TierFlow.ANewTierWaitsForAnOpenPopupAndIsShownOnce", "tierSectionLevelupSfx,tierCardLevelupSfx"},
    {"TutorialFlow.TeachesBothBattlesAndTheMenu",
     "stageCardSfx,playCardSfx,playedSfx,unitSpawnSuccessSfx,Low mana,Mana full,megaOfferCardSound,newCardSounds,"
     "placeCardSound,barFillUpSfx,levelUpSounds,cardLevelUpAmbienceSfx,statPopUpSound"},
    {"UpgradeFlow.GoldIsBoughtWithGems", "UI_Page,flipCardOverSound"}};

// True for the very name, or for a name that goes on with a space: "Countdown" stands for
// "Countdown 9". The space keeps "levelUpSound" from standing for the sounds of "levelUpSounds".
bool StandsFor(std::string_view list, const std::string& sound) {
  return sound == list || sound.starts_with(std::string(list) + " ");
}

// Those of units, spells and states are tested where they fight.
bool BelongsToFights(const std::string& sound) {
  // The first word names the unit or card. A name without a space is taken whole, since the search
  // then gives the largest position.
  const std::string first = sound.substr(0, sound.find(' '));
  const auto known = [&](const auto& names) { return std::ranges::find(names, first) != names.end(); };
  return first == "State" || known(UnitId::Names()) || known(CardId::Names());
}

// Checks the table from both sides: the tests it names exist, and the sounds of the game are
// either in it or belong to fights. A new sound without an entry fails here, and so does an entry
// whose test was renamed.
TEST(SoundFlow, EachSoundBelongsToAFlow) {
  // These are covered without an entry of their own. A list name such as "Ambience" takes in the
  // sounds of all lands.
  std::string all = "Ambience,Countdown,UI_Emote,discardCardSfx,unitSpawnFailedSfx";  // the hand is tested by itself
  for (const auto& [flow, sounds] : Heard) {
    all += "," + std::string(sounds);
    // An entry is written as suite and test with a dot between them, which are compared one by one
    // below.
    const std::vector<std::string_view> name = core::Split(flow, '.');
    bool exists = false;
    const testing::UnitTest& tests = *testing::UnitTest::GetInstance();
    // Goes through the registered tests, also those left out by a filter, so running this test
    // alone still finds the flows. They must be linked into the same program.
    for (int suite = 0; suite < tests.total_test_suite_count(); ++suite)
      for (int i = 0; i < tests.GetTestSuite(suite)->total_test_count(); ++i)
        exists |= tests.GetTestSuite(suite)->name() == name[0] &&
                  tests.GetTestSuite(suite)->GetTestInfo(i)->name() == name[1];
    EXPECT_TRUE(exists) << "there is no test " << flow;
  }
  // The parts are views into the joined text, which must therefore stay unchanged from here on.
  const std::vector<std::string_view> lists = core::Split(all, ',');
  for (const std::string& sound : art::SoundNames())
    EXPECT_TRUE(BelongsToFights(sound) ||
                std::ranges::any_of(lists, [&](std::string_view list) { return StandsFor(list, sound); }))
        << "who hears " << sound << "?";
}

using Names = std::set<std::string>;

// A game that can also be asked what is sounding now. It reads the client's sounds at the moment
// of the call, so a fade or a change of music has to be waited for.
struct Listener : Game {
  // What can be heard all the time: music, the land, the noise of the crowd.
  Names Loops(const std::string& group) {
    Names loops;
    // Sounds at volume 0 are left out, so a loop that has faded away no longer counts. The set
    // makes order and repeats unimportant.
    for (const Sounds::Heard& one : client.engine.Use<Sounds>().HeardNow())
      if (one.loops && one.group == group && one.volume > 0) loops.insert(one.name);
    return loops;
  }
  // Waits up to ten seconds until exactly these loops are heard. One too many fails as much as one
  // too few, and an empty set asks for silence in its group.
  testing::AssertionResult Plays(const Names& music, const Names& land) {
    if (PassUntil([&] { return Loops("Music") == music && Loops("Effects") == land; }, 10))
      return testing::AssertionSuccess();
    // On failure the loops still heard are listed, as the expected names alone would not tell what
    // went wrong.
    testing::AssertionResult other = testing::AssertionFailure();
    for (const char* group : {"Music", "Effects"})
      for (const std::string& name : Loops(group)) other << name << ", ";
    return other << "are heard";
  }
  // The volume of the first sound found in the group. Without one it is -1, which none of the
  // expected volumes can match.
  float VolumeOf(const std::string& group) {
    for (const Sounds::Heard& one : client.engine.Use<Sounds>().HeardNow())
      if (one.group == group) return one.volume;
    return -1;
  }
};

TEST(SoundFlow, MenuAndBattleHaveTheirMusicAndTheLaneItsNoise) {
  Listener game;
  game.ChangeBattleRules([](BattleRuleset& rules) {
    MatchRuleset& match = rules.MatchRuleset;
    // The battle is cut down so that the last minute, the countdown and the overtime each come
    // within the 20 seconds that the test waits for them.
    match.EndGameStartTime = 10'000, match.TimeLimit = match.OvertimeTimeLimit = 20'000;
  });
  game.Record().CurrentKingdom = KingdomId::Volcano;
  // One point short of a full champion chest, so the victory below fills it and its upgrade is
  // heard.
  game.Record().ChampionChestPoints = game.realm.state.meta.ChestRewardRuleset.ChampionPointsNeeded(0) - 1;
  game.Start();
  EXPECT_TRUE(game.Plays({"mainMenuMusic"}, {}));
  game.Tap("Options");
  // Switched twice, the quality is as before, and the switch has been heard. The music must have
  // kept its full volume.
  game.Tap("Switch", Localised("Quality")), game.Tap("Switch", Localised("Quality"));
  EXPECT_EQ(game.VolumeOf("Music"), 1);
  game.Tap("sfxVolume");
  // The tap in the middle of the slider sets the volume to a half, and the sound of that same tap
  // already follows it.
  EXPECT_NEAR(game.heard["UI_Tap"].volume, 0.5f, 0.1f);
  game.Tap("musicVolume");
  EXPECT_NEAR(game.VolumeOf("Music"), 0.5f, 0.1f);
  game.Back();

  game.Tap("Battle"), game.WaitForBattle();
  EXPECT_TRUE(game.Plays({"inGameMusic"}, {"Ambience Volcano"}));
  // The second tap puts the card back, which has a sound of its own.
  game.Tap("Card 0"), game.Tap("Card 0");
  game.Tap("Troop 0");
  EXPECT_TRUE(game.PassUntil([&] { return game.Loops("Music") == Names{"inGameMusic last minute"}; }, 20));
  EXPECT_TRUE(game.PassUntil([&] { return game.heard.contains("Countdown 5"); }, 20));
  // The countdown must agree with the clock on the screen at the moment it is heard.
  EXPECT_TRUE(game.Says("00:05")) << game.Screen();
  EXPECT_TRUE(game.PassUntil([&] { return game.heard.Find("Overtime"); }, 20));
  game.EndBattle(Ending::Victory);
  EXPECT_TRUE(game.Plays({}, {"Ambience Volcano"})) << "nothing disturbs the fanfare";
  // The winner's sounds must have been heard and the loser's not. For a victory that is the blue
  // castle's shield and not the red one's.
  for (const auto& [sound, fits] : {std::pair("victorySound", true),
                                    {"castleShieldBlueSound", true},
                                    {"defeatSound", false},
                                    {"castleShieldRedSound", false}})
    EXPECT_EQ(game.heard.contains(sound), fits) << sound;
  game.CloseAll();
  EXPECT_TRUE(game.Plays({"mainMenuMusic"}, {}));
  // The volume chosen in the options still holds after the battle has changed the music twice.
  EXPECT_NEAR(game.VolumeOf("Music"), 0.5f, 0.1f);
}

TEST(SoundFlow, WhatIsWonIsHeard) {
  Listener game;
  game.SetLevel(4);  // brings a kingdom
  game.Start();
  Session& session = *Session::Now();
  // One kind of gain at a time, each with the amount 1, so that every kind plays its own sounds.
  // The pointer to the member picks the field to fill.
  for (int Gain::*won : {&Gain::gold, &Gain::gems, &Gain::dust, &Gain::runes, &Gain::xp}) {
    Gain gain{.player = session.player};
    gain.*won = 1;
    // Raised on the client's session directly, without a purchase or a battle that would bring it.
    session.gained.Raise(gain);
    game.Run(1.5);
  }
  // A gain with a chest opens the chest's scene, whose ambience takes the place of the menu's
  // music until everything is closed.
  session.gained.Raise({.chests = {{{.Gold = 1, .Gems = 1, .Dust = 1}, session.player}}, .player = session.player});
  EXPECT_TRUE(game.Plays({"chestOpenAmbienceSfx"}, {}));
  game.CloseAll();
  EXPECT_TRUE(game.Plays({"mainMenuMusic"}, {}));
  // The flag alone brings up the level-up scene, with no experience won.
  session.levelUpPending = true;
  EXPECT_TRUE(game.Plays({"levelUpAmbienceSfx"}, {}));
  game.CloseAll();
  EXPECT_TRUE(game.Plays({"mainMenuMusic"}, {}));
}

// There is no expectation in here: the table lists the sounds under this test's name.
TEST(SoundFlow, TheWorkshopIsHeard) {
  Game game;
  game.SetLevel(5);
  Player& record = game.Record();
  // Enough dust and gold for the crafting below, and three copies of the card and of its universal
  // one, so that the two other tabs have something to use up.
  record.PlayerProgress.CraftingDust = record.PlayerProgress.Gold = 5000;
  record.GetCardById(CardId::Swordsman, true)->Quantity = 3;
  record.GetUniversalCardProgress(Rarity::Common)->Quantity = 3;
  game.Start();
  InfoPanelUI::Open(CardId::Swordsman);
  for (const char* tab : {"CraftTabDust", "CraftTabUniversal", "CraftTabSalvage"}) {
    game.Tap("Make cards"), game.Tap(Localised(tab)), game.Tap("+"), game.Tap("Craft");
    game.Run(2), game.CloseAll();
    // Closing everything also closes the card's panel, so it is opened again for the next tab.
    InfoPanelUI::Open(CardId::Swordsman);
  }
}

TEST(SoundFlow, ANewRankOfRunesAndAWokenOneAreHeard) {
  constexpr int LongReign = 1;
  Game game;
  game.PutInClan(), game.SetLevel(game.realm.state.meta.RuneUnlockLevel + 1);
  RuneStat& rune = Append(game.Record().Season.Runes, &RuneStat::RuneId, LongReign);
  // Used just now, so the rune is resting and there is something to wake. The gems below pay for
  // it.
  rune.LastUsed = DateTime::UtcNow();
  game.Record().PlayerProgress.Gems = 1000;
  // The page's first-visit notices are not marked as seen here, so the unlocking of the rank is
  // presented. The loop then goes back through it until the rune can be tapped.
  game.Start(), game.Tap("Runes");
  while (!game.CanTap("Long Reign")) game.Run(3), game.Back();
  game.Tap("Long Reign");
  game.Tap("Wake it now");
}

}  // namespace

// Gives the sounds that must be heard in a test, named as suite and test with a dot between. It
// stands outside the unnamed namespace so that other sources can call it.
std::vector<std::string> SoundsOfFlow(const std::string& test) {
  const auto flow = std::ranges::find(Heard, test, [](const auto& entry) { return std::string(entry.first); });
  // A test without an entry has no sounds to answer for, and gets an empty list.
  if (flow == std::end(Heard)) return {};
  const std::vector<std::string_view> sounds = core::Split(flow->second, ',');
  return {sounds.begin(), sounds.end()};
}
