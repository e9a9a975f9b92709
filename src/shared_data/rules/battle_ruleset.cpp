/*
 * Finds battle rules by id, and expands or compacts their tables of values per level.
 * FillOutRuleStats passes one shared budget through every table, cards first, then units, then
 * runes. Rules that are created here start with an empty table, so their values must be added
 * before the tables are filled.
 */
#include "shared_data/rules/battle_ruleset.h"

#include <algorithm>
#include <stdexcept>

#include "shared_data/json.h"
#include "shared_data/rules/find.h"

namespace {
template <class List, class Record, class Id>
Record& NewRule(List& rules, Id Record::*id, Id value) {
  Record& rule = Append(rules, id, value);
  rule.Stats = Empty;
  return rule;
}
}  // namespace

int StatTable::At(std::string_view key, int level) const {
  const auto found = find(key);
  if (found != end() && level >= 0 && size_t(level) < found->second.size()) return found->second[size_t(level)];
  throw std::out_of_range("No stat \"" + std::string(key) + "\" at level " + std::to_string(level));
}

// `levels` must be at least 1, as the clamp below needs a lower bound that is not above the upper
// one. Lists with several values keep their length, so `At` still raises an error beyond their
// end.
void StatTable::Fill(size_t levels, size_t& room) {
  for (const auto& [key, values] : *this) levels = std::max(levels, values.size());
  // Shares the remaining room among the keys: 20 keys with room for 5000 values get at most 250
  // levels each. Once the room is used up, tables get one level, which leaves single values as
  // they are.
  levels = std::clamp<size_t>(room / std::max<size_t>(size(), 1), 1, levels);
  // The subtraction is limited because `room` is unsigned and would wrap around if even one level
  // per key did not fit.
  room -= std::min(room, levels * size());
  for (auto& [key, values] : *this)
    if (values.size() == 1) values.resize(levels, values[0]);
}

// Finding no unequal neighbours means that all values are equal: 5, 5, 5 becomes 5, while 5, 5, 6
// stays. Empty lists are left out, since resizing would give them a value of 0.
void StatTable::Collapse() {
  for (auto& [key, values] : *this)
    if (std::adjacent_find(values.begin(), values.end(), std::not_equal_to()) == values.end() && !values.empty())
      values.resize(1);
}

int KingdomRule::Stat(std::string_view key) const {
  const auto found = Stats.find(key);
  return found == Stats.end() ? 0 : found->second;
}

const CardRule* BattleRuleset::GetCardRule(int cardId) const { return FindBy(Cards, &CardRule::CardId, cardId); }
const UnitRule* BattleRuleset::GetUnitRule(int unitId) const { return FindBy(Units, &UnitRule::UnitId, unitId); }
const RuneRule* BattleRuleset::GetRuneRule(int runeId) const { return FindBy(Runes, &RuneRule::RuneId, runeId); }

// A missing kingdom is added once; later calls find that same rule.
const KingdomRule* BattleRuleset::GetKingdomRule(int kingdomId) {
  const auto id = KingdomId(kingdomId);
  if (id == KingdomId::MAX) return nullptr;
  if (const KingdomRule* rule = FindBy(Kingdoms, &KingdomRule::KingdomId, id)) return rule;
  return &NewRule(Kingdoms, &KingdomRule::KingdomId, id);
}

void BattleRuleset::FillOutRuleStats() {
  // Far more than the game needs, but little enough for the memory of a phone.
  constexpr int MostLevels = 1000;
  // Counts values, not bytes: at four bytes each, this is about 40 MB for all tables together.
  size_t room = 10'000'000;
  const auto levels = size_t(std::clamp(MatchRuleset.ExpandRulesToLevel, 1, MostLevels));
  const auto runeLevels = size_t(std::clamp(MatchRuleset.RuneLevels, 1, MostLevels));
  for (CardRule& rule : Cards) rule.Stats.Fill(levels, room);
  for (UnitRule& rule : Units) rule.Stats.Fill(levels, room);
  for (RuneRule& rule : Runes) rule.Stats.Fill(runeLevels, room);
}

void BattleRuleset::CollapseRuleStats() {
  for (CardRule& rule : Cards) rule.Stats.Collapse();
  for (UnitRule& rule : Units) rule.Stats.Collapse();
  for (RuneRule& rule : Runes) rule.Stats.Collapse();
}

// The reference points into a vector, so use it before adding another card rule, which may move
// them all. The same goes for units and runes.
CardRule& BattleRuleset::CreateCardRule(int cardId) { return NewRule(Cards, &CardRule::CardId, cardId); }
UnitRule& BattleRuleset::CreateUnitRule(int unitId) { return NewRule(Units, &UnitRule::UnitId, unitId); }
RuneRule& BattleRuleset::CreateRuneRule(int runeId) { return NewRule(Runes, &RuneRule::RuneId, runeId); }

std::string BattleRuleset::ToString() const { return WriteJson(*this); }
