#include "battle/titans/fire_elemental.h"

#include "battle/spells/effects/damage_effects.h"

namespace battle {

void FireElementalAttack::Initialize(Unit& unit) {
  fireElementalStat = unit.context->Make<FireElementalStatModifier>(TitanStatOf<FireElementalStat>(unit));
  static_cast<FireElementalDamage&>(*unit.unitDamage).fireElementalStat = fireElementalStat;
  empowerCooldownRemaining = fireElementalStat->stat.empowerCooldown;
}

void FireElementalAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  empowerCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void FireElementalAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  if (currentEmpowerLevel < fireElementalStat->stat.maximumEmpowerSteps && empowerCooldownRemaining <= 0 &&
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

// Never taken back, even if the eruption is interrupted.
void FireElementalAttack::EmpowerStats(Unit& unit) {
  ++currentEmpowerLevel;
  DamageStatModifier& damage = *unit.unitStatsModifier.damageStat;
  for (LongModifier* grows : {&damage.damage, &damage.damageVsBuilding, &damage.damageVsTitan, &damage.splashRadius,
                              &fireElementalStat->lavaSplashLifetime})
    grows->AddMutiplier(fireElementalStat->stat.empowerMultiplier);
}

void FireElementalAttack::ChooseRandomTargetInRange(Unit& unit) {
  RandomPick pick(unit);
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, Range(unit)))
    if (pick.Takes()) currentTarget = &enemy;
}

void FireElementalAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, currentAttackIndex, currentTarget); }

bool FireElementalAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  return currentAttackIndex == Eruption
             ? currentAttackElapsedMilliseconds >= fireElementalStat->stat.eruptTimeTillDamage
             : SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
}

void FireElementalAttack::AttackLaunched(Unit& unit) {
  if (currentAttackIndex == Fireball)
    Shoot(unit, 0, *currentTarget).placedParticleSystemDuration = fireElementalStat->lavaSplashLifetime;
  ShowAttackHitTarget(unit, currentAttackIndex, currentTarget);
}

bool FireElementalAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  return currentAttackIndex == Eruption
             ? currentAttackElapsedMilliseconds >= fireElementalStat->stat.eruptAttackDuration
             : SpecialAttack::ReachedEnd(unit, elapsedMilliseconds);
}

void FireElementalAttack::AttackFinished(Unit&) {
  if (currentAttackIndex == Eruption) empowerCooldownRemaining = fireElementalStat->stat.empowerCooldown;
}

void FireElementalAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, currentAttackIndex); }

void FireElementalDamage::ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) {
  if (damageIndex == 0)
    unit.context->Make<LavaSplashFrameHandler>(unit, *toUnit, *fireElementalStat);
  else
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, *toUnit);
}

LavaSplashFrameHandler::LavaSplashFrameHandler(Unit& elemental, const Unit& target,
                                               const FireElementalStatModifier& stat)
    : elemental(elemental), fireElementalStat(stat.stat), lavaSplashDurationRemaining(stat.lavaSplashLifetime) {
  const DamageStatModifier& damage = *elemental.unitStatsModifier.damageStat;
  burnDamagePerSecond = damage.damage;
  burnDamagePerSecondVsBuilding = damage.damageVsBuilding;
  burnDamagePerSecondVsTitan = damage.damageVsTitan;
  circle.centerPoint = target.Position;
  circle.shapeRadius = fireElementalStat.lavaSplashRadius;
  elemental.context->lockstepSimulation->AddFrameHandler(this);
}

// A unit that died in this frame ends it for the lava, which does not age then.
void LavaSplashFrameHandler::FrameEnd() {
  for (Unit& enemy : EnemiesIn(elemental, circle)) {
    if (!enemy.Alive) return;
    Burn(enemy);
  }
  lavaSplashDurationRemaining -= GameConstants::GameFrameTurnLength;
  if (lavaSplashDurationRemaining < 1) elemental.context->lockstepSimulation->RemoveFrameHandler(this);
}

void LavaSplashFrameHandler::Burn(Unit& enemy) {
  auto* burn = enemy.GetUnitEffect<BurningUnitEffect>();
  if (!burn) enemy.AddEffect(burn = enemy.context->Make<BurningUnitEffect>());
  burn->millisecondsTillEffectExpires =
      Max(burn->millisecondsTillEffectExpires, fireElementalStat.lavaSplashBurnDuration);
  burn->tickDuration = fireElementalStat.lavaSplashBurnTickDuration;
  int64_t damage = burnDamagePerSecond;
  if (IsBuilding(enemy)) damage = Max(damage, burnDamagePerSecondVsBuilding);
  if (IsTitan(enemy)) damage = Max(damage, burnDamagePerSecondVsTitan);
  burn->damagePerTick = Max(burn->damagePerTick, Div(damage, Div(1000, fireElementalStat.lavaSplashBurnTickDuration)));
}

}  // namespace battle
