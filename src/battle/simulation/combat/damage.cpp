/*
 * Decides whom an attack hits and how much each victim takes or regains. An ApplyDamage usually
 * serves the target first and then searches a circle or rectangle for others, leaving out the
 * target so that it is not hit twice. The amount depends on the type of the victim, damage is then
 * adjusted by the attacker, and the result goes to the victim's life handler with the attacker
 * noted for credit. The search shapes belong to the damage objects and are reused, so they have to
 * be placed before each search.
 */
#include "battle/simulation/combat/damage.h"

#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/units_in.h"
#include "lockstep/math/trig.h"

namespace battle {
namespace {

// Credits the attacker if the victim dies during `change`.
template <class Change>
void CreditAttacker(Unit& attacker, Unit& victim, const Change& change) {
  victim.currentAttacker = &attacker;
  change(*victim.unitLife);
  // Cleared at once, so that a later death from another cause is not credited to this attacker.
  victim.currentAttacker = nullptr;
}

void TakeDamage(Unit& fromUnit, Unit& toUnit, int64_t damage) {
  CreditAttacker(fromUnit, toUnit, [&](LifeHandler& life) { life.TakeDamage(toUnit, damage); });
}

void TakeDamageAndKnockback(Unit& fromUnit, Unit& toUnit, int64_t damage, Vector2Fixed direction, int speed,
                            int duration) {
  CreditAttacker(fromUnit, toUnit,
                 [&](LifeHandler& life) { life.TakeDamageAndKnockback(toUnit, damage, direction, speed, duration); });
}

// Hits everything in the shape except one unit. A hit can trigger further hits that reuse the shape; the loop then
// continues with the shape as they left it.
template <class Hit>
void HitAllIn(IOverlapShape& shape, const Unit& unit, const FlagCheck& flags, const Unit* except, const Hit& hit) {
  for (Unit& other : UnitsIn(*unit.context, shape, flags))
    if (&other != except) hit(other);
}

template <class Hit>
void HitAllAround(OverlapCircle& circle, Vector2Fixed center, int64_t radius, const Unit& unit, const FlagCheck& flags,
                  const Unit* except, const Hit& hit) {
  // A radius below 1 stands for no splash at all.
  if (radius < 1) return;
  // Set anew for each search, since an earlier hit may have left the shape elsewhere.
  circle.centerPoint = center;
  circle.shapeRadius = radius;
  HitAllIn(circle, unit, flags, except, hit);
}

// Hits the target and everything around it.
template <class Hit>
void HitWithSplash(OverlapCircle& circle, Unit& unit, Unit* toUnit, int64_t radius, const Hit& hit) {
  Unit& target = NeedTarget(unit, toUnit);
  hit(target);
  // The splash is centred on the target, not on the attacker.
  HitAllAround(circle, target.Position, radius, unit, unit.Foes(), toUnit, hit);
}

}  // namespace

// For damages that cannot work without a target. RaiseMismatch must not return, or the null
// pointer would be dereferenced.
Unit& NeedTarget(const Unit& unit, Unit* toUnit) {
  if (!toUnit) RaiseMismatch(unit, UnitComponent::Death);
  return *toUnit;
}

// A victim that is both building and titan takes the larger of the two special amounts. With plain
// 100, building 50 and titan 80, it takes 80, a mere building 50 and an ordinary unit 100.
int64_t AmountByTargetType(const Unit& toUnit, int64_t plain, int64_t vsBuilding, int64_t vsTitan) {
  if (IsBuilding(toUnit)) return IsTitan(toUnit) ? Max(vsTitan, vsBuilding) : vsBuilding;
  return IsTitan(toUnit) ? vsTitan : plain;
}

int64_t SimpleDamage::CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit) {
  const UnitNumbers::Damage& damage = fromUnit.numbers.damage;
  // The type of the victim selects the base amount first; the attacker's modifiers apply to the
  // selected value.
  return fromUnit.AdjustDamageDealt(AmountByTargetType(toUnit, damage.plain, damage.vsBuilding, damage.vsTitan));
}

