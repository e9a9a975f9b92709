/*
 * Runs an attack that switches between plain strikes, strikes under a timed berserk effect, and
 * leaps. Each update first notices an expired effect, counts both cooldowns down and adds the
 * opening berserk, then hands over to the base attack, for whose phases the approach, hit and end
 * steps are supplied here. A drop in health is the other way into berserk, open once its cooldown
 * has run out. Approaching chooses the attack type that the later steps go by, and landing or
 * interrupting a leap clears its target and restores the layer.
 */
#include "battle/titans/orc_berserker.h"

#include "battle/spells/effects/buff_effects.h"

namespace battle {
namespace {

constexpr int64_t ShortestLeap = 200;  // used both as a duration in milliseconds and as a distance

}  // namespace

void OrcBerserkerAttack::Initialize(Unit& unit) { orcBerserkerStat = &TitanStatOf<OrcBerserkerStat>(unit); }

void OrcBerserkerAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // The effect runs out on its own, so its end is noticed here, one update late at most. This
  // comes before the subtraction, so a new cooldown of 5000 is already 4950 after an update of 50
  // ms.
  if (berserkActive && !unit.GetUnitEffect<BerserkUnitEffect>()) RemoveBerserkEffect();
  berserkCooldownRemaining -= elapsedMilliseconds;
  jumpCooldownRemaining -= elapsedMilliseconds;
  if (initialBerserkPending) {
    AddBerserkEffect(unit);
    initialBerserkPending = false;
    initialBerserkActive = true;
  }
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void OrcBerserkerAttack::AddBerserkEffect(Unit& unit) {
  // A running effect is neither stacked nor extended, and the heal below is not repeated.
  if (unit.GetUnitEffect<BerserkUnitEffect>()) return;
  auto* effect = unit.context->Make<BerserkUnitEffect>();
  effect->millisecondsTillEffectExpires = orcBerserkerStat->berserkDuration;
  effect->damageMultiplierIncrease = orcBerserkerStat->berserkDamageMultiplier;
  effect->attackSpeedMultiplierIncrease = orcBerserkerStat->berserkAttackSpeedMultiplier;
  effect->moveSpeedMultiplierIncrease = orcBerserkerStat->berserkMoveSpeedMultiplier;
  unit.AddEffect(effect);
  unit.unitLife->HealDamage(unit, orcBerserkerStat->berserkHealthRegen);
  // Makes a leap possible as soon as berserk begins, whatever was left from an earlier one.
  jumpCooldownRemaining = 0;
  berserkActive = true;
}

void OrcBerserkerAttack::RemoveBerserkEffect() {
  berserkActive = false;
  // The opening berserk starts no cooldown, so low health can trigger the next one right after it.
  if (!initialBerserkActive) berserkCooldownRemaining = orcBerserkerStat->berserkCooldownDuration;
  initialBerserkActive = false;
}

void OrcBerserkerAttack::HandleHealthChange(Unit& unit) {
  // The comparison is strict: with a threshold of 500, a life fraction of 499 triggers berserk and
  // 500 does not.
  if (!berserkActive && berserkCooldownRemaining <= 0 &&
      unit.unitLife->currentLifeFraction() < orcBerserkerStat->berserkTriggerHealthPercent)
    AddBerserkEffect(unit);
}

void OrcBerserkerAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  // The leap target only counts while it is also the current target. If that was lost or replaced,
  // the leap is dropped.
  if (jumpTarget != currentTarget) jumpTarget = nullptr;
  // Comes before the check for a target, because this search can supply one itself.
  if (berserkActive && jumpCooldownRemaining < 1 && !jumpTarget) SearchForJumpTarget(unit);
  if (!HasTarget()) return SearchTarget(unit);
  // A leap needs neither the range check nor a stop, since the search has already limited its
  // distance.
  if (jumpTarget) {
    activeAttackType = ActiveAttackType::Jump;
    return Start(unit, elapsedMilliseconds);
  }
  if (!TargetWithin(unit, Range(unit))) return SearchOptionalTarget(unit);
  if (!unit.unitMovement->Stop(unit)) return;
  activeAttackType = berserkActive ? ActiveAttackType::Berserk : ActiveAttackType::Basic;
  Start(unit, elapsedMilliseconds);
}

