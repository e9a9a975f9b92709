// The servers change their rules at a season's end, while the game is running.
#include "catalogue/cards.h"
#include "replies/ruleset_payloads.h"
#include "tests/flows/hall_game.h"
#include "ui/collection/decks/deck_building_ui.h"

namespace {

// Ends the season at once, without results for the player, who has joined today.
void BeginSeasonWith(Game& game, const std::function<void(MetaRuleset&)>& change) {
  Calendar& calendar = game.realm.state.calendar;
  game.ChangeRules(change);
  // The start moves back by a whole season: one that began 3 days ago now began seasonDays + 3
  // days ago, so it is over. The rules are changed before this, so that they are in place when the
  // next season begins.
  calendar.seasonBegan = calendar.seasonBegan - TimeSpan::Days(calendar.seasonDays);
  game.Run(0.1), game.Sync();
  // Rules() is what the client holds and calendar refers to the realm's own state, so this waits
  // until the client has caught up with the server's season.
  ASSERT_TRUE(game.PassUntil([&] { return Rules().SeasonRule.SeasonId == calendar.season; }, 30));
  game.Run(1);
}

void WithdrawCard(MetaRuleset& rules, int card) {
  // An id that no rule carries leaves the list as it is.
  std::erase_if(rules.Cards, [card](const MetaCardRule& rule) { return rule.CardId == card; });
}

void RaiseChestPrices(MetaRuleset& rules) {
  for (ChestContentsRarityRule& chest : rules.ChestRewardRuleset.ChestRewardsV2) chest.BaseStoreCost *= 2;
}

TEST(NewRulesFlow, ArriveWithinAPing) {
  Game game({.seasonEndsTonight = true});
  game.Start();
  // The hook must be set before PassMidnight, so that the rules change at the turn of the day and
  // not before it.
  game.atMidnight = [&] {
    game.ChangeRules([](MetaRuleset& rules) { rules.clanRuleset.creationGoldCost = 7; });
    game.ChangeChallenges([](ChallengesRuleset& rules) { rules.MinPlayerLevel = 17; });
  };
  game.PassMidnight();
  // Comparing the whole JSON also finds a rule that was left behind in the client, not just the
  // price changed above.
  EXPECT_EQ(WriteJson(Rules()), WriteJson(game.realm.state.meta));
  EXPECT_EQ(Session::Now()->currentChallenges->minPlayerLevel, 17);
}

TEST(NewRulesFlow, CloseWhatWasBuiltFromTheOldOnes) {
  Game game;
  game.SetLevel(5);
  game.Record().GetCardById(CardId::Fireball, true)->Quantity = 9;
  game.Start();
  game.Record().PlayerProgress.Gold = 0;
  // The client has its own copy of the progress. Without this it would still count the old gold
  // and not ask for gems.
  game.Sync();
  const struct {
    std::vector<const char*> taps;
    int withdrawn = 0;
  } cases[] = {{{"Decks", "Fireball", "Upgrade"}},  // asks for gems in place of gold
               {{"Decks", "Fireball", "Make cards"}, CardId::Fireball},
               {{"Shop", "Mountain of Gold"}},
               {{"Shop", "Magic Chest"}},
               {{"Champion chest"}},
               {{"Tier"}},
               {{"Profile", "Copy deck"}},
               {{"Best players"}}};
  // One game serves all cases, and each ends another season. Fireball stays withdrawn after the
  // second case, so cases that tap it have to come before that.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.taps.back());
    for (const char* thing : c.taps) game.Tap(thing);
    // Makes sure that the taps have opened something. Otherwise a free menu after the season's end
    // would prove nothing.
    ASSERT_FALSE(game.MenuIsFree());
    BeginSeasonWith(game, [&](MetaRuleset& rules) { WithdrawCard(rules, c.withdrawn); });
    if (game.CanTap("Upgrade")) game.Back();  // a card's sheet only redraws
    EXPECT_TRUE(game.MenuIsFree()) << game.Screen();
    game.CloseAll();
  }
  EXPECT_TRUE(game.Said("This card is no longer in the game."));
}

