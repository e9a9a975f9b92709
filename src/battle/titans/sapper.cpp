/*
 * Steers a unit through a free flight and ends it through its death handler, on arrival or when
 * the time is up. The base attack handles search, approach and fuse; launching sets the flight
 * values and draws the first swerve, and from then on Fly runs in its place. Each update adds a
 * turn to the current rotation, either a random swerve or a correction towards the target, and
 * steers along the result. Angles are in thousandths of a degree and times in milliseconds.
 */
#include "battle/titans/sapper.h"

namespace battle {

void SapperAttack::Initialize(Unit& unit) { sapperStat = &TitanStatOf<SapperStat>(unit); }

void SapperAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (currentAttackPhase == AttackPhase::FinishingAttack) return Fly(unit, elapsedMilliseconds);
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

// In flight, the attack cannot be interrupted.
void SapperAttack::InterruptAttacks(Unit& unit) {
  if (currentAttackPhase != AttackPhase::FinishingAttack) SpecialAttack::InterruptAttacks(unit);
}

void SapperAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!WaitsForFirstAttack(unit, elapsedMilliseconds)) SpecialAttack::Approach(unit, elapsedMilliseconds);
}

void SapperAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, 0, currentTarget); }

bool SapperAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  // Without a target the fuse must not burn down, because the launch dereferences currentTarget.
  if (HasTarget()) return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  SearchTarget(unit);
  AttackInterrupted(unit);
  return false;
}

void SapperAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, 0); }

void SapperAttack::AttackLaunched(Unit& unit) {
  unit.MoveToInAirLayer();
  unit.numbers.avoidancePriority.SetNewBaseStat(sapperStat->flyingAvoidancePriority);
  unit.unitMovement->overrideDeceleration = true;
  unit.OverwriteFacingVerb(&seekPointFacing);
  unit.numbers.movementSpeed.SetNewBaseStat(sapperStat->flyingMoveSpeed);
  unit.unitMovement->SetCurrentSpeed(unit, sapperStat->flyingMoveSpeed);
  Steer(unit, (currentTarget->Position - unit.Position).Normalized());
  // With a chance of 250, a draw of 249 makes the whole flight wild and 250 does not. The swerve
  // values come from the same generator right after, so changing the order of the draws changes
  // the battle.
  wildFlight = unit.context->randomSystem.genrand_intToN(1000) < sapperStat->chanceToGoWild;
  SetTurnParameters(unit, false);
  ShowAttackHitTarget(unit, 0, currentTarget);
}

void SapperAttack::SetTurnParameters(Unit& unit, bool toggleDirection) {
  RandomSystem& random = unit.context->randomSystem;
  // The first swerve goes to a random side, each later one to the opposite side. Only the first
  // one therefore uses up a draw for the direction.
  flightTurnDirection = toggleDirection ? -flightTurnDirection : random.genrand_intToN(1000) < 500 ? -1 : 1;
  flightTurnDuration =
      random.genrand_intOnInterval(sapperStat->flyingMinTurnDuration, sapperStat->flyingMaxTurnDuration);
  flightTurnSpeed = random.genrand_intOnInterval(sapperStat->flyingMinTurnSpeed, sapperStat->flyingMaxTurnSpeed);
  flightTurnElapsedMilliseconds = 0;
}

void SapperAttack::Fly(Unit& unit, int64_t elapsedMilliseconds) {
  currentAttackElapsedMilliseconds += elapsedMilliseconds;
  flightTurnElapsedMilliseconds += elapsedMilliseconds;
  // The time still includes the fuse, so that is added to the limit: with a flight of 5000 and a
  // fuse of 800, the flight ends at 5800.
  if (currentAttackElapsedMilliseconds >= sapperStat->flyingDuration + unit.numbers.attack.untilDamage)
    return unit.unitDeath->HandleDeath(unit);

  IntModifier& speed = unit.numbers.movementSpeed;
  // A multiplier of 1000 is normal speed. A boost to 1300 is cut by 300, while a slowdown stays in
  // the modifier. The current speed is then set to the fixed flying speed in either case.
  if (speed.GetCurrentMultiplier() > 1000) speed.SubtractMultiplier(speed.GetCurrentMultiplier() - 1000);
  unit.unitMovement->SetCurrentSpeed(unit, sapperStat->flyingMoveSpeed);

  const bool swerves = wildFlight || currentAttackElapsedMilliseconds < sapperStat->flyingWildDuration;
  int64_t heading =
      unit.Rotation + (swerves ? TurnWildly(unit, elapsedMilliseconds) : TurnToTarget(unit, elapsedMilliseconds));
  // Brings the heading back into one full circle: 359000 + 3000 becomes 2000, and -1000 becomes
  // 359000. A single correction is enough as long as one update turns by less than a full circle.
  if (heading > 360000) heading -= 360000;
  if (heading < 0) heading += 360000;
  Steer(unit, Vector2Fixed::Ahead(heading));
  if (HasArrived(unit)) unit.unitDeath->HandleDeath(unit);
}

// Swerves from side to side. If the sapper flies straight at a side wall, it turns back towards the enemy's end.
int64_t SapperAttack::TurnWildly(Unit& unit, int64_t elapsedMilliseconds) {
  // Checked before the walls, so that a side chosen there is not reversed in the same update.
  if (flightTurnElapsedMilliseconds >= flightTurnDuration) SetTurnParameters(unit, true);
  const int forward = unit.playerIndex() == 1 ? 1 : -1;
  // Applies only within 10 degrees of flying straight at the wall. The side depends on the player,
  // because the enemy's end lies in opposite directions for the two.
  if (unit.Position.X > sapperStat->flyingWallX && unit.Rotation > 80000 && unit.Rotation < 100000)
    flightTurnDirection = forward;
  if (unit.Position.X < -sapperStat->flyingWallX && unit.Rotation > 260000 && unit.Rotation < 280000)
    flightTurnDirection = -forward;
  // At 90000 per second, an update of 50 ms turns by 4500, which is 4.5 degrees.
  return flightTurnDirection * (elapsedMilliseconds * flightTurnSpeed / 1000);
}

int64_t SapperAttack::TurnToTarget(const Unit& unit, int64_t elapsedMilliseconds) const {
  // If the target is gone, the flight goes on towards the default target.
  const Unit& goal = HasTarget() ? *currentTarget : unit.GetDefaultTarget();
  int64_t aim = Vector2Fixed::Heading(unit.Position, goal.Position);
  if (aim < 0) aim += 360000;
  int64_t difference = aim - unit.Rotation;
  // Known quirk: this takes the shorter way around, but turns too far.
  if (Abs(difference) > 180000) difference = -difference;
  if (Abs(difference) <= GameConstants::rotationMillidegreeSlop) return 0;
  // Limits the turn to what one update allows: 50 ms at 60000 per second gives at most 3000 to
  // either side.
  return Clamp(difference, -(elapsedMilliseconds * sapperStat->flyingBaseTurnSpeed / 1000),
               elapsedMilliseconds * sapperStat->flyingBaseTurnSpeed / 1000);
}

// Steers towards a point one second ahead.
void SapperAttack::Steer(Unit& unit, Vector2Fixed direction) {
  unit.unitMovement->ApproachPosition(unit, unit.Position + direction * sapperStat->flyingMoveSpeed);
}

bool SapperAttack::HasArrived(const Unit& unit) const {
  // Without a target, only the enemy's end or the time limit ends the flight.
  return IsAtEnemyEnd(unit) || (HasTarget() && TargetWithin(unit, sapperStat->flyingHitRadius));
}

}  // namespace battle
