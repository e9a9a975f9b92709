/*
 * Chooses between two attacks that share one cycle: Approach stores the choice in
 * currentAttackIndex before Start, and the later hooks branch on it. A fireball's hit reaches
 * FireElementalDamage with index 0, which creates a LavaSplashFrameHandler that burns enemies
 * frame by frame until its lifetime runs out. Eruptions raise the unit's damage numbers and
 * lavaSplashLifetime. Lava copies these when it is created, so older lava keeps its earlier
 * values.
 */
#include "battle/titans/fire_elemental.h"

#include "battle/spells/effects/damage_effects.h"

namespace battle {

void FireElementalAttack::Initialize(Unit& unit) {
  fireElementalStat = &TitanStatOf<FireElementalStat>(unit);
  lavaSplashLifetime = LongModifier(fireElementalStat->lavaSplashLifetime);
  // The cast is unchecked, so the unit has to carry a FireElementalDamage. That object needs this
  // pointer before the first fireball hits, to read the current lava lifetime.
  static_cast<FireElementalDamage&>(*unit.unitDamage).attack = this;
  empowerCooldownRemaining = fireElementalStat->empowerCooldown;
}

void FireElementalAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  empowerCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void FireElementalAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  // An eruption needs a target, but not one in range. Stop comes last, so that the unit is not
  // halted for an eruption that is not due.
  if (currentEmpowerLevel < fireElementalStat->maximumEmpowerSteps && empowerCooldownRemaining <= 0 &&
      unit.unitMovement->Stop(unit)) {
    currentAttackIndex = Eruption;
    EmpowerStats(unit);
    return Start(unit, elapsedMilliseconds);
  }
  if (!TargetWithin(unit, Range(unit))) return SearchOptionalTarget(unit);
  if (!unit.unitMovement->Stop(unit)) return;
  currentAttackIndex = Fireball;
  ChooseRandomTargetInRange(unit);
  Start(unit, elapsedMilliseconds);
}

// The increase is permanent, even if the eruption is interrupted.
void FireElementalAttack::EmpowerStats(Unit& unit) {
  // Counts started eruptions: with maximumEmpowerSteps 3, Approach chooses no fourth one. The
  // lava's radius comes from the stat and does not grow.
  ++currentEmpowerLevel;
  UnitNumbers::Damage& damage = unit.numbers.damage;
  for (LongModifier* grows :
       {&damage.plain, &damage.vsBuilding, &damage.vsTitan, &damage.splashRadius, &lavaSplashLifetime})
    grows->AddMultiplier(fireElementalStat->empowerMultiplier);
}

void FireElementalAttack::ChooseRandomTargetInRange(Unit& unit) {
  RandomPick pick(unit);
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, Range(unit)))
    if (pick.Takes()) currentTarget = &enemy;
}

void FireElementalAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, currentAttackIndex, currentTarget); }

bool FireElementalAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  return currentAttackIndex == Eruption ? currentAttackElapsedMilliseconds >= fireElementalStat->eruptTimeTillDamage
                                        : SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
}

void FireElementalAttack::AttackLaunched(Unit& unit) {
  if (currentAttackIndex == Fireball) Shoot(unit, 0, *currentTarget).placedParticleSystemDuration = lavaSplashLifetime;
  ShowAttackHitTarget(unit, currentAttackIndex, currentTarget);
}

bool FireElementalAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  return currentAttackIndex == Eruption ? currentAttackElapsedMilliseconds >= fireElementalStat->eruptAttackDuration
                                        : SpecialAttack::ReachedEnd(unit, elapsedMilliseconds);
}

void FireElementalAttack::AttackFinished(Unit&) {
  // The pause between eruptions counts from the end of the last one; a finished fireball leaves
  // the countdown alone.
  if (currentAttackIndex == Eruption) empowerCooldownRemaining = fireElementalStat->empowerCooldown;
}

void FireElementalAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, currentAttackIndex); }

void FireElementalDamage::ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) {
  Unit& target = NeedTarget(unit, toUnit);
  if (damageIndex == 0)
    unit.context->Make<LavaSplashFrameHandler>(unit, target, attack->lavaSplashLifetime);
  else
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, target);
}

LavaSplashFrameHandler::LavaSplashFrameHandler(Unit& elemental, const Unit& target, int64_t lifetime)
    : elemental(elemental),
      fireElementalStat(TitanStatOf<FireElementalStat>(elemental)),
      lavaSplashDurationRemaining(lifetime),
      burnDamagePerSecond(elemental.numbers.damage.plain),
      burnDamagePerSecondVsBuilding(elemental.numbers.damage.vsBuilding),
      burnDamagePerSecondVsTitan(elemental.numbers.damage.vsTitan) {
  // The position is copied, so the lava stays where the target stood at the hit. The elemental is
  // held by reference and has to outlive the registered handler.
  circle.centerPoint = target.Position;
  circle.shapeRadius = fireElementalStat.lavaSplashRadius;
  elemental.context->lockstepSimulation->AddFrameHandler(this);
}

// If any enemy in the lava died in this frame, the lava skips the rest of the frame and does not age.
void LavaSplashFrameHandler::FrameEnd() {
  for (Unit& enemy : EnemiesIn(elemental, circle)) {
    if (!enemy.Alive) return;
    Burn(enemy);
  }
  lavaSplashDurationRemaining -= GameConstants::GameFrameTurnLength;
  // A lifetime of 120 with frames of 50 goes to 70, 20 and -30, so the lava burns in three frames.
  if (lavaSplashDurationRemaining < 1) elemental.context->lockstepSimulation->RemoveFrameHandler(this);
}

void LavaSplashFrameHandler::Burn(Unit& enemy) {
  auto* burn = enemy.GetUnitEffect<BurningUnitEffect>();
  // Lava splashes share one burn effect per enemy. Maxima are kept instead of sums, so overlapping
  // lava can prolong or strengthen the burn but does not stack.
  if (!burn) enemy.AddEffect(burn = enemy.context->Make<BurningUnitEffect>());
  burn->millisecondsTillEffectExpires =
      Max(burn->millisecondsTillEffectExpires, fireElementalStat.lavaSplashBurnDuration);
  burn->tickDuration = fireElementalStat.lavaSplashBurnTickDuration;
  int64_t damage = burnDamagePerSecond;
  if (IsBuilding(enemy)) damage = Max(damage, burnDamagePerSecondVsBuilding);
  if (IsTitan(enemy)) damage = Max(damage, burnDamagePerSecondVsTitan);
  // With 200 damage per second and ticks of 250 ms there are 4 ticks per second, so 50 per tick.
  // The tick duration is a divisor and must not be zero.
  burn->damagePerTick = Max(burn->damagePerTick, Div(damage, Div(1000, fireElementalStat.lavaSplashBurnTickDuration)));
}

}  // namespace battle