void SimpleDamage::ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit) {
  TakeDamage(fromUnit, toUnit, CalculateDamageByTargetTypeWithModifier(fromUnit, toUnit));
}

void SimpleDamage::ApplyDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction,
                                                         int knockbackSpeed, int knockbackDuration) {
  TakeDamageAndKnockback(fromUnit, toUnit, CalculateDamageByTargetTypeWithModifier(fromUnit, toUnit), direction,
                         knockbackSpeed, knockbackDuration);
}

// The index is ignored, as there is only one damage. The effect follows the damage for each
// victim, so it meets the victim in its state after the hit.
void SimpleDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  HitWithSplash(overlapCircle, unit, toUnit, unit.numbers.damage.splashRadius, [&](Unit& victim) {
    ApplyDamageBasedOnTargetType(unit, victim);
    ApplyEffect(unit, victim);
  });
}

// Follows the rules of the simple damage, but takes its amounts from the secondary values of the
// stat.
int64_t SecondaryDamage::CalculateSecondaryDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit) {
  const auto& stat = DamageStatOf<Stat>(fromUnit);
  return fromUnit.AdjustDamageDealt(
      AmountByTargetType(toUnit, stat.secondaryDamage, stat.secondaryDamageVsBuilding, stat.secondaryDamageVsTitan));
}

void SecondaryDamage::ApplySecondaryDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit) {
  TakeDamage(fromUnit, toUnit, CalculateSecondaryDamageByTargetTypeWithModifier(fromUnit, toUnit));
}

void SecondaryDamage::ApplySecondaryDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit,
                                                                     Vector2Fixed direction, int knockbackSpeed,
                                                                     int knockbackDuration) {
  TakeDamageAndKnockback(fromUnit, toUnit, CalculateSecondaryDamageByTargetTypeWithModifier(fromUnit, toUnit),
                         direction, knockbackSpeed, knockbackDuration);
}

// Deals the secondary damage alone, to the target as well as around it, and within its own radius.
void SecondaryDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  const int64_t radius = DamageStatOf<Stat>(unit).secondarySplashRadius;
  HitWithSplash(overlapCircle, unit, toUnit, radius, [&](Unit& victim) {
    ApplySecondaryDamageBasedOnTargetType(unit, victim);
    ApplyEffect(unit, victim);
  });
}

void ExtraSplashDamage::ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit) {
  const auto& stat = DamageStatOf<Stat>(fromUnit);
  TakeDamage(fromUnit, toUnit,
             fromUnit.AdjustDamageDealt(AmountByTargetType(
                 toUnit, stat.extraSplashDamage, stat.extraSplashDamageVsBuilding, stat.extraSplashDamageVsTitan)));
}

// The target only marks the centre and takes nothing itself. It is still required, even if the
// radius is too small to hit others.
void ExtraSplashDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  HitAllAround(overlapCircle, NeedTarget(unit, toUnit).Position, DamageStatOf<Stat>(unit).extraSplashRadius, unit,
               unit.Foes(), toUnit, [&](Unit& victim) {
                 ApplyDamageBasedOnTargetType(unit, victim);
                 ApplyEffect(unit, victim);
               });
}

// Strikes around the attacker and ignores the target, which may be null. No unit is left out of
// the search, so a target within the circle is hit like the others.
void SplashOnlyDamage::ApplyDamage(int, Unit& unit, Unit*) {
  HitAllAround(overlapCircle, unit.Position, unit.numbers.damage.splashRadius, unit, unit.Foes(), nullptr,
               [&](Unit& victim) {
                 ApplyDamageBasedOnTargetType(unit, victim);
                 ApplyEffect(unit, victim);
               });
}

