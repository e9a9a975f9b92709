/*
 * Checks the shared rule records: how they are read from JSON and written back, and what they
 * compute for chests, store, challenges and clans. The tests on real rules load them through one
 * helper, which reports a reading problem as a test failure. Elsewhere a test builds a small
 * ruleset in memory, with numbers small enough to work out the expected result by hand. The tests
 * share no state.
 */
#include <gtest/gtest.h>

#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "core/assets.h"
#include "core/files.h"
#include "shared_data/json.h"
#include "shared_data/rules/hints.h"

namespace {

TEST(SharedConstants, RaritiesAndTheirPriorities) {
  EXPECT_EQ(SharedConstants::ToRarity(2), Rarity::Titan);
  // A priority turned into a rarity and back has to stay the same number for 0 to 4. The next one,
  // 5, is refused with an exception.
  for (int priority = 0; priority < 5; ++priority)
    EXPECT_EQ(int(SharedConstants::ToRarityPriority(SharedConstants::ToRarity(priority))), priority);
  EXPECT_THROW(SharedConstants::ToRarity(5), std::invalid_argument);
  EXPECT_EQ(SharedConstants::clanScoreSearchThresholds[40], 20000);
}

TEST(Catalogue, NamesKnownIdsOnly) {
  EXPECT_EQ(CardId::NameOf(CardId::RepulsionStorm), "RepulsionStorm");
  EXPECT_EQ(UnitId::NameOf(UnitId::Warlock), "Warlock");
  // An unknown id gives an empty name instead of an error, and neither zero nor Count itself is a
  // unit.
  for (const int unknown : {-1, 0, int(UnitId::Count), 900}) EXPECT_EQ(UnitId::NameOf(unknown), "") << unknown;
}

template <class T>
T Asset(const char* name) {
  const std::string text = ReadFile(AssetPath(name)).value();
  Read<T> record(text);
  // EXPECT, because ASSERT leaves with a plain return, which a function with a result cannot do.
  // The record is returned by value, so it outlives the text and the reader.
  EXPECT_TRUE(record) << record.Problem();
  return *record;
}

TEST(MetaRuleset, RealRulesAreValid) {
  const auto rules = Asset<MetaRuleset>("rules/meta.json");
  EXPECT_EQ(rules.CardLevelCounts.at(Rarity::Titan).size(), 21u);
  EXPECT_EQ(rules.TrainerProfiles.at(0).ActiveDeck.SpellCards.size(), 8u);
  EXPECT_GT(rules.SeasonRule.ActiveSeasonEndDate, DateTime());
  // Nothing lies beyond the last level, which -1 expresses.
  EXPECT_EQ(rules.GetNextCardUpgradeCost(1, int(rules.CardLevelsRule.size())), -1);
  EXPECT_TRUE(rules.IsCardPlayable(CardId::Swordsman));
  EXPECT_FALSE(rules.IsCardPlayable(CardId::UniversalRare));
  EXPECT_FALSE(rules.IsCardPlayable(99));

  // What a record writes has to be accepted by its own reader.
  const auto again = Read<MetaRuleset>(rules.ToString());
  ASSERT_TRUE(again) << again.Problem();
  EXPECT_GT(Asset<ChallengesRuleset>("rules/challenges.json").Challenges.size(), 0u);
  EXPECT_GT(Asset<HintsRuleset>("rules/hints.json").Hints.size(), 3u);
}

TEST(MetaRuleset, DistinguishesNullFromEmpty) {
  // An empty list, a null and an object without fields must stay different things. A missing
  // record is written as null, but a list missing inside a present record comes out as [].
  const char* const text = R"({"Cards":[],"TierRules":null,"StoreRules":{}})";
  const Json written = ToJson(*Read<MetaRuleset>(text));
  EXPECT_EQ(written["Cards"].Write(), "[]");
  EXPECT_EQ(written["StoreRules"]["GoldItems"].Write(), "[]");
  for (const char* absent : {"TierRules", "AchievementRules", "SeasonRule"}) EXPECT_TRUE(written[absent].IsNull());
}

TEST(Hints, AreNotRepeatedSoon) {
  HintsRuleset rules;
  // Indices of the hints shown lately. Three are remembered, so with five hints two remain to draw
  // from.
  std::vector<int> seen{4, 1, 3};
  EXPECT_EQ(rules.GetRandomHint(seen, "en"), "");
  for (const char* text : {"a", "b", "c", "d", "e"}) rules.Hints.push_back({true, text, {{"FR", "!"}}});
  for (int i = 0; i < 20; ++i) {
    const std::vector<int> before = seen;
    const std::string hint = rules.GetRandomHint(seen, "fr");
    EXPECT_EQ(seen.size(), 3u);
    // A hint that starts with 'c' stands for index 2, which must not be among those remembered
    // before the call.
    EXPECT_EQ(std::count(before.begin(), before.end(), hint[0] - 'a'), 0);
  }
}

// Two chests with ten cards each: a magic one (id 1) and an ordinary one (id 2). Rare cards have a share of 2.5.
MetaRuleset WithChests() {
  MetaRuleset rules;
  rules.Cards = {{.CardId = 1}, {.CardId = 2, .Rarity = Rarity::Rare}};
  rules.ChestRewardRuleset.UniversalRarityConstant = std::vector<float>(9, 1);
  for (const char* name : {"magic", "Wooden"}) {
    ChestContentsRarityRule chest;
    chest.ChestName = name;
    // Taken before the chest is added: 0 + 1 for the first, 1 + 1 for the second. The chest with
    // id 2 is therefore at index 1.
    chest.ChestId = int(rules.ChestRewardRuleset.ChestRewardsV2.size()) + 1;
    chest.CardCountBase = 10;
    // The constant divides the card count: 10 / 4 is the share of 2.5.
    chest.RarityConstant[size_t(RarityPriority::Rare)] = 4;
    chest.GoldMinBase = 100;
    chest.GoldMinPerTier = 20;
    rules.ChestRewardRuleset.ChestRewardsV2.push_back(chest);
  }
  return rules;
}

TEST(Chests, GuaranteeCardsByRarity) {
  const MetaRuleset rules = WithChests();
  const ChestRewardRuleset& chests = rules.ChestRewardRuleset;
  // A share of 2.5 means 2 or 3 rare cards. The remainder is 10 - 3 = 7 at least and 10 - 2 = 8 at
  // most; the ordinary chest gives it as common cards, the magic one as uncommon. Chest 7 does not
  // exist and yields 0.
  struct {
    int chest;
    Rarity rarity;
    int least, most;
  } cases[] = {
      {2, Rarity::Rare, 2, 3},   {2, Rarity::Common, 7, 8}, {1, Rarity::Uncommon, 7, 8},
      {1, Rarity::Common, 0, 0}, {7, Rarity::Common, 0, 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(chests.MinimumCardCountForRarity(c.chest, c.rarity, 0, rules, nullptr, -1), c.least) << c.chest;
    EXPECT_EQ(chests.MaximumCardCountForRarity(c.chest, c.rarity, 0, rules), c.most) << c.chest;
  }
  const ChestContentsRarityRule& chest = chests.ChestRewardsV2[1];
  // Tier 12 is counted as 8 here: 100 + 8 * 20 = 260. Without the cap it is 100 + 12 * 20 = 340.
  EXPECT_EQ(chest.GoldMinForTier(12), 260);
  EXPECT_EQ(chest.GoldMinForTierUncapped(12), 340);
  EXPECT_EQ(chests.PotentialGemStringForChest(2, 0), "");
  EXPECT_EQ(chests.PotentialCoinStringForChest(7, 0), "");
  // 0.3f lies slightly above 0.3, so the product is a little over 15. Simply rounding it up would
  // give 16.
  EXPECT_EQ((ChestCardScalingContentsRule{.PercentOfTotalCards = 0.3f}.GetCardCount(50, 0, false)), 15);
  // 9 * 0.25 is 2.25, and a started card counts as a whole one.
  EXPECT_EQ((ChestCardScalingContentsRule{.PercentOfTotalCards = 0.25f}.GetCardCount(9, 0, false)), 3);
}

TEST(Chests, RewardsAreSortedWithTheirDrafts) {
  const CardRewardObject titan{1, Rarity::Titan, 1}, rare{2, Rarity::Rare, 1}, few{3, Rarity::Common, 2},
      many{4, Rarity::Common, 9};
  ChestReward reward;
  reward.CardRewards = std::vector{rare, many, titan, few};
  // The outer index is the option, the inner one the draft: the first draft offers rare or titan,
  // the second few or many.
  reward.CardRewardChoices = std::vector<std::vector<CardRewardObject>>{{rare, few}, {titan, many}};
  // Sorting moves a draft as a whole. As few goes before rare in the first list, many goes before
  // titan in the second.
  reward.SortRewards({});
  std::string order;
  for (const CardRewardObject& card : reward.CardRewards) order += std::to_string(card.CardId);
  // Common cards come first, 2 copies before 9. Titan follows, since its priority of 2 is below
  // that of Rare.
  EXPECT_EQ(order, "3412");
  EXPECT_EQ(reward.CardRewardChoices[1][0].CardId, many.CardId);

  Player player;
  reward.ApplyDraftChoices({1, 7}, player);  // the second choice does not exist
  // 9 copies are from the fixed rewards and 9 from the first draft, whose option 1 is now many.
  // Card 2 has only its fixed copy, so the missing option has added nothing.
  EXPECT_EQ(player.GetCardById(4)->Quantity, 18);
  EXPECT_EQ(player.GetCardById(2)->Quantity, 1);

  // Lists of unequal length cannot be sorted in step, which is recorded as an error instead of
  // thrown.
  reward.CardRewardChoices[1].pop_back();
  reward.SortRewards({});
  EXPECT_EQ(reward.Errors.size(), 1u);
  // Given without a decision, the draft stays pending with the player.
  reward.ApplyRewardsToPlayer(player);
  EXPECT_EQ(player.PendingDraftRewards.size(), 1u);
}

TEST(Chests, PrestigeCardsBecomeRarerOneByOne) {
  MetaRuleset rules;
  rules.Cards = {{.CardId = 1}, {.CardId = 2}, {.CardId = 3}};
  rules.SeasonRule.PrestigeCards = {1, 2, 3};
  rules.SeasonRule.PrestigeBonusCardCountsByRarity = {5};
  rules.SeasonRule.PrestigeBonusCardChanceMaxByRarity = {50};
  rules.SeasonRule.PrestigeBonusCardChanceDecreaseByRarity = {10};
  for (int id = 29; id >= 21; --id) rules.ChestRewardRuleset.ChestRewardsV2.emplace_back().ChestId = id;
  rules.AutoFillPrestigeChests();
  std::string chances;
  for (const auto& chest : rules.ChestRewardRuleset.ChestRewardsV2) {
    for (const BonusCardAward& award : chest.BonusCardAwards) chances += std::to_string(award.IntChance) + " ";
    chances += "|";
  }
  // A bar ends a chest, from id 29 down to 21. The first card falls from 50 by 10 to 40 and 30,
  // then drops out, and the next card starts to fall. Three cards with three steps each cover the
  // nine chests.
  EXPECT_EQ(chances, "50 50 50 |40 50 50 |30 50 50 |50 50 |40 50 |30 50 |50 |40 |30 |");
}

TEST(Store, GemsPayForMissingGold) {
  // Missing gold is rounded up to whole gems: 50 / 20 is 2.5, so 3. Enough gold costs none, and a
  // rate of zero gives the largest number instead of a division by zero.
  struct {
    int perGem, gold, cost, gems;
  } cases[] = {{20, 0, 50, 3}, {20, 0, 40, 2}, {20, 100, 80, 0}, {0, 0, 1, INT32_MAX}};
  for (const auto& c : cases) {
    StoreRule store;
    store.GoldPerGem = c.perGem;
    PlayerProgress progress;
    progress.Gold = c.gold;
    EXPECT_EQ(store.GemsRequiredForGoldBalance(c.cost, progress), c.gems) << c.cost;
  }
}

TEST(Store, DealsWaitForTheirInterval) {
  DailyDealSlotRule slot;
  slot.PossibleDailyDeals = {{.Weight = 1, .DailyDealID = 7, .MaxLevel = 20, .MinimumInterval = 3}};
  Player player;
  player.StoreHistory.LastRotationPurchasedDeal[7] = 10;
  // Bought in rotation 10 with an interval of 3, the deal is still held back in 13 and returns in
  // 14.
  for (const int rotation : {11, 13, 14}) {
    player.StoreContents.RotationCount = rotation;
    EXPECT_EQ(slot.GetDailyDeal(player, {}) != nullptr, rotation == 14) << rotation;
  }
  // The rotation is still 14, so only the weight of zero rules the deal out now.
  slot.PossibleDailyDeals[0].Weight = 0;
  EXPECT_EQ(slot.GetDailyDeal(player, {}), nullptr);

  std::vector<DailyDealRule> deals{{.Weight = 9, .SpecialDeal = true}, {.Weight = 1}, {.Weight = 5}};
  // Special deals go last whatever their weight, the others by falling weight: 5, 1, 9.
  DailyDealRule::Sort(deals);
  EXPECT_EQ(deals[0].Weight, 5);
  EXPECT_EQ(deals[2].Weight, 9);
}

TEST(Challenge, FallsBackToEnglish) {
  ChallengeRule challenge;
  challenge.DisplayName["fr"] = "Le Nom";
  // The case of the language code does not matter.
  EXPECT_EQ(challenge.GetDisplayName("FR"), "Le Nom");
  // A new challenge already has this name, which serves languages without one. Once the names are
  // cleared, there is nothing to fall back to.
  EXPECT_EQ(challenge.GetDisplayName("de"), "Challenge Name");
  challenge.DisplayName.clear();
  EXPECT_EQ(challenge.GetDisplayName("fr"), "");
  challenge.FillOutLanguages();
  EXPECT_EQ(challenge.DisplayName.size(), 11u);
  EXPECT_EQ(ChallengeRule().EndDate.Text("yyyy"), "9999");
}

TEST(Clan, ChestLevels) {
  ClanRuleset rules;
  rules.clanChestProgress = {10, 20, 30};
  // The steps add up to 10, 30 and 60 shields. With 59, level 1 is reached and 59 - 30 = 29 of the
  // next 30 are done. After the last level the progress goes on counting, 75 - 60 = 15, and the
  // next goal is -1.
  struct {
    int shields, level, progress, next;
  } cases[] = {{0, -1, 0, 10}, {9, -1, 9, 10}, {10, 0, 0, 20}, {59, 1, 29, 30}, {60, 2, 0, -1}, {75, 2, 15, -1}};
  for (const auto& c : cases) {
    EXPECT_EQ(rules.GetClanChestLevel(c.shields), c.level) << c.shields;
    EXPECT_EQ(rules.GetCurrentLevelShieldProgress(c.shields), c.progress) << c.shields;
    EXPECT_EQ(rules.GetCurrentLevelShieldMax(c.shields), c.next) << c.shields;
  }
  Clan clan;
  // Without an end time, the start stays at the earliest date instead of being reckoned back from
  // it.
  EXPECT_EQ(clan.CurrentChestPeriodStartTime(), DateTime());
  clan.ChestEndTime = DateTime(2024, 1, 7);
  clan.ClanChestProgress = {{"a", 5}};
  const DateTime after = clan.ChestEndTime + TimeSpan::Seconds(1);
  // The chest needs both an end that has passed and a first level reached: 5 shields are too few,
  // 5 + 5 are enough. The very moment of the end does not count as passed.
  EXPECT_FALSE(clan.IsClanChestReady(rules, after));
  clan.ClanChestProgress["b"] = 5;
  EXPECT_TRUE(clan.IsClanChestReady(rules, after));
  EXPECT_FALSE(clan.IsClanChestReady(rules, clan.ChestEndTime));
}

TEST(Clan, MessagesContainAllFields) {
  // The count comes from the member list, not from the number in the text.
  EXPECT_EQ(Read<Clan>(R"({"MemberCount":9,"Members":{"a":3}})")->MemberCount(), 1);
  ClanMessage chat;
  chat.MessageText = "";
  // Unset texts are written as null and an empty one as "", and the order of the fields is part of
  // the comparison.
  EXPECT_EQ(chat.ToString(),
            R"({"id":null,"messageType":0,"ClanId":null,"InitiatingPlayer":null,"InitiatingPlayerRank":0,)"
            R"("Date":"0001-01-01T00:00:00","MessageHeader":null,"MessageText":"","PlayerName":null,"ReplayID":null,)"
            R"("CardRequest":0,"TotalAllowed":0,"TotalDonated":0,"TargetPlayerId":null,"chatGUID":null,)"
            R"("sessionToken":null,"affectedPlayerId":null,"affectedPlayerName":null,"affectedPlayerRank":0,)"
            R"("targetClanMessageId":null,"newClanOptions":null,"isHistoricalMessage":false,"RuneId":0,"RunePoints":0,)"
            R"("RuneLevel":0})");
  chat.sessionToken = "secret";
  EXPECT_EQ(chat.ForLog().find("secret"), std::string::npos);
  std::string kept;
  // Goes through the types 0 to 23, of which five are kept.
  for (int type = 0; type < 24; ++type) {
    chat.messageType = ClanMessageType(type);
    if (ClanMessage::IsPersistentMessage(chat)) kept += std::to_string(type) + " ";
  }
  EXPECT_EQ(kept, "0 1 2 3 22 ");
}

}  // namespace
