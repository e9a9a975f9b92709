// Every spell card on real troops, with the real rules.
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/game_action_executor.h"
#include "battle/simulation/context/unit_tracker.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "tests/battle/titans/titan_battle.h"

namespace battle {
namespace {

constexpr int Second = GameConstants::GameFramesPerSecond;

// Positions are seen from the end of the player who casts: enemies come from ahead, where y is positive.
class SpellField : public TitanBattle {
 public:
  // Player 0 or 1. The opponent is always taken as 1 - caster.
  const int caster;

  // Each unit of chance draws one number after the start, so battles that are otherwise equal go
  // on from different points of the random sequence.
  explicit SpellField(int caster, int chance = 0) : caster(caster) {
    Start();
    for (int i = 0; i < chance; ++i) context.randomSystem.genrand_intToN(2);
  }
  // The negation undoes itself, so this converts in both directions. Life relies on that: it turns
  // a battle position into a seen one, and Cast turns it back.
  Vector2Fixed Seen(Vector2Fixed position) const { return caster == 0 ? position : -position; }

  std::vector<Unit*> Place(int unitId, bool isEnemy, int count, Vector2Fixed position) {
    std::vector<Unit*> units;
    constexpr int Gap = 1200, Row = 4;
    for (int i = 0; i < count; ++i) {
      // Rows of up to four are centred on the position, and further rows lie behind them at
      // greater y. For eight units, x is -1800, -600, 600 and 1800, with y at 0 and then 1200; a
      // single unit gets no offset. The offset is added before Seen, so the whole formation turns
      // with the caster.
      const Vector2Fixed offset((2 * (i % Row) - std::min(count, Row) + 1) * Gap / 2, i / Row * Gap);
      units.push_back(&Spawn(isEnemy ? 1 - caster : caster, unitId, Seen(position + offset)));
    }
    return units;
  }
  void Cast(int cardId, Vector2Fixed position) {
    CardFactory& cards = *context.cardFactory;
    const CardStat& card = cards.AddCard(caster, *rules.GetCardRule(cardId), 0);
    // Plays the card directly, without a queued game action. The spell lands where the playable
    // bounds put it, which need not be the position asked for.
    card.Play(context, cards.RestrictCardToPlayableBounds(cardId, caster, Seen(position)));
  }
};

// All that a spell can change about a marching unit while it is on the field.
std::string Life(int cardId, int caster, int unitId, bool isEnemy) {
  SpellField field(caster);
  // Both sides start 8000 from the middle, the caster's own unit behind it and the enemy beyond
  // it.
  Unit& unit = *field.Place(unitId, isEnemy, 1, {0, isEnemy ? 8000 : -8000})[0];
  field.Run(2 * Second);
  // At half its life, the unit can show healing as well as damage.
  unit.unitLife->TakeUnresistableDamage(unit, unit.unitLife->currentLife() / 2);
  // Card 0 casts nothing and yields the undisturbed course with which the others are compared.
  if (cardId) field.Cast(cardId, field.Seen(unit.Position));
  std::ostringstream life;
  // Recording every frame also catches effects that have worn off by the end.
  for (int frame = 0; frame < 3 * Second / 2; ++frame) {
    field.Run(1);
    life << unit.Alive << ' ' << unit.unitLife->currentLife() << ' ' << unit.numbers.maxHealth << ' ' << unit.Position.X
         << ' ' << unit.Position.Y << ' ' << unit.unitEffects.size() << ';';
  }
  return life.str();
}

TEST(SpellCards, ReachMarchingTroopsOfTheKindsTheyNameAndNobodyElse) {
  const struct {
    int unitId;
    bool isEnemy;
    const char* named;
  } cases[] = {{UnitId::Werewolf, false, "canTargetTroops"},       {UnitId::ShieldKnight, true, "canTargetTroops"},
               {UnitId::Dragonling, false, "affectsFlyingUnits"},  {UnitId::Gyrocopter, true, "affectsFlyingUnits"},
               {UnitId::OrcThrasher, false, "canTargetTitans"},    {UnitId::OrcThrasher, true, "canTargetTitans"},
               {UnitId::AttackTower, false, "canTargetBuildings"}, {UnitId::AttackTower, true, "canTargetBuildings"}};
  // Held by value, because the temporary battle is gone after this statement.
  const BattleRuleset rules = TitanBattle().rules;
  for (const auto& c : cases)
    for (const int caster : {0, 1}) {
      // Each call builds a fresh field with the same random sequence, so a difference between two
      // records comes from the spell alone.
      const std::string usual = Life(0, caster, c.unitId, c.isEnemy);
      for (const CardRule& card : rules.Cards) {
        // The spell is cast right at the unit here, whereas Toll has to put the enemies of
        // FireStorm far back on the caster's side.
        const bool isElsewhere = card.CardId == CardId::Portal || card.CardId == CardId::FireStorm;
        if (card.CardType != CardType::Spell || card.SpawnsUnit || isElsewhere) continue;
        const bool isNamed =
            card.Stats.At(c.isEnemy ? "canTargetEnemies" : "canTargetAllies", 0) && card.Stats.At(c.named, 0);
        // Fails in both directions: when a named unit is left unchanged, and when a unit that is
        // not named changes in any recorded value.
        EXPECT_EQ(Life(card.CardId, caster, c.unitId, c.isEnemy) != usual, isNamed)
            << CardId::NameOf(card.CardId) << " of player " << caster << " at " << (c.isEnemy ? "an enemy " : "their ")
            << UnitId::NameOf(c.unitId);
      }
    }
}

// What some enemies have lost, in health and ground, six seconds after a spell was cast at them.
struct Toll {
  // Sums over 12 battles with 8 archers each, in thousands. Ground grows the farther the archers
  // are from the caster's end, so pushing them back or slowing them raises it.
  double health = 0, ground = 0;

