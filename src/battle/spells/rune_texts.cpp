/*
 * Builds the texts that describe a rune at a given level: the full description, the one figure
 * that an upgrade improves, and a hint for low-level players. Each looks up the rune's rule, reads
 * its values through ShownStats, which converts them to display units, and passes them to a
 * localised text. An unknown rune gives an empty string. The order of the values in each call is a
 * contract with the placeholders of the text.
 */
#include <algorithm>

#include "battle/spells/runes.h"
#include "catalogue/runes.h"
#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

namespace {

// Converts a rune's values to the units used in its texts: seconds, percent, hit points.
class ShownStats {
 public:
  // Negative levels count as 0. Without this, the conversion to size_t in Plain would turn them
  // into huge numbers and select the last value.
  ShownStats(const RuneRule& rule, int runeLevel) : rule(rule), runeLevel(std::max(0, runeLevel)) {}

  // Levels beyond the list use its last entry: with 10, 20, 30, level 5 gives 30. A missing key
  // gives 0 instead of an error, so a misspelt key shows up as a zero in the text.
  int Plain(std::string_view key) const {
    const auto found = rule.Stats.find(key);
    if (found == rule.Stats.end() || found->second.empty()) return 0;
    return found->second[std::min(found->second.size() - 1, size_t(runeLevel))];
  }
  std::string Seconds(std::string_view key) const {
    // Dividing by a floating-point number keeps the fraction: 2500 becomes 2.5, not 2.
    return FormatNumber(Plain(key) / 1000.0, "0.#", {.decimal = Localised("DecimalMark")});
  }
  // The stats are in tenths of a percent, and the rest is cut off: 250 and 255 both give 25.
  int Percent(std::string_view key) const { return Plain(key) / 10; }
  std::string Signed(std::string_view key) const {
    const int value = Plain(key);
    // The sign is written separately, with a space, so the number itself is passed without one: -2
    // becomes "- 2", and 0 becomes "+ 0".
    return (value < 0 ? "- " : "+ ") + FormatNumber(std::abs(value), "N0");
  }
  // The no-break space keeps a grouped number from being split at the end of a line.
  static std::string Grouped(int64_t number) { return FormatNumber(number, "N0", {.group = "\u00A0"}); }
  int64_t KnockbackDistance() const {
    // Widened before multiplying, because the product can exceed 32 bits. A duration of 2000 and a
    // velocity of 4000 give a distance of 8.
    return int64_t{Plain("knockbackDuration")} * Plain("knockbackVelocity") / 1000000;
  }

 private:
  const RuneRule& rule;
  int runeLevel;
};

}  // namespace

std::string TolvarkRuneImplementation::GetRuneDescription(const BattleRuleset& rules, int playerDisplayLevel,
                                                          int runeLevel, int runeId, bool isOpponents) {
  const RuneRule* rule = rules.GetRuneRule(runeId);
  if (!rule) return {};
  const ShownStats stats(*rule, runeLevel);
  const auto scaled = [&](std::string_view key) {
    // The stat is cut to whole thousands before it is scaled. With a multiplier of 1500, both
    // 20000 and 20900 give 1500 * 20 / 1000 = 30.
    return CalculateLevelDamageMultiplier(playerDisplayLevel - 1) * (stats.Plain(key) / 1000) / 1000;
  };
  // The player's own and the opponent's text get the same values, so a change to a rune's
  // arguments affects both.
  const auto describe = [&](const auto&... values) {
    const std::string id = std::to_string(runeId);
    return isOpponents ? Localised("OpponentsRune_" + id, values...) : Localised("RuneDescription_" + id, values...);
  };
  switch (runeId) {
    case RuneId::LongReign:
    case RuneId::EmpowerWarriors:
    case RuneId::EmpowerSpells:
      return describe(stats.Seconds("duration"));
    case RuneId::Berserk:
      return describe(stats.Percent("damageMultiplierIncrease"), stats.Percent("moveSpeedMultiplierIncrease"),
                      stats.Seconds("duration"));
    case RuneId::Corrupt:
      return describe(stats.Plain("radius") / 1000, scaled("baseDamagePerTick"), stats.Seconds("duration"));
    case RuneId::Reinforce:
      return describe(stats.Percent("damageTakenMultiplierDecrease"), stats.Seconds("effectDuration"));
    case RuneId::Overgrowth:
      return describe(stats.Plain("brambleCount"));
    case RuneId::Recruit:
      return describe(stats.Percent("spawnCountMultiplier"), stats.Seconds("duration"));
    case RuneId::CallToArms:
      return describe(playerDisplayLevel, stats.Percent("currentHealthMultiplier"));
    case RuneId::Shield:
      return describe(stats.Percent("armorPercentAdd"));
    case RuneId::Kraken:
      return describe(stats.Plain("spawnCount"), stats.Seconds("duration"));
    case RuneId::ArcaneBulwark:
    case RuneId::Confusion:
      return describe(stats.Seconds("effectDuration"));
    case RuneId::Avalanche:
      return describe(stats.Plain("boulderCount"), playerDisplayLevel, stats.Seconds("duration"));
    case RuneId::Fortify:
      return describe(stats.Percent("reverseDamageMultiplier"), stats.Seconds("effectDuration"));
    case RuneId::Charge:
      return describe(stats.Signed("levelAdjustment"));
    case RuneId::GoAway:
      return describe(stats.Grouped(scaled("damage")), stats.Grouped(scaled("damageVsTitan")),
                      stats.KnockbackDistance());
    // Runes without a case, such as ArcaneOverload, have no description, even if they have an
    // upgrade figure below.
    default:
      return {};
  }
}

