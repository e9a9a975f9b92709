// The rules of a battle: one for each card, unit, rune and kingdom, and those of the match. It is complete once
// FillOutRuleStats has run; after that it is read-only and shared by all battles that use it.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/enums.h"
#include "shared_data/rules/match_ruleset.h"

// Values by key and level. Levels count from 0; times are in milliseconds, most other values in thousandths.
class StatTable : public std::map<std::string, std::vector<int>, std::less<>> {
 public:
  bool Has(std::string_view key) const { return find(key) != end(); }
  int At(std::string_view key, int level) const;  // raises an error that names the key if there is no such value
  int Or(std::string_view key, int level, int otherwise) const { return Has(key) ? At(key, level) : otherwise; }

  // Lists of one value get as many as the longest list, at least so many; but all of them no more than there is room
  // for.
  void Fill(size_t levels, size_t& room);
  void Collapse();  // lists of equal values keep one
};

struct CardRule {
  int CardId = 0;
  ::Rarity Rarity = {};
  int ManaCost = 0;  // whole mana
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

// Keywords for the behaviours of units. Unknown ones mean the default behaviour.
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
  int Mana = 0;  // thousandths: given back when unsummoned, and left as a soul
  OrNull<UnitComponents> Components;
  OrNull<StatTable> Stats;

  static constexpr auto Fields = FieldList(
      Field("UnitId", &UnitRule::UnitId), Field("SpawnsUnit", &UnitRule::SpawnsUnit), Field("Mana", &UnitRule::Mana),
      Field("Components", &UnitRule::Components), Field("Stats", &UnitRule::Stats));
};

struct RuneRule {
  int RuneId = 0;
  int ManaCost = 0;  // whole mana
  OrNull<StatTable> Stats;

  static constexpr auto Fields = FieldList(Field("RuneId", &RuneRule::RuneId), Field("ManaCost", &RuneRule::ManaCost),
                                           Field("Stats", &RuneRule::Stats));
};

struct KingdomRule {
  ::KingdomId KingdomId = {};
  OrNull<std::map<std::string, int, std::less<>>> Stats;
  int Stat(std::string_view key) const;  // 0 if the kingdom has none

  static constexpr auto Fields =
      FieldList(Field("KingdomId", &KingdomRule::KingdomId), Field("Stats", &KingdomRule::Stats));
};

struct BattleRuleset {
  OrNull<std::string> RulesetVersion;
  OrNull<std::vector<CardRule>> Cards;
  OrNull<std::vector<UnitRule>> Units;
  OrNull<std::vector<RuneRule>> Runes;
  OrNull<std::deque<KingdomRule>> Kingdoms;  // may grow while others hold a rule of it
  OrNull<::MatchRuleset> MatchRuleset;

  // The first rule with the id, or null.
  const CardRule* GetCardRule(int cardId) const;
  const UnitRule* GetUnitRule(int unitId) const;
  const RuneRule* GetRuneRule(int runeId) const;
  const KingdomRule* GetKingdomRule(int kingdomId);  // one without a rule gets an empty one; null for MAX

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
