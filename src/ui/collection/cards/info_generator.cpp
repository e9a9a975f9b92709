/*
 * Turns the rules' short descriptions of a card's values into rows of text. GetCardStats walks the
 * rules in order, carrying a current unit and level that some rules change, and hands the others
 * to ProcessStatRule. That splits the rule, chooses the stat table of the card or the unit, and
 * writes either a plain text or a number. For a number, a table gives the calculation and the
 * format, and the same calculation at the next level gives the upgrade.
 */
#include "ui/collection/cards/info_generator.h"

#include <charconv>
#include <stdexcept>

#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"

namespace {

// The last part keeps what remains, splitters included: "a;b;c;d" with `most` 3 gives "a", "b" and
// "c;d". An empty text gives one empty part, so callers can read the first part without a check.
// The parts point into `text` and must not outlive it.
std::vector<std::string_view> Split(std::string_view text, size_t most = std::string_view::npos) {
  std::vector<std::string_view> parts;
  size_t end;
  while (parts.size() + 1 < most && (end = text.find(InfoGenerator::splitter)) != text.npos)
    parts.push_back(text.substr(0, end)), text.remove_prefix(end + 1);
  parts.push_back(text);
  return parts;
}

// A minus is accepted, but an empty text, a leading plus, a space, trailing characters or a number
// too large for an int throws.
int WholeNumber(std::string_view text) {
  int number = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
  if (read.ec != std::errc() || read.ptr != text.data() + text.size())
    throw std::runtime_error("not a whole number in a card's display rules: " + std::string(text));
  return number;
}

float Per(float value, float divisor) { return divisor == 0 ? 0 : value / divisor; }
// The value is 64 bits wide so that a caller can multiply by 100 before dividing. The result loses
// its fraction.
int WholePer(int64_t value, int divisor) { return divisor == 0 ? 0 : int(value / divisor); }

// The inputs of a calculated value, at one level.
struct Reading {
  // Refers to the rules' table without copying it, so a Reading may only be used while the rules
  // exist.
  const StatTable& table;
  std::string_view main, extra;
  int level;
  float speed;  // of the game: 1 is normal

  int Raw() const { return table.At(main, level); }
  int RawExtra() const { return table.At(extra, level); }
  float Main() const { return float(Raw()) / 1000; }
  float Extra() const { return float(RawExtra()) / 1000; }
};

// Either `value` or `whole` calculates the number; if `whole` is set, it is the one used.
struct Kind {
  std::string_view name;
  float (*value)(const Reading&);
  std::string_view before, number, after;
  bool seconds = false;                   // written as a number of seconds
  std::string_view gain = "#,##0.##";     // the format of `upgrade`
  int64_t (*whole)(const Reading&) = {};  // for integers, in place of `value`
};

// Stats are stored in thousandths, which cancel out when one is divided by another. A
// "percentextra" of 500 with an extra of 2000 is 500 * 100 / 2000 = 25%. A "decay" of 62,000 with
// a maxHealth of 1,240,000 lasts 20 seconds.
constexpr Kind Kinds[] = {
    {"num", {}, "", "N0", "", false, "N0", [](const Reading& r) { return int64_t(r.Raw() / 1000); }},
    {"unscalednum", {}, "", "N0", "", false, "N0", [](const Reading& r) { return int64_t(r.Raw()); }},
    {"float", [](const Reading& r) { return r.Main(); }, "", "#,##0.#", ""},
    {"numminusextra", [](const Reading& r) { return r.Main() - r.Extra(); }, "", "#,##0.##", ""},
    {"numdivextra", [](const Reading& r) { return r.Main() * r.Extra(); }, "", "#,##0.##", ""},
    {"percent", [](const Reading& r) { return r.Main() * 100; }, "", "#,##0.##", "%"},
    {"positivepercent", [](const Reading& r) { return r.Main() * 100; }, "+", "#,##0.##", "%"},
    {"negativepercent", [](const Reading& r) { return r.Main() * 100; }, "-", "#,##0.##", "%"},
    {"percentextra",
     {},
     "",
     "#,##0.##",
     "%",
     false,
     "D",
     [](const Reading& r) { return int64_t(WholePer(int64_t(r.Raw()) * 100, r.RawExtra())); }},
    {"attackDuration", [](const Reading& r) { return r.Main(); }, "", "F1", "", true},
    {"duration", [](const Reading& r) { return Per(r.Main(), r.speed); }, "", "#,##0.##", "", true},
    {"durationdivextra", [](const Reading& r) { return Per(Per(r.Main(), r.Extra()), r.speed); }, "", "#,##0.##", "",
     true},
    {"decay", [](const Reading& r) { return Per(float(r.table.At("maxHealth", r.level)), float(r.Raw())); }, "",
     "#,##0", "", true},
    {"regen", [](const Reading& r) { return r.Main() * r.speed; }, "+", "#,##0", "/", true},
    {"managain", [](const Reading& r) { return r.Main() * r.speed; }, "+", "#,##0.###", "/", true},
    {"persecdivextra", [](const Reading& r) { return Per(float(WholePer(r.Raw(), r.RawExtra())), r.speed); }, "",
     "#,##0.##", "/", true},
    {"persecmultiextra", [](const Reading& r) { return Per(r.Main(), r.speed * r.Extra()); }, "", "#,##0", "/", true},
    {"persecpercent", [](const Reading& r) { return r.Main() * 100; }, "+", "#,##0", "%/", true},
};

std::string Written(const Kind& kind, FormatValue value) {
  const std::string text = std::string(kind.before) + kit::Number(value, kind.number) + std::string(kind.after);
  // Must come before the test of `seconds`, which the rates set too: a "regen" of 12 at normal
  // speed becomes "+12/s" and not a localised duration.
  if (kind.after.ends_with('/')) return text + "s";  // per second, in every language
  return kind.seconds ? Localised("CountdownSeconds", text) : text;
}

std::string SpeedText(int speed) {
  return Localised(speed < 4100   ? "CardInfo_Move_Slow"
                   : speed < 6900 ? "CardInfo_Move_Normal"
                   : speed < 9500 ? "CardInfo_Move_Fast"
                                  : "CardInfo_Move_VeryFast");
}

void FillRow(StatDisplayDetail& row, const Kind& kind, const Reading& now, bool mayGrow) {
  const auto list = now.table.find(now.main);
  Reading next = now;
  ++next.level;
  // Only the main stat decides whether there is a next level. A list of two values grows at level
  // 0, but not at level 1.
  const bool grows = mayGrow && list != now.table.end() && size_t(next.level) < list->second.size();
  // Generic, so that whole numbers are subtracted and formatted as integers and do not pass
  // through a float.
  const auto write = [&](auto value) {
    const auto current = value(now);
    row.value = Written(kind, current);
    if (!grows) return;
    row.upgrade = kit::Number(value(next) - current, kind.gain);
    // The formatted text is tested, not the number: a gain of 0.001 is rounded to "0" and would
    // promise an upgrade that nobody can see.
    if (row.upgrade.find_first_of("123456789") == std::string::npos) row.upgrade.clear();  // too small to be shown
  };
  kind.whole ? write(kind.whole) : write(kind.value);
}

}  // namespace

