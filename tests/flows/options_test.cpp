// The options, and the player's account on other devices and with the games service.
#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/sound/audio_manager.h"
#include "engine/ui/label.h"
#include "programs/walk/services_double.h"
#include "tests/flows/hall_game.h"
#include "ui/kit/popup.h"

namespace {

// Walks through the options and checks that what is chosen there holds: sound and quality after a
// change of language, the end of the session after quitting, and the account after a code or a
// sign-in. Account tests compare the address of Me() with the accounts they have kept, since Me()
// may name another one after a choice. TwoAccounts starts a game in which the service's id already
// belongs to somebody else, and its tests begin with that question on the screen.
TEST(OptionsFlow, SettingsSurviveTheRestartForAnotherLanguage) {
  Game game;
  game.Start();
  game.Tap("Options"), game.Tap("Credits");
  // Stops as soon as the last words are seen. Forty drags are the limit, so credits that do not
  // move fail the test and do not hang it.
  for (int i = 0; i < 40 && !game.Says("Thank you"); ++i) game.Drag({360, 500}, {360, 800});
  EXPECT_TRUE(game.Says("Thank you")) << "a finger pushes the credits on";
  game.Back();
  game.Tap("Switch", Localised("Quality"));
  EXPECT_EQ(game.client.drawer.quality.framesPerSecond, 30);
  game.Tap("sfxVolume");
  // A tap lands near the slider's middle but not exactly on it. The value reached is kept, so that
  // the restarted game can be held to the very same one.
  const float volume = AudioManager::Now()->sfxVolume;
  EXPECT_NEAR(volume, 0.5f, 0.1f);
  game.Tap("musicVolume");
  EXPECT_NEAR(AudioManager::Now()->musicVolume, 0.5f, 0.1f);
  game.Tap("Deutsch");
  EXPECT_TRUE(game.Shows("Optionen", 20));
  EXPECT_EQ(AudioManager::Now()->sfxVolume, volume);
  EXPECT_EQ(game.client.drawer.quality.framesPerSecond, 30);
  game.Tap("Optionen"), game.Tap("English");
  EXPECT_TRUE(game.Shows("Options", 20));
}

// The sizes at which texts are set that are too long for their place, if that is too small to read.
void FindTinyTexts(const Object& object, std::map<std::string, float>& found) {
  constexpr float Readable = 14.5f;
  if (!object.Active()) return;
  if (const Ref<Label> label = object.Find<Label>();
      label && label->shrinks && !label->wraps && label->rect.Width() > 0) {
    // The share of the text that fits. The floor of 1 keeps an empty text from dividing by zero.
    const float fits = label->rect.Width() / std::max(label->TextSize().x, 1.0f);
    // A text of size 24 that is 200 wide in a place of 100 is drawn at 12 and noted. At size 30 it
    // would be drawn at 15 and pass.
    if (fits < 1 && fits * label->size < Readable) found[label->Text()] = fits * label->size;
  }
  for (const Object* child : object.Children()) FindTinyTexts(*child, found);
}

TEST(OptionsFlow, GermanWordsAreLongButReadable) {
  HallGame game(ClanRank::Leader);
  game.SetLevel(20);
  game.Record().PlayerProgress.Tier = game.Record().PlayerProgress.HighestTier = 8;
  game.Start();
  game.Tap("Options"), game.Tap("Deutsch");
  ASSERT_TRUE(game.Shows("Optionen", 20));
  game.CloseRuneNews();  // an offer
  std::map<std::string, float> tiny;
  for (const auto& way : std::vector<std::vector<const char*>>{
           {"Profile"}, {"Laden", "Große Heldentruhe"}, {"Clan", "Karten bitte"}, {"Turniere", "Challenge Winterfest"}}) {
    for (const char* thing : way) {
      game.Tap(thing);
      // Looks after each tap and not just at the end of the way, so the pages passed on it are
      // measured too.
      for (const Object* scene : game.Scenes()) FindTinyTexts(*scene, tiny);
    }
    while (kit::TopPopup(game.client.engine)) game.Back();
  }
  // Reported together at the end, so that one run names all the texts found.
  for (const auto& [text, size] : tiny) ADD_FAILURE() << text << ": " << size;
}

TEST(OptionsFlow, QuittingEndsTheSession) {
  Game game;
  game.Start();
  game.Back(), game.Tap("Yes"), game.Run(1);
  EXPECT_FALSE(game.Me().IsOnline());
}

TEST(OptionsFlow, ACodeMovesTheDeviceToAnotherPlayer) {
  Game game;
  Account& old = game.AddPerson("Old Wren");
  game.Start();
  game.Tap("Options"), game.Tap("New device"), game.Tap("The old one");
  ASSERT_EQ(game.realm.web.linkCodes.size(), 1u);
  EXPECT_TRUE(game.Shows(game.realm.web.linkCodes.begin()->first));
  game.Back();

  game.Tap("New device"), game.Tap("The new one");
  game.Type("1"), game.Tap("OK");
  EXPECT_TRUE(game.Shows("This code is not valid"));
  game.Tap("Close");
  game.Tap("New device"), game.Tap("The new one");
  // The old account asks the server for a code, and the reply's body is what the new device types.
  game.Type(game.Call(old, "player/$/generatedevicelink").body), game.Tap("OK");
  EXPECT_EQ(&game.Me(), &old);
  game.Run(3), game.CloseAll();
  EXPECT_TRUE(game.Shows("Old Wren"));
}

// The games service signs in at the start, with an id that belongs to "Old Wren".
struct TwoAccounts : Game {
  static constexpr const char* Id = "GPid of Wren";
  // Both are references to accounts, so they keep their meaning after Me() has moved to the other
  // one.
  Account &current = Me(), &old = AddPerson("Old Wren");
  TwoAccounts() {
    old.socialIds.insert(Id), old.sessionToken.clear();
    // Tier and level count from 0 in the record and from 1 on the screen: 3 and 6 are shown as
    // "Tier 4" and "Level 7".
    old.player->PlayerProgress.Tier = 3, old.player->PlayerProgress.Level = 6;
    // Lets the server accept whichever id the test service claims.
    realm.web.owns = [](const Account&, const std::string&) { return true; };
    UseTestServices(client.engine);
    Launch();
    EXPECT_TRUE(Shows("Choose a character"));
    EXPECT_TRUE(ShowsRow("[Tier 4] Old Wren Level 7") && ShowsRow("[Tier 1] Wren Level 1"));
  }
};

TEST(AccountsFlow, ThePlayerChoosesWhichToKeep) {
  for (const std::string choice : {"Wren", "Old Wren", "the back key"}) {
    SCOPED_TRACE(choice);
    TwoAccounts game;
    // The back key counts as keeping the current account, the same as choosing "Wren".
    choice == "the back key" ? game.Back() : (game.Tap(choice), game.Tap("OK"));
    Account& kept = choice == "Old Wren" ? game.old : game.current;
    EXPECT_EQ(&game.Me(), &kept);
    EXPECT_TRUE(kept.socialIds.contains(game.Id));
    game.Run(3), game.CloseAll();
    EXPECT_EQ(Mine().DisplayName, kept.player->DisplayName);
  }
}

TEST(AccountsFlow, NeitherABattleNorAStrayTapAnswersTheQuestion) {
  TwoAccounts game;
  game.Tap(Vec2{360, 60}), game.Run(1);
  GameMaster::Now()->PlayTrainer(0);
  ASSERT_TRUE(game.WaitFor([] { return !LoadingUI::Now()->Shown(); }, 20));
  EXPECT_FALSE(game.Says("Choose a character"));
  GameMaster::Now()->GoBackToMenuScene();
  EXPECT_TRUE(game.Shows("Choose a character"));
  // The id has not moved, so leaving the question for a battle has not answered it.
  EXPECT_TRUE(game.old.socialIds.contains(game.Id));
}

TEST(AccountsFlow, TheGamesServiceSignsOutAndIn) {
  Game game;
  game.realm.web.owns = [](const Account&, const std::string&) { return true; };
  UseTestServices(game.client.engine);
  game.Start();
  EXPECT_EQ(game.Me().socialIds.size(), 1u);
  game.Tap("Achievements"), game.Tap("Connected"), game.Tap("Achievements", "Not connected");
  EXPECT_TRUE(game.Shows("Please sign in"));
  game.Restart(), game.CloseAll();
  // "Not connected" is still there after the restart, so signing out is remembered until the
  // player signs in again.
  game.Tap("Achievements"), game.Tap("Not connected");
  EXPECT_TRUE(game.Shows("Connected"));
}

}  // namespace
