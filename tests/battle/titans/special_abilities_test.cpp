/*
 * Checks the abilities of single units, and the refusal of invalid rules, in a TitanBattle. Many
 * tests attach a Notices to a unit, which turns the calls to its visualizer into words such as
 * "hit0 ", and then compare or search the text that Take returns. Rule changes go in before the
 * unit is spawned and a Notices is attached after it, so whatever happens in between is not
 * recorded. Other tests look at health, damage multipliers or attack phases.
 */
#include "battle/titans/special_abilities.h"

#include "battle/titans/anti_air_building.h"
#include "battle/titans/monkey_king.h"
#include "battle/titans/warlock.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "tests/battle/titans/titan_battle.h"

namespace battle {
namespace {

// Records the notifications from a unit's attacks.
class Notices final : public IUnitVisualizer {
 public:
  // The unit keeps the address of this object, so a Notices must not move. Tests with several of
  // them use a std::deque, whose emplace_back leaves earlier elements in place.
  explicit Notices(Unit& unit) { unit.unitVisualizer = this; }
  void AttackStarted(int index, IUnitVisualizer*) override { Tell("start", index); }
  void AttackHitTarget(int index, IUnitVisualizer*) override { Tell("hit", index); }
  void AttackInterrupted(int index) override { Tell("break", index); }
  void SetAnimationMode(int mode) override { Tell("mode", mode); }
  // Adding the flags gives the number of living heads, 0 to 2, but not which one lives.
  void UpdateHeadLivelyness(bool first, bool second) override { Tell("heads", first + second); }
  // Empties the record, so each call returns only what came since the previous one.
  std::string Take() { return std::exchange(words, {}); }

