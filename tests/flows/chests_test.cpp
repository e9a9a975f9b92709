// Chests on the home page, and their reveal.
#include "servers/chests.h"

#include "catalogue/cards.h"
#include "core/format.h"
#include "tests/flows/game.h"
#include "ui/kit/words.h"
#include "ui/rewards/chests/chest_popup_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"

namespace {

// Writes the chest straight into the player's record in the realm, so the client sees it only
// after Start or Sync. Leaving readyIn out and passing zero differ: without it the chest lies
// locked, with TimeSpan{0} it counts as unlocking and is already due, so a tap opens it.
// TimeSpan::Minutes(5) gives one that is still under way. Whatever the slot held before is
// replaced, and its tier is not set here.
void PutChest(Game& game, size_t slot, const char* name, std::optional<TimeSpan> readyIn = {}) {
  game.Record().PlayerProgress.CurrentChests[slot] =
      ChestSlot{.Rarity = game.realm.state.meta.GetChestIDByName(name),
                .IsUnlocking = readyIn.has_value(),
                .OpenTargetTime = DateTime::UtcNow() + readyIn.value_or(TimeSpan{0})};
}

// A slot is found by its place and not by its name, because several widgets are called "Chest
// slot". Any one of them leads to the shelf that holds them. One must be in sight, since the
// result is dereferenced unchecked.
void TapSlot(Game& game, size_t slot) {
  const Rect& shelf = *game.Seen("Chest slot")->ParentRect();
  // Slots lie 172 apart around the middle of the shelf: slot 0 at -258, slot 1 at -86, slot 2 at
  // 86 and slot 3 at 258. The offset is in the shelf's own units, and ToScreen turns it into the
  // point to tap.
  game.Tap(shelf.ToScreen() * (shelf.Area().Center() + Vec2{-258 + 172 * float(slot), 0}));
  game.Run(0.6);
}

// Turns all cards of all chests, and keeps the second of each choice.
int RevealAll(Game& game) {
  // Counts the choices made, not the cards turned. A chest without choices gives 0, and the draft
  // chests in these tests give 3.
  int kept = 0;
  EXPECT_TRUE(game.WaitFor([] { return ChestPopupUI::Now()->IsDisplayed(); }));
  // The limit of 100 taps ends the loop if the popup never closes, so that a broken reveal fails a
  // later check instead of hanging the run.
  for (int taps = 0; taps < 100 && ChestPopupUI::Now()->IsDisplayed(); ++taps)
    if (game.CanTap("Keep")) {
      game.Run(0.4);
      // The first "Keep" is located before anything is tapped. The second choice mirrors it on a
      // screen 720 wide: with the first at x = 200, the tap lands at 520, at the same height.
      const Vec2 first = game.Reach("Keep");
      game.Tap(Vec2{720 - first.x, first.y}), game.Run(0.4), ++kept;
    } else {
      // With no choice on offer, a tap in the middle of the screen moves the reveal on by one
      // step.
      game.Tap(Vec2{360, 1000}), game.Run(0.4);
    }
  return kept;
}

// Also in those won in another tier than the player's. Bonus cards have a place of their own on the sheet.
TEST(ChestFlow, ChestsHoldWhatTheirSheetsPromise) {
  // Works on the servers alone, without a client, as the chests are filled by direct calls. That
  // makes several hundred openings of each chest affordable.
  GameServers servers({});
  servers.ChangeRules([](MetaRuleset& changed) {
    for (ChestContentsRarityRule& chest : changed.ChestRewardRuleset.ChestRewardsV2) chest.BonusCardAwards = Empty;
  });
  const MetaRuleset& rules = servers.realm.state.meta;
  Player& player = servers.Record();
  for (const int tier : {0, 3, 7, 12})
    for (const ChestContentsRarityRule& chest : rules.ChestRewardRuleset.ChestRewardsV2)
      for (int won = 0; won < 9; ++won) {
        // The player's tier and the tier the chest was won in vary independently. Both the sheet
        // and FillChest are given the latter, so a mix-up of the two shows as soon as they differ.
        player.PlayerProgress.Tier = tier;
        std::map<Rarity, std::pair<int, int>> promised;
        // A sheet may give an upper limit below its lower one. Then the lower one holds for both:
        // least 2 and most 0 are read as exactly 2.
        for (const auto& rare : UnlockChestPopup::RareCardsIn({.id = chest.ChestId, .tier = won}, rules, player))
          promised[rare.rarity] = {rare.least, std::max(rare.least, rare.most)};
        // One opening proves little about a range, so each combination is opened ten times. With 4
        // player tiers and 9 tiers won that makes 360 openings for each chest.
        for (int opened = 0; opened < 10; ++opened) {
          const ChestReward reward = FillChest(servers.realm.state, chest.ChestId, won, player);
          std::vector<CardRewardObject> cards = reward.CardRewards;
          if (!reward.CardRewardChoices.empty())  // all of which are worth the same
            std::ranges::copy(reward.CardRewardChoices[0], std::back_inserter(cards));
          // Quantities are added up by rarity, since several stacks may share one. The total is
          // kept apart, because it also covers rarities that the loop below does not look at.
          std::map<Rarity, int> given;
          int all = 0;
          for (const CardRewardObject& card : cards) given[card.Rarity] += card.Quantity, all += card.Quantity;
          ASSERT_EQ(all, chest.CardCountForTier(won)) << chest.ChestName;
          for (const Rarity rarity : {Rarity::Uncommon, Rarity::Rare, Rarity::Titan, Rarity::Heroic}) {
            // A rarity that the sheet leaves out is created here as {0, 0}, so a single card of it
            // in the chest fails the test. In the same way, given yields 0 for a rarity that did
            // not turn up.
            const auto [least, most] = promised[rarity];
            ASSERT_TRUE(given[rarity] >= least && given[rarity] <= most)
                << chest.ChestName << " of tier " << won << " in tier " << tier << ": " << given[rarity] << " of "
                << int(rarity) << ", not " << least << " to " << most;
          }
        }
      }
}

// Follows the chest from its row on the sheet to the gold in the record, and compares both with
// what the rules compute for the same chest and tier.
TEST(ChestFlow, TheChampionChestGivesWhatItsSheetSays) {
  Game game;
  constexpr int Tier = 3;
  game.Record().PlayerProgress.Tier = game.Record().PlayerProgress.HighestTier = Tier;
  game.Record().ChampionChestCount = 1, game.Record().ChampionChestRarityBump = 1;
  // The next chest is an hour away, so that after opening this one none is ready and the popup has
  // to show the waiting time instead.
  game.Record().NextChampionChest = DateTime::UtcNow() + TimeSpan::Minutes(60);
  game.Start();
  const ChestRewardRuleset& chests = Rules().ChestRewardRuleset;
  // The gold is noted before the chest is opened, as the check at the end is about the difference.
  const int chest = Rules().GetChestIDByName("Champion2"), gold = game.Record().PlayerProgress.Gold;
  const std::string coins = chests.PotentialCoinStringForChest(chest, Tier);
  game.Tap("Champion chest");
  // The chest after this one is taken to have the next id: "Yours" is checked against chest,
  // "Next" against chest + 1. The ids in the rules have to follow each other for this to work.
  for (const int next : {0, 1})
    EXPECT_TRUE(game.ShowsRow(Format("{0} [Champion chest] [Cards] {1} [Coin] {2}", next ? "Next" : "Yours",
                                     chests.PotentialCardStringForChest(chest + next, Tier),
                                     chests.PotentialCoinStringForChest(chest + next, Tier))));
  game.Tap("Sign Info", "Yours");
  EXPECT_TRUE(game.Shows(coins));
  game.Back();
  game.Tap("Open!");
  RevealAll(game);
  // std::stoi stops at the first character that is not part of the number. From a text such as
  // "120-150" it would take 120, so the gain is held against the lower end.
  EXPECT_GE(game.Record().PlayerProgress.Gold - gold, std::stoi(coins));
  // The client's own player and the record must agree once the reveal is over, or the home page
  // would show a wrong sum.
  EXPECT_EQ(Mine().PlayerProgress.Gold, game.Record().PlayerProgress.Gold);
  game.Tap("Champion chest");
  EXPECT_TRUE(game.Shows("The next one comes in"));
}

TEST(ChestFlow, ABonusCardOnItsSheetOpensThatCard) {
  Game game;
  game.ChangeRules([](MetaRuleset& rules) {
    // GetChestById returns a pointer to const even when the rules may be changed, so the cast is
    // what lets the test write into them.
    auto& chest = const_cast<ChestContentsRarityRule&>(*rules.GetChestById(rules.GetChestIDByName("Silver")));
    chest.BonusCardAwards =
        std::vector<BonusCardAward>{{.CardId = CardId::Archer, .IntChance = 100, .CardQuantity = 7}};
    // The 13 is a number to recognise on the sheet, where it appears as the upper end of "0-13".
    chest.GemsChance = 1, chest.GemsBase = 13;
  });
  PutChest(game, 0, "Silver");
  // PutChest sets no tier, so it is added here, before Start loads the record. The coins and the
  // "4-5 Uncommon" expected below are those of tier 3.
  game.Record().PlayerProgress.CurrentChests[0]->Tier = 3;
  game.Start();
  TapSlot(game, 0);
  EXPECT_TRUE(game.Shows("x7"));
  EXPECT_TRUE(game.Says(Rules().ChestRewardRuleset.PotentialCoinStringForChest(Rules().GetChestIDByName("Silver"), 3)));
  EXPECT_TRUE(game.ShowsRow("4-5 Uncommon"));
  EXPECT_TRUE(game.Says("0-13")) << "gems";
  // Naming "Bonus" narrows the search to that part of the sheet. The card's description then
  // proves that the tap opened the card itself.
  game.Tap("Archer", "Bonus");
  EXPECT_TRUE(game.Shows(Localised("Archer_Description")));
}

TEST(ChestFlow, AGiftCollectedAsABattleBeginsIsRevealedAfterTheBattlesRewards) {
  Game game;
  game.Start();
  // The letter carries both gold and a draft chest, so collecting it changes the purse and leaves
  // choices to be made.
  PlayerInboxEntry gift{
      .EntryType = InboxEntryType::CustomerServiceMessage, .id = std::string("gift"), .GoldAward = 500};
  gift.ChestAwards.push_back(Rules().GetChestIDByName("ChallengeDraft"));
  game.Record().Inbox.entries.push_back(gift);
  game.Sync();
  // Nothing is waited for between Collect and Battle, so the reveal becomes due just as the player
  // leaves the home page.
  game.Tap("Sign Letter"), game.Tap("Collect"), game.Tap("Battle", "Row");
  game.EndBattle(Ending::Victory);
  // The battle's own rewards come first. The chest has to hold back until Continue has dismissed
  // them.
  EXPECT_FALSE(ChestPopupUI::Now()->IsDisplayed());
  game.Tap("Continue");
  ASSERT_TRUE(game.WaitFor([] { return ChestPopupUI::Now()->IsDisplayed(); }));
  EXPECT_FALSE(Session::Now()->battle.before);
  EXPECT_EQ(RevealAll(game), 3);
  game.CloseAll();
  // Once the three choices are made, none may be left waiting in the record, or they would be
  // offered again.
  EXPECT_TRUE(game.Record().PendingDraftRewards.empty());
  EXPECT_TRUE(game.Shows(kit::Grouped(game.Record().PlayerProgress.Gold)));
}

// What each card says, and then counts up to, is what the record holds afterwards.
TEST(ChestFlow, TheRevealTellsWhatIsNewAndWhatThePlayerHasNow) {
  Game game;
  const int found = CardId::TolvarkGolem, owned = CardId::Swordsman;
  game.ChangeRules([&](MetaRuleset& rules) {
    auto& chest = const_cast<ChestContentsRarityRule&>(*rules.GetChestById(rules.GetChestIDByName("Silver")));
    // Gems and dust get different amounts, so that "+13" and "+17" can each be matched to one
    // reward.
    chest.GemsChance = chest.DustChance = 1, chest.GemsBase = 13, chest.DustBase = 17;
    // With both counts at zero the chest draws no cards of its own. Only the two fixed awards
    // remain, one new to the player and one already owned.
    chest.CardCountBase = chest.CardCountPerTier = 0;
    chest.FixedCardAwards =
        std::vector<BonusCardAward>{{.CardId = found, .CardQuantity = 1}, {.CardId = owned, .CardQuantity = 5}};
  });
  PutChest(game, 0, "Silver", TimeSpan{0});
  game.Record().PlayerProgress.CraftingDust = 1200, game.Record().PlayerProgress.Gems = 2300;
  game.Start();
  const int gold = game.Record().PlayerProgress.Gold;
  TapSlot(game, 0);
  ASSERT_TRUE(game.WaitFor([] { return ChestPopupUI::Now()->IsDisplayed(); }));
  game.Run(2);
  // A reference, not a copy: the record already holds the chest's contents while the popup is
  // still closed over them, so these are the totals the reveal has to arrive at.
  const PlayerProgress& has = game.Record().PlayerProgress;
  // Builds the text of the progress bar, copies owned over copies needed for level 2. It reads the
  // record at the moment of the call.
  const auto copies = [&](int card) {
    return std::to_string(game.Record().GetCardById(card)->Quantity) + "/" +
           std::to_string(*Rules().CopiesToReach(card, 2));
  };
  // Two seconds leave the numbers time to finish counting up. Read sooner, they would still be on
  // their way to the total.
  const auto turn = [&] { game.Tap(Vec2{360, 1000}), game.Run(2); };
  // Rewards are expected in the order gold, gems, dust. The last two follow from the start values:
  // 2300 + 13 is 2313 and 1200 + 17 is 1217.
  for (const auto& [won, now] :
       std::vector<std::pair<std::string, std::string>>{{"+" + std::to_string(has.Gold - gold), kit::Grouped(has.Gold)},
                                                        {"+13", kit::Grouped(2313)},
                                                        {"+17", kit::Grouped(1217)}}) {
    turn();
    EXPECT_TRUE(game.Says(won) && game.Says(now)) << won << game.Screen();
  }
  // The two cards may come in either order, so the word "New" decides which one is checked. A new
  // card needs one more tap before its count can be read.
  for (int card = 0; card < 2; ++card) {
    turn();
    const bool isNew = game.Says("New");
    if (isNew) turn();
    EXPECT_TRUE(game.Says(copies(isNew ? found : owned))) << game.Screen();
    EXPECT_NE(isNew, game.Says("x5"));
  }
}

TEST(ChestFlow, TheFreeChestIsThereAsSoonAsItIsDue) {
  Game game;
  game.Start();
  const int pings = game.Calls("ping");
  // Waits until a ping has just gone by. The chest falls due in 5 seconds, well before the next
  // ping, so the client has to notice it by its own clock.
  ASSERT_TRUE(game.PassUntil([&] { return game.Calls("ping") > pings; }, 31));  // the next one is far away
  game.Record().FreeChestCount = 0, game.Record().NextFreeChest = DateTime::UtcNow() + TimeSpan::Seconds(5);
  game.Sync();
  game.Tap("Free chest");
  EXPECT_TRUE(game.Shows("The next free chest comes in"));
  ASSERT_TRUE(game.WaitFor([] { return Mine().FreeChestCount == 1; }, 10));
  // Said also covers texts that have since gone, so the countdown may not have shown a placeholder
  // even for a moment.
  EXPECT_FALSE(game.Said("--"));
  const int gold = game.Record().PlayerProgress.Gold;
  // Read after the chest has arrived, because its arrival sets a new time. Opening the chest must
  // leave that time alone.
  const DateTime next = game.Record().NextFreeChest;
  game.Tap("Free chest");
  RevealAll(game);
  EXPECT_EQ(game.Record().FreeChestCount, 0);
  EXPECT_EQ(game.Record().NextFreeChest, next) << "opening this one does not delay it";
  EXPECT_GT(Mine().PlayerProgress.Gold, gold);
}

TEST(ChestFlow, TakesNoSecondTapBeforeTheReply) {
  Game game;
  // Slot 0 is ready to open, while slots 1 and 2 are locked and could both be started.
  PutChest(game, 0, "Silver", TimeSpan{0}), PutChest(game, 1, "Silver"), PutChest(game, 2, "Silver");
  game.Start();
  game.Delay("openchest", 4), game.Delay("startunlockchest", 4);
  // The sheet is closed and the slot tapped again while the first reply is still 4 seconds away.
  // Just one request may go out.
  TapSlot(game, 0), game.Back(), TapSlot(game, 0);
  game.Run(4);
  EXPECT_EQ(game.Calls("openchest"), 1);
  // Slot 1 has been asked to start but the reply is pending. Slot 2 must already withhold its own
  // Start, as one chest is unlocked at a time.
  TapSlot(game, 1), game.Tap("Start, 3h"), TapSlot(game, 2);
  EXPECT_FALSE(game.Says("Start, "));
  game.Run(4), TapSlot(game, 2);
  EXPECT_TRUE(game.Shows("Open now"));
}

TEST(ChestFlow, QuickTapsNeverReachWhatLiesBehind) {
  // The pauses range from hasty to calm, so that the extra tap falls at different moments of the
  // popup's closing.
  for (const double pause : {0.12, 0.3, 0.6}) {
    Game game;
    PutChest(game, 0, "Silver", TimeSpan{0}), PutChest(game, 1, "Silver");
    game.Start();
    // The place of the Battle button is noted while nothing covers it. Every quick tap of the
    // reveal goes there, so one that slips through would start a battle.
    const Vec2 battle = game.Reach("Battle", "Row");
    const auto tapQuickly = [&](Vec2 at) { game.Press(at), game.Release(at), game.Run(pause); };
    TapSlot(game, 0);
    game.Run(2);
    for (int i = 0; i < 100 && ChestPopupUI::Now()->IsDisplayed(); ++i) tapQuickly(battle);
    // One tap more than the reveal needs, just after the popup has gone. The menu must still be
    // free afterwards.
    tapQuickly(battle);
    ASSERT_TRUE(game.MenuIsFree()) << pause << " s after the last card\n" << game.Screen();

    game.Run(1), TapSlot(game, 1);
    const Vec2 start = game.Reach("Start, 3h");
    // The first tap starts the chest and closes the sheet, the second hits the same spot right
    // after and must do nothing.
    game.Run(0.5), tapQuickly(start), tapQuickly(start), game.Run(0.5);
    EXPECT_TRUE(game.Record().PlayerProgress.CurrentChests[1]->IsUnlocking);
    ASSERT_TRUE(game.MenuIsFree()) << pause << " s after starting a chest\n" << game.Screen();
  }
}

TEST(ChestFlow, ASheetStopsAskingForGemsWhenTheChestCanBeStarted) {
  Game game;
  game.Start();
  // The first chest is done in 5 seconds. Until then the second can only be opened with gems, and
  // afterwards its sheet is outdated and has to close by itself.
  PutChest(game, 0, "Silver", TimeSpan::Seconds(5)), PutChest(game, 1, "Wooden");
  game.Sync();
  TapSlot(game, 1);
  EXPECT_TRUE(game.Shows("Open now"));
  EXPECT_TRUE(game.Says("15m"));
  EXPECT_FALSE(game.Says("15m 1s")) << "it takes as long as its slot says";
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

TEST(ChestFlow, RefusalsSayWhy) {
  const struct {
    std::function<void(Game&)> meanwhile;
    size_t slot;
    // A null button means that tapping the slot is already the request. With a button, the slot
    // only opens the sheet.
    const char *button, *reason;
  } cases[] = {
      {[](Game& game) { PutChest(game, 0, "Silver", TimeSpan::Minutes(5)); }, 0, nullptr, "not ready yet"},
      {[](Game& game) { game.Record().PlayerProgress.CurrentChests[0].reset(); }, 0, nullptr, "already been opened"},
      {[](Game& game) { PutChest(game, 0, "Silver", TimeSpan::Minutes(5)); }, 1, "Start, 3h", "Another chest"}};
  Game game;
  game.Start();
  for (const auto& c : cases) {
    // Both slots are filled afresh in each round, because the case before has changed or emptied
    // them.
    PutChest(game, 0, "Silver", TimeSpan{0}), PutChest(game, 1, "Silver");
    game.Sync();
    // Runs after the Sync, so the client still believes in the old state and sends a request that
    // the server has to refuse.
    c.meanwhile(game);
    TapSlot(game, c.slot);
    if (c.button) game.Tap(c.button);
    EXPECT_TRUE(game.Shows(c.reason));
    game.Tap("OK");
    EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); })) << c.reason;
    game.Run(3);
  }
}

