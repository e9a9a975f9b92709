// A battle with minimal rules. Extensions from other rooms are replaced by mocks that record all calls.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <sstream>
#include <string>

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/turn_drivers.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

// One object plays all five extensions and the network messenger. Calls of interest are appended
// to one string in the order they arrive, so a test can compare both order and arguments with a
// literal such as "rune 1 4 3;". Most effects leave out the unit they were called for; Frighten
// and Petrify record its number.
class StandIns final : public IUnitEffects,
                       public ISpecialAbilities,
                       public ISpellCards,
                       public IKingdomBonuses,
                       public IGameRuneImplementation,
                       public INetworkMessenger {
 public:
  std::string calls;  // the calls since the last TakeCalls()
  // Tests set this to choose the answer of HasSpellImmunity, which applies to all units alike.
  bool spellImmunity = false;
  // The simulation hash of each command handed over for confirmation, in order of sending.
  std::vector<uint64_t> sentHashes;

  void Burn(Unit&, int64_t duration, int64_t tick, int64_t damage) override { Tell("burn", duration, tick, damage); }
  void Corrupt(Unit&, int64_t duration, int64_t tick, int64_t damage, int64_t healing) override {
    Tell("corrupt", duration, tick, damage, healing);
  }
  // The picture is recorded as its number.
  void DamageOverTime(Unit&, UnitEffectId picture, int64_t duration, int64_t tick, int64_t damage) override {
    Tell("hurt", static_cast<int>(picture), duration, tick, damage);
  }
  void Frighten(Unit& unit, int64_t duration) override { Tell("frighten", unit.GetUnitNumber(), duration); }
  void Freeze(Unit&, int64_t duration) override { Tell("freeze", duration); }
  void Petrify(Unit& unit, int64_t duration) override { Tell("petrify", unit.GetUnitNumber(), duration); }
  // The second argument is left out of the record.
  void PushAtSpawn(Unit&, int64_t, int duration, Vector2Fixed vector) override {
    Tell("push", duration, vector.X, vector.Y);
  }
  bool HasSpellImmunity(const Unit&) const override { return spellImmunity; }
  // Units without a keyword for the component leave no trace, which keeps the record short.
  void AddBuiltEffects(Unit&, UnitComponent, std::string_view keyword) override {
    if (!keyword.empty()) Tell("born", keyword);
  }

  void CreateUnitSpecialStat(GameSimulationContext&, UnitStats&, const UnitRule&) override {}
  void CreateUnitSpecial(Unit&, const UnitRule&, UnitStats&) override {}
  // Healers get the ordinary search for the nearest enemy here, so they do not look for friends to
  // heal.
  IFindTarget* CreateHealerFinder(Unit& unit) override { return unit.context->Make<FindNearestEnemy>(); }

  // Returns nullptr for a card that spawns a unit, such as Troop. Other cards become a
  // RecordedSpell, whose only effect is an entry in calls.
  CardStat* MakeCardStat(GameSimulationContext& context, const CardRule& rule, int player, int level) override {
    return rule.SpawnsUnit ? nullptr : context.Make<RecordedSpell>(*this, rule, player, level);
  }

  class NoBonus final : public IKingdomBonus {
   public:
    void TryAddBonusToUnit(Unit&) override {}
    void ExtendKingdomBonus(int) override {}
    void CancelKingdomBonusForTutorial() override {}
  };
  IKingdomBonus* CreateKingdomBonusHandler(GameSimulationContext& context, int, int) override {
    return context.Make<NoBonus>();
  }

  void InitializeForRune(GameSimulationContext&, int, int, int) override {}
  // The call is recorded before the answer is given, so a rune that is refused, with an id of 23
  // or more, appears in calls as well.
  bool ActivateRune(GameSimulationContext&, int player, int runeId, int level) override {
    Tell("rune", player, runeId, level);
    return runeId < 23;
  }

  int localPlayerIndex() const override { return 0; }
  // Keeps the hash and confirms nothing; a test that needs a confirmation has to give it itself.
  void AskPlayersToConfirmCommand(int, const std::shared_ptr<LockstepCommand>& command) override {
    sentHashes.push_back(command->simulationHashValue);
  }
  void NotifyPlayersOfConfirmation(int) override {}
  void SendEmoteMessage(int, int) override {}

  // Empties the record while returning it, so each check sees just the calls made since the
  // previous one.
  std::string TakeCalls() { return std::exchange(calls, {}); }

 private:
  // Play is const, so the record is written through the reference to the StandIns object, which
  // must outlive the card.
  struct RecordedSpell final : CardStat {
    RecordedSpell(StandIns& standIns, const CardRule& rule, int player, int level)
        : CardStat(rule, player, level), standIns(standIns) {}
    void Play(GameSimulationContext&, Vector2Fixed position) const override {
      standIns.Tell("cast", cardId, playerIndex, position.X, position.Y);
    }
    StandIns& standIns;
  };

  // Joins the words with blanks and turns the last blank into a semicolon: Tell("freeze", 500)
  // adds "freeze 500;". It needs at least one word, as otherwise there would be no blank to
  // replace.
  template <class... Words>
  void Tell(const Words&... words) {
    std::ostringstream line;
    ((line << words << ' '), ...);
    calls += line.str();
    calls.back() = ';';
  }
};