// Heals, or adds armor to a unit at full life if the stat allows it. The attacker's damage
// modifiers do not apply. The result tells whether the amount for this type of unit is positive,
// not whether any life was regained.
bool HealDamage::ApplyHealBasedOnTargetType(Unit& fromUnit, Unit& toUnit) {
  const auto& stat = DamageStatOf<Stat>(fromUnit);
  const int64_t amount = AmountByTargetType(toUnit, stat.healDamage, stat.healDamageVsBuilding, stat.healDamageVsTitan);
  CreditAttacker(fromUnit, toUnit, [&](LifeHandler& life) {
    // The life fraction is in thousandths, so 1000 means full life.
    if (life.currentLifeFraction() < 1000 || stat.addArmorPercent < 1) {
      life.HealDamage(toUnit, amount);
    } else {
      // Despite its name, the percentage is in thousandths too: an amount of 200 with a value of
      // 250 adds 50 armor.
      life.AddArmor(amount * stat.addArmorPercent / 1000);
    }
  });
  return amount > 0;
}

void HealDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  Unit& target = NeedTarget(unit, toUnit);
  ApplyHealBasedOnTargetType(unit, target);
  // The target gets the effect even if the amount for its type is 0, unlike the allies around.
  ApplyEffect(unit, target);
  const int64_t radius = unit.numbers.damage.splashRadius;
  if (radius < 1) return;
  // Looked up only after the radius check, so a healer without splash does not need this kind of
  // search stat.
  const auto& search = Need<HealerSearchStat>(unit, unit.unitStats().targetSearchStat, UnitComponent::Target);
  // The circle lies around the healer, not around the target, and the search accepts allies
  // instead of foes.
  HitAllAround(overlapCircle, unit.Position, radius, unit, search.allyVerificationPredicate, toUnit, [&](Unit& ally) {
    if (ApplyHealBasedOnTargetType(unit, ally)) ApplyEffect(unit, ally);
  });
}

// Lets the damage grow with the time spent on the current attack, up to a limit for each type of
// target. The limit applies before the attacker's modifiers, not after them.
int64_t ScalingDamage::CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit) {
  const auto& stat = DamageStatOf<Stat>(fromUnit);
  const UnitNumbers::Damage& damage = fromUnit.numbers.damage;
  const UnitNumbers::Attack& attack = fromUnit.numbers.attack;
  const auto* verb = dynamic_cast<const BaseAttack*>(fromUnit.unitAttack);
  const int64_t elapsed = verb ? verb->currentAttackElapsedMilliseconds : 0;
  // Counts the intervals since the first hit. With untilDamage 200, duration 100 and 500 ms
  // elapsed, that is 300 / 100 = 3.
  const int64_t ticks = Div(elapsed - attack.untilDamage, attack.duration);
  // In thousandths, where 1000 leaves the damage as it is, as at the first hit. With 500 per tick,
  // 3 ticks give 2500, so a plain damage of 40 becomes 100.
  const int64_t growth = stat.damageMultiplierPerTick * ticks + 1000;
  return fromUnit.AdjustDamageDealt(AmountByTargetType(toUnit, Min(damage.plain * growth / 1000, stat.maxDamage),
                                                       Min(damage.vsBuilding * growth / 1000, stat.maxDamageVsBuilding),
                                                       Min(damage.vsTitan * growth / 1000, stat.maxDamageVsTitan)));
}

void ScalingDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  HitWithSplash(overlapCircle, unit, toUnit, unit.numbers.damage.splashRadius, [&](Unit& victim) {
    TakeDamage(unit, victim, CalculateDamageByTargetTypeWithModifier(unit, victim));
    ApplyEffect(unit, victim);
  });
}

