/*
 * Chooses between a ranged attack, a storm and crystallisation at the start of each attack and
 * runs the choice through the SpecialAttack hooks. activeAttackType, set in AttackStarted, tells
 * the later hooks which durations and results apply. A storm sends out growing waves from
 * ReachedHit, ends with a hit at full reach in AttackLaunched and leaves ManaPatchFrameHandler
 * objects behind. These register with the lockstep simulation and run on their own until their
 * time is over.
 */
#include "battle/titans/mana_troll.h"

#include <vector>

#include "battle/spells/effects/buff_effects.h"

namespace battle {

void ManaTrollAttack::Initialize(Unit& unit) {
  manaTrollStat = &TitanStatOf<ManaTrollStat>(unit);
  stormCooldownRemaining = manaTrollStat->stormCooldownDuration;
  crystallizeCooldownRemaining = manaTrollStat->crystallizeCooldownDuration;
}

void ManaTrollAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // The first call only deals one blow with knockback around the troll. Neither the cooldowns nor
  // the normal attack advance in that frame.
  if (spawnAttackPending) {
    spawnAttackPending = false;
    return DamageUnitsInRadius(unit, ReachAround(unit), true, false);
  }
  stormCooldownRemaining -= elapsedMilliseconds;
  crystallizeCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void ManaTrollAttack::AttackStarted(Unit& unit) {
  activeAttackType = ChooseAttack(unit);
  ShowAttackStarted(unit, int(activeAttackType), currentTarget);
}

ManaTrollAttack::ActiveAttackType ManaTrollAttack::ChooseAttack(Unit& unit) {
  // Crystallisation goes first. If the storm is ready as well, its cooldown stays at or below zero
  // and it can follow with a later attack.
  if (crystallizeCooldownRemaining <= 0 && EnoughAlliesToCrystallize(unit)) {
    crystallizeCooldownRemaining = manaTrollStat->crystallizeCooldownDuration;
    return ActiveAttackType::Crystallize;
  }
  if (stormCooldownRemaining <= 0 && TargetWithin(unit, ReachAround(unit))) {
    currentStormWaveMilliseconds = 0;
    currentStormRadius = manaTrollStat->stormStartRadius;
    // AttackFinished sets this again, so a completed storm counts its cooldown from its end, and
    // one that does not finish counts it from its start.
    stormCooldownRemaining = manaTrollStat->stormCooldownDuration;
    return ActiveAttackType::Storm;
  }
  return ActiveAttackType::Ranged;
}

bool ManaTrollAttack::EnoughAlliesToCrystallize(Unit& unit) {
  int mana = 0;
  for (Unit& ally :
       UnitsAround(unit, overlapCircle, ReachAround(unit),
                   FlagCheck{ObjectFlags::Team(unit.playerIndex()) | ObjectFlags::OnGround | ObjectFlags::InAir})) {
    if (&ally == &unit || !IsTroop(ally)) continue;
    // With a minimum of 5000, two troops worth 3000 and 2000 are enough.
    mana += ally.unitStats().lifeStat->milliManaValue;
    if (mana >= manaTrollStat->crystallizeMinManaValue) return true;
  }
  return false;
}

bool ManaTrollAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  switch (activeAttackType) {
    case ActiveAttackType::Storm:
      // The waves are a side effect of this check, so it has to run once per frame with the time
      // of that frame.
      currentStormWaveMilliseconds += elapsedMilliseconds;
      if (currentStormWaveMilliseconds >= manaTrollStat->stormTickDuration) {
        currentStormWaveMilliseconds = 0;
        // The radius grows before the hit: a start of 1000 with 500 per tick makes the first wave
        // reach 1500.
        currentStormRadius += manaTrollStat->stormRadiusPerTick;
        DamageUnitsInRadius(unit, currentStormRadius, false, true);
      }
      return currentAttackElapsedMilliseconds >= manaTrollStat->stormDamageDuration;
    case ActiveAttackType::Crystallize:
      return currentAttackElapsedMilliseconds >= manaTrollStat->crystallizeWarmupDuration;
    default:
      return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  }
}

void ManaTrollAttack::AttackLaunched(Unit& unit) {
  switch (activeAttackType) {
    case ActiveAttackType::Ranged:
      unit.unitDamage->ApplyDamage(0, unit, currentTarget);
      return ShowAttackHitTarget(unit, 0, currentTarget);
    case ActiveAttackType::Storm:
      // The final hit uses the full reach, whatever radius the waves had, and unlike them it
      // knocks enemies back.
      DamageUnitsInRadius(unit, ReachAround(unit), true, true);
      PlaceManaPatches(unit);
      break;
    case ActiveAttackType::Crystallize:
      CrystallizeUnitsInRadius(unit);
      break;
  }
  ShowAttackHitTarget(unit, int(activeAttackType), nullptr);
}

bool ManaTrollAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  switch (activeAttackType) {
    case ActiveAttackType::Storm:
      return currentAttackElapsedMilliseconds >= manaTrollStat->stormTotalDuration;
    case ActiveAttackType::Crystallize:
      return currentAttackElapsedMilliseconds >= manaTrollStat->crystallizeAttackDuration;
    default:
      return SpecialAttack::ReachedEnd(unit, elapsedMilliseconds);
  }
}

void ManaTrollAttack::AttackFinished(Unit&) {
  if (activeAttackType == ActiveAttackType::Storm) stormCooldownRemaining = manaTrollStat->stormCooldownDuration;
}

