// Every unit and card in a fight, with the real rules. The enemies stand in the middle of the lane and do not die.
#include <cmath>
#include <set>

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/card_stat.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/battle/titans/titan_battle.h"

namespace battle {
namespace {

constexpr int Second = GameConstants::GameFramesPerSecond;
constexpr int EnemyKinds[] = {TitanBattle::Post, TitanBattle::FlyingPost, TitanBattle::House, TitanBattle::TitanPost};

bool IsTrap(const UnitRule& rule) { return !rule.Stats.Has("attackRange"); }

// Buildings that only release units, and walls, do not fight. A castle cannot be placed.
bool IsFighter(const UnitRule& rule) {
  return rule.UnitId < TitanBattle::Post && !rule.Stats.Has("isCastle") &&
         (rule.Stats.Or("damage", 0, 0) > 0 || rule.Stats.Has("explosionDamage"));
}

// Why a unit leaves a kind of enemy alone; empty if it attacks it.
std::string_view ReasonToSpare(const UnitRule& rule, int enemy) {
  const bool isFlyer = enemy == TitanBattle::FlyingPost, isHouse = enemy == TitanBattle::House;
  if (isFlyer && !rule.Stats.Or("canAttackFlying", 0, 0)) return "it cannot reach flyers";
  constexpr int WholeLane = 140000;
  if (!isHouse && rule.Components.Target == "PriorityBuilding" && rule.Stats.At("prioritySearchRadius", 0) > WholeLane)
    return "it runs past everything else to the buildings";
  if (isHouse && IsTrap(rule)) return "buildings do not step on it";
  if (isHouse && rule.UnitId == UnitId::Harbinger) return "it drains life";
  if ((isHouse || isFlyer) && rule.UnitId == UnitId::Healer) return "it only defends itself on the ground";
  if (!isFlyer && rule.UnitId == UnitId::AntiAirBuilding) return "it shoots at flyers only";
  return "";
}

// How far from its enemies a unit begins: a building within its range, all others as far away as they look for them.
int StartDistance(const UnitRule& rule) {
  if (IsTrap(rule) || rule.UnitId == UnitId::Healer) return 0;  // a healer only strikes what stands beside it
  const int range = rule.Stats.At("attackRange", 0), sight = rule.Stats.At("targetSearchRadius", 0);
  return (rule.Components.Move == "None" ? range : std::min(sight, 22000)) * 9 / 10;
}

// What a unit does to some enemies of a kind, for half a minute or until its death.
struct Strikes final : IUnitVisualizer {
  int count = 0, aimed = 0;                            // frames with a strike, and those in which it faced an enemy
  int first = 0, last = 0, end = 0, longestPause = 0;  // in frames
  double damage = 0;                                   // after the first strike
  double distance = 0;                                 // from its centre to the nearest enemy's edge, on average
  std::array<int, 9> started{};                        // by attack index
  std::set<const Unit*> targets;

  Strikes(int unitId, int enemy, int enemies) {
    TitanBattle battle;
    battle.Start();
    const UnitRule& rule = *battle.rules.GetUnitRule(unitId);
    for (const int needed : {rule.UnitId, rule.SpawnsUnit})
      if (needed) battle.context.unitFactory->AddUnitStat(needed, 0, 0, 0);
    std::vector<Unit*> posts;
    constexpr int Gap = 2500;
    for (int i = 0; i < enemies; ++i) posts.push_back(&battle.Spawn(1, enemy, {i * Gap - (enemies - 1) * Gap / 2, 0}));
    Unit& unit = battle.Spawn(0, unitId, {100, -StartDistance(rule) - posts.front()->RadiusFixed});
    unit.unitVisualizer = this;
    const auto health = [&] {
      int64_t sum = 0;
      for (const Unit* post : posts) sum += post->unitLife->currentLife();
      return sum;
    };
    bool fought = false;
    int64_t before = health();
    while (end < 30 * Second && (unit.Alive || !fought)) {
      battle.Run(1);
      ++end;
      fought |= unit.Alive;
      if (unit.unitAttack->CurrentTarget()) targets.insert(unit.unitAttack->CurrentTarget());
      const int64_t lost = before - health();
      before -= lost;
      if (count > 0) longestPause = std::max(longestPause, end - last);
      if (lost <= 0) continue;
      if (count++ == 0)
        first = end;
      else
        damage += double(lost) / 1000;
      last = end;
      Look(unit, posts);
    }
    if (count > 0) distance /= count;
  }
  double DamagePerSecond() const { return count < 2 ? 0 : damage * Second / (last - first); }
  void AttackStarted(int index, IUnitVisualizer*) override { ++started.at(size_t(index)); }