// Builds a complete rule from the footman's values. An entry in changes replaces the value of that
// name or adds a new one, such as isTower. Each stat gets a list with one value, for level 0;
// FillOutRuleStats in Start extends the lists to higher levels.
inline UnitRule FootmanRule(int unitId, const std::map<std::string, int>& changes = {}) {
  UnitRule rule;
  rule.UnitId = unitId;
  // The three damage values differ, so the health lost tells which of them was applied.
  std::map<std::string, int> stats = {{"radius", 500},
                                      {"isFlying", 0},
                                      {"maxHealth", 100000},
                                      {"isBuilding", 0},
                                      {"isTitan", 0},
                                      {"canAttackFlying", 0},
                                      {"targetSearchRadius", 20000},
                                      {"avoidancePriority", 10},
                                      {"movementSpeed", 2000},
                                      {"stopMovementDuration", 0},
                                      {"attackRange", 1000},
                                      {"attackDuration", 1000},
                                      {"durationUntilDamage", 300},
                                      {"turnSpeed", 360000},
                                      {"damage", 10000},
                                      {"damageVsBuilding", 5000},
                                      {"damageVsTitan", 7000},
                                      {"splashRadius", 0}};
  for (const auto& [key, value] : changes) stats[key] = value;
  for (const auto& [key, value] : stats) rule.Stats[key] = {value};
  return rule;
}

// Use it in this order: construct it, change rules, profiles or units, call Start, then Spawn and
// Run. The context holds pointers to members of this object, and the completion callback captures
// this, so a battle must stay where it was created.
class SmallBattle {
 public:
  static constexpr int Castle = 21, Tower = 20, Footman = 5, Troop = 1, Spell = 14;  // Troop and Spell are cards

  // Declared before the context, like the rules, so that both are destroyed after the context that
  // points to them.
  StandIns standIns;
  BattleRuleset rules;
  GameSimulationContext context;
  int completions = 0;

