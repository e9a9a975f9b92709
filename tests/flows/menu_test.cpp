// What the menu says about the player's record.
#include "app/client_settings.h"
#include "app/game_master.h"
#include "app/screens.h"
#include "app/splash_loading_ui.h"
#include "app/sprite_manager.h"
#include "catalogue/cards.h"
#include "core/format.h"
#include "replies/session_payloads.h"
#include "shared_data/player/crafting.h"
#include "shared_data/rules/find.h"
#include "tests/flows/game.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"

namespace {

// A record in which all numbers differ, so that none can stand in for another.
struct Told : Game {
  // Three spells and one troop get enough copies for an upgrade, so the Decks tab must show 4.
  static constexpr int GrowingSpells = 3, Growing = GrowingSpells + 1, Unread = 6;
  Player& me = Record();
  PlayerProgress& has = me.PlayerProgress;
  const MetaRuleset& rules = realm.state.meta;

  // What the client reads at its start is set before Start. What the greetings would use up or
  // change is set after it, and needs the Sync at the end to reach the client.
  Told() {
    PutInClan();
    SetLevel(12);
    me.Stats.FirstLogin = DateTime::UtcNow() - TimeSpan::Days(6);  // without special offers
    // Stays 21 points short of the entry at index 4, so that the menu says the player is near tier
    // 5.
    me.AddVictoryPoints(rules, rules.TierRules[4] - 21);
    has.Gold = 4321, has.Gems = 654, has.CraftingDust = 987, has.PermanentRunePoints = 76;
    me.FreeChestCount = 2, me.ChampionChestCount = 1, me.ChampionChestRarityBump = 1, me.ChampionChestPoints = 3;
    me.Stats.Wins = 38;
    // Three quarters of what this level needs, for a bar filled to 0.75. Multiplying before
    // dividing keeps the rounding below one point.
    has.Experience = rules.ProgressionRules[size_t(has.Level)] * 3 / 4;
    // Without copies no card can be upgraded, so that just the cards chosen next count for the
    // Decks tab.
    for (Card& card : has.Cards) card.Quantity = 0;
    const Deck& deck = me.Decks[0];
    for (int i = 0; i < Growing; ++i) {
      Card& card = *me.GetCardById(i < GrowingSpells ? deck.SpellCards[size_t(i)] : deck.TroopCards[0], false);
      // Exactly enough copies for the next level plus 0, 1, 2 or 3, so all four can grow and a
      // mixed-up count is noticed.
      card.Quantity = *rules.CopiesToReach(card.CardId, card.DisplayLevel() + 1) + i;
    }
    Start();
    Preferences& store = client.engine.Use<ClientSettings>().Store();
    store.Set("UnreadClanMessages", Unread), store.Set("StoreRotation", 0);  // the greetings have led to the shop
    // An opening chest has 100 minutes left. A few seconds pass before it is read, so the menu
    // shows 1h 39m and not 1h 40m.
    const auto chest = [&](const char* name, bool opens) {
      return ChestSlot{.Rarity = rules.GetChestIDByName(name),
                       .IsUnlocking = opens,
                       .OpenTargetTime = DateTime::UtcNow() + TimeSpan::Minutes(100)};
    };
    has.CurrentChests[0] = chest("Silver", true), has.CurrentChests[1] = chest("Golden", false);
    me.StoreContents.DailyDeals[1].Purchased = true;
    me.StoreContents.DailyDeals[4] = {
        .PurchaseType = PurchaseType::Gems, .DealType = DailyDealType::Dust, .Quantity = 45, .Price = 31};
    // These are the percentages still to be paid: 65 is shown as -35%, and 80 as -20%.
    me.StoreContents.GoldDiscounts["GoldStoreItem1"] = 65, me.StoreContents.ChestDiscounts["Magic"] = 80;
    store.Set("LatestNewsSeen", 1'000'000'000);
    // Level counts from 0, so this is the highest one. The 77 copies have no further use, and the
    // card must not raise the number on the Decks tab.
    Card& complete = *me.GetCardById(me.Decks[0].SpellCards[5], false);
    complete.Level = SharedConstants::MaxCardLevel - 1, complete.Quantity = 77;
    me.Inbox.entries.push_back({.EntryType = InboxEntryType::CustomerServiceMessage,
                                .Created = DateTime::UtcNow(),
                                .id = std::string("letter"),
                                .GoldAward = 555,
                                .DustAward = 1234,
                                .RuneAward = 33});
    // The edits since Start were made in the server's record, and the client goes on showing its
    // old copy until it fetches this one.
    Sync();
  }
  // Screen() puts each text in quotes, and searching with the quotes demands the whole text: "12"
  // is not found in "1234", whereas Says would accept it.
  testing::AssertionResult Reads(const std::string& text) {  // all of it
    if (Screen().find('"' + text + '"') != std::string::npos) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "\"" << text << "\" is missing: " << Screen();
  }
  // A count of 0 stands for a badge with nothing new. The thing must be on the screen, as the
  // result of Seen is used unchecked.
  int Mark(const std::string& thing) { return Seen(thing)->FindBelow<kit::Badge>()->count; }
  kit::Menu& Menu() { return *client.engine.scenes.Active().FindBelow<kit::Menu>(); }
  int Mark(kit::Tab tab) { return Menu().footer->News(tab).count; }
};

TEST(MenuFlow, ServerButtonsAreOffWhileACallIsUnderWay) {
  Game game;
  Player& me = game.Record();
  Card& card = *me.GetCardById(CardId::Swordsman, true);
  // Exactly the copies for one upgrade, so that the button on the card's sheet can be used.
  card.Quantity = *game.realm.state.meta.CopiesToReach(card.CardId, card.DisplayLevel() + 1);
  me.PlayerProgress.AwardedKingdoms = {KingdomId::AncientRuins, KingdomId::Desert};
  me.FreeChestCount = 1, me.NextFreeChest = DateTime::UtcNow() + TimeSpan::Hours(4);
  game.Start();
  const struct {
    const char *button, *endpoint;
    void (*find)(Game&);
  } cases[] = {{"Sign Right", "setkingdom", [](Game&) {}},
               {"Free chest", "openfreechest", [](Game&) {}},
               {"Deck 3", "switchdeck", [](Game& game) { game.Tap("Decks"); }},
               {"Upgrade", "levelupcard", [](Game&) { InfoPanelUI::Open(CardId::Swordsman); }}};
  // No endpoint occurs in two cases. Calls counts from the start of the game, so 0 and then 1 are
  // exact totals for each.
  for (const auto& c : cases) {
    c.find(game);
    // The client's call is held back for three seconds, and the first tap falls into that time. It
    // must be dropped, not kept for later: after the wait there is still no call. The second tap,
    // with the line free again, makes exactly one.
    game.Delay("processactionqueue", 3), game.Sync();
    game.Tap(c.button), game.Run(3);
    EXPECT_EQ(game.Calls(c.endpoint), 0);
    game.Tap(c.button);
    EXPECT_EQ(game.Calls(c.endpoint), 1);
    game.CloseAll();
  }
  // Decks count from 0, so "Deck 3" is 2. The server's record shows that the accepted taps also
  // took effect.
  EXPECT_EQ(std::pair(me.CurrentKingdom, me.CurrentDeck), std::pair(KingdomId::Desert, 2));
  for (const char* wrong : {"UnlockMoreKingdomsWarning", "FreeChestComes", "CardsToNextLevel"}) {
    // The text is compared up to its first placeholder, since the number filled in there isn't
    // known here. Without a placeholder, find gives npos and the whole text is used.
    const std::string words = Localised(wrong);
    EXPECT_FALSE(game.Said(words.substr(0, words.find('{')))) << words;
  }
}

TEST(MenuFlow, EachPageTellsWhatTheRecordHolds) {
  using kit::Grouped;
  Told game;
  const auto& [me, has, rules] = std::tie(game.me, game.has, game.rules);
  for (const std::string& text :
       {std::string("12"), Grouped(has.VictoryPoints), Grouped(has.Gold), Grouped(has.Gems), Grouped(me.RunePoints()),
        std::string("Testers"), Format("3/{0}", rules.ChestRewardRuleset.ChampionPointsNeeded(1))})
    EXPECT_TRUE(game.Reads(text));
  EXPECT_NEAR(game.Menu().header->experience->fill, 0.75f, 0.02f);
  const auto& chests = rules.ChestRewardRuleset;
  // An opening chest shows its time left and the gems to finish it, a waiting one its full time in
  // hours. The chest named "Golden" in the rules is "Gilded" on the screen, and the two unused
  // slots read "Empty".
  EXPECT_TRUE(game.ShowsRow(Format("[Silver chest] 1h 39m [Gem] {0} [Gilded chest] {1}h Empty Empty",
                                   has.CurrentChests[0]->GemsToOpen(rules, me, DateTime::UtcNow()),
                                   chests.GetChestById(has.CurrentChests[1]->Rarity)->SecondsToOpen / 3600)));
  game.Tap("Champion chest");
  EXPECT_TRUE(game.Reads(Format("3/{0}", chests.ChampionPointsNeeded(1))));
  game.Back();
  EXPECT_NE(game.Mark("Sign Letter"), 0);
  game.Tap("Sign Letter");
  EXPECT_TRUE(game.Reads("555") && game.Reads(Grouped(1234)));
  game.Back();
  EXPECT_EQ(game.Mark("Free chest"), 2);
  EXPECT_EQ(game.Mark(kit::Tab::Decks), game.Growing);
  EXPECT_EQ(game.Mark(kit::Tab::Clan), game.Unread);
  EXPECT_EQ(game.Mark(kit::Tab::Shop), 1) << "the deals are new";
  EXPECT_TRUE(game.Says("New!")) << "so is a challenge";
  EXPECT_TRUE(game.Says(Localised("ClanCallout")) && game.Says(Localised("NearTier", 5))) << game.Screen();

  game.Tap("Shop"), game.Run(1);  // the deals turn over
  // The test's clock begins at 23:40 by default, so a little less than 20 minutes remain.
  EXPECT_TRUE(game.Says("19m")) << "until midnight";
  EXPECT_TRUE(game.ShowsRow("[Dust] Bowl of Dust x45 [Gem] 31"));
  // A single item is shown without "x1", and a deal without a price has no number to look for, so
  // both are skipped. A purchased deal says "Bought" in place of its price.
  for (const DailyDeal& deal : me.StoreContents.DailyDeals) {
    if (deal.Quantity > 1) {
      EXPECT_TRUE(game.Reads("x" + Grouped(deal.Quantity)));
    }
    if (deal.Price > 0) {
      EXPECT_TRUE(game.Reads(deal.Purchased ? "Bought" : Grouped(deal.Price)));
    }
  }
  for (const GoldStoreItemRule& pack : rules.StoreRules.GoldItems) {
    // Scrolls to the pack first, and throws if it can't be found.
    game.Reach(Grouped(pack.GoldAmount));
    EXPECT_TRUE(game.Reads(Grouped(pack.GemCost)));
  }
  game.Reach(Grouped(rules.StoreRules.GoldItems[0].GoldAmount));
  EXPECT_TRUE(game.Reads("-35%")) << game.Screen();
  game.Tap(Grouped(rules.StoreRules.GoldItems[0].GoldAmount));
  EXPECT_TRUE(game.Says(Localised("InsteadOf", 77))) << "50 are 65%";
  game.Back();
  // The cost already includes the discount. Dividing by 0.8 gives back the full price, rounded to
  // the nearest gem: 81 would stand for 101.25 and be shown as 101.
  const int price = has.GetChestCost(rules, rules.GetChestIDByName("Magic"));
  EXPECT_TRUE(game.ShowsRow(Format("[Magic chest] Magic Chest Tier 4 -20% [Gem] {0}", price)));
  game.Tap(Grouped(price));
  EXPECT_TRUE(game.Says(Localised("InsteadOf", std::lround(price / 0.8))));
  game.Back();

  game.Tap("Decks");
  EXPECT_TRUE(game.Reads(Grouped(987)));
  // Counts the owned spells, not those in the deck. Cards without a rule are left out, as their
  // type can't be told.
  const auto spells = std::ranges::count_if(has.Cards, [&](const Card& card) {
    const MetaCardRule* rule = rules.GetCardRule(card.CardId);
    return rule && rule->CardType == CardType::Spell;
  });
  EXPECT_TRUE(game.Says(Format("Spells {0}/", spells))) << game.Screen();
  for (int i = 0; i < game.GrowingSpells; ++i) {
    const Card& card = *me.GetCardById(me.Decks[0].SpellCards[size_t(i)]);
    EXPECT_TRUE(game.Reads(card.ProgressBarDisplayText(rules, card.Quantity)));
  }
  const Card& complete = *me.GetCardById(me.Decks[0].SpellCards[5]);
  // "Deck" limits the search to the cards in the deck.
  game.Tap(SpriteManager::CardOf(complete.CardId).name, "Deck");
  EXPECT_TRUE(game.Reads(complete.ProgressBarDisplayText(rules, 77)));
  game.Back();
  const Card& growing = *me.GetCardById(me.Decks[0].SpellCards[0]);
  game.Tap(SpriteManager::CardOf(growing.CardId).name, "Deck");
  // Experience and cost are looked up by the level to be reached, as displayed, not by the present
  // one.
  const int next = growing.DisplayLevel() + 1;
  EXPECT_TRUE(game.Reads(kit::Gained(rules.CardLevelsRule[size_t(next)].XPForUpgrade)));
  EXPECT_TRUE(game.Reads(Grouped(rules.GetNextCardUpgradeCost(growing.CardId, next))));
  game.Back();

  // The shop has been visited above, so these taps see the remaining news. "Footer" picks the tab,
  // as the home page has a "Battle" button of its own.
  game.Tap("Clan"), game.Tap("Challenges"), game.Tap("Battle", "Footer");
  EXPECT_EQ(game.Mark(kit::Tab::Clan) + game.Mark(kit::Tab::Shop), 0) << "seen";
  EXPECT_FALSE(game.Says("New!") || game.Says(Localised("ClanCallout")));
  // What has been seen must stay seen after a new start. The Decks number remains, because it
  // tells of possible upgrades and not of news.
  game.Restart(), game.CloseAll();
  EXPECT_EQ(game.Mark(kit::Tab::Clan) + game.Mark(kit::Tab::Shop), 0);
  EXPECT_EQ(game.Mark(kit::Tab::Decks), game.Growing);
  // One new message must give 1 and not 7: opening the clan's page has set the count of 6 back to
  // nothing.
  game.realm.chat.Act(game.Person("Ben"), {.messageType = ClanMessageType::Chat, .MessageText = std::string("Hello")});
  game.Run(1);
  EXPECT_EQ(game.Mark(kit::Tab::Clan), 1);

  game.Tap("Profile");
  EXPECT_TRUE(game.Reads("38"));
  EXPECT_TRUE(game.Reads(std::string(me.PlayerIDHash)));
  game.Back();

  game.Tap("Sign Letter"), game.Tap("Collect");
  // The gains are seen briefly as they fly, so this asks what was said at any time and not what is
  // on the screen now.
  for (const int gain : {555, 1234, 33}) EXPECT_TRUE(game.Said(kit::Gained(gain))) << gain;
}

TEST(MenuFlow, DecksAreChangedFromACardsSheetAndCopiedFromOthers) {
  Game game;
  game.PutInClan();
  Deck& deck = game.Record().Decks[0];
  Deck& ben = game.Person("Ben").player->Decks[0];
  // Makes Ben's deck differ from the one every new player has. Otherwise the comparison after
  // "Copy deck" could hold without any copying.
  std::swap(ben.SpellCards[0], ben.SpellCards[7]);
  constexpr int spare = 2;  // owned from the start, but in no deck
  game.Start();
  game.Tap("Decks"), game.Tap("Troops");
  game.Tap(SpriteManager::CardOf(spare).name), game.Tap("Info"), game.Tap("Use in deck");
  // The name is looked up before the tap, so it is that of the card about to be replaced. The
  // reference then shows the server's new entry.
  game.Tap(SpriteManager::CardOf(deck.TroopCards[3]).name);
  EXPECT_EQ(deck.TroopCards[3], spare) << game.Screen();

  game.Tap("Clan"), game.Tap("Sign Info"), game.Tap("Ben"), game.Tap("Copy deck"), game.Tap("3");
  // The choice "3" is the deck at index 2.
  EXPECT_EQ(game.Record().Decks[2].SpellCards, ben.SpellCards);
  game.CloseAll(), game.Tap("Decks"), game.Tap("Train");
  EXPECT_TRUE(game.PassUntil([] { return GameMaster::Now()->IsInABattle(); }, 20));
}

TEST(MenuFlow, LinksLeadOutOfTheGame) {
  Game game;
  std::string opened;
  // Must come before Start, because the client fetches these rules at a start and not while it
  // runs.
  game.ChangeRules([](MetaRuleset& rules) {
    ReviewAskCriteriaRules& links = rules.askReviewRuleset;
    links.supportEmail = "help@example.org", links.privacyPolicyLink = "https://example.org/privacy";
    links.TOSLink = "https://example.org/terms";
  });
  game.Reply("news.json", R"({"news":[{"date":"2027-01-11T00:00:00Z","languages":[{"language":"en","headline":"Fair",
      "text":"More on https://example.org/more","button":"Visit","link":"https://example.org/fair"}]}]})");
  game.Start();
  // Catches the address in place of opening it, so that each link can be compared.
  game.client.engine.Use<ClientSettings>().openAddress = [&](const std::string& address) { opened = address; };
  EXPECT_NE(game.Seen("Sign Letter")->FindBelow<kit::Badge>()->count, 0);
  game.Tap("Sign Letter"), game.Tap("News", "Popup News"), game.Tap("Visit");
  EXPECT_EQ(opened, "https://example.org/fair");
  game.CloseAll();
  EXPECT_EQ(game.Seen("Sign Letter")->FindBelow<kit::Badge>()->count, 0);
  game.Tap("Options"), game.Tap("Help");
  EXPECT_TRUE(opened.starts_with("mailto:help@example.org"));
  // Splits the mail's address into what precedes the body and the body itself, and the player's ID
  // must be in both. Its first character is left out, so it doesn't matter how that one is written
  // in an address. Without a body, substr throws and the test fails too.
  const size_t body = opened.find("&body=");
  for (const std::string& part : {opened.substr(0, body), opened.substr(body)})
    EXPECT_NE(part.find(std::string(game.Record().PlayerIDHash).substr(1)), part.npos) << "says who asks";
  game.Tap("Privacy");
  EXPECT_EQ(opened, "https://example.org/privacy");
  game.Tap("Terms");
  EXPECT_EQ(opened, "https://example.org/terms");
}