void ManaTrollAttack::DamageUnitsInRadius(Unit& unit, int64_t radius, bool doKnockback, bool hitAir) {
  // Bound before doKnockback is checked, so the troll needs a knockbackStat for the waves too.
  const KnockbackStat& knockback = *unit.unitStats().knockbackStat;
  const auto hit = [&](Unit& enemy) {
    if (doKnockback)
      SecondaryDamage::ApplySecondaryDamageKnockbackBasedOnTargetType(
          unit, enemy, (enemy.Position - unit.Position).Normalized(), int(knockback.knockbackVelocity),
          int(knockback.knockbackDuration));
    else
      SecondaryDamage::ApplySecondaryDamageBasedOnTargetType(unit, enemy);
  };
  if (hitAir) {
    for (Unit& enemy :
         UnitsAround(unit, overlapCircle, radius,
                     FlagCheck{ObjectFlags::Enemy(unit.playerIndex()) | ObjectFlags::OnGround | ObjectFlags::InAir}))
      hit(enemy);
  } else {
    for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius)) hit(enemy);
  }
}

// Places the patches under randomly chosen enemies, at most one per enemy.
void ManaTrollAttack::PlaceManaPatches(Unit& unit) {
  std::vector<Unit*> candidates;
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, ReachAround(unit)))
    if (!IsBuilding(enemy)) candidates.push_back(&enemy);
  // Running out of candidates ends the loop early: 3 enemies get 3 of 5 patches.
  for (int placed = 0; placed < manaTrollStat->manaPatchCount && !candidates.empty(); ++placed) {
    const auto chosen = candidates.begin() + unit.context->randomSystem.genrand_intToN(int(candidates.size()));
    unit.context->Make<ManaPatchFrameHandler>(unit, (*chosen)->Position);
    ShowAttackHitTarget(unit, 1, *chosen);
    // The iterator is invalid after this, so the patch and the visual have to come first.
    candidates.erase(chosen);
  }
}

// Known quirk: if the troll itself is protected, its own protection is refreshed instead of protecting the ally.
void ManaTrollAttack::CrystallizeUnitsInRadius(Unit& unit) {
  // Allies are searched again after the warm-up, so those who have left the reach since the attack
  // was chosen get nothing.
  for (Unit& ally :
       UnitsAround(unit, overlapCircle, ReachAround(unit),
                   FlagCheck{ObjectFlags::Team(unit.playerIndex()) | ObjectFlags::OnGround | ObjectFlags::InAir})) {
    if (&ally == &unit || !IsTroop(ally)) continue;
    if (auto* own = unit.GetUnitEffect<ProtectionUnitEffect>()) {
      own->millisecondsTillEffectExpires = manaTrollStat->crystallizeEffectDuration;
      continue;
    }
    auto* effect = unit.context->Make<ProtectionUnitEffect>(UnitEffectId::Crystallize);
    effect->millisecondsTillEffectExpires = manaTrollStat->crystallizeEffectDuration;
    effect->damageTakenByBuildingsMultiplierDecrease = manaTrollStat->damageTakenByBuildingsMultiplierDecrease;
    effect->damageTakenByTitansMultiplierDecrease = manaTrollStat->damageTakenByTitansMultiplierDecrease;
    effect->damageTakenMultiplierDecrease = manaTrollStat->damageTakenMultiplierDecrease;
    ally.AddEffect(effect);
  }
}

int64_t ManaTrollAttack::ReachAround(const Unit& unit) const {
  // This one radius serves the spawn blow, the storm's trigger and final hit, the choice of
  // enemies for the patches and crystallisation, so changing the stat shifts all of them.
  return DamageStatOf<MultiDamageStat>(unit).secondarySplashRadius;
}

// durationRemaining is initialised from manaTrollStat, so the stat has to stay declared before it
// in the class.
ManaPatchFrameHandler::ManaPatchFrameHandler(Unit& troll, Vector2Fixed position)
    : troll(troll),
      manaTrollStat(TitanStatOf<ManaTrollStat>(troll)),
      durationRemaining(manaTrollStat.manaPatchDuration) {
  circle.centerPoint = position;
  circle.shapeRadius = manaTrollStat.manaPatchRadius;
  troll.context->lockstepSimulation->AddFrameHandler(this);
}

void ManaPatchFrameHandler::FrameEnd() {
  durationRemaining -= GameConstants::GameFrameTurnLength;
  currentTickProgress += GameConstants::GameFrameTurnLength;
  if (currentTickProgress >= manaTrollStat.manaPatchTickDuration) {
    // Reset before Tick, so a tick that stops early is not repeated in the next frame but waits
    // for a full interval.
    currentTickProgress = 0;
    // A tick that stops early also skips the expiry check, so the patch is removed in a later
    // frame at the earliest.
    if (!Tick()) return;
  }
  if (durationRemaining <= 0) troll.context->lockstepSimulation->RemoveFrameHandler(this);
}

// Returns false as soon as it finds a unit that has died in this frame. The patch then skips the rest of the frame.
bool ManaPatchFrameHandler::Tick() {
  for (Unit& enemy : EnemiesIn(troll, circle)) {
    // Enemies that came before the dead one in the loop have already been damaged and slowed.
    if (!enemy.Alive) return false;
    ExtraSplashDamage::ApplyDamageBasedOnTargetType(troll, enemy);
    SlowMovement(enemy, manaTrollStat.manaPatchSlowDuration, int(manaTrollStat.manaPatchMoveSpeedDecrease));
  }
  return true;
}

}  // namespace battle