 private:
  void Look(const Unit& unit, const std::vector<Unit*>& posts) {
    double nearest = INFINITY, turn = 180;
    for (const Unit* post : posts) {
      const Vector2Fixed way = post->Position - unit.Position;
      nearest = std::min(nearest, std::hypot(way.X, way.Y) - double(post->RadiusFixed));
      turn = std::min(turn,
                      std::abs(std::remainder(
                          double(Vector2Fixed::Heading(unit.Position, post->Position) - unit.Rotation) / 1000, 360)));
    }
    distance += nearest;
    constexpr double Ahead = 45;
    aimed += turn < Ahead;
  }
};

TEST(Fights, EveryUnitStrikesFromItsRange) {
  const std::set<int> Volleys = {UnitId::Hydra, UnitId::OrbOfEyes, UnitId::Gyrocopter};  // several attacks at once
  const BattleRuleset rules = TitanBattle().rules;
  for (const UnitRule& rule : rules.Units)
    for (const int enemy : EnemyKinds) {
      if (!IsFighter(rule)) continue;
      SCOPED_TRACE(std::string(UnitId::NameOf(rule.UnitId)) + " against " + std::to_string(enemy));
      const Strikes strikes(rule.UnitId, enemy, 3);
      const std::string_view reason = ReasonToSpare(rule, enemy);
      EXPECT_EQ(strikes.count > 0, reason.empty()) << reason;
      if (!reason.empty() || IsTrap(rule)) continue;
      EXPECT_LT(strikes.first, 12 * Second);
      EXPECT_LT(strikes.longestPause, 10 * Second);
      const int busy = strikes.count * rule.Stats.At("attackDuration", 0) * Second / 1000;
      EXPECT_GT(busy, (strikes.end - strikes.first) * 2 / 5);
      const size_t attacks = enemy == TitanBattle::House && Volleys.contains(rule.UnitId)
                                 ? size_t(rule.Stats.At("numberOfAttacks", 0))
                                 : 0;
      for (size_t attack = 0; attack < attacks; ++attack) EXPECT_GT(strikes.started[attack], 0) << attack;
      if (rule.UnitId == UnitId::Harbinger) {
        EXPECT_EQ(strikes.targets.size(), 3u);  // it roams from one to the next
      }
      if (rule.UnitId == UnitId::Harbinger || rule.UnitId == UnitId::Sapper) continue;  // fights amid its enemies
      EXPECT_GE(strikes.aimed * 4, strikes.count * 3);
      int shortest = rule.Stats.At("attackRange", 0);
      for (const char* key : {"attackRange2", "attackRange3"})
        shortest = std::min(shortest, rule.Stats.Or(key, 0, shortest));
      constexpr int LongestReach = 4000;  // of blades and fists
      if (shortest > LongestReach) {
        EXPECT_GE(strikes.distance, shortest * 3 / 4);
      }
    }
}

// What a card's units do to a few guards and suffer from them within 15 seconds, in some fights.
struct Outcome {
  double dealt = 0, left = 0;

  Outcome(int cardId, int side) {
    const bool isRandom = cardId == CardId::MonkeyKing || cardId == CardId::Tentacle;  // jumps and strikes anywhere
    constexpr int Guard = 910, FlyingGuard = 911;
    for (int fight = 0; fight < (isRandom ? 40 : 5); ++fight) {
      TitanBattle battle;
      std::map<std::string, int> guard = {{"maxHealth", 100000000},
                                          {"attackRange", 7000},
                                          {"canAttackFlying", 1},
                                          {"damage", 15000},
                                          {"targetSearchRadius", 12000}};
      battle.AddUnit(Guard, guard).Move = "None";
      guard["isFlying"] = 1;
      battle.AddUnit(FlyingGuard, guard).Move = "None";
      battle.Start();
      for (int i = 0; i < fight; ++i) battle.context.randomSystem.genrand_intToN(2);
      const int ahead = side == 0 ? 1 : -1;  // each side sees the same field
      std::vector<Unit*> guards, units;
      for (const int x : {-1800, 0, 1800}) guards.push_back(&battle.Spawn(1 - side, Guard, {x * ahead, 0}));
      guards.push_back(&battle.Spawn(1 - side, FlyingGuard, {0, 1800 * ahead}));

      const CardRule& rule = *battle.rules.GetCardRule(cardId);
      const core::Subscription spawning =
          battle.context.unitFactory->OnUnitSpawned.Subscribe([&](Unit& unit) { units.push_back(&unit); });
      const UnitRule& unitRule = *battle.rules.GetUnitRule(rule.SpawnsUnit);
      const int distance = rule.Stats.Has("unitsPerSpawn") ? 0 : std::min(StartDistance(unitRule), 10000);
      const Vector2Fixed position((fight % 5 - 2) * 200 * ahead, -distance * ahead);
      battle.context.cardFactory->AddCard(side, rule, 0).Play(battle.context, position);
      if (rule.CardType == CardType::Troop)
        for (Unit* unit : units) unit->Position += position + Vector2Fixed(0, 59000 * ahead);  // from the castle
      battle.Run(15 * Second);
      for (const Unit* unit : guards) dealt += double(unit->numbers.maxHealth - unit->unitLife->currentLife()) / 1000;
      for (const Unit* unit : units) left += double(unit->unitLife->currentLife()) / 1000;
    }
  }
};

TEST(Fights, EndAlikeOnBothSides) {
  const BattleRuleset rules = TitanBattle().rules;
  for (const CardRule& card : rules.Cards) {
    if (card.SpawnsUnit == 0) continue;
    const Outcome red(card.CardId, 0), blue(card.CardId, 1);
    constexpr double Alike = 0.25;  // chance and steering differ; most cards end exactly alike
    EXPECT_NEAR(red.dealt, blue.dealt, std::max(red.dealt, blue.dealt) * Alike) << CardId::NameOf(card.CardId);
    EXPECT_NEAR(red.left, blue.left, std::max(red.left, blue.left) * Alike) << CardId::NameOf(card.CardId);
  }
}

// A card's page: the unit that it describes, and the damage per second that it promises. That is 0 if it doesn't say
// how often the unit strikes.
struct Page {
  const UnitRule* unit = nullptr;
  double damage = 0, damageVsBuilding = 0;

