/*
 * Lets a titan shoot projectiles and, whenever its spell cooldown has run out, cast a real spell
 * card instead. WarlockStat builds the values of the three cards once, from the card rules at the
 * titan's level plus overrides from its own rule. Approach picks the attack type, AttackStarted
 * fixes the spell and its position, and AttackLaunched carries out that choice later. The chosen
 * type also selects the range and timings in unit.numbers.attacks, so it has to be set before
 * these are read.
 */
#include "battle/titans/warlock.h"

#include <stdexcept>
#include <string>
#include <vector>

#include "battle/spells/field.h"
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// Reads the card's values at the warlock's level, regardless of the level of the players' cards.
template <class Stat>
Stat ReadCard(const BattleRuleset& ruleset, int cardId, const UnitStats& stats) {
  // A missing card rule throws while the stats are built, so the fault does not first show up in
  // the middle of a cast.
  const CardRule* rule = ruleset.GetCardRule(cardId);
  if (!rule) throw std::runtime_error("Card " + std::to_string(cardId) + " has no rule, but a warlock casts it");
  return Stat(*rule, stats.playerIndex, stats.level);
}

void Cast(Spell& spell, const Unit& unit, Vector2Fixed point, const CardStat& stats) {
  spell.Initialize(*unit.context, unit.playerIndex(), point, stats);
}

}  // namespace

// The fields with default initializers are declared before the card stats, so they are already
// read when the body runs. The body then overwrites single card values and leaves the others as
// the card defines them.
WarlockStat::WarlockStat(const UnitRule& rule, const UnitStats& stats, const BattleRuleset& ruleset)
    : TitanStat(rule, stats),
      fireballStats(ReadCard<FireballCardStat>(ruleset, CardId::Fireball, stats)),
      lightningStats(ReadCard<ChainLightningCardStat>(ruleset, CardId::ChainLightning, stats)),
      repulsionStats(ReadCard<RepulsionCardStat>(ruleset, CardId::RepulsionStorm, stats)) {
  // Multipliers are in thousandths: 1500 turns a damage of 333 into 499, because the division
  // drops the fraction. The product is formed in 64 bits, as it could exceed an int before the
  // division.
  const auto scale = [&](const char* key, auto&... damages) {
    ((damages = int(int64_t{damages} * Read(key) / 1000)), ...);
  };
  fireballStats.spellRadius = Read("fireballRadius");
  fireballStats.impactRadius = Read("fireballImpactRadius");
  fireballStats.durationBetweenImpacts = Read("fireballImpactTimeSpacing");
  fireballStats.fireballCount = ReadWithin("fireballCount", 0, MostAtOnce);
  fireballStats.knockbackSpeed = Read("fireballKnockbackSpeed");
  scale("fireballDamageMultiplier", fireballStats.damage, fireballStats.damageVsBuilding, fireballStats.titanDamage);

  lightningStats.spellRadius = Read("lightningRadius");
  lightningStats.maxForks = Read("lightningMaxForks");
  lightningStats.useSmallVisual = true;
  scale("lightningDamageMultiplier", lightningStats.initialDamage, lightningStats.initialDamageVsBuilding,
        lightningStats.initialTitanDamage);

  // The same radius is used by EnemyIsClose, so the spell reaches as far as the check that
  // triggers it.
  repulsionStats.spellRadius = repulsionRadius;
  repulsionStats.effectDuration = Read("repulsionDuration");
  scale("repulsionDamageMultiplier", repulsionStats.damagePerTick, repulsionStats.titanDamagePerTick);
}

void WarlockAttack::Initialize(Unit& unit) { warlockStat = &TitanStatOf<WarlockStat>(unit); }

void WarlockAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // Both cooldowns run in every phase, also during an attack, and may fall below zero. They are
  // reduced before the base class runs, so that Approach already sees the time of this update.
  spellCooldownRemaining -= elapsedMilliseconds;
  repulsionSpellCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void WarlockAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (WaitsForFirstAttack(unit, elapsedMilliseconds)) return;
  if (!HasTarget()) return SearchTarget(unit);
  // The range depends on the attack type, so the type is chosen first, and again on each approach.
  // A remaining cooldown of 0 selects the spell, 1 still selects the projectile.
  activeAttackType = spellCooldownRemaining < 1 ? ActiveAttackType::Spell : ActiveAttackType::Projectile;
  if (!TargetWithin(unit, unit.numbers.attacks[int(activeAttackType)].range)) return SearchOptionalTarget(unit);
  if (unit.unitMovement->Stop(unit)) Start(unit, elapsedMilliseconds);
}

