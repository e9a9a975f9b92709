/*
 * Checks crafting with dust, crafting with universal cards and salvaging, all through Craft. Each
 * case gives a new player five copies and some currency, makes one attempt and compares copies,
 * dust, gold and universal cards. A refused attempt must leave all of them as they were.
 */
#include "shared_data/player/crafting.h"

#include <gtest/gtest.h>

#include "catalogue/cards.h"
#include "core/random.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Used as the card's id. The type of the card is set separately in its rule.
constexpr int Spell = 1;

TEST(Crafting, IsLimitedByCurrenciesAndCardLevel) {
  MetaRuleset rules;
  rules.Cards = {{.CardId = Spell, .Rarity = Rarity::Common, .CardType = CardType::Spell}};
  rules.CardLevelCounts[Rarity::Common] = std::vector<int>(21, 2);
  rules.CraftingRules.CraftingEnabled = true;
  rules.CraftingRules.craftingRarityRules = {
      {.MinDustFromSalvage = 4, .MaxDustFromSalvage = 6, .DustToCraft = 10, .GoldToCraft = 100}};
  // Three copies cost 30 dust and 300 gold, so 39 dust leaves 9 and the five copies become 8.
  // Universal cards are exempt from the limit that refuses six copies made from dust.
  const struct {
    const char* what;
    CraftingType type;
    int quantity, dust, gold, universal;
    bool made;
    int copies, dustLeft, universalLeft = 0;
  } cases[] = {
      {"dust for three, gold for five", CraftingType::Dust, 3, 39, 500, 0, true, 8, 9},
      {"one more", CraftingType::Dust, 4, 39, 500, 0, false, 5, 39},
      {"gold for none", CraftingType::Dust, 1, 39, 99, 0, false, 5, 39},
      {"more than the card can use at this level", CraftingType::Dust, 6, 900, 9000, 0, false, 5, 900},
      {"any number of universal cards", CraftingType::UniversalCard, 6, 0, 0, 7, true, 11, 0, 1},
      {"too few universal cards", CraftingType::UniversalCard, 3, 0, 0, 2, false, 5, 0, 2},
      {"more copies than the player has", CraftingType::Salvage, 6, 0, 0, 0, false, 5, 0},
      {"no copies", CraftingType::Salvage, 0, 0, 0, 0, false, 5, 0},
  };
  // A fixed seed keeps the random salvage results repeatable.
  core::Random random(7);
  for (const auto& c : cases) {
    Player player;
    // With 2 copies per level, a new card can use 5 * 2 = 10 copies up to level 5. The player has
    // 5, so 5 more are allowed and 6 are not.
    player.PlayerProgress.Level = 5;
    player.PlayerProgress.CraftingDust = c.dust, player.PlayerProgress.Gold = c.gold;
    *player.GetCardById(Spell, true) = {.CardId = Spell, .Quantity = 5};
    player.GetUniversalCardProgress(Rarity::Common)->Quantity = c.universal;
    EXPECT_EQ(Craft(player, rules, c.type, Spell, c.quantity, random).Succeeded, c.made) << c.what;
    EXPECT_EQ(player.GetCardById(Spell)->Quantity, c.copies) << c.what;
    EXPECT_EQ(player.PlayerProgress.CraftingDust, c.dustLeft) << c.what;
    EXPECT_EQ(player.PlayerProgress.Gold, c.gold - 10 * (c.dust - c.dustLeft)) << c.what;  // 100 for 10 dust
    EXPECT_EQ(player.GetUniversalCardCount(Rarity::Common), c.universalLeft) << c.what;
  }
  Player player;
  *player.GetCardById(Spell, true) = {.CardId = Spell, .Quantity = 5};
  // Each copy yields 4 to 6 dust, so five yield 20 to 30. The reported gain must match the
  // player's balance.
  const int dust = Craft(player, rules, CraftingType::Salvage, Spell, 5, random).DustGained;
  EXPECT_TRUE(dust >= 20 && dust <= 30 && player.PlayerProgress.CraftingDust == dust);
}

}  // namespace
