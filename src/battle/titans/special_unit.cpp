/*
 * Answers geometric questions about a unit and passes attack events on to its visual.
 */
#include "battle/titans/special_unit.h"

namespace battle {
namespace {

constexpr int64_t EnemyEnd = 57901;

// A missing unit gives a null visual, so an attack without a target can still be announced.
IUnitVisualizer* VisualizerOf(const Unit* unit) { return unit ? unit->unitVisualizer : nullptr; }

}  // namespace

bool IsAtEnemyEnd(const Unit& unit) {
  // The lane is mirrored for the two players: with an end at 57901, player 0 is there at Y 58000
  // and player 1 at Y -58000.
  return (unit.playerIndex() == 0 ? unit.Position.Y : -unit.Position.Y) >= EnemyEnd;
}

bool IsEnemyWithin(const Unit& unit, int64_t range, Unit& other) {
  return SpatialPartition::ValidObjectInRadius(unit.Position, range, &other, unit.Foes());
}

Vector2Fixed FromOwnSide(const Unit& unit, Vector2Fixed point) { return unit.playerIndex() == 1 ? point : -point; }

void AimLine(RectangleSearch& line, Vector2Fixed from, int64_t heading, int64_t length, int64_t width) {
  // The rectangle is placed by its centre, hence the shift by half the length: a line of length
  // 3000 is centred 1500 ahead of its start.
  line.SetParameters(from + Vector2Fixed::Ahead(heading) * (length / 2), length, width, heading);
}

Vector2Fixed OutOfLine(const Unit& unit, const Unit& other) {
  const Vector2Fixed ahead = Vector2Fixed::Ahead(unit.Rotation), right(ahead.Y, -ahead.X);
  const Vector2Fixed way = other.Position - unit.Position;
  // The sign of the dot product tells the side. Facing (0, 1), right is (1, 0); another unit at
  // offset (-3, 5) gives -3 and thus the left. Zero, straight ahead, counts as right, so there is
  // a direction in that case too.
  return way.X * right.X + way.Y * right.Y >= 0 ? right : -right;
}

Projectile& Shoot(Unit& unit, int damageIndex, Unit& target) {
  return unit.context->projectileFactory->SpawnProjectile(
      damageIndex, unit, target, unit.unitStats().projectileStat->projectileVelocity, unit.Position);
}

void ShowAttackStarted(const Unit& unit, int attackIndex, const Unit* other) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackStarted(attackIndex, VisualizerOf(other));
}

void ShowAttackHitTarget(const Unit& unit, int attackIndex, const Unit* other) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackHitTarget(attackIndex, VisualizerOf(other));
}

void ShowAttackInterrupted(const Unit& unit, int attackIndex) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackInterrupted(attackIndex);
}

}  // namespace battle