void WarlockAttack::AttackStarted(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Spell) {
    // The cooldown is spent at the start of the attack; AttackInterrupted does not give it back.
    spellCooldownRemaining = warlockStat->spellCooldownDuration;
    ChooseSpell(unit);
  }
  // This must follow ChooseSpell, because VisualIndex derives the visual from the chosen spell.
  ShowAttackStarted(unit, VisualIndex(), currentTarget);
}

void WarlockAttack::ChooseSpell(Unit& unit) {
  // The position is fixed now, so a target that moves before the launch can escape the spell. A
  // projectile, by contrast, is given the target itself.
  nextSpellPosition = currentTarget->Position;
  // Castles and towers are hit at their edge.
  if (const LifeStat& life = *currentTarget->unitStats().lifeStat; life.isCastle || life.isTower)
    nextSpellPosition += (unit.Position - currentTarget->Position).Normalized() * currentTarget->RadiusFixed;
  currentSpellIndex = IsTroop(*currentTarget) ? Lightning : Fireball;
  // Repulsion replaces the spell chosen above and is centred on the warlock. It has a cooldown of
  // its own, which matters only when a spell is due anyway. Testing the cooldown first spares the
  // search for enemies.
  if (repulsionSpellCooldownRemaining < 1 && EnemyIsClose(unit)) {
    currentSpellIndex = Repulsion;
    nextSpellPosition = unit.Position;
    repulsionSpellCooldownRemaining = warlockStat->repulsionCooldownDuration;
  }
}

bool WarlockAttack::EnemyIsClose(Unit& unit) {
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, warlockStat->repulsionRadius))
    if (!IsBuilding(enemy)) return true;
  return false;
}

bool WarlockAttack::ReachedHit(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[int(activeAttackType)].untilDamage;
}

void WarlockAttack::AttackLaunched(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Projectile)
    unit.context->projectileFactory->SpawnProjectile(
        0, unit, *currentTarget, unit.unitStats().projectileStat->projectileVelocity, unit.Position, false);
  else if (currentSpellIndex == Fireball)
    Cast(*unit.context->Make<FireballCard>(), unit, nextSpellPosition, warlockStat->fireballStats);
  else if (currentSpellIndex == Lightning)
    CastLightnings(unit);
  else
    Cast(*unit.context->Make<RepulsionCard>(), unit, nextSpellPosition, warlockStat->repulsionStats);
  ShowAttackHitTarget(unit, VisualIndex(), currentTarget);
}

// The first bolt strikes the target. Each further one strikes another unit nearby, or a random point if there is none
// left.
void WarlockAttack::CastLightnings(Unit& unit) {
  RandomSystem& random = unit.context->randomSystem;
  std::vector<const ISpatialObject*> candidates;
  // EnemyIsClose uses the same circle, so centre and radius have to be set again before this
  // search.
  overlapCircle.centerPoint = unit.Position;
  overlapCircle.shapeRadius = warlockStat->lightningStrikeRadius;
  for (ISpatialObject* object : unit.context->spatialPartition->ListOverlappedObjects(
           overlapCircle, warlockStat->lightningStats.FlagValidityCheck))
    if (object != currentTarget) candidates.push_back(object);

  const auto nextPoint = [&]() -> Vector2Fixed {
    if (candidates.empty())
      return warlockStat->lightningStrikeRadius < 1
                 ? nextSpellPosition
                 : nextSpellPosition + RandomOffset(random, warlockStat->fireballStats.impactRadius);
    // A single candidate draws no random number. Changing this would shift all later results of
    // the shared random system.
    const int chosen = candidates.size() > 1 ? random.genrand_intToN(int(candidates.size())) : 0;
    const Vector2Fixed point = candidates[chosen]->spPosition();
    // A struck unit leaves the list, so no bolt picks it again. With four strikes and two
    // candidates, the bolts hit the target, both candidates and then a fallback point.
    candidates.erase(candidates.begin() + chosen);
    return point;
  };
  for (int i = 0; i < warlockStat->lightningStrikeCount; ++i) {
    auto* lightning = unit.context->Make<ChainLightningCard>();
    // All bolts are created at once and differ in their delay: a spacing of 200 gives 0, 200, 400
    // and so on.
    lightning->startDelayDuration = i * warlockStat->lightningStrikeSpacing;
    Cast(*lightning, unit, i == 0 ? nextSpellPosition : nextPoint(), warlockStat->lightningStats);
  }
}

bool WarlockAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[int(activeAttackType)].duration;
}

void WarlockAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, 0); }

}  // namespace battle
