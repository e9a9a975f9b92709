// The rules of a battle: those for each card, unit, rune and kingdom, and the general ones. They are complete once
// FillOutRuleStats has run. After that they are read-only and shared by all battles.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/enums.h"
#include "shared_data/rules/match_ruleset.h"

// Values by key and level. Levels start at 0. Times are in milliseconds, most other values in thousandths.
class StatTable : public std::map<std::string, std::vector<int>, std::less<>> {
 public:
  bool Has(std::string_view key) const { return find(key) != end(); }
  int At(std::string_view key, int level) const;  // raises an error that names the key if there is no such value
  int Or(std::string_view key, int level, int otherwise) const { return Has(key) ? At(key, level) : otherwise; }

  // Extends lists with a single value to the length of the longest list, or to `levels` if that is more. `room` limits
  // the total number of values, and is reduced by those used.
  void Fill(size_t levels, size_t& room);
  void Collapse();  // reduces lists of equal values to one value
};

struct CardRule {
  int CardId = 0;
  ::Rarity Rarity = {};
  int ManaCost = 0;  // in whole mana
  int SpawnsUnit = 0;
  ::CardType CardType = {};
  CardStyle Style = {};
  CardBounds Bounds = {};
  OrNull<StatTable> Stats;

  static constexpr auto Fields = FieldList(
      Field("CardId", &CardRule::CardId), Field("Rarity", &CardRule::Rarity), Field("ManaCost", &CardRule::ManaCost),
      Field("SpawnsUnit", &CardRule::SpawnsUnit), Field("CardType", &CardRule::CardType),
      Field("Style", &CardRule::Style), Field("Bounds", &CardRule::Bounds), Field("Stats", &CardRule::Stats));
};

// Keywords for the behaviours of units. Unknown keywords select the default behaviour.
struct UnitComponents {
  OrNull<std::string> Life, Death, Target, Move, Attack, Damage, Face, Spawn, Special;

  static constexpr auto Fields =
      FieldList(Field("Life", &UnitComponents::Life), Field("Death", &UnitComponents::Death),
                Field("Target", &UnitComponents::Target), Field("Move", &UnitComponents::Move),
                Field("Attack", &UnitComponents::Attack), Field("Damage", &UnitComponents::Damage),
                Field("Face", &UnitComponents::Face), Field("Spawn", &UnitComponents::Spawn),
                Field("Special", &UnitComponents::Special));
};

struct UnitRule {
  int UnitId = 0;
  int SpawnsUnit = 0;
  int Mana = 0;  // in thousandths; refunded when the unit is unsummoned, and the value of its soul
  OrNull<UnitComponents> Components;
  OrNull<StatTable> Stats;

  static constexpr auto Fields = FieldList(
      Field("UnitId", &UnitRule::UnitId), Field("SpawnsUnit", &UnitRule::SpawnsUnit), Field("Mana", &UnitRule::Mana),
      Field("Components", &UnitRule::Components), Field("Stats", &UnitRule::Stats));
};

struct RuneRule {
  int RuneId = 0;
  int ManaCost = 0;  // in whole mana
  OrNull<StatTable> Stats;

  static constexpr auto Fields = FieldList(Field("RuneId", &RuneRule::RuneId), Field("ManaCost", &RuneRule::ManaCost),
                                           Field("Stats", &RuneRule::Stats));
};

struct KingdomRule {
  ::KingdomId KingdomId = {};
  OrNull<std::map<std::string, int, std::less<>>> Stats;
  int Stat(std::string_view key) const;  // 0 if the kingdom has no such value

  static constexpr auto Fields =
      FieldList(Field("KingdomId", &KingdomRule::KingdomId), Field("Stats", &KingdomRule::Stats));
};

struct BattleRuleset {
  OrNull<std::string> RulesetVersion;
  OrNull<std::vector<CardRule>> Cards;
  OrNull<std::vector<UnitRule>> Units;
  OrNull<std::vector<RuneRule>> Runes;
  OrNull<std::deque<KingdomRule>> Kingdoms;  // a deque, so that pointers to rules stay valid when it grows
  OrNull<::MatchRuleset> MatchRuleset;

  // These return the first rule with the id, or null.
  const CardRule* GetCardRule(int cardId) const;
  const UnitRule* GetUnitRule(int unitId) const;
  const RuneRule* GetRuneRule(int runeId) const;
  const KingdomRule* GetKingdomRule(int kingdomId);  // creates an empty rule if there is none; null for MAX

  void FillOutRuleStats();
  void CollapseRuleStats();
  CardRule& CreateCardRule(int cardId);
  UnitRule& CreateUnitRule(int unitId);
  RuneRule& CreateRuneRule(int runeId);
  std::string ToString() const;

  static constexpr auto Fields =
      FieldList(Field("RulesetVersion", &BattleRuleset::RulesetVersion), Field("Cards", &BattleRuleset::Cards),
                Field("Units", &BattleRuleset::Units), Field("Runes", &BattleRuleset::Runes),
                Field("Kingdoms", &BattleRuleset::Kingdoms), Field("MatchRuleset", &BattleRuleset::MatchRuleset));
};