// Hits the target, if there is one, wherever it stands, and then the foes in a rectangle ahead of
// the unit.
void LineDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  const auto hit = [&](Unit& victim) {
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, victim);
    ApplyEffect(unit, victim);
  };
  if (toUnit) hit(*toUnit);

  const auto& line = DamageStatOf<Stat>(unit);
  // The rectangle is placed by its centre, so half its length makes it begin at the unit: a length
  // of 600 puts the centre 300 ahead and covers 0 to 600.
  rectangleSearch.SetParameters(unit.Position + Vector2Fixed::Ahead(unit.Rotation) * (line.lineLength / 2),
                                line.lineLength, line.lineWidth, unit.Rotation);
  HitAllIn(rectangleSearch, unit, unit.Foes(), toUnit, hit);
}

// Needs a target, unlike LineDamage, and continues behind it instead of beginning at the attacker.
void SplashLineDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  const auto hit = [&](Unit& victim) {
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, victim);
    ApplyEffect(unit, victim);
  };
  Unit& target = NeedTarget(unit, toUnit);
  hit(target);
  const auto& stat = DamageStatOf<Stat>(unit);
  // Points from the unit through the target, so the centre of the rectangle lies half a length
  // past the target.
  const Vector2Fixed beyond = Vector2Fixed::Ahead(Vector2Fixed::Heading(unit.Position, target.Position));
  rectangleSearch.SetParameters(target.Position + beyond * (stat.lineLength / 2), stat.lineLength, stat.lineWidth,
                                unit.Rotation);
  HitAllIn(rectangleSearch, unit, unit.Foes(), toUnit, hit);
}

// ApplyDamage only moves the circle and never sets its radius, so this has to run before the first
// hit.
void ArcSplashDamage::Initialize(Unit& unit) { overlapCircle.shapeRadius = unit.numbers.damage.splashRadius; }

void ArcSplashDamage::ApplyDamage(int, Unit& unit, Unit* toUnit) {
  // The target is struck without regard to the arc; the angle matters only for the others.
  Strike(unit, NeedTarget(unit, toUnit));
  overlapCircle.centerPoint = unit.Position;
  HitAllIn(overlapCircle, unit, unit.Foes(), toUnit, [&](Unit& victim) {
    // Angles are in millidegrees, with 360000 for a full turn. A rotation of 350000 and a heading
    // of 10000 differ by 340000, and taking the shorter way round gives 20000.
    const int64_t turn = Abs(unit.Rotation - Vector2Fixed::Heading(unit.Position, victim.Position)) % 360000;
    // The limit applies to either side of the facing direction, so the whole arc is twice as wide.
    if (Min(turn, 360000 - turn) <= DamageStatOf<Stat>(unit).arcSplashMillidegrees) Strike(unit, victim);
  });
}

// Only troops are pushed, straight away from the attacker. The knockback stat is looked up just
// for them, so a unit without one can still hit other types.
void ArcSplashDamage::Strike(Unit& unit, Unit& toUnit) const {
  if (!IsTroop(toUnit)) {
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, toUnit);
  } else {
    const auto& knockback = Need<KnockbackStat>(unit, unit.unitStats().knockbackStat, UnitComponent::Damage);
    SimpleDamage::ApplyDamageKnockbackBasedOnTargetType(unit, toUnit, (toUnit.Position - unit.Position).Normalized(),
                                                        static_cast<int>(knockback.knockbackVelocity),
                                                        static_cast<int>(knockback.knockbackDuration));
  }
  ApplyEffect(unit, toUnit);
}

void MultipleDamage::Initialize(Unit& unit) {
  for (IUnitDamage* damage : multipleDamage) damage->Initialize(unit);
}

void MultipleDamage::SetDamageEffect(int damageIndex, IDamageEffect* effect) {
  // The index selects the part, and each part counts its own damages from 0. An index out of range
  // throws.
  multipleDamage.at(damageIndex)->SetDamageEffect(0, effect);
}

void MultipleDamage::ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) {
  // As an unsigned value a negative index becomes huge, so one comparison covers both ends.
  if (size_t(damageIndex) >= multipleDamage.size()) RaiseMismatch(unit, UnitComponent::Damage);
  multipleDamage[damageIndex]->ApplyDamage(0, unit, toUnit);
}

}  // namespace battle
