/*
 * Checks how the values on a card's sheet are put into words, using plain rules and no client or
 * screen. The first test passes one format at a time to ProcessStatRule and compares the value and
 * its gain as text. The second gives GetCardStats a whole set of entries, some of which write a
 * row while others change the level or the unit for the entries after them. Each case builds its
 * own display, so nothing carries over from one to the next.
 */
#include "ui/collection/cards/info_generator.h"

#include <gtest/gtest.h>

#include "core/log.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// `stat` is the value at this level and the next one, and `extra` a second value that some kinds use.
TEST(CardSheet, WritesEachKindOfValue) {
  // Most values are stored in thousandths: 1500 is written as 1 by "num" and as 1.5 by "float".
  // The part after the semicolon can name the second value. With 500 of 2000 and then 600 of 3000,
  // "percentextra" goes from 25% to 20%, so the gain is -5. A second value of 0 gives 0% and no
  // division by zero.
  const struct {
    const char* format;
    std::vector<int> stat;
    const char *value, *upgrade;
    std::vector<int> extra = {};
    // Also in thousandths. At 1500, a duration of 3000 shrinks to 2s and a regeneration of 20000
    // grows to 30/s. A speed of 0 gives 0s.
    int gameSpeed = 1000;
  } cases[] = {
      {"num", {1500, 1650}, "1", ""},  // a difference below one is not shown
      {"num", {1500, 2000}, "1", "1"},
      {"num;noupgrade", {1500, 2000}, "1", ""},
      {"num", {1500}, "1", ""},  // there is no next level
      {"unscalednum", {5, 6}, "5", "1"},
      {"float", {1500, 1650}, "1.5", "0.15"},
      {"float", {1500, 1504}, "1.5", ""},
      {"numminusextra;extra", {3500, 3000}, "3", "-0.5", {500, 500}},
      {"numdivextra;extra", {3000, 3000}, "1.5", "", {500, 500}},
      {"percent", {250, 300}, "25%", "5"},
      {"positivepercent", {125, 130}, "+12.5%", "0.5"},
      {"negativepercent", {125, 125}, "-12.5%", ""},
      {"percentextra;extra", {500, 600}, "25%", "5", {2000, 2000}},
      {"percentextra;extra", {500, 600}, "25%", "-5", {2000, 3000}},
      {"percentextra;extra", {500}, "0%", "", {0}},
      {"attackDuration", {1000, 900}, "1.0s", "-0.1"},
      {"duration", {3000}, "2s", "", {}, 1500},
      {"duration", {3000}, "0s", "", {}, 0},
      {"durationdivextra;extra", {3000}, "6s", "", {500}},
      {"regen", {20000}, "+30/s", "", {}, 1500},
      {"managain", {125}, "+0.125/s", ""},
      {"persecdivextra;extra", {1000}, "333/s", "", {3}},
      {"persecmultiextra;extra", {1000}, "2/s", "", {500}},
      {"persecpercent", {50}, "+5%/s", ""},
      {"movementSpeed", {4099}, "Slow", ""},
      {"movementSpeed", {4100}, "Normal", ""},
      {"movementSpeed", {6900}, "Fast", ""},
      {"movementSpeed", {9500}, "Very fast", ""},
      {"ClanChest", {1}, "Clan Chest", ""},  // any other kind is the key of a text
  };
  for (const auto& c : cases) {
    BattleRuleset rules;
    rules.MatchRuleset.GameSpeedMultiplier = c.gameSpeed;
    CardRule card;
    card.Stats["damage"] = c.stat, card.Stats["extra"] = c.extra;
    StatDisplay display;
    InfoGenerator::ProcessStatRule(display, rules, "damage", c.format, card, nullptr, 0);
    // Fatal, because the next lines read the first entry.
    ASSERT_EQ(display.stats.size(), 1u);
    EXPECT_EQ(display.stats[0].value, c.value) << c.format;
    EXPECT_EQ(display.stats[0].upgrade, c.upgrade) << c.format;
  }
}

TEST(CardSheet, ReadsTheUnitsThatItsRulesName) {
  // All the numbers differ, so each value on the sheet tells which unit and which level it was
  // read from.
  BattleRuleset battle;
  battle.CreateUnitRule(5).Stats["maxHealth"] = {100'000, 110'000, 120'000};
  battle.CreateUnitRule(6).Stats["maxHealth"] = {900'000, 950'000, 990'000};
  CardRule card;
  card.SpawnsUnit = 5;
  MetaCardRule meta;
  // Entries apply in order. The first reads unit 5 at level 0, which gives 100. "addLevel" moves
  // on to level 1, so the obelisk's row shows 110. After the switch to unit 6, the last entry
  // finds 950 and goes to the popup's list.
  meta.Stats = {{"maxHealth", "num;u"}, {"addLevel", "1"},   {"maxHealth;obeliskHealth", "num;u;button"},
                {"popupUnit", "6"},     {"switchUnit", "6"}, {"maxHealth;health;damage", "num;u;popup"}};
  const StatDisplay display = InfoGenerator::GetCardStats(battle, meta, card, 0);
  ASSERT_EQ(display.stats.size(), 2u);
  EXPECT_EQ(display.stats[0].value, "100");
  EXPECT_EQ(display.stats[1].value, "110");
  EXPECT_EQ(display.stats[1].title, "Health of the obelisk");
  EXPECT_TRUE(display.stats[1].displayPopupButton);
  ASSERT_EQ(display.popupStats.size(), 1u);
  EXPECT_EQ(display.unitId, 6);
  // Of the three names in "maxHealth;health;damage", the first is the value that is read, the
  // second becomes the key, and the third selects the title.
  EXPECT_EQ(display.popupStats[0].key, "health");
  EXPECT_EQ(display.popupStats[0].title, "Damage");
  EXPECT_EQ(display.popupStats[0].value, "950");

  // Neither the card nor its unit has this value. That is an error and not an empty row, and so is
  // a level that is not a number.
  meta.Stats = {{"reach", "num"}};
  EXPECT_THROW(InfoGenerator::GetCardStats(battle, meta, card, 0), std::exception);
  meta.Stats = {{"addLevel", "one"}};
  EXPECT_THROW(InfoGenerator::GetCardStats(battle, meta, card, 0), std::exception);
}

}  // namespace
