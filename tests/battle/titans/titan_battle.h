// A small battle with the real rules and all abilities.
#pragma once

#include "battle/spells/spells.h"
#include "battle/titans/special_abilities.h"
#include "core/assets.h"
#include "core/files.h"
#include "shared_data/json.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {

// A battle with the real rules, which tests can change, and additional passive units.
class TitanBattle : public SmallBattle {
 public:
  // AddPost defines a unit for each of these ids in the constructor, so every battle starts with
  // all four kinds available to the tests.
  static constexpr int Post = 900, FlyingPost = 901, House = 902, TitanPost = 903;

  // The rule file is read once per process, and each battle takes its own copy, so a change made
  // by one test does not reach the next. The posts come last, because the assignment replaces the
  // whole rule set.
  TitanBattle() {
    AddSpells(context.extensions);
    AddSpecialAbilities(context.extensions);
    static const BattleRuleset real = *Read<BattleRuleset>(ReadFile(AssetPath("rules/battle.json")).value());
    rules = real;
    AddPost(Post, {});
    AddPost(FlyingPost, {{"isFlying", 1}});
    AddPost(House, {{"isBuilding", 1}, {"radius", 1200}});
    AddPost(TitanPost, {{"isTitan", 1}, {"radius", 2900}});
  }

  // Replaces the whole list of values of one stat, and creates the stat if the unit has none. An
  // id without a rule changes nothing.
  void Change(int unitId, std::string_view key, std::vector<int> values) {
    for (UnitRule& rule : rules.Units)
      if (rule.UnitId == unitId) rule.Stats[std::string(key)] = std::move(values);
  }

  // Returns the text of the exception that the unit factory throws, or an empty string if the unit
  // could be spawned.
  std::string Refusal(int unitId) {
    try {
      context.unitFactory->GetUnitStatForSpawn(unitId, 0, 0, 0);
      return "";
    } catch (const std::exception& fault) {
      return fault.what();
    }
  }

 private:
  // The health set here overrides one that the caller passes.
  void AddPost(int unitId, std::map<std::string, int> changes) {
    changes["maxHealth"] = 100000000;
    UnitComponents& components = AddUnit(unitId, changes);
    components.Move = "None";
    components.Attack = "None";
  }
};

}  // namespace battle