  Toll(int cardId, int caster) {
    for (int chance = 0; chance < 12; ++chance) {
      SpellField field(caster, chance);
      const Vector2Fixed place(0, cardId == CardId::FireStorm ? -50000 : 6000);  // it must also reach besiegers
      const std::vector<Unit*> units = field.Place(UnitId::Archer, true, 8, place);
      // Much more health keeps the archers alive to be measured. They are healed because the loss
      // is the maximum minus the current life, and the raised maximum would otherwise count as
      // lost.
      for (Unit* unit : units) unit->numbers.maxHealth.AddMultiplier(99000), unit->unitLife->HealToMaxHealth(*unit);
      field.Run(2);
      field.Cast(cardId, place);
      field.Run(6 * Second);
      for (const Unit* unit : units) {
        health += double(unit->numbers.maxHealth - unit->unitLife->currentLife()) / 1000;
        // The added 60000 keeps the sum positive even near -50000, where an archer counts 10. The
        // test multiplies it into a tolerance, which must not be negative.
        ground += double(field.Seen(unit->Position).Y + 60000) / 1000;
      }
    }
  }
};

TEST(SpellCards, CostBothSidesTheSame) {
  const BattleRuleset rules = TitanBattle().rules;
  for (const CardRule& card : rules.Cards) {
    if (card.CardType != CardType::Spell || card.SpawnsUnit || !card.Stats.At("canTargetEnemies", 0)) continue;
    const Toll red(card.CardId, 0), blue(card.CardId, 1);
    // A share of the first player's toll: 400 accepts 300 to 500. If that toll is 0, the other one
    // must be 0 too.
    constexpr double Alike = 0.25;  // some spells leave much to chance
    EXPECT_NEAR(red.health, blue.health, red.health * Alike) << CardId::NameOf(card.CardId);
    EXPECT_NEAR(red.ground, blue.ground, red.ground * Alike) << CardId::NameOf(card.CardId);
  }
}

TEST(Boulder, RollsOnToTheFirstBuilding) {
  for (const int caster : {0, 1})
    for (const int x : {-7000, 0, 7000}) {
      SpellField field(caster);
      // The test places no troops, so the opponent's active units stand for the buildings. A
      // destroyed one lowers the sum whether it stays in the list or leaves it.
      const auto health = [&] {
        int64_t sum = 0;
        for (const Unit* building : field.context.unitTracker->activePlayerUnits[size_t(1 - caster)])
          sum += building->unitLife->currentLife();
        return sum;
      };
      const int64_t before = health();
      // Starts far back on the caster's side, so the boulder has to cross the field before it can
      // hit anything.
      field.Cast(CardId::Boulder, {x, -50000});
      field.Run(13 * Second);
      EXPECT_LT(health(), before) << caster << " " << x;
    }
}

TEST(Avalanche, HitsHarderWithEachLevel) {
  const auto healthLeft = [](int runeLevel, int level, int cardOfTheDay) {
    SpellField field(0);
    // Level and card of the day are set before the rune is activated, so that they can count
    // towards its damage.
    field.context.playerProfiles[0].Level = level, field.context.boostedCard = cardOfTheDay;
    field.context.extensions.runes->ActivateRune(field.context, 0, RuneId::Avalanche, runeLevel);
    field.Run(17 * Second);
    int64_t health = 0;
    for (const Unit* building : field.context.unitTracker->activePlayerUnits[1])
      health += building->unitLife->currentLife();
    return health;
  };
  // Each comparison changes a single argument, and less health left means a stronger avalanche.
  EXPECT_LT(healthLeft(0, 3, 0), healthLeft(0, 0, 0)) << "of the player";
  EXPECT_LT(healthLeft(0, 3, CardId::Boulder), healthLeft(0, 3, 0)) << "of the card of the day";
  EXPECT_LT(healthLeft(4, 3, 0), healthLeft(0, 3, 0)) << "of the rune";
}

// The rune takes effect between the moves of a frame and its searches.
TEST(Confusion, LetsTroopsPursueTheirTargetAfterwards) {
  for (const int caster : {0, 1}) {
    SpellField field(caster);
    // Lets the rune be played after one second already.
    field.rules.MatchRuleset.StartRunePlayableTime = 0;
    field.context.playerProfiles[size_t(caster)].ActiveDeck.RuneId = RuneId::Confusion;
    field.Place(UnitId::Swordsman, true, 1, {0, 9000});
    Unit& target = *field.Place(TitanBattle::Post, false, 1, {0, 0})[0];
    const auto isStruckWithin = [&](int seconds) {
      const int64_t life = target.unitLife->currentLife();
      // Stops at the first loss of life, so the next step of the test begins right after a strike.
      for (int frame = 0; frame < seconds * Second && target.unitLife->currentLife() == life; ++frame) field.Run(1);
      return target.unitLife->currentLife() < life;
    };
    field.Run(Second);
    // One second has been simulated, so this is the very next frame, and a single Run(1) carries
    // the action out.
    field.context.gameActionExecutor->AddGameAction(
        {.playerId = caster, .targetSimulationFrame = Second + 1, .actionType = ActionType::PlayRune});
    field.Run(1);
    EXPECT_TRUE(field.context.runeFactory->runePlayed[size_t(caster)]);
    EXPECT_TRUE(isStruckWithin(15));
    // Takes the target out of the swordsman's reach, so a second strike proves that he follows it
    // again.
    target.Position.Y += 6000;
    EXPECT_TRUE(isStruckWithin(5)) << caster;
  }
}

// How many frames a unit needs to pass a wall.
int DelayByWall(int unitId, int caster, bool isEnemy, bool isBreached = false) {
  SpellField field(caster);
  field.Cast(CardId::Wall, {});
  field.Run(2 * Second);
  // Iterates over a copy, since killing a segment can change the tracker's own list.
  for (Unit* unit : std::vector(field.context.unitTracker->activePlayerUnits[size_t(caster)])) {
    const bool isInTheMiddle = unit->Position.X >= 0 && unit->Position.X <= 2 * unit->RadiusFixed;  // two segments
    if (isBreached && isInTheMiddle && unit->unitStats().unitId == UnitId::WallSegment)
      unit->unitLife->TakeUnresistableDamage(*unit, unit->unitLife->currentLife());
  }
  constexpr int Start = 6000;
  const Unit& unit = *field.Place(unitId, isEnemy, 1, {0, isEnemy ? Start : -Start})[0];
  // The sign makes both directions count from -6000 up to 6000. A unit that gets stuck or dies
  // yields the limit of 40 seconds, which fails the upper bounds in the tests.
  int frames = 0;
  while (frames < 40 * Second && (isEnemy ? -1 : 1) * field.Seen(unit.Position).Y < Start) field.Run(1), ++frames;
  return frames;
}

TEST(Wall, HoldsEnemiesLongerThanFriends) {
  for (const int unitId : {UnitId::Swordsman, UnitId::Archer, UnitId::Minotaur, UnitId::OrcThrasher})
    for (const int caster : {0, 1}) {
      const int own = DelayByWall(unitId, caster, false);
      EXPECT_LT(own, DelayByWall(unitId, caster, true)) << UnitId::NameOf(unitId) << caster;
      // Without this bound, friends could be held up as well, as long as enemies took longer
      // still.
      EXPECT_LT(own, 12 * Second) << UnitId::NameOf(unitId) << caster;
    }
}

TEST(Wall, HoldsNobodyForLongOnceItIsBreached) {
  for (const int unitId : {UnitId::Martyr, UnitId::Phantom, UnitId::ManaTroll, UnitId::MonkeyKing})
    for (const int caster : {0, 1})
      for (const bool isEnemy : {false, true})
        EXPECT_LT(DelayByWall(unitId, caster, isEnemy, true), 15 * Second)
            << UnitId::NameOf(unitId) << caster << isEnemy;
}

}  // namespace
}  // namespace battle