TEST(MenuFlow, TheServersDecideHowTheClientStarts) {
  Game game;
  game.Start();
  std::string opened;
  game.client.engine.Use<ClientSettings>().openAddress = [&](const std::string& address) { opened = address; };
  using enum VersionCheckStatus;
  const auto version = [](VersionCheckStatus status, const std::string& address) {
    return WriteJson(
        VersionCheckPayload{.status = status, .updateURL = address, .versionCanUpdateTo = std::string("9.9.9")});
  };
  // VERSION_AHEAD sends the client to the API address given with it. The client's own address
  // leads it back to where it asked, and after six such replies it must give up with an error; the
  // servers' other address must let it start.
  const std::string store = "https://example.org/", other = game.realm.web.Settings().APIUrl,
                    same = game.client.engine.Use<ClientSettings>().servers.APIUrl;
  // The defaults describe an undisturbed start: no question, one login and no address opened. A
  // case names just what differs. The order matters, since declining the update in one case is
  // what keeps the next one quiet.
  const struct {
    const char* endpoint;
    std::string reply;
    const char *says = "", *button = "";  // what the player has to answer first
    int logins = 1;                       // at the usual address
    std::string opens = {};
    int times = 1;
  } cases[] = {
      {"versioncheck3", version(CAN_UPDATE, store), "Update available!", "Get it now", 0, store},
      {"versioncheck3", version(CAN_UPDATE, store), "Update available!", "No, thanks"},
      {"versioncheck3", version(CAN_UPDATE, store)},  // offered only once
      {"status.json", R"({"status":"down","message":[{"language":"en","text":"Back at noon"}]})", "Back at noon",
       "Try Again"},
      {"versioncheck3", version(ERROR_CONFIG_STRINGS, ""), "Cannot reach the server", "Try Again"},
      {"versioncheck3", version(MUST_UPDATE, store), "Update needed", "Get it now", 0, store},
      {"versioncheck3", version(PASSCODE_FAIL, store), "Update needed", "Get it now", 0, store},
      {"versioncheck3", version(VERSION_AHEAD, same), "Cannot reach the server", "Try Again", 1, "", 6},
      {"versioncheck3", version(VERSION_AHEAD, other), "", "", 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reply);
    opened.clear();
    // Both counts grow over all cases, so each case compares with its own beginning.
    const int before = game.Calls("authenticate"), run = Session::Runs();
    // A prepared reply serves a single call, so a case that needs six gets six.
    for (int i = 0; i < c.times; ++i) game.Reply(c.endpoint, c.reply);
    GameMaster::Now()->TryARestart();
    if (*c.says) {
      EXPECT_TRUE(game.Shows(c.says));
      // As long as the question is open, the client must not have logged in.
      EXPECT_EQ(game.Calls("authenticate"), before);
      game.Tap(c.button);
    }
    const auto starts = [&] { return Session::Runs() > run && IMainMenu::Now(); };
    // A start is expected exactly when no address is opened. Where the player is sent to the
    // store, the client must stay out of the menu for the full 20 seconds.
    EXPECT_EQ(game.WaitFor(starts, 20), c.opens.empty()) << game.Screen();
    EXPECT_EQ(game.Calls("authenticate"), before + c.logins);
    EXPECT_EQ(opened, c.opens);
  }
}

