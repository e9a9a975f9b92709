// A small battle with real spells and effects.
#pragma once

#include <deque>

#include "battle/spells/spells.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {

class SpellBattle : public SmallBattle {
 public:
  static constexpr int Post = 70, TitanPost = 71, House = 72;  // these do not move or attack

  SpellBattle() {
    AddSpells(context.extensions);
    // The tests cast spells directly, so the cards in hand do not matter.
    for (PlayerProfile& profile : context.playerProfiles)
      profile.ActiveDeck.SpellCards = std::vector<PublicCard>(4, {Troop, 0});
    AddPost(Post);
    AddPost(TitanPost, {{"isTitan", 1}});
    AddPost(House, {{"isBuilding", 1}});
  }

  void AddPost(int unitId, std::map<std::string, int> changes = {}) {
    changes.insert({"maxHealth", 1000000});
    UnitComponents& components = AddUnit(unitId, changes);
    components.Move = "None";
    components.Attack = "None";
  }

  // Affects all units within a radius of 5000, unless changed.
  const CardStat& MakeCard(int cardId, const std::map<std::string, int>& changes, int player = 0) {
    CardRule& rule = cards.emplace_back();
    rule.CardId = cardId;
    rule.SpawnsUnit = summonedUnit;
    std::map<std::string, int> stats = {{"effectDuration", 1000}, {"spellRadius", 5000},    {"canTargetBuildings", 1},
                                        {"canTargetTroops", 1},   {"canTargetTitans", 1},   {"canTargetAllies", 1},
                                        {"canTargetEnemies", 1},  {"affectsFlyingUnits", 1}};
    for (const auto& [key, value] : changes) stats[key] = value;
    for (const auto& [key, value] : stats) rule.Stats[key] = {value};
    return *context.extensions.spellCards->MakeCardStat(context, rule, player, 0);
  }
  // The spell takes effect in the next frame.
  void Cast(int cardId, Vector2Fixed position, const std::map<std::string, int>& stats, int player = 0) {
    MakeCard(cardId, stats, player).Play(context, position);
  }

  void CastSummoning(int cardId, int unitId, Vector2Fixed position, const std::map<std::string, int>& stats) {
    summonedUnit = unitId;
    Cast(cardId, position, stats);
  }

  int draws() const { return context.randomSystem.peek_state(); }

 private:
  std::deque<CardRule> cards;
  int summonedUnit = 0;
};

inline int64_t Life(const Unit& unit) { return unit.unitLife->currentLife(); }

}  // namespace battle
