#include <algorithm>

#include "battle/spells/runes.h"
#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

namespace {

// A rune's values as its texts show them: seconds, percent, steps, hit points.
class ShownStats {
 public:
  ShownStats(const RuneRule& rule, int runeLevel) : rule(rule), runeLevel(std::max(0, runeLevel)) {}

  int Plain(std::string_view key) const {
    const auto found = rule.Stats.find(key);
    if (found == rule.Stats.end() || found->second.empty()) return 0;
    return found->second[std::min(found->second.size() - 1, size_t(runeLevel))];
  }
  int Seconds(std::string_view key) const { return Plain(key) / 1000; }
  int Percent(std::string_view key) const { return Plain(key) / 10; }
  std::string Signed(std::string_view key) const {
    const int value = Plain(key);
    return (value < 0 ? "- " : "+ ") + FormatNumber(std::abs(value), "N0");
  }
  int64_t KnockbackDistance() const {
    return int64_t{Plain("knockbackDuration")} * Plain("knockbackVelocity") / 1000000;
  }

 private:
  const RuneRule& rule;
  int runeLevel;
};

}  // namespace

std::string TolvarkRuneImplementation::GetRuneDescription(const BattleRuleset& rules, int playerDisplayLevel,
                                                          int runeLevel, int runeId) {
  const RuneRule* rule = rules.GetRuneRule(runeId);
  if (!rule) return {};
  const ShownStats stats(*rule, runeLevel);
  const auto scaled = [&](std::string_view key) {
    return CalculateLevelDamageMultiplier(playerDisplayLevel - 1) * (stats.Plain(key) / 1000) / 1000;
  };
  const auto describe = [&](const auto&... values) {
    return Localised("RuneDescription_" + std::to_string(runeId), values...);
  };
  switch (runeId) {
    case 1:
    case 2:
    case 3:
      return describe(stats.Seconds("duration"));
    case 4:
      return describe(stats.Percent("damageMultiplierIncrease"), stats.Percent("moveSpeedMultiplierIncrease"),
                      stats.Seconds("duration"));
    case 5:
      return describe(stats.Plain("radius") / 1000, scaled("baseDamagePerTick"), stats.Seconds("duration"));
    case 6:
      return describe(stats.Percent("damageTakenMultiplierDecrease"), stats.Seconds("effectDuration"));
    case 7:
      return describe(stats.Plain("brambleCount"));
    case 8:
      return describe(stats.Percent("spawnCountMultiplier"), stats.Seconds("duration"));
    case 10:
      return describe(playerDisplayLevel, stats.Percent("currentHealthMultiplier"));
    case 11:
      return describe(stats.Percent("armorPercentAdd"));
    case 12:
      return describe(stats.Plain("spawnCount"), stats.Seconds("duration"));
    case 13:
    case 15:
      return describe(stats.Seconds("effectDuration"));
    case 16:
      return describe(stats.Plain("boulderCount"), playerDisplayLevel, stats.Seconds("duration"));
    case 17:
      return describe(stats.Percent("reverseDamageMultiplier"), stats.Seconds("effectDuration"));
    case 20:
      return describe(stats.Signed("levelAdjustment"));
    case 22:
      return describe(FormatNumber(scaled("damage"), "N0"), FormatNumber(scaled("damageVsTitan"), "N0"),
                      stats.KnockbackDistance());
    default:
      return {};
  }
}

std::string TolvarkRuneImplementation::GetRuneUpgradeStat(const BattleRuleset& rules, int runeId, int runeLevel) {
  const RuneRule* rule = rules.GetRuneRule(runeId);
  if (!rule) return {};
  const ShownStats stats(*rule, runeLevel);
  switch (runeId) {
    case 1:
    case 2:
    case 3:
    case 5:
      return Localised("SecondsCount", stats.Seconds("duration"));
    case 4:
      return Localised("BonusDamageCount", stats.Percent("damageMultiplierIncrease"));
    case 6:
      return Localised("DamageReductionCount", stats.Percent("damageTakenMultiplierDecrease"));
    case 7:
      return Localised("BramblesCount", stats.Plain("brambleCount"));
    case 8:
      return Localised("WarriorsCount", stats.Percent("spawnCountMultiplier"));
    case 9:
      return Localised("SecondsCount", stats.Plain("duration"));  // shown in milliseconds, as ever
    case 10:
      return Localised("HealthCount", stats.Percent("currentHealthMultiplier"));
    case 11:
      return Localised("BonusHealthCount", stats.Percent("armorPercentAdd"));
    case 12:
      return Localised("TentaclesCount", stats.Plain("spawnCount"));
    case 13:
    case 15:
      return Localised("SecondsCount", stats.Seconds("effectDuration"));
    case 16:
      return Localised("BouldersCount", stats.Plain("boulderCount"));
    case 17:
      return Localised("HealCount", stats.Percent("reverseDamageMultiplier"));
    case 20:
      return Localised("LevelCount", stats.Signed("levelAdjustment"));
    case 22:
      return Localised("KnockbackCount", stats.KnockbackDistance());
    default:
      return {};
  }
}

}  // namespace battle
