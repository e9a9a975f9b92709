/*
 * Checks the player record: reading, writing and repairing it, and the rules by which it changes.
 * Most tests build a small set of rules and a new player, call one or two methods and compare the
 * fields that should and should not have changed. Tables of cases cover the values on both sides
 * of a limit. Where a method takes the time as an argument it gets a fixed one; where it reads the
 * clock itself, the test moves the player's stored times instead.
 */
#include "shared_data/player/player.h"

#include <gtest/gtest.h>

#include <cmath>

#include "catalogue/cards.h"
#include "core/assets.h"
#include "core/files.h"
#include "shared_data/json.h"
#include "shared_data/player/tutorial_provider.h"

namespace {

const DateTime Now(2024, 5, 15, 12, 0, 0, DateTime::Zone::Utc);  // a Wednesday

// Three cards. Each upgrade costs 2 copies and 100 gold, and each player level takes 100 experience.
MetaRuleset Rules() {
  MetaRuleset rules;
  for (const int id : {1, 2, 3}) rules.CreateCardRule(id);
  // There are 21 entries, one for each level from 0 to 20.
  rules.CardLevelCounts[Rarity::Common] = std::vector<int>(21, 2);
  rules.CardLevelsRule.assign(21, {.UpgradeGoldCost = 100, .XPForUpgrade = 10});
  rules.StoreRules.GoldPerGem = 10;
  rules.ProgressionRules.assign(20, 100);
  // Holds running totals, 100, 200 and so on up to 2000, while the list above holds the cost of
  // each single level. The two must agree.
  for (int level = 1; level <= 20; ++level) rules.CumulativeProgressionRules.push_back(level * 100);
  rules.KingdomAwards.assign(20, KingdomId::None);
  // Gives the ids 0 to 14 a rule of five steps and no reward. Tests that need a reward set it
  // themselves.
  for (int id = 0; id < 15; ++id) rules.AchievementRules.push_back({.Id = AchievementId(id), .NumberToComplete = 5});
  return rules;
}

TEST(Player, SurvivesARoundTrip) {
  const Read<Player> fresh("{}");
  Player player;
  // A record without any fields must give the same player as the default constructor.
  EXPECT_EQ(Read<Player>("{}")->ToString(), player.ToString());
  const Json written = ToJson(player);
  // Untouched parts read back as null, whereas the inbox and the challenge history are expected in
  // their empty form.
  for (const char* absent : {"PlayerProgress", "Stats", "Decks", "Season", "id"}) EXPECT_TRUE(written[absent].IsNull());
  EXPECT_EQ(written["Inbox"].Write(), R"({"entries":[]})");
  EXPECT_EQ(written["ChallengeHistory"].Write(), R"({"ClaimedChallengeRewards":[],"ChallengeEntryCount":{}})");
  // A date that was never set is written as the first day of year 1, not left out.
  EXPECT_EQ(written["NextFreeChest"].Text(), "0001-01-01T00:00:00");

  player.PlayerProgress.Gold = 5;
  // Fills one of four slots, and the gap in front of it must survive, so three are still empty
  // after reading.
  player.PlayerProgress.CurrentChests[2] = ChestSlot{.Rarity = 7, .OpenTargetTime = Now};
  player.StoreHistory.ShownCards[Rarity::Rare] = {4};
  player.Info.Latitude = 0.5;
  player.Decks = std::vector<Deck>{{std::vector{1, 2}, std::vector{3}}};
  player.StoreContents.DailyDeals.push_back({.DealType = DailyDealType::MysteryCard});
  const std::string text = player.ToString();
  Read<Player> again(text);
  ASSERT_TRUE(again) << again.Problem();
  // Comparing the text covers all written fields at once, also those the test does not name.
  EXPECT_EQ(again->ToString(), text);
  EXPECT_EQ(again->EmptyChestSlots(), 3);
  // The test never sets this value; it follows from the type of the deal.
  EXPECT_NE(text.find(R"("GrantsCard":true)"), std::string::npos);
  EXPECT_NE(text.find(R"("ShownCards":{"Rare":[4]})"), std::string::npos);
}

// Such values can result from data corruption or a wrong clock.
TEST(Player, RepairsInvalidValues) {
  Read<MetaRuleset> rules{ReadFile(AssetPath("rules/meta.json")).value()};
  // A new player is already valid, so Repair reports that it changed nothing.
  EXPECT_FALSE(Read<Player>("{}")->Repair(*rules));

  Player player;
  player.PlayerProgress = PlayerProgress();
  player.PlayerProgress.Tier = -1, player.PlayerProgress.Gold = -5;
  player.PlayerProgress.CurrentChests = Empty;
  player.CurrentDeck = 7, player.CurrentKingdom = KingdomId::None;
  player.Decks = std::vector<Deck>{{std::vector{1, 2}, std::vector{3}}};
  // The name is cut to 16 characters, not bytes: the umlaut takes two bytes in UTF-8 but counts as
  // one, which leaves room for 15 letters.
  player.DisplayName = "Ä" + std::string(10'000, 'a');
  // With such dates neither the free chest nor the weekly reset would ever come. Repair brings
  // both to within a week from now.
  player.NextFreeChest = player.Stats.NextWeeklyStatReset = DateTime::Latest();
  ASSERT_TRUE(player.Repair(*rules));
  EXPECT_EQ(player.PlayerProgress.Tier, 0);
  EXPECT_EQ(player.PlayerProgress.Gold, 0);
  EXPECT_EQ(player.EmptyChestSlots(), 4);
  EXPECT_EQ(player.CurrentDeck, 2);
  EXPECT_EQ(player.CurrentKingdom, KingdomId::AncientRuins);
  // The deck above was far too small. Whatever decks exist after the repair must be complete and
  // made of cards the player may use.
  for (const Deck& deck : player.Decks) EXPECT_TRUE(player.CanCopyDeck(*rules, deck.TroopCards, deck.SpellCards));
  EXPECT_EQ(player.DisplayName, "Ä" + std::string(15, 'a'));
  for (const DateTime time : {player.NextFreeChest, player.Stats.NextWeeklyStatReset})
    EXPECT_LE(time, DateTime::UtcNow() + TimeSpan::Days(7));

  const std::string mended = player.ToString();
  // Repairing a repaired player must not change it again, or each load could alter the record.
  player.Repair(*rules);
  EXPECT_EQ(player.ToString(), mended);
}

TEST(Player, Names) {
  // Names are trimmed first and must then have 3 to 16 characters. "Ölü" has three and passes,
  // "Öü" has two and fails although it takes four bytes. "You" and "NewPlayer" are refused
  // whatever their length, but only in this spelling: "you" passes.
  struct {
    const char* name;
    const char* kept;
  } cases[] = {
      {" \tAnn\n", "Ann"}, {"An", nullptr},        {"SixteenLettersss", "SixteenLettersss"},
      {"You", nullptr},    {"NewPlayer", nullptr}, {"SeventeenLettersss", nullptr},
      {"you", "you"},      {"Ölü", "Ölü"},         {"Öü", nullptr},
  };
  for (const auto& c : cases) {
    Player player;
    std::string error;
    EXPECT_EQ(player.SetPlayerName(c.name, error), c.kept != nullptr) << c.name;
    // A refused name leaves the old one in place, which is empty here. Reserved names give the
    // same error as names of the wrong length.
    EXPECT_EQ(player.DisplayName, c.kept ? c.kept : "") << c.name;
    EXPECT_EQ(error, c.kept ? "" : "NameLengthIssue") << c.name;
  }
}

TEST(Player, InvitesToTheClan) {
  MetaRuleset rules;
  // Two members leave one place. Bob's open invitation does not take it up, so eve can still be
  // invited.
  rules.clanRuleset.maxMembers = 3;
  Player player;
  player.PublicProfileID = "me";
  Clan clan;
  clan.Members = {{"me", ClanRank::Veteran}, {"ann", ClanRank::Leader}};
  clan.InvitedPlayers = {"bob"};
  EXPECT_TRUE(player.CanInviteToClan("eve", &clan, rules));
  EXPECT_FALSE(player.CanInviteToClan("eve", nullptr, rules));
  EXPECT_FALSE(player.CanInviteToClan("ann", &clan, rules));
  EXPECT_FALSE(player.CanInviteToClan("bob", &clan, rules));
  // Only the rank differs from the first call, so the refusal must come from it.
  clan.Members["me"] = ClanRank::Member;
  EXPECT_FALSE(player.CanInviteToClan("eve", &clan, rules));
}

TEST(Progress, ExperienceCrossesSeveralLevels) {
  MetaRuleset rules = Rules();
  // Both levels are passed in one step and award the same kingdom, which must be listed only once.
  rules.KingdomAwards[2] = rules.KingdomAwards[3] = KingdomId::Desert;
  Player player;
  // At 100 per level, 350 experience makes three levels with 50 left over.
  EXPECT_TRUE(player.AddExperience(rules, 350));
  EXPECT_EQ(player.PlayerProgress.Level, 3);
  EXPECT_EQ(player.PlayerProgress.Experience, 50);
  EXPECT_EQ(player.PlayerProgress.AwardedKingdoms, std::vector{KingdomId::Desert});
  // Far more than needed: the level stops at 19, the last one that the 20 rules cover.
  EXPECT_TRUE(player.AddExperience(rules, 99999));
  EXPECT_EQ(player.PlayerProgress.Level, 19);
  // At the highest level experience is refused, and the total below does not include this last
  // point.
  EXPECT_FALSE(player.AddExperience(rules, 1));
  EXPECT_EQ(player.PlayerProgress.CumulativeExperience, 350 + 99999);

  // Under the old rules, level 2 with 30 experience is worth 40 + 60 + 30 = 130. At 100 per level
  // that is level 1 with 30.
  rules.OldProgressionRules = {40, 60, 80};
  Player old;
  old.PlayerProgress.Level = 2;
  old.PlayerProgress.Experience = 30;
  EXPECT_TRUE(old.RemapExperience(rules));
  EXPECT_EQ(old.PlayerProgress.Level, 1);
  EXPECT_EQ(old.PlayerProgress.Experience, 30);
  // The record is converted once. A second conversion would count the same experience by the wrong
  // rules.
  EXPECT_FALSE(old.RemapExperience(rules));
}

TEST(Progress, LowTiersAreProtectedFromDemotion) {
  MetaRuleset rules;
  // Tier 1 starts at 150 points, tier 5 at 550, tier 10 at 1050 and tier 17, the last, at 1750.
  for (int tier = 0; tier < 18; ++tier) rules.TierRules.push_back(tier * 100 + 50);
  rules.TierLossThreshold = 30;
  // Tier 5 is kept down to 550 - 30 = 520 points and lost at 519. Tier 10 has no such margin: 1049
  // is one point short and already means tier 9. Points beyond the last threshold give the last
  // tier.
  struct {
    int points, tier, becomes;
  } cases[] = {{10, 0, 0},  {149, 0, 0}, {150, 0, 1},   {549, 5, 5},
               {520, 5, 5}, {519, 5, 4}, {1049, 10, 9}, {9999, 3, 17}};
  for (const auto& c : cases) EXPECT_EQ(PlayerProgress::CalculateTier(rules, c.points, c.tier), c.becomes) << c.points;

  Player player;
  // 260 points lie above the 250 of tier 2, so the player climbs two tiers at once.
  EXPECT_TRUE(player.AddVictoryPoints(rules, 260));
  EXPECT_TRUE(player.PlayerProgress.JustReachedTier);
  // Points stop at zero instead of becoming negative, and the best tier stays at 2 after the fall.
  EXPECT_TRUE(player.AddVictoryPoints(rules, -999));
  EXPECT_EQ(player.PlayerProgress.VictoryPoints, 0);
  EXPECT_EQ(player.Stats.BestTier, 2);
}

TEST(Progress, AchievementsPayOnce) {
  MetaRuleset rules = Rules();
  rules.AchievementRules[0].GemReward = 7;
  Player player;
  const auto add = [&](AchievementId id, int steps) {
    return player.PlayerProgress.AddProgressToAchievement(player, rules, id, steps);
  };
  EXPECT_FALSE(add(AchievementId::WinA, 4).JustCompleted);
  // Four of five steps are done, so only one of these four counts and the report says 1.
  const AchievementReportPayload report = add(AchievementId::WinA, 4);
  EXPECT_TRUE(report.JustCompleted);
  EXPECT_EQ(report.Increment, 1);
  EXPECT_EQ(player.PlayerProgress.Gems, 7);
  // A completed achievement takes no more steps, so the 7 gems cannot be paid twice.
  EXPECT_FALSE(add(AchievementId::WinA, 1).Succeeded);
  // This one has no reward. It is complete all the same, but does not count as rewarded.
  add(AchievementId::WinB, 5);
  EXPECT_TRUE(player.PlayerProgress.AchievementComplete(AchievementId::WinB));
  EXPECT_FALSE(player.PlayerProgress.AchievementRewarded(AchievementId::WinB));
  // There is no rule for this id, so the call fails without adding an entry for it to succeed on.
  EXPECT_FALSE(add(AchievementId(99), 1).Succeeded);
}

TEST(Progress, SeasonsRollOverOnce) {
  MetaRuleset rules;
  rules.SeasonRule.SeasonId = 4;
  // The current season is 4. A player last seen in season 3, or never (0), keeps the 70 points as
  // the last season's result. One last seen in season 2 missed season 3, so the result is the
  // logged 30, or 0 if nothing was logged (-1).
  struct {
    int lastSeen, logged, points;
  } cases[] = {{0, -1, 70}, {3, -1, 70}, {2, -1, 0}, {2, 30, 30}};
  for (const auto& c : cases) {
    Player player;
    player.PlayerProgress.VictoryPoints = 70;
    player.Season.RunePoints = 9;
    player.Stats.SeasonStatId = c.lastSeen;
    player.UpdateSeasonStats(rules, c.logged, true);
    EXPECT_EQ(player.Stats.LastSeasonVP, c.points) << c.lastSeen;
    // Changed between the calls to expose a second rollover: it would carry over 1 rune point in
    // place of 9.
    player.Season.RunePoints = 1;
    player.UpdateSeasonStats(rules, c.logged, true);
    EXPECT_EQ(player.PlayerProgress.StartingRunes, 9);
  }
}

TEST(Cards, UpgradesArePaidInGoldAndGems) {
  const MetaRuleset rules = Rules();
  // With 70 gold, 30 are missing. At 10 gold per gem that takes 3 of the 9 gems and all the gold.
  // With only 2 gems the upgrade is refused, and neither currency may be touched.
  struct {
    const char* what;
    int copies, gold, gems;
    bool useGems, succeeds;
    int goldLeft, gemsLeft;
  } cases[] = {
      {"enough of everything", 2, 130, 9, true, true, 30, 9}, {"too few copies", 1, 130, 9, true, false, 130, 9},
      {"too little gold", 2, 70, 9, false, false, 70, 9},     {"gems for gold", 2, 70, 9, true, true, 0, 6},
      {"too few gems", 2, 70, 2, true, false, 70, 2},
  };
  for (const auto& c : cases) {
    Player player;
    player.GetCardById(1, true)->Quantity = c.copies;
    player.PlayerProgress.Gold = c.gold;
    player.PlayerProgress.Gems = c.gems;
    const UpgradeCardPayload report = player.LevelUpCard(rules, 1, c.useGems);
    EXPECT_EQ(report.Succeeded, c.succeeds) << c.what;
    // A new card is at level 0, so the flag doubles as the expected level, 1 after success and 0
    // after failure.
    EXPECT_EQ(player.GetCardById(1)->Level, c.succeeds) << c.what;
    // The gold is read from the player in the report, to check that the report shows the state
    // after the payment.
    EXPECT_EQ(report.Player->PlayerProgress.Gold, c.goldLeft) << c.what;
    EXPECT_EQ(player.PlayerProgress.Gems, c.gemsLeft) << c.what;
  }

  Player player;
  *player.GetCardById(1, true) = {.CardId = 1, .Quantity = 9, .Level = 3};
  player.PlayerProgress.Gold = 999;
  player.PlayerProgress.Level = 5;
  // The 10 experience for the upgrade lifts the total to 605, past the 600 in the cumulative
  // rules.
  player.PlayerProgress.CumulativeExperience = 595;
  std::string steps;
  for (const auto& step : player.LevelUpCard(rules, 1, false).achievementPayloads)
    steps += std::to_string(int(step.AchievementId)) + " ";
  // The order counts as well as the ids, since the payloads are compared as one string.
  EXPECT_EQ(steps, "13 6 7 8 ");
  EXPECT_EQ(player.Season.CardsUpgraded, 1);

  MetaRuleset broken = rules;
  // The card is now at level 4, but only levels 0 to 2 have a rule. The upgrade must fail without
  // taking copies, so 7 of the 9 remain.
  broken.CardLevelsRule.resize(3);
  EXPECT_FALSE(player.LevelUpCard(broken, 1, false).Succeeded);
  EXPECT_EQ(player.GetCardById(1)->Quantity, 7);
}

TEST(Cards, ProgressTowardsTheNextLevel) {
  const MetaRuleset rules = Rules();
  EXPECT_EQ((Card{.CardId = 1, .Quantity = 1}.ProgressBarDisplayText(rules)), "1/2");
  EXPECT_FLOAT_EQ((Card{.CardId = 1, .Quantity = 1}.ProgressBarValue(rules)), 0.5f);
  // Card 9 has no rule, so there is no goal to show and the text stays empty.
  EXPECT_EQ((Card{.CardId = 9}.ProgressBarDisplayText(rules)), "");
  // At level 19 even 99 copies do not allow another upgrade.
  EXPECT_FALSE((Card{.CardId = 1, .Quantity = 99, .Level = 19}.CanUpgrade(rules)));
  Player player;
  player.PlayerProgress.Level = 4;
  *player.GetCardById(1, true) = {.CardId = 1, .Quantity = 3, .Level = 1};
  // From card level 1 to player level 4 are three upgrades of 2 copies each, less the 3 copies
  // already held.
  EXPECT_EQ(player.GetMaximumCraftableCardCount(rules, 1), 3 * 2 - 3);
  // The player does not have this card, so all four levels count and nothing is deducted.
  EXPECT_EQ(player.GetMaximumCraftableCardCount(rules, 2), 4 * 2);
  EXPECT_EQ(player.GetUniversalCardCount(Rarity::Rare), 0);
  // The universal card counts as held even with no copies, so a count of 0 differs from the -1 for
  // a rarity that has none.
  EXPECT_TRUE(player.HasCard(CardId::UniversalRare));
  EXPECT_EQ(player.GetUniversalCardCount(Rarity::MAX), -1);
}

TEST(Cards, OnlyCompleteDecksAreCopied) {
  MetaRuleset rules;
  Player player;
  // Card 13 gets a rule but is not given to the player, so that a deck can contain a known card
  // that is not owned.
  for (int id = 1; id <= 13; ++id) {
    rules.CreateCardRule(id);
    if (id < 13) player.PlayerProgress.AddCard(id);
  }
  player.Decks = std::vector<Deck>(3);
  // Left unsorted to show that copying keeps the order of the cards.
  const std::vector<int> spells{12, 5, 6, 7, 8, 9, 10, 11};
  // The four refusals are a missing troop, the same troop twice, a card that is not owned and a
  // deck index past the last of the three decks.
  EXPECT_FALSE(player.CopyDeck(rules, 1, {1, 2, 3}, spells));
  EXPECT_FALSE(player.CopyDeck(rules, 1, {1, 2, 3, 3}, spells));
  EXPECT_FALSE(player.CopyDeck(rules, 1, {1, 2, 3, 13}, spells));
  EXPECT_FALSE(player.CopyDeck(rules, 3, {4, 3, 2, 1}, spells));
  EXPECT_TRUE(player.CopyDeck(rules, 1, {4, 3, 2, 1}, spells));
  EXPECT_EQ(player.Decks[1].SpellCards, spells);
  EXPECT_FALSE(player.SwitchDeck(0));
  EXPECT_TRUE(player.SwitchDeck(1));
  // Troop 2 is already in another slot of this deck. Card 9 is accepted below although it is among
  // the spells, as the swap looks only at the troops.
  EXPECT_FALSE(player.Decks[1].SwapTroop(2, 0));
  EXPECT_TRUE(player.Decks[1].SwapTroop(9, 0));
  // Without card rules there is nothing to average, and the result is NaN rather than 0. Callers
  // that display it must expect that.
  EXPECT_TRUE(std::isnan(player.Decks[1].AverageMana({})));
}

TEST(Profile, OmitsCardsThatAreNotOwned) {
  MetaRuleset rules = Rules();
  // Turns card 3 into a universal card, which the number of cards found leaves out: three are
  // owned, two are counted.
  rules.Cards[2].CardType = CardType::Universal;
  Player player;
  for (const int id : {1, 2, 3}) player.GetCardById(id, true)->Level = id;
  // Cards 8 and 9 are not owned. The missing spell is dropped, so card 2 moves up to index 1. The
  // missing troop leaves an entry with id 0, so card 3 keeps its index.
  player.Decks = std::vector<Deck>{{std::vector{1, 8, 2}, std::vector{9, 3}}};
  const PlayerProfile profile = player.GetPlayerProfile(rules);
  ASSERT_EQ(profile.ActiveDeck.SpellCards.size(), 2u);
  EXPECT_EQ(profile.ActiveDeck.SpellCards[1].Level, 2);
  EXPECT_EQ(profile.ActiveDeck.TroopCards[0].CardId, 0);
  EXPECT_EQ(profile.ActiveDeck.TroopCards[1].CardId, 3);
  EXPECT_EQ(profile.CardsFound, 2);
  EXPECT_EQ(profile.WeeklyLog.Battles, std::vector<int>(7));
  // Each call must give a different identity, even when it starts from the same profile.
  const PlayerProfile other = profile.UnderNewIdentity();
  EXPECT_EQ(other.PlayerIDHash.size(), 9u);
  EXPECT_NE(other.PlayerIDHash, profile.UnderNewIdentity().PlayerIDHash);
}

TEST(Inbox, KeepsTheNewestEntriesOfEachType) {
  PlayerInbox inbox;
  const DateTime now = DateTime::UtcNow();
  // A repeated request by the same player does not add an entry, so ann and bob leave two.
  for (const char* player : {"ann", "bob", "ann"}) inbox.AddRequestJoinClan(now, "Name", player);
  EXPECT_EQ(inbox.entries.size(), 2u);
  // Three messages are kept and the first is dropped to make room, so text "2" follows the two
  // requests at index 2.
  for (const char* text : {"1", "2", "3", "4"}) inbox.AddClanMessageDirect(now, "Clan", "c", "Ann", "ann", "", text);
  EXPECT_EQ(inbox.entries.size(), 5u);
  EXPECT_EQ(inbox.entries[2].UserText, "2");
  inbox.ClearInboxWhenLeavingClan();
  EXPECT_TRUE(inbox.entries.empty());

  const DateTime old = now - TimeSpan::Days(30);
  // The awards come from the JSON text, with the keys spelled as the reader expects them. The
  // entry is checked before others are added, because growing the inbox may move it.
  const auto& gift =
      inbox.AddCustomerServiceMessage(old, "", "", 0, 0, 0, R"({"ChestAwards":[4],"cardawardquantites":[2]})", 0, 0);
  EXPECT_EQ(gift.ChestAwards, std::vector{4});
  EXPECT_EQ(gift.CardAwardQuantities, std::vector{2});
  // The limit of three does not apply to this type: all eleven messages stay.
  for (int i = 0; i < 10; ++i) inbox.AddCustomerServiceMessage(old, "", "", 0, 0, 0, "", 0, 0);
  EXPECT_EQ(inbox.entries.size(), 11u);
  inbox.AddClanInvite(now, "Clan", "c", "Ann", "ann");
  EXPECT_EQ(inbox.entries.size(), 11u);

  // The entry belongs to its calendar day and not to the following 24 hours. It is found at 23:00,
  // but no longer at midnight, 23 and a half hours after it was made.
  inbox.AddDailyLoginBonusMessage({}, DateTime(2024, 5, 1, 0, 30), 1, 0, "", 0, 0, 3);
  EXPECT_TRUE(inbox.GetLoginEntryToday(DateTime(2024, 5, 1, 23)));
  EXPECT_FALSE(inbox.GetLoginEntryToday(DateTime(2024, 5, 2)));
}

TEST(ChestSlot, TimeAndPriceToOpen) {
  MetaRuleset rules;
  rules.ChestRewardRuleset.ChestOpenSecondsPerGem = 60;
  for (const int id : {1, SharedConstants::TutorialTwoChest})
    rules.ChestRewardRuleset.ChestRewardsV2.push_back({.ChestId = id, .SecondsToOpen = 3600});
  // A waiting chest takes its 3600 seconds and one more. The tutorial chest ignores its stored
  // time, here long past, and gives one second less than the full time. An unknown chest takes one
  // second, and the price is at least one gem, even for a chest that is open.
  struct {
    const char* what;
    int chest;
    bool unlocking;
    double left, seconds;
    int gems;
  } cases[] = {
      {"waiting", 1, false, 0, 3601, 60},
      {"nearly open", 1, true, 90.5, 90.5, 1},
      {"half a gem, rounded up", 1, true, 151, 151, 3},
      {"open", 1, true, 0, 0, 1},
      {"from the tutorial", 10, true, -99, 3599, 60},
      {"unknown", 5, false, 0, 1, 1},
  };
  for (const auto& c : cases) {
    const ChestSlot slot{c.chest, 0, c.unlocking, Now + TimeSpan::Seconds(c.left)};
    EXPECT_EQ(slot.TimeToOpen(rules, {}, Now).TotalSeconds(), c.seconds) << c.what;
    EXPECT_EQ(slot.GemsToOpen(rules, {}, Now), c.gems) << c.what;
  }
}

TEST(Chests, OneUnlocksAtATime) {
  MetaRuleset rules;
  rules.ChestRewardRuleset.ChestRewardsV2 = {{.ChestId = 1, .SecondsToOpen = 3600}};
  Player player;
  auto& slots = player.PlayerProgress.CurrentChests;
  slots[0] = slots[1] = ChestSlot{.Rarity = 1};
  // Slot 2 is empty, and index 4 is past the last slot. Both are refused before any chest starts.
  EXPECT_FALSE(player.StartUnlockChest(2, rules));
  EXPECT_FALSE(player.StartUnlockChest(4, rules));
  EXPECT_TRUE(player.StartUnlockChest(0, rules));
  EXPECT_FALSE(player.StartUnlockChest(1, rules));
  // The method reads the clock itself, so the stored time is moved into the past instead of
  // waiting an hour. An opened chest no longer blocks the others, even while it is still in its
  // slot.
  slots[0]->OpenTargetTime = DateTime::UtcNow() - TimeSpan::Seconds(1);
  EXPECT_TRUE(player.StartUnlockChest(1, rules));
}

TEST(Chests, FreeChestsBecomeAvailable) {
  MetaRuleset rules;
  rules.ChestRewardRuleset.FreeChestMinutes = 60;
  // A chest falls due every 60 minutes and at most two are kept. One that is 5 minutes late leaves
  // 55 until the next, and a delay of 65 minutes covers two chests.
  struct {
    double minutesLate;
    int had, has;
    std::optional<double> next = {};  // in minutes: collecting one late does not delay the next
  } cases[] = {{-5, 0, 0, 5}, {5, 0, 1, 55}, {65, 0, 2}, {5, 1, 2}, {5, 2, 2}};
  for (const auto& c : cases) {
    Player player;
    player.FreeChestCount = c.had;
    player.NextFreeChest = DateTime::UtcNow() - TimeSpan::Minutes(c.minutesLate);
    EXPECT_EQ(player.ProcessFreeChests(rules), c.has != c.had) << c.minutesLate;
    EXPECT_EQ(player.FreeChestCount, c.has) << c.minutesLate;
    const double left = double((player.NextFreeChest - DateTime::UtcNow()).ticks) / TimeSpan::Minute;
    // Without an expected time the value is compared with itself, which always passes. The
    // tolerance allows for the time that passes during the test.
    EXPECT_NEAR(left, c.next.value_or(left), 0.1) << c.minutesLate;
  }
}

TEST(SevenDayLog, ShiftsWithTheDays) {
  SevenDayLog log;
  // Index 0 is the day of the last entry and higher indexes lie further back. The short list is
  // filled up to seven days with zeros.
  log.Battles = std::vector{1, 2, 3};
  log.LastLog = Now.Date();
  log.AddBattles(4, Now);
  EXPECT_EQ(log.Battles, (std::vector{5, 2, 3, 0, 0, 0, 0}));
  // Two days without battles put two zeros in front, and the oldest two days fall off the end.
  log.UpdateLogOffset(Now + TimeSpan::Days(2));
  EXPECT_EQ(log.Battles, (std::vector{0, 0, 5, 2, 3, 0, 0}));
  // Ten days after the previous update, nothing of the old week is left.
  log.UpdateLogOffset(Now + TimeSpan::Days(12));
  EXPECT_EQ(log.Battles, std::vector<int>(7));

  // Days count from Sunday as 0. 4320 minutes are three days, from day 5: Friday to Sunday, which
  // are 5 to 3 days before this Wednesday. 2880 minutes from day 1 are Monday and Tuesday. A
  // duration of 0 makes all days valid.
  struct {
    int minutes, firstDay;
    const char* valid;  // from today (Wednesday) backwards
  } cases[] = {{4320, 5, "...xxx."}, {2880, 1, ".xx...."}, {0, 3, "xxxxxxx"}};
  for (const auto& c : cases) {
    MetaRuleset rules;
    rules.clanRuleset.ClanChestDurationMinutes = c.minutes;
    rules.clanRuleset.ClanChestResetDayOfWeek = c.firstDay;
    std::string valid;
    // The method answers the negative question, so true becomes a dot.
    for (int i = 0; i < 7; ++i) valid += SevenDayLog::DayNotClanChestValid(i, rules, Now) ? '.' : 'x';
    EXPECT_EQ(valid, c.valid) << c.minutes;
  }
}

TEST(Tutorial, DetectsRecordsThatDoNotMatchTheStep) {
  using enum Tutorial;
  MetaRuleset rules = Rules();
  rules.ChestRewardRuleset.ChestRewardsV2 = {{.ChestId = SharedConstants::TutorialOneChest, .SecondsToOpen = 60},
                                             {.ChestId = SharedConstants::TutorialTwoChest, .SecondsToOpen = 600}};
  rules.ChestRewardRuleset.ChestOpenSecondsPerGem = 60;
  using Change = void (*)(Player&);
  const Change chestOne = [](Player& p) { p.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = 9}; };
  // The target lies 30 seconds ahead, within the 60 that this chest takes.
  const Change chestRuns = [](Player& p) {
    p.PlayerProgress.CurrentChests[0] = ChestSlot{9, 0, true, Now + TimeSpan::Seconds(30)};
  };
  // A target equal to the current time counts as open already, although the slot is still marked
  // as unlocking.
  const Change chestIsOpen = [](Player& p) { p.PlayerProgress.CurrentChests[0] = ChestSlot{9, 0, true, Now}; };
  const Change hasTitan = [](Player& p) { p.GetCardById(CardId::OrcThrasher, true); };
  // Each change is applied to a new player with one deck and four empty slots. The pairs differ in
  // one detail, such as the step, the chest or the index of the deal, so a wrong result points to
  // the check behind it.
  const struct {
    const char* what;
    Tutorial lesson;
    int step;
    Change change;
    bool fits;
  } cases[] = {
      {"the first card exists", TutorialFirstMatch, 5, [](Player&) {}, true},
      {"the first card is missing", TutorialFirstMatch, 5, [](Player& p) { p.Decks[0].SpellCards = {0}; }, false},
      {"the titan is not needed yet", TutorialSecondMatch, 2, [](Player&) {}, true},
      {"the titan is missing", TutorialSecondMatch, 0, [](Player&) {}, false},
      {"no chest yet", TutorialFirstMetagame, 0, [](Player&) {}, true},
      {"a chest too early", TutorialFirstMetagame, 0, chestOne, false},
      {"no slot for the chest", TutorialFirstMetagame, 0, [](Player& p) { p.PlayerProgress.CurrentChests.pop_back(); },
       false},
      {"the chest is waiting", TutorialFirstMetagame, 2, chestOne, true},
      {"the wrong chest is waiting", TutorialSecondMetagame, 2, chestOne, false},
      {"the chest is unlocking", TutorialFirstMetagame, 4, chestRuns, true},
      {"the chest has unlocked too early", TutorialFirstMetagame, 4, chestIsOpen, false},
      {"the chest has unlocked", TutorialFirstMetagame, 5, chestIsOpen, true},
      {"a titan to put into the deck", TutorialFirstMetagame, 10, hasTitan, true},
      {"no titan to put into the deck", TutorialFirstMetagame, 10, [](Player&) {}, false},
      {"enough gems", TutorialSecondMetagame, 9,
       [](Player& p) {
         // Ten minutes at 60 seconds per gem cost 10 gems, exactly what the player is given.
         p.PlayerProgress.CurrentChests[0] = ChestSlot{10, 0, true, Now + TimeSpan::Minutes(10)};
         p.PlayerProgress.Gems = 10;
       },
       true},
      {"the titan is for sale", TutorialSecondMetagame, 15,
       [](Player& p) { p.StoreContents.DailyDeals.resize(3), p.StoreContents.DailyDeals[2].CardId = CardId::Phantom; },
       true},
      {"the titan is in the wrong slot", TutorialSecondMetagame, 15,
       [](Player& p) { p.StoreContents.DailyDeals.resize(3), p.StoreContents.DailyDeals[1].CardId = CardId::Phantom; },
       false},
      {"no tutorial", None, 3, [](Player& p) { p.Decks.clear(); }, true},
  };
  for (const auto& c : cases) {
    Player player;
    // The 0 is a free place in the deck. The first card is Fireball, which one of the cases takes
    // away.
    player.Decks.push_back({.SpellCards = std::vector{int(CardId::Fireball), 0}, .TroopCards = std::vector{1}});
    player.PlayerProgress.CurrentChests.resize(4);
    c.change(player);
    EXPECT_EQ(TolvarkTutorialProvider::TutorialStateIsValid(rules, player, c.lesson, c.step, Now), c.fits) << c.what;
  }
}

TEST(Runes, AreUpgradedWithRunePoints) {
  BattleRuleset battle;
  battle.MatchRuleset.RuneLevels = 5;
  MetaRuleset rules;
  // Rune 1 costs 50 and then 20 points, the other two cost 1 each. There are more rune levels than
  // prices, so the prices set the limit.
  rules.SeasonRule.RuneInfo = {{1, RuneRank::RankOne, {50, 20}}, {2, RuneRank::Clan, {1}}, {3, RuneRank::RankTwo, {1}}};
  rules.SeasonRule.RuneRankUnlocks = {{RuneRank::RankTwo, "UpgradePreviousRankToLevel", 2},
                                      {RuneRank::RankThree, "SpendRP", 70},
                                      {RuneRank::RankThree, "Tier", 3},
                                      {RuneRank::RankThree, "DonateCard", 20}};
  Player player;
  // Both are just enough for the third rank. Tiers count from 0 here, so 2 satisfies the required
  // tier 3.
  player.PlayerProgress.HighestTier = 2, player.Season.CardsDonated = 20;
  player.Season.RunePoints = 30;
  player.PlayerProgress.PermanentRunePoints = 41;
  EXPECT_FALSE(player.UpgradeRune(rules, battle, 3).Succeeded);
  // The price of 50 takes the 30 points of the season first and the other 20 from the permanent
  // ones, which leaves 21.
  EXPECT_TRUE(player.UpgradeRune(rules, battle, 1).Succeeded);
  EXPECT_EQ(player.Season.RunePoints, 0);
  EXPECT_EQ(player.PlayerProgress.PermanentRunePoints, 21);
  EXPECT_FALSE(player.IsRuneUpgradeable(rules, battle, 2));
  // Only 50 of the required 70 points have been spent so far. The next upgrade spends the missing
  // 20.
  EXPECT_FALSE(player.IsRuneRankUnlocked(rules, RuneRank::RankThree));
  EXPECT_FALSE(player.IsRuneRankAwardAvailable(rules, RuneRank::RankOne));
  // Rune 1 reaches level 2, which also unlocks the second rank, so rune 3 can be upgraded further
  // down.
  EXPECT_TRUE(player.UpgradeRune(rules, battle, 1).Succeeded);
  EXPECT_TRUE(player.IsRuneRankAwardAvailable(rules, RuneRank::RankOne));
  EXPECT_TRUE(player.IsRuneRankUnlocked(rules, RuneRank::RankThree));
  EXPECT_FALSE(player.IsRuneUpgradeable(rules, battle, 1));  // there is no price beyond the highest level
  EXPECT_TRUE(player.UpgradeRune(rules, battle, 3).Succeeded);
  EXPECT_FALSE(player.IsRuneRankUnlocked(rules, RuneRank::Clan));
  player.ClanID = "c";
  EXPECT_TRUE(player.IsRuneRankUnlocked(rules, RuneRank::Clan));
  // Lowers one value at a time and restores it, to show that each condition is needed on its own.
  for (int* missing : {&player.PlayerProgress.HighestTier, &player.Season.CardsDonated}) {
    --*missing;
    EXPECT_FALSE(player.IsRuneRankUnlocked(rules, RuneRank::RankThree));
    ++*missing;
  }
}

TEST(Runes, CoolDown) {
  MetaRuleset rules;
  rules.RuneRules = {{.RuneId = 1, .CooldownMinutes = 60}};
  // A boost shortens the 60 minutes by a quarter, to 45.
  rules.RuneCooldownPercentageReduced = 25;
  rules.RuneCooldownMinutesPerGem = 30;
  Player player;
  player.PlayerProgress.Gems = 9;
  player.Season.Runes = std::vector<RuneStat>{{.RuneId = 1, .LastUsed = Now}};
  const auto ready = [&](double minutes) {
    return player.IsRuneReady(rules, rules.RuneRules[0], 1, Now + TimeSpan::Minutes(minutes));
  };
  EXPECT_FALSE(ready(59));
  EXPECT_TRUE(ready(60));
  // 31 minutes remain at 30 minutes per gem, and a started half hour costs a full gem.
  EXPECT_EQ(player.GetGemCostToBoostRuneCooldown(rules, 1, Now + TimeSpan::Minutes(29)), 2);
  EXPECT_EQ(player.GetGemCostToBoostRuneCooldown(rules, 1, Now + TimeSpan::Minutes(99)), 0);
  EXPECT_EQ(player.BoostRuneCooldown(rules, 1, Now).gemsSpent, 2);
  // A cooldown can be boosted once. Here -1 means not possible, whereas 0 means the rune is
  // already ready.
  EXPECT_EQ(player.GetGemCostToBoostRuneCooldown(rules, 1, Now), -1);
  // The player still has 7 gems, so this fails because of the earlier boost and not for lack of
  // gems.
  EXPECT_FALSE(player.BoostRuneCooldown(rules, 1, Now).Succeeded);
  EXPECT_FALSE(ready(44));
  EXPECT_TRUE(ready(45));
}

}  // namespace
