// How a unit walks and turns, and how hard it pushes.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct MovementStat : StatRecord {
  using StatRecord::StatRecord;
  int avoidancePriority = Read("avoidancePriority");
  int movementSpeed = Read("movementSpeed");
  int stopMovementDuration = Read("stopMovementDuration");
  int accelerationRate = Read("accelerationRate", GameConstants::baseAccelerationRate);
  int decelerationRate = Read("decelerationRate", GameConstants::baseDecelerationRate);
  int decelerationDistance = Read("decelerationDistance", GameConstants::baseDecelDist);
  int overrideDecelDistance = Read("overrideDecelDistance", 0);
  int minimumMoveSpeed = Read(
      "minimumMoveSpeed", Is("isTitan", false) ? GameConstants::titanMinMoveSpeed : GameConstants::baseMinMoveSpeed);
  int repositioningDuration = Read("repositioningDuration", 1000);
  int stuckCheckInterval = Read("stuckCheckInterval", 1000);
  int stuckCheckDistance = Read("stuckCheckDistance", 125);
};

struct MovementStatModifier : StatModifier {
  explicit MovementStatModifier(const MovementStat& stat) : stat(stat) {}
  const MovementStat& stat;
  IntModifier avoidancePriority{stat.avoidancePriority};
  IntModifier movementSpeed{stat.movementSpeed};
  IntModifier stopMovementDuration{stat.stopMovementDuration};
  IntModifier accelerationRate{stat.accelerationRate};
  IntModifier decelerationRate{stat.decelerationRate};
  IntModifier decelerationDistance{stat.decelerationDistance};
  IntModifier overrideDecelDistance{stat.overrideDecelDistance};
  IntModifier minimumMoveSpeed{stat.minimumMoveSpeed};
};

struct BlinkMovementStat : MovementStat {
  using MovementStat::MovementStat;
  int64_t blinkTargetDistance = Read("blinkTargetDistance");
  int64_t blinkCooldownDuration = Read("blinkCooldownDuration");
  int64_t blinkInitialCooldown = Read("blinkInitialCooldown");
  int64_t damageImmuneDuration = Read("damageImmuneDuration");
};

struct BlinkMovementStatModifier : MovementStatModifier {
  explicit BlinkMovementStatModifier(const BlinkMovementStat& stat) : MovementStatModifier(stat), stat(stat) {}
  const BlinkMovementStat& stat;
  LongModifier blinkTargetDistance{stat.blinkTargetDistance};
  LongModifier blinkCooldownDuration{stat.blinkCooldownDuration};
  LongModifier blinkInitialCooldown{stat.blinkInitialCooldown};
  LongModifier damageImmuneDuration{stat.damageImmuneDuration};
};

struct ChargeMovementStat : MovementStat {
  using MovementStat::MovementStat;
  int chargeAvoidancePriority = Read("chargeAvoidancePriority");
  int chargeMovementSpeed = Read("chargeMovementSpeed");
  int chargeActivationRange = Read("chargeActivationRange");
};

struct ChargeMovementStatModifier : MovementStatModifier {
  explicit ChargeMovementStatModifier(const ChargeMovementStat& stat) : MovementStatModifier(stat), stat(stat) {}
  const ChargeMovementStat& stat;
  IntModifier chargeAvoidancePriority{stat.chargeAvoidancePriority};
  IntModifier chargeMovementSpeed{stat.chargeMovementSpeed};
  IntModifier chargeActivationRange{stat.chargeActivationRange};
};

struct FacingStat : StatRecord {
  using StatRecord::StatRecord;
  int turnSpeed = Read("turnSpeed");
};

struct FacingStatModifier : StatModifier {
  explicit FacingStatModifier(const FacingStat& stat) : stat(stat) {}
  const FacingStat& stat;
  IntModifier turnSpeed{stat.turnSpeed};
};

// How far the unit's blows throw others. No effect changes it.
struct KnockbackStat : StatRecord {
  using StatRecord::StatRecord;
  KnockbackStat(int64_t velocity, int64_t duration) : knockbackVelocity(velocity), knockbackDuration(duration) {}
  int64_t knockbackVelocity = Read("knockbackVelocity");
  int64_t knockbackDuration = Read("knockbackDuration");
};

}  // namespace battle
