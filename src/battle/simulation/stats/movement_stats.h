// How a unit moves and turns, and how strong its knockback is.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

// Reads movement, turning and knockback values from a unit's rule during construction. Basic
// movement needs only priority, speed and stop duration; the other keys fall back to defaults.
// Blink and charge movement extend MovementStat with required keys, while FacingStat and
// KnockbackStat are independent records.
struct MovementStat : StatRecord {
  using StatRecord::StatRecord;
  int avoidancePriority = Read("avoidancePriority");
  int movementSpeed = Read("movementSpeed");
  int stopMovementDuration = Read("stopMovementDuration");
  int accelerationRate = Read("accelerationRate", GameConstants::baseAccelerationRate);
  int decelerationRate = Read("decelerationRate", GameConstants::baseDecelerationRate);
  int decelerationDistance = Read("decelerationDistance", GameConstants::baseDecelDist);
  int overrideDecelDistance = Read("overrideDecelDistance", 0);
  // The default depends on another key: a rule that sets isTitan gets the minimum speed of titans,
  // and one without isTitan gets the base value. An explicit minimumMoveSpeed overrides both.
  int minimumMoveSpeed = Read(
      "minimumMoveSpeed", Is("isTitan", false) ? GameConstants::titanMinMoveSpeed : GameConstants::baseMinMoveSpeed);
  int repositioningDuration = Read("repositioningDuration", 1000);
  int stuckCheckInterval = Read("stuckCheckInterval", 1000);
  int stuckCheckDistance = Read("stuckCheckDistance", 125);
};

struct BlinkMovementStat : MovementStat {
  using MovementStat::MovementStat;
  int64_t blinkTargetDistance = Read("blinkTargetDistance");
  int64_t blinkCooldownDuration = Read("blinkCooldownDuration");
  int64_t blinkInitialCooldown = Read("blinkInitialCooldown");
  int64_t damageImmuneDuration = Read("damageImmuneDuration");
};

// The charge has its own priority and speed beside the inherited ones, so the normal values remain
// available.
struct ChargeMovementStat : MovementStat {
  using MovementStat::MovementStat;
  int chargeAvoidancePriority = Read("chargeAvoidancePriority");
  int chargeMovementSpeed = Read("chargeMovementSpeed");
  int chargeActivationRange = Read("chargeActivationRange");
};

struct FacingStat : StatRecord {
  using StatRecord::StatRecord;
  int turnSpeed = Read("turnSpeed");
};

// How fast and for how long the unit's hits push their victims.
struct KnockbackStat : StatRecord {
  using StatRecord::StatRecord;
  // For knockback that does not come from a unit's rule. Both members are set here, which
  // suppresses their initializers below; a member left out would call Read on a record that was
  // given no rule.
  KnockbackStat(int64_t velocity, int64_t duration) : knockbackVelocity(velocity), knockbackDuration(duration) {}
  int64_t knockbackVelocity = Read("knockbackVelocity");
  int64_t knockbackDuration = Read("knockbackDuration");
};

}  // namespace battle