  Page(const BattleRuleset& rules, const MetaCardRule& card) {
    unit = rules.GetUnitRule(rules.GetCardRule(card.CardId)->SpawnsUnit);
    double strikes = 0, shots = 1;  // strikes per second
    for (const StatDisplayRule& row : card.Stats) {
      if (row.Stat == "switchUnit") unit = rules.GetUnitRule(std::stoi(row.Format));
      if (row.Format.find(";u") == row.Format.npos) continue;
      const size_t end = row.Stat.find(';');
      const std::string stat = row.Stat.substr(0, end), title = row.Stat.substr(end + 1);
      const double value = unit->Stats.At(stat, 0);
      if (stat == "damage" || stat == "maxDamage") damage = value / 1000;
      if (stat == "damageVsBuilding") damageVsBuilding = value / 1000;
      if (title == "damagePerSecond") strikes = 1;
      if (title == "missileCount") shots = value;
      if (stat == "attackDuration" && strikes == 0) strikes = 1000 / value;
      if (row.Format.starts_with("persecdivextra"))
        strikes = 1000.0 / unit->Stats.At(row.Format.substr(row.Format.rfind(';') + 1), 0);
    }
    damage *= strikes * shots;
    damageVsBuilding *= strikes * shots;
  }
};

TEST(Fights, CauseTheDamageThatPagesPrint) {
  const auto meta = *Read<MetaRuleset>(ReadFile(AssetPath("rules/meta.json")).value());
  const BattleRuleset rules = TitanBattle().rules;
  for (const MetaCardRule& card : meta.Cards) {
    const CardRule* rule = rules.GetCardRule(card.CardId);
    if (!rule || rule->SpawnsUnit == 0) continue;
    const Page page(rules, card);
    if (!IsFighter(*page.unit)) continue;
    const auto isFought = [&](int enemy) { return ReasonToSpare(*page.unit, enemy).empty(); };
    const bool hitsWarriors = isFought(TitanBattle::Post) || isFought(TitanBattle::FlyingPost) ||
                              page.unit->Stats.Or("splashRadius", 0, 0) > 0;
    EXPECT_TRUE(page.damage == 0 || hitsWarriors) << CardId::NameOf(card.CardId);
    EXPECT_TRUE(page.damageVsBuilding == 0 || isFought(TitanBattle::House)) << CardId::NameOf(card.CardId);
    int enemy = *std::ranges::find_if(EnemyKinds, isFought);
    if (card.CardId == CardId::Gyrocopter) enemy = TitanBattle::House;  // fires a single rocket at each troop
    const Strikes strikes(page.unit->UnitId, enemy, 1);
    const double printed = enemy == TitanBattle::House ? page.damageVsBuilding : page.damage;
    const bool doesMore = card.CardId == CardId::Corrupted || card.CardId == CardId::WitchDoctor ||  // with their curse
                          card.CardId == CardId::Warlock ||                                          // with his spells
                          card.CardId == CardId::Phantom;                                            // with its scythe
    EXPECT_GE(strikes.DamagePerSecond(), printed * 0.7) << CardId::NameOf(card.CardId);
    EXPECT_LE(strikes.DamagePerSecond(), printed * (doesMore ? 2 : 1.25)) << CardId::NameOf(card.CardId);
  }
}

}  // namespace
}  // namespace battle