 private:
  void Tell(const char* what, int index) { words += what + std::to_string(index) + ' '; }
  std::string words;
};

TEST(SpecialAbilities, FightsAreDeterministic) {
  const auto fight = [] {
    TitanBattle battle;
    battle.Start();
    for (const UnitRule& rule : battle.rules.Units)
      for (int player : {0, 1}) {
        if (rule.Stats.Or("isCastle", 0, 0)) continue;
        // Needed by units that are reborn as another one.
        battle.context.unitFactory->AddUnitStat(rule.UnitId, player, 0, 0);
        // X depends on the id alone, which spreads the units while both fights begin alike: id 10
        // stands at 3110 - 8000 = -4890.
        battle.Spawn(player, rule.UnitId, {rule.UnitId * 311 % 16000 - 8000, player == 0 ? -4000 : 4000});
      }
    battle.Run(1200);
    return battle.context.lockstepSimulation->frameHashValue();
  };
  EXPECT_EQ(fight(), fight());
}

TEST(SpecialAbilities, InvalidRulesAreRejected) {
  struct {
    int unitId;
    const char* key;
    // In attackSequences a negative number opens the sequence of that number, and the positive
    // ones after it are its moves. Thus {-1, 1, -3, 1} defines sequences 1 and 3, but no 2.
    std::vector<int> values;
  } cases[] = {
      {UnitId::Hydra, "numberOfAttacks", {2}},
      {UnitId::Healer, "healTargetCount", {0}},
      {UnitId::AntiAirBuilding, "damageTakenMultiplierDecrease", {1001}},
      {UnitId::Warlock, "fireballCount", {1000000}},
      {UnitId::MonkeyKing, "attackSequences", {1, 2}},          // a move outside any sequence
      {UnitId::MonkeyKing, "attackSequences", {-1, 1, -2}},     // a sequence without moves
      {UnitId::MonkeyKing, "attackSequences", {-1, 1, -3, 1}},  // a missing sequence
      {UnitId::MonkeyKing, "attackSequences", {-1, 1, -1, 2}},  // a duplicate sequence
  };
  for (const auto& c : cases) {
    TitanBattle battle;
    battle.Start();
    // Shows that the unchanged rule is accepted, so the later refusal can only stem from the
    // change.
    EXPECT_EQ(battle.Refusal(c.unitId), "");
    battle.Change(c.unitId, c.key, c.values);
    EXPECT_NE(battle.Refusal(c.unitId).find("Unit " + std::to_string(c.unitId)), std::string::npos) << c.key;
  }
  TitanBattle battle;
  // The warlock depends on this card, so a rule set without it is refused although the unit's own
  // rule is intact.
  std::erase_if(battle.Start().rules.Cards, [](const CardRule& rule) { return rule.CardId == CardId::RepulsionStorm; });
  EXPECT_NE(battle.Refusal(UnitId::Warlock).find("Card 80"), std::string::npos);
}

TEST(SpecialAbilities, HydrasAndFireElementalsCannotExplode) {
  TitanBattle battle;
  battle.Start();
  for (const int unitId : {UnitId::Hydra, UnitId::FireElemental}) {
    Unit& unit = battle.Spawn(0, unitId, {0, 0});
    EXPECT_THROW(unit.unitDamage->ApplyDamage(0, unit, nullptr), std::logic_error) << unitId;
  }
}

TEST(Warlock, CastsStrongerSpellsWithEveryLevel) {
  TitanBattle battle;
  battle.Start();
  // Since before starts at 0, level 1 must already deal damage. Up to level 26, a level that
  // merely equals the previous one fails too.
  for (int level = 1, before = 0; level < 27; ++level) {
    const UnitStats& stats = battle.context.unitFactory->GetUnitStatForSpawn(UnitId::Warlock, 0, level, 0);
    // The cast is unchecked and relies on the warlock's titanStat being a WarlockStat.
    const int damage = static_cast<const WarlockStat&>(*stats.titanStat).lightningStats.initialDamage;
    EXPECT_GT(damage, before) << level;
    before = damage;
  }
}

TEST(MonkeyKing, TauntsWhenNoOtherMoveIsUseful) {
  TitanBattle battle;
  battle.Change(UnitId::MonkeyKing, "attackSequences", {-1, 2, 2});  // only heals, but has full health
  Unit& king = battle.Start().Spawn(0, UnitId::MonkeyKing, {0, 0});
  Unit& enemy = battle.Spawn(1, TitanBattle::Post, {0, 9000});
  Notices notices(king);
  const Vector2Fixed before = king.Position;
  while (notices.Take().find("hit2") == std::string::npos) battle.Run(1);
  EXPECT_GT(king.Position.Y, before.Y + 1000);  // towards the enemy
  EXPECT_EQ(king.unitAttack->CurrentTarget(), &enemy);
}

TEST(Hydra, LosesAndRegainsHeadsWithItsHealth) {
  TitanBattle battle;
  Unit& hydra = battle.Start().Spawn(0, UnitId::Hydra, {0, 0});
  Notices notices(hydra);
  // The order matters, as each step starts with the heads that the previous one left. One head is
  // lost at 665 but regained only at 716, and the other returns at 383, not at 382; the gap keeps
  // heads from flickering when health hovers around a limit. The drop from 716 to 100 reports two
  // losses, one after the other.
  struct {
    int life;  // in thousandths
    const char* expected;
  } steps[] = {{666, ""},        {665, "heads1 "}, {500, ""},        {300, "heads0 "},       {382, ""},
               {383, "heads1 "}, {715, ""},        {716, "heads2 "}, {100, "heads1 heads0 "}};
  const int64_t most = hydra.numbers.maxHealth;
  for (const auto& step : steps) {
    // Slightly above the given health, because the hydra may regenerate.
    const int64_t change = most * step.life / 1000 + 1 - hydra.unitLife->currentLife();
    // A negative change is dealt as damage and the heal gets 0. For a positive one this call must
    // leave the health alone, or the rise would count twice: from 300, the step to 382 would end
    // near 464 and bring a head back too early.
    hydra.unitLife->TakeUnresistableDamage(hydra, -change);
    hydra.unitLife->HealDamage(hydra, Max(change, 0));
    battle.Run(2);
    EXPECT_EQ(notices.Take(), step.expected) << step.life;
  }
}

TEST(Boar, StrikesATowerBesideTwoOthers) {
  for (int start = -3000; start <= 3000; start += 1000) {
    TitanBattle battle;
    battle.Start();
    std::deque<Notices> boars;
    for (const int x : {0, -1500, 1500}) boars.emplace_back(battle.Spawn(0, UnitId::Boar, {start + x, 0}));
    battle.Run(300);
    // No enemy is spawned, so the boars can only hit what the battle itself contains. Each of the
    // three needs a hit within 300 frames.
    for (Notices& boar : boars) EXPECT_NE(boar.Take().find("hit"), std::string::npos) << start;
  }
}

TEST(Crowds, StepAsideUntilNearlyAllStrikeTheTower) {
  for (const int unitId : {UnitId::Swordsman, UnitId::Werewolf, UnitId::Minotaur})
    for (const int player : {0, 1}) {
      int idle = 0;
      for (int start = -6000; start <= 6000; start += 2000) {
        TitanBattle battle;
        battle.Start();
        // Towers that cannot fall remain a target for late arrivals, and units that cannot die
        // have no excuse for not striking.
        for (Unit* tower : {battle.context.redForeTowerUnit, battle.context.blueForeTowerUnit})
          tower->unitLife->SetDamageImmune();
        const int ahead = player == 0 ? 1 : -1;
        std::deque<Notices> units;
        for (const int x : {0, -1500, 1500, -3000, 3000}) {
          // The factor turns both coordinates around, so player 1 gets the same formation seen
          // from the other side.
          Unit& unit = battle.Spawn(player, unitId, Vector2Fixed(start + x, 8000) * ahead);
          unit.unitLife->SetDamageImmune();
          units.emplace_back(unit);
        }
        battle.Run(600);
        for (Notices& unit : units) idle += unit.Take().find("hit") == std::string::npos;
      }
      // Seven starts with five units each make 35, of which at most 4 may end without a hit.
      EXPECT_LE(idle, 4) << UnitId::NameOf(unitId) << " of player " << player;
    }
}

TEST(Valkyrie, CanBeStruckFromTheGroundOnceItHasLanded) {
  TitanBattle battle;
  constexpr int Guard = 910;
  // The range of 9000 covers the valkyrie from the start, so distance is not what keeps her unhurt
  // before she lands.
  battle.AddUnit(Guard, {{"maxHealth", 100000000}, {"attackRange", 9000}}).Move = "None";
  Unit& valkyrie = battle.Start().Spawn(0, UnitId::Valkyrie, {0, 0});
  for (const int x : {-2000, 0, 2000}) battle.Spawn(1, Guard, {x, 4000});
  Notices notices(valkyrie);
  while (notices.Take().find("mode1") == std::string::npos) battle.Run(1);
  // Full health, in thousandths, at the moment of mode1 proves that no guard has hurt her until
  // then.
  EXPECT_EQ(valkyrie.unitLife->currentLifeFraction(), 1000);
  battle.Run(40);
  EXPECT_LT(valkyrie.unitLife->currentLifeFraction(), 1000);
}

TEST(Armadillo, DealsNoDamageWhileItRolls) {
  TitanBattle battle;
  // The test sets these components itself, so it does not depend on which ones the rules give the
  // unit. This must precede the spawn.
  for (UnitRule& rule : battle.rules.Units)
    if (rule.UnitId == UnitId::Armadillo) rule.Components.Special = "Armadillo", rule.Components.Move = "ChargeCastle";
  battle.Change(UnitId::Armadillo, "knockbackVelocity", {2000});
  battle.Change(UnitId::Armadillo, "knockbackDuration", {100});
  Unit& roller = battle.Start().Spawn(0, UnitId::Armadillo, {0, 0});
  for (int i = 0; i < 5; ++i) battle.Spawn(1, TitanBattle::Post, {i * 2000 - 4000, 5000});
  Notices notices(roller);
  std::string all;
  for (int i = 0; i < 300; ++i) battle.Run(1), all += notices.Take();
  // Only the beginning is compared: the roll must start and end, as mode1 and mode0, before the
  // first attack starts or hits. Later notices are free.
  EXPECT_EQ(all.find("mode1 mode0 start0 hit0"), 0u) << all;
}

TEST(AntiAirBuilding, ShootsAtFlyersUntilAnotherUnitHitsIt) {
  TitanBattle battle;
  battle.Change(UnitId::AntiAirBuilding, "missileCount", {3});
  battle.Change(UnitId::AntiAirBuilding, "defenseCooldownDuration", {1000});
  Unit& building = battle.Start().Spawn(0, UnitId::AntiAirBuilding, {0, 0});
  Unit& flyer = battle.Spawn(1, TitanBattle::FlyingPost, {0, 2000});
  Unit& walker = battle.Spawn(1, TitanBattle::Post, {0, -2000});
  Notices notices(building);
  // Stops after the first frame that brings the wanted word, and returns everything up to the end
  // of that frame. After 400 frames it gives up and returns what it has, so the comparison fails
  // with a readable text.
  const auto runUntil = [&](const std::string& wanted) {
    std::string all;
    for (int frame = 0; frame < 400 && all.find(wanted) == std::string::npos; ++frame) {
      battle.Run(1);
      all += notices.Take();
    }
    return all;
  };
  const int64_t taken = building.unitLife->currentDamageMultiplier();
  // The run ends with the first frame that contains a hit, so all four notices come in the same
  // frame.
  EXPECT_EQ(runUntil("hit"), "hit0 hit0 hit0 hit0 ");  // one for each missile, and one for the volley
  SimpleDamage::ApplyDamageBasedOnTargetType(flyer, building);
  EXPECT_EQ(notices.Take(), "");
  SimpleDamage::ApplyDamageBasedOnTargetType(walker, building);
  // The reaction is immediate, as no frame has run since the walker's damage.
  EXPECT_EQ(notices.Take(), "break0 mode1 ");
  EXPECT_EQ(runUntil("hit1"), "hit1 ");
  // The building takes less damage once hit1 has come, and the old multiplier is back by the time
  // of hit2.
  EXPECT_LT(building.unitLife->currentDamageMultiplier(), taken);
  EXPECT_EQ(runUntil("hit2"), "mode2 hit2 ");
  EXPECT_EQ(building.unitLife->currentDamageMultiplier(), taken);
}

TEST(AntiAirBuilding, CompletesAChangeThatIsInterrupted) {
  constexpr int UntilOpen = 60;  // in frames
  // Tries a freeze at each frame from the walker's hit onwards, so that it falls into every stage
  // of shutting, waiting and opening again.
  for (int moment = 0; moment <= UntilOpen; ++moment) {
    TitanBattle battle;
    battle.Change(UnitId::AntiAirBuilding, "defenseCooldownDuration", {1000});
    Unit& building = battle.Start().Spawn(0, UnitId::AntiAirBuilding, {0, 0});
    Unit& flyer = battle.Spawn(1, TitanBattle::FlyingPost, {0, 2000});
    Unit& walker = battle.Spawn(1, TitanBattle::Post, {0, -2000});
    const int64_t taken = building.unitLife->currentDamageMultiplier();
    SimpleDamage::ApplyDamageBasedOnTargetType(walker, building);
    battle.Run(moment);
    battle.context.extensions.effects->Freeze(building, 100);
    const bool isShut =
        static_cast<AntiAirBuildingAttack&>(*building.unitAttack).attackMode != AntiAirBuildingAttack::Open;
    // Mode and multiplier must agree right after the freeze, before another frame runs. A change
    // cut off halfway would leave a building that counts as shut without its protection, or the
    // reverse.
    EXPECT_EQ(building.unitLife->currentDamageMultiplier() < taken, isShut) << moment;
    const int64_t life = flyer.unitLife->currentLife();
    battle.Run(2 * UntilOpen);
    // Back to exactly the old value: a decrease that was applied or undone twice would show here.
    EXPECT_EQ(building.unitLife->currentDamageMultiplier(), taken) << moment;
    // The flyer's loss shows that the building not only opened but also shoots again.
    EXPECT_LT(flyer.unitLife->currentLife(), life) << moment;
  }
}

TEST(OrcBerserker, HasItsOwnRageAlsoUnderTheRune) {
  for (const bool isUnderTheRune : {false, true}) {
    TitanBattle battle;
    battle.Start();
    // The rune is active before the orc appears, so the orc lives under it from its first frame.
    if (isUnderTheRune) battle.context.extensions.runes->ActivateRune(battle.context, 0, RuneId::Berserk, 0);
    Unit& orc = battle.Spawn(0, UnitId::OrcBerserker, {0, 0});
    for (const int x : {-3000, 0, 3000}) battle.Spawn(1, TitanBattle::Post, {x, 6000});
    Notices notices(orc);
    int leaps = 0, safe = 0;
    for (int frame = 0; frame < 100; ++frame) {
      battle.Run(1);
      leaps += notices.Take().find("start1") != std::string::npos;
      safe += orc.unitLife->isDamageImmune();
    }
    EXPECT_EQ(leaps, 1) << isUnderTheRune;
    // Immunity is sampled after each frame, and 3 seconds of 20 frames give 59 samples. The count
    // is the same with the rune, which therefore neither prolongs nor shortens the orc's own rage.
    EXPECT_EQ(safe, 3 * 20 - 1) << isUnderTheRune;
  }
}

TEST(Sniper, ShootsOnlyAtTargetsOfRequiredSearches) {
  TitanBattle battle;
  Unit& sniper = battle.Start().Spawn(0, UnitId::Sniper, {0, 0});
  Unit& enemy = battle.Spawn(1, TitanBattle::Post, {0, 3000});
  // Both searches are reported by hand, for the same enemy at the same place and without a frame
  // in between, so only the kind of search can explain the different phases. An optional find sets
  // the target but starts no attack.
  sniper.unitAttack->OptionalTargetFound(sniper, 0, &enemy);
  EXPECT_EQ(sniper.unitAttack->CurrentTarget(), &enemy);
  EXPECT_EQ(sniper.unitAttack->CurrentAttackPhase(), AttackPhase::ApproachingTarget);
  sniper.unitAttack->TargetFound(sniper, 0, &enemy);
  EXPECT_EQ(sniper.unitAttack->CurrentAttackPhase(), AttackPhase::StartingAttack);
}

}  // namespace
}  // namespace battle
