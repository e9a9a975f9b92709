// The orc berserker: goes berserk when it enters the battle and when its health is low. It then leaps at distant
// targets.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct OrcBerserkerStat : TitanStat {
  using TitanStat::TitanStat;
  // Becomes the remaining time of the effect, which is how berserk ends.
  int64_t berserkDuration = Read("berserkDuration");
  int64_t berserkCooldownDuration = Read("berserkCooldownDuration");  // does not apply to the first time
  // Given in a single heal when berserk begins, not per second.
  int64_t berserkHealthRegen = Read("berserkHealthRegen");
  int64_t berserkDamageMultiplier = Read("berserkDamageMultiplier");
  int64_t berserkAttackSpeedMultiplier = Read("berserkAttackSpeedMultiplier");
  int64_t berserkMoveSpeedMultiplier = Read("berserkMoveSpeedMultiplier");
  int64_t berserkTriggerHealthPercent = Read("berserkTriggerHealthPercent");  // in thousandths
  // Counts from the hit of a leap. A new berserk sets the remaining time back to zero.
  int64_t berserkJumpAttackCooldown = Read("berserkJumpAttackCooldown");
};

class OrcBerserkerAttack final : public SpecialAttack {
 public:
  // Basic and Berserk share the first attack entry of the unit, Jump uses the second.
  enum class ActiveAttackType { Basic, Berserk, Jump };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void HandleHealthChange(Unit& unit) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Basic;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void AddBerserkEffect(Unit& unit);
  void RemoveBerserkEffect();
  void SearchForJumpTarget(Unit& unit);
  void Leap(Unit& unit);
  bool Jumps() const { return activeAttackType == ActiveAttackType::Jump; }

  // Set by Initialize, which has to run before the first update or health change.
  const OrcBerserkerStat* orcBerserkerStat = nullptr;
  // Makes the first update, not Initialize, add the opening berserk.
  bool initialBerserkPending = true;
  bool initialBerserkActive = false;
  // Can stay true after the effect has expired, until the next update compares the two.
  bool berserkActive = false;
  // Keeps falling below zero; zero or less means ready.
  int64_t berserkCooldownRemaining = 0;
  // Either null or the target of the coming or current leap. Approach clears it when it differs
  // from currentTarget.
  Unit* jumpTarget = nullptr;
  int64_t jumpCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

}  // namespace battle