TEST(MenuFlow, TheDailyGiftCountsEveryDayAndTellsTomorrows) {
  // The login raises a count of 2 to 3. Counted from 0 that is "Day 4", with 1103 today and 1104
  // tomorrow. A count of 8 becomes 9 and "Day 10", but the rewards end at index 6, so both days
  // give 1106.
  const struct {
    int daysBefore;
    const char* day;
    int today, tomorrow;  // the last reward is given again and again
  } cases[] = {{2, "Day 4", 1103, 1104}, {8, "Day 10", 1106, 1106}};
  for (const auto& c : cases) {
    Game game;
    game.ChangeRules([](MetaRuleset& rules) {
      rules.ConsecutiveLoginDayRewards = std::vector<LoginDayReward>(7);
      // Each day's gold differs, from 1100 to 1106, so the amount on the screen tells which entry
      // was used.
      for (int day = 0; day < 7; ++day) rules.ConsecutiveLoginDayRewards[size_t(day)].GoldAward = 1100 + day;
    });
    game.Record().Stats.ConsecutiveDaysLoggedIn = c.daysBefore;
    // The last login must be yesterday for the row of days to go on.
    game.Record().Stats.LastLogin = DateTime::UtcNow() - TimeSpan::Days(1);
    Preferences& store = game.client.engine.Use<ClientSettings>().Store();
    // A remembered rank of 1000 in the present season lets the client announce the places gained
    // since then.
    store.Set("PreviousRanksSeason", game.realm.state.meta.SeasonRule.SeasonId), store.Set("PreviousGlobalRank", 1000);
    // Launch and not Start, which would close the daily gift along with the other greetings.
    game.Launch();
    // Closes one greeting after another. The text is checked before each press of the back key, so
    // the gift itself stays open.
    for (int i = 0; i < 20 && !game.Says("Tomorrow"); ++i) game.Run(1), game.Back();
    EXPECT_TRUE(game.Says(c.day)) << game.Screen();
    for (const int gold : {c.today, c.tomorrow}) EXPECT_TRUE(game.Says(kit::Grouped(gold))) << game.Screen();
    const std::vector<Json> board = game.realm.state.Board(false);
    const auto own = std::ranges::find_if(board, [&](const Json& row) {
      return row["PublicProfileID"].Text() == std::string(game.Record().PublicProfileID);
    });
    // The gain is 1000 less the player's index on the server's board: index 3 would give 997.
    EXPECT_TRUE(game.Shows(kit::Gained(1000 - (own - board.begin())), 15)) << "places gained";
    game.Tap("Collect");
    EXPECT_TRUE(game.Said(kit::Gained(c.today))) << "as it flies";
  }
}

TEST(MenuFlow, TheStartScreensBarNeverRunsBackwards) {
  Game game;
  game.Start();
  GameMaster::Now()->TryARestart();
  float before = 0;
  int steps = 0;
  const int run = Session::Runs();
  game.WaitFor(
      [&] {
        // Until the new session begins, the wait goes on without looking at the bar. Once it runs
        // and the start screen is gone, the wait ends. Only in between is the bar compared.
        if (Session::Runs() == run || !SplashLoadingUI::Now()->Shown()) return Session::Runs() > run;
        const std::string text = SplashLoadingUI::Now()->parts.bar->label->Text();
        // stof reads the number at the beginning of the label and ignores what follows, such as a
        // percent sign.
        const float now = std::stof(text);
        EXPECT_GE(now, before);
        // Counts real advances; a frame in which the bar stands still adds nothing. The comparison
        // must come before the old value is replaced.
        steps += now > before, before = now;
        return false;
      },
      20);
  // At least four advances are needed, as a bar that stood still or jumped straight to its end
  // would never run backwards either.
  EXPECT_GT(steps, 3);
}

}  // namespace