void InfoGenerator::ProcessStatRule(StatDisplay& stats, const BattleRuleset& battleRuleset, std::string_view key,
                                    std::string_view format, const CardRule& battleRule, const UnitRule* unitRule,
                                    int level) {
  // The key is the stat to read, then optionally the icon's key, then the title. With two names
  // the second serves as both: "millihealthRemovedPerSecond;lifetime" reads the first, and takes
  // its icon and title from "lifetime".
  const std::vector<std::string_view> names = Split(key, 3), options = Split(format);
  StatDisplayDetail row;
  row.key = names.size() > 1 ? names[1] : names[0];
  row.title = Localised(names.back());

  bool ofUnit = false, aside = false, mayGrow = true;
  std::string_view extra;
  // Flags may come in any order. A word that is not a flag names the extra stat, and the last such
  // word counts.
  for (size_t i = 1; i < options.size(); ++i) {
    if (options[i] == "u")
      ofUnit = true;
    else if (options[i] == "button")
      row.displayPopupButton = true;
    else if (options[i] == "popup")
      aside = true;
    else if (options[i] == "noupgrade")
      mayGrow = false;
    else
      extra = options[i];
  }
  // Must precede the Reading, which dereferences the unit. A rule without "u" works for a card
  // that summons nothing.
  if (ofUnit && !unitRule) throw std::runtime_error("no unit to show the " + std::string(names[0]) + " of");
  const Reading now{ofUnit ? unitRule->Stats : battleRule.Stats, names[0], extra, level,
                    float(battleRuleset.MatchRuleset.GameSpeedMultiplier) / 1000};

  // The speed is a word chosen from the raw value: 4099 is slow and 4100 normal. It never has an
  // upgrade.
  if (options[0] == "movementSpeed") {
    row.value = SpeedText(now.Raw());
  } else {
    const Kind* kind = nullptr;
    for (const Kind& known : Kinds)
      if (known.name == options[0]) kind = &known;
    // A format that is not in the table is the key of a fixed text, shown in place of a number.
    kind ? FillRow(row, *kind, now, mayGrow) : void(row.value = Localised(options[0]));
  }
  (aside ? stats.popupStats : stats.stats).push_back(std::move(row));
}

StatDisplay InfoGenerator::GetCardStats(const BattleRuleset& battleRuleset, const MetaCardRule& metaRule,
                                        const CardRule& battleRule, int level) {
  StatDisplay display;
  const UnitRule* unit = battleRuleset.GetUnitRule(battleRule.SpawnsUnit);
  // The order of the rules matters: a changed unit or level holds for the rules after it, and
  // added levels accumulate. At level 3, an "addLevel" of 2 makes the following rows read level 5,
  // while earlier rows keep level 3.
  for (const StatDisplayRule& rule : metaRule.Stats) {
    if (rule.Stat == "switchUnit")
      unit = battleRuleset.GetUnitRule(WholeNumber(rule.Format));
    else if (rule.Stat == "addLevel")
      level += WholeNumber(rule.Format);
    else if (rule.Stat == "popupUnit")
      display.unitId = WholeNumber(rule.Format);
    else
      ProcessStatRule(display, battleRuleset, rule.Stat, rule.Format, battleRule, unit, level);
  }
  return display;
}

int InfoGenerator::ValueOf(const UnitRule* unit, std::string_view key, int level) {
  if (!unit) return 0;
  const auto values = unit->Stats.find(key);
  return values == unit->Stats.end() ? 0 : ValueAt(values->second, level);
}