  SmallBattle() {
    // Values are chosen for easy sums: 400 mana thousandths per second make 20 per frame, and the
    // starting 5000 pay for 5 mana. Tests overwrite single fields before Start.
    rules.MatchRuleset = MatchRuleset{.MilliManaPerSecond = 400,
                                      .StartingMillimana = 5000,
                                      .ManaTowerMillimanaPerSecond = 130,
                                      .EndGameStartTime = 120000,
                                      .ClientCommandFutureTarget = 500,
                                      .TimeLimit = 180000,
                                      .OvertimeTimeLimit = 60000,
                                      .MaxEndGameSpeed = 600,
                                      .FieldSpawnMaximumX = 9000,
                                      .FieldSpawnMaximumZByTowerCount = {50000, 30000, 18000},
                                      .TowerDestroyedManaBoost = {3, 1},
                                      .TowerUnit = Tower,
                                      .CastleUnit = Castle,
                                      .ExpandRulesToLevel = 20,
                                      .RuneLevels = 5,
                                      .EndRunePlayableTime = 180000};
    AddUnit(Footman);
    // Buildings are footmen with a few stats changed, so they keep his remaining values, including
    // an attack and a movementSpeed.
    AddUnit(Tower, {{"isBuilding", 1}, {"isTower", 1}, {"radius", 1500}}).Move = "None";
    AddUnit(Castle, {{"isBuilding", 1}, {"isCastle", 1}, {"radius", 4500}}).Move = "None";
    CardRule& troop = rules.CreateCardRule(Troop);
    troop.ManaCost = 2;
    troop.SpawnsUnit = Footman;
    troop.Stats["spawnCount"] = {3};
    troop.Stats["spawnPattern"] = {3};
    CardRule& spell = rules.CreateCardRule(Spell);
    spell.ManaCost = 3;
    spell.Bounds = CardBounds::TowerLimited;
    // Both players get the same deck, one Troop and four Spell cards at level 0, and no rune is
    // chosen here.
    for (PlayerProfile& profile : context.playerProfiles) {
      PublicDeck deck;
      deck.TroopCards = std::vector<PublicCard>{{Troop, 0}};
      deck.SpellCards = std::vector<PublicCard>(4, {Spell, 0});
      profile.ActiveDeck = deck;
    }
    // The same object fills all five places, each seen through a different interface.
    context.extensions = {&standIns, &standIns, &standIns, &standIns, &standIns};
    context.ruleset = &rules;
  }

  // Returns the unit's keywords for further changes. Use the reference at once, since adding
  // another unit may move the stored rules.
  UnitComponents& AddUnit(int unitId, const std::map<std::string, int>& changes = {}) {
    rules.Units.push_back(FootmanRule(unitId, changes));
    return rules.Units.back().Components;
  }

  // Gives write access to a rule that is already in the list; unitId must have been added before,
  // because the result of the lookup is dereferenced directly. Changes belong before Start.
  UnitRule& Rule(int unitId) { return const_cast<UnitRule&>(*rules.GetUnitRule(unitId)); }

  // The stat lists are filled out first because creating the castles and towers reads them.
  // Exceptions from unusable rules pass through to the caller. The fixed seed makes battles
  // repeatable.
  SmallBattle& Start(int playerCount = 2) {
    rules.FillOutRuleStats();
    context.InitializeSimulationContext(
        {.networkMessenger = &standIns, .playerCount = playerCount, .randomSeed = 7, .battleCompletedAction = [this] {
           ++completions;
         }});
    context.CreateCastlesAndTowers();
    context.StartGame();
    // Drops what was recorded while the battle was set up, so tests see only their own calls.
    standIns.TakeCalls();
    return *this;
  }

  void Run(int frames) {
    for (int i = 0; i < frames; ++i) context.lockstepSimulation->SimulateOneFrame();
  }

  // Spawns a unit that is in play immediately, with the values of its rule at level 0.
  Unit& Spawn(int player, int unitId, Vector2Fixed position) {
    UnitStats& stats = context.unitFactory->GetUnitStatForSpawn(unitId, player, 0, 0);
    // Unrestricted means that the position is taken as given, even outside the field; the first
    // frame then moves the unit back within the bounds.
    Unit& unit = context.unitFactory->SpawnUnitOnFieldUnrestricted(player, stats, position);
    unit.doAvoidance = true;
    return unit;
  }
};

}  // namespace battle