TEST(ChestFlow, ADraftChestClosedBeforeItsReplyStillOffersItsChoice) {
  Game game;
  PutChest(game, 0, "ChallengeDraft", TimeSpan{0}), PutChest(game, 1, "ChallengeDraft", TimeSpan{0});
  game.Start();
  for (const size_t slot : {0, 1}) {
    // Only the first reply is delayed, and its popup is closed before it comes. The second chest
    // takes the ordinary way and must end the same.
    game.Delay("openchest", slot == 0 ? 2 : 0);
    TapSlot(game, slot);
    if (slot == 0) game.Back();
    // The server has filled the chest even though its reply is on the way. The first index is the
    // side of the choice, and RevealAll keeps the second, hence 1. The 2 is the last of the three
    // cards on that side.
    const CardRewardObject last = game.Record().PendingDraftRewards.at(0).CardRewardChoices[1][2];
    const int copies = game.Record().GetCardById(last.CardId, true)->Quantity;
    EXPECT_EQ(RevealAll(game), 3);
    game.Run(1);
    EXPECT_TRUE(game.Record().PendingDraftRewards.empty());
    // At least that many, not exactly: more copies of the same card from this chest do no harm.
    EXPECT_GE(game.Record().GetCardById(last.CardId)->Quantity, copies + last.Quantity) << "the chosen card";
  }
}

}  // namespace