// Takes the rune id before the level, the reverse of GetRuneDescription. Both are plain ints, so
// the compiler does not notice swapped arguments.
std::string TolvarkRuneImplementation::GetRuneUpgradeStat(const BattleRuleset& rules, int runeId, int runeLevel) {
  const RuneRule* rule = rules.GetRuneRule(runeId);
  if (!rule) return {};
  const ShownStats stats(*rule, runeLevel);
  switch (runeId) {
    case RuneId::LongReign:
    case RuneId::EmpowerWarriors:
    case RuneId::EmpowerSpells:
    case RuneId::Corrupt:
      return Localised("SecondsCount", stats.Seconds("duration"));
    case RuneId::Berserk:
      return Localised("BonusDamageCount", stats.Percent("damageMultiplierIncrease"));
    case RuneId::Reinforce:
      return Localised("DamageReductionCount", stats.Percent("damageTakenMultiplierDecrease"));
    case RuneId::Overgrowth:
      return Localised("BramblesCount", stats.Plain("brambleCount"));
    case RuneId::Recruit:
      return Localised("WarriorsCount", stats.Percent("spawnCountMultiplier"));
    case RuneId::ArcaneOverload:
      return Localised("SecondsCount", stats.Plain("duration"));  // this rune has no effect yet
    case RuneId::CallToArms:
      return Localised("HealthCount", stats.Percent("currentHealthMultiplier"));
    case RuneId::Shield:
      return Localised("BonusHealthCount", stats.Percent("armorPercentAdd"));
    case RuneId::Kraken:
      return Localised("TentaclesCount", stats.Plain("spawnCount"));
    case RuneId::ArcaneBulwark:
    case RuneId::Confusion:
      return Localised("SecondsCount", stats.Seconds("effectDuration"));
    case RuneId::Avalanche:
      return Localised("BouldersCount", stats.Plain("boulderCount"));
    case RuneId::Fortify:
      return Localised("HealCount", stats.Percent("reverseDamageMultiplier"));
    case RuneId::Charge:
      return Localised("LevelCount", stats.Signed("levelAdjustment"));
    case RuneId::GoAway:
      return Localised("KnockbackCount", stats.KnockbackDistance());
    default:
      return {};
  }
}

std::string TolvarkRuneImplementation::GetRuneUpgradeHint(const BattleRuleset& rules, int playerDisplayLevel,
                                                          int runeId, int runeLevel) {
  const RuneRule* rule = rules.GetRuneRule(runeId);
  if (!rule || runeId != RuneId::Charge || runeLevel == 0) return {};
  // With an adjustment of -3 this is 5: a player of level 4 would get troops of level 1, one of
  // level 5 troops of level 2. With +1 it is 1, and players from level 1 on see no hint.
  const int helpsFrom = 2 - ShownStats(*rule, runeLevel).Plain("levelAdjustment");  // its troops leave the first level
  return playerDisplayLevel < helpsFrom ? Localised("RuneHelpsFrom", helpsFrom) : "";
}

}  // namespace battle
