/*
 * Starts complete clients without servers, sends them requests or taps, and checks what they keep,
 * restore and report. Where several runs are played, each client opens the same TemporaryFolder
 * after the previous one has been destroyed, so a value has to reach the next run through the
 * files there. The language in Texts and the asset folder belong to the whole process instead and
 * outlive a client, so tests that change them must put them back.
 */
#include "app/loading_ui.h"
#include "app/local_player_model_coordinator.h"
#include "app/panels/options_ui.h"
#include "app/sprite_manager.h"
#include "catalogue/cards.h"
#include "core/assets.h"
#include "core/files.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "tests/temporary_folder.h"
#include "webapi/card_requests.h"
#include "webapi/session_requests.h"

namespace {

TEST(Session, ProgressIsKeptBetweenRuns) {
  const TemporaryFolder folder;
  {
    OfflineClient client(folder.path);
    EXPECT_EQ(client.Player().Decks.size(), 3u);
    // No frame runs between the four requests; the one after them must carry out all four before
    // the scope destroys the client.
    SwapCardWebRequest::Send(0, CardType::Spell, CardId::Phantom, 0, {});
    SwitchDeckWebRequest::Send(2, {});
    SetKingdomWebRequest::Send(int(KingdomId::Volcano), {});
    SetPlayerNameWebRequest::Send("Wren", {});
    client.Frame();
  }
  OfflineClient client(folder.path);
  EXPECT_EQ(client.Player().Decks[0].SpellCards[0], CardId::Phantom);
  EXPECT_EQ(client.Player().CurrentDeck, 2);
  EXPECT_EQ(client.Player().CurrentKingdom, KingdomId::Volcano);
  EXPECT_EQ(client.Player().DisplayName, "Wren");
}

TEST(LoadingScreen, DoesNotRepeatAHintAfterTheClientWasKilled) {
  const TemporaryFolder folder;
  const auto showsAndIsKilled = [&] {
    const std::string settings = folder.path + "settings.json";
    std::string hint, saved;
    {
      OfflineClient client(folder.path);
      LoadingUI::Now()->DisplayMyLoadingScreen();
      // Read while the client still lives, so a hint that is only noted when the client ends would
      // be missing from `saved`, and the second run could show it again.
      hint = LoadingUI::Now()->parts.hint->Text(), saved = ReadFile(settings).value_or("");
    }
    WriteFile(settings, saved);  // a killed client saves nothing at its end
    return hint;
  };
  const std::string first = showsAndIsKilled();
  EXPECT_FALSE(first.empty());
  EXPECT_NE(showsAndIsKilled(), first);
}

TEST(Session, AnUpgradeTakesGoldAndCopiesOnce) {
  OfflineClient client;
  const int gold = client.Player().PlayerProgress.Gold;
  LevelUpCardWebRequest::Send(CardId::Swordsman, false, {});
  client.Frame();
  EXPECT_EQ(client.Player().GetCardById(CardId::Swordsman)->Level, 1);
  EXPECT_LT(client.Player().PlayerProgress.Gold, gold);
}

TEST(Session, ABrokenRecordIsSetAsideAndReplaced) {
  const TemporaryFolder folder;
  { OfflineClient client(folder.path); }
  // Valid JSON, but a text where a player record belongs.
  Preferences(folder.path + "settings.json").Set("player_model_0", Json("no record"));
  OfflineClient client(folder.path);
  client.errorsExpected = true;
  EXPECT_EQ(client.Player().Decks.size(), 3u);
  EXPECT_EQ(Session::Now()->TheStore().GetText("player_model_0_broken"), "no record");
  EXPECT_FALSE(IMainMenu::Now());  // the player must first read what has happened
}

TEST(Session, ANewLanguageAppliesAtOnceAndIsRemembered) {
  const TemporaryFolder folder;
  const auto name = [] { return SpriteManager::CardOf(CardId::Boar).name; };
  {
    OfflineClient client(folder.path);
    EXPECT_EQ(name(), "Boar");
    OptionsUI::Now()->Show();
    client.Run(0.5);
    client.Tap(*client.engine.scenes.Active().FindObject("Deutsch")->AsRect());
    client.Run(1);
    EXPECT_EQ(name(), "Keiler");
  }
  // Texts still speaks German here; without this reset the last check would pass even if the
  // folder held no language.
  Texts::Instance().SetLanguage("en");
  {
    OfflineClient client(folder.path);
    EXPECT_EQ(name(), "Keiler");
  }
  Texts::Instance().SetLanguage("en");
}

TEST(Session, UsesTheDevicesLanguageUntilOneIsChosen) {
  OfflineClient client;
  // The client has started before its settings can be reached, so a device language set here needs
  // a restart to count.
  client.engine.Use<ClientSettings>().language = "de";
  GameMaster::Now()->TryARestart();
  client.Run(1);
  EXPECT_EQ(Texts::Instance().Language(), "de");
  Texts::Instance().SetLanguage("en");
}

TEST(Session, MissingLocalRulesAreReportedToThePlayer) {
  Localised("Ok");  // loads the texts while their folder is still set
  const std::string assets = AssetFolder();
  SetAssetFolder(testing::TempDir() + "nowhere");
  OfflineClient client;
  client.errorsExpected = true;
  // Only the client's constructor runs without assets.
  SetAssetFolder(assets);
  EXPECT_TRUE(client.engine.scenes.Lasting().FindObject("Popup Skarnfall"));
}

}  // namespace