// Chooses a random building or titan, otherwise a troop. For troops, the distance of the current target is compared
// instead of the candidate's own. Therefore the first troop found is chosen, or none if the orc stands exactly on its
// target.
void OrcBerserkerAttack::SearchForJumpTarget(Unit& unit) {
  RandomPick pick(unit);
  Unit* troop = nullptr;
  int64_t farthest = 0;
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, unit.numbers.attacks[1].range)) {
    // Without a current target the distance is 0, which is never greater than farthest, so no
    // troop is chosen then. Each pick that is taken replaces the one before.
    if (!IsTroop(enemy)) {
      if (pick.Takes()) currentTarget = jumpTarget = &enemy;
    } else if (const int64_t distance = currentTarget ? (currentTarget->Position - unit.Position).Length() : 0;
               distance > farthest) {
      troop = &enemy;
      farthest = distance;
    }
  }
  if (!jumpTarget && troop) currentTarget = jumpTarget = troop;
}

void OrcBerserkerAttack::AttackStarted(Unit& unit) {
  if (Jumps()) Leap(unit);
  ShowAttackStarted(unit, Jumps(), currentTarget);
}

// The leap is a forced movement, so the attack is not updated while it lasts.
void OrcBerserkerAttack::Leap(Unit& unit) {
  unit.MoveToWispLayer();
  const int64_t duration = Max(ShortestLeap, unit.numbers.attacks[1].untilDamage);
  const Vector2Fixed way = currentTarget->Position - unit.Position;
  // The gap is measured from edge to edge. With a distance of 3000, radii of 500 and 400 and a
  // duration of 300 ms, it is 2100, and the speed becomes 2100 * 1000 / 300 = 7000 per second. The
  // lower limit on the duration also rules out a division by zero.
  const int64_t gap =
      Vector2Fixed::Distance(currentTarget->Position, unit.Position) - currentTarget->RadiusFixed - unit.RadiusFixed;
  if (gap >= ShortestLeap)
    unit.unitMovement->ForceMovement(unit, duration, way.Normalized() * Div(gap * 1000, duration));
}

bool OrcBerserkerAttack::ReachedHit(Unit& unit, int64_t) {
  const std::vector<UnitNumbers::Attack>& attacks = unit.numbers.attacks;
  return currentAttackElapsedMilliseconds >= attacks[0].untilDamage ||
         (Jumps() && currentAttackElapsedMilliseconds >= attacks[1].untilDamage);
}

void OrcBerserkerAttack::AttackLaunched(Unit& unit) {
  const bool jumped = Jumps();
  // The bool serves as the damage index: 0 for a strike, 1 for a leap.
  unit.unitDamage->ApplyDamage(jumped, unit, currentTarget);
  ShowAttackHitTarget(unit, jumped, currentTarget);
  if (!jumped) return;
  // The leap is over with its hit, not with the end of the attack. The attack type stays Jump
  // until the next approach, so a second call from AttackFinished just repeats the same reset.
  AttackInterrupted(unit);
  jumpCooldownRemaining = orcBerserkerStat->berserkJumpAttackCooldown;
}

bool OrcBerserkerAttack::ReachedEnd(Unit& unit, int64_t) {
  const std::vector<UnitNumbers::Attack>& attacks = unit.numbers.attacks;
  return currentAttackElapsedMilliseconds >= attacks[0].duration ||
         (Jumps() && currentAttackElapsedMilliseconds >= attacks[1].duration);
}

void OrcBerserkerAttack::AttackFinished(Unit& unit) { AttackInterrupted(unit); }

void OrcBerserkerAttack::AttackInterrupted(Unit& unit) {
  if (!Jumps()) return;
  jumpTarget = nullptr;
  unit.MoveToDefaultLayer();
}

}  // namespace battle