TEST(NewRulesFlow, ShopAndCollectionShowWhatIsThereNow) {
  Game game;
  // A copy, taken while the rule is still there. It is put back below as if the card were new.
  const MetaCardRule newCard = *game.realm.state.meta.GetCardRule(CardId::Sniper);
  const std::string newName = Localised("Sniper_Name");
  game.ChangeRules([](MetaRuleset& rules) { WithdrawCard(rules, CardId::Sniper); });
  game.Start();
  game.Record().StoreContents.DailyDeals[0] = {.CardId = CardId::Fireball, .Quantity = 77};
  BeginSeasonWith(game, [&](MetaRuleset& rules) {
    rules.Cards.push_back(newCard);
    WithdrawCard(rules, CardId::Fireball);
    // After the first item is erased, index 0 is the one that was second. That is the Chest of
    // Gold, which now costs 60 gems and gives 5500 gold.
    rules.StoreRules.GoldItems.erase(rules.StoreRules.GoldItems.begin());
    rules.StoreRules.GoldItems[0].GemCost = 60;
  });
  game.Tap("Shop"), game.Run(2);
  EXPECT_FALSE(game.Said("x77"));
  const std::string buy = "purchasedailydeal/$/0/False/" + std::to_string(game.Record().StoreContents.RotationCount);
  // The shop no longer shows this deal, so the request goes straight to the server, which has to
  // refuse it as well.
  EXPECT_NE(game.Call(game.Me(), buy).body.find("OfferIsOver"), std::string::npos);
  const PlayerProgress before = game.Record().PlayerProgress;
  game.Reach("Chest of Gold");
  EXPECT_FALSE(game.Says("Pouch of Gold"));
  game.Tap("Chest of Gold"), game.Tap("Buy");
  EXPECT_EQ(game.Record().PlayerProgress.Gold, before.Gold + 5500);
  EXPECT_EQ(game.Record().PlayerProgress.Gems, before.Gems - 60);

  game.CloseAll();
  game.Tap("Decks"), game.Tap(DeckBuildingUI::Now()->tabs->names[1]->Text());
  game.Tap(newName);
  EXPECT_TRUE(game.Shows(Localised("Sniper_Description")));
}

TEST(NewRulesFlow, AWithdrawnCardIsNotAskedForAndAWithdrawnChestNotStarted) {
  HallGame game(ClanRank::Member);
  // Looked up before the season ends, while the rules still have a chest of this name.
  const int chest = game.realm.state.meta.GetChestIDByName("Silver");
  game.Record().PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = chest};
  game.Asks(game.cleo, CardId::Archer);
  game.Start();
  BeginSeasonWith(game, [&](MetaRuleset& rules) {
    WithdrawCard(rules, CardId::Archer);
    std::erase_if(rules.ChestRewardRuleset.ChestRewardsV2, [&](const auto& rule) { return rule.ChestId == chest; });
  });
  game.CloseAll();
  game.Tap("Chest slot");
  EXPECT_TRUE(game.Shows("This chest is no longer in the game."));
  game.Taps({"OK", "Clan"});
  EXPECT_FALSE(game.Says("Cleo asks for"));
}

TEST(NewRulesFlow, NothingIsSoldAtAPriceThatWasNotShown) {
  // Two ways to press Buy on an old price. In one the tap comes before midnight but its purchase
  // arrives after it, in the other the day has turned and the client has not yet received the new
  // rules.
  for (const bool beforeMidnight : {true, false}) {
    SCOPED_TRACE(beforeMidnight ? "the purchase waits behind a slow call" : "the rules are late");
    Game game({.seasonEndsTonight = true, .timeOfDay = TimeSpan::Minutes(23 * 60 + 59)});
    game.Record().PlayerProgress.Gems = 1000;
    game.Record().Stats.FirstLogin = DateTime::UtcNow() + TimeSpan::Days(1);  // no results
    game.Start();
    const int gems = game.Record().PlayerProgress.Gems;
    game.Tap("Shop"), game.Tap("Magic Chest");
    game.atMidnight = [&] { game.ChangeRules(RaiseChestPrices); };
    // Stops three seconds before midnight. A call delayed by 5 then ends about two seconds into
    // the new day, and a run of 4 ends about one second into it.
    game.PassUntil([] { return DateTime::UtcNow().Text("ss") == "57"; }, 60);
    if (beforeMidnight)
      game.Delay("processactionqueue", 5), game.Sync();
    else
      game.Lose("currentmetarules"), game.Run(4);
    game.Tap("Buy");
    EXPECT_TRUE(game.Shows("A new season is beginning", 10));
    EXPECT_EQ(game.Record().PlayerProgress.Gems, gems);
    game.Pass(30), game.CloseAll();
    for (const char* thing : {"Shop", "Magic Chest"}) game.Tap(thing);
    EXPECT_TRUE(game.Shows("280"));
    game.Tap("Buy");
    // The bound lies between 280 and half of it, so paying 140 would fail here. It also leaves
    // room for fewer than 80 gems that the purchase may bring in.
    EXPECT_LT(game.Record().PlayerProgress.Gems, gems - 200);
  }
}

}  // namespace
