// The monkey king: instead of walking up to its target, it leaps around and performs a sequence of moves.
#pragma once

#include <vector>

#include "battle/titans/special_attack.h"

namespace battle {

// The member initialisers read their values once the TitanStat base exists; the constructor body
// then fills attackSequences.
struct MonkeyKingStat : TitanStat {
  MonkeyKingStat(const UnitRule& rule, const UnitStats& stats);

  int64_t specialSearchRadius = Read("specialSearchRadius");
  int64_t baseJumpDuration = Read("baseJumpDuration");  // at normal speed, regardless of the distance
  // In thousandths, where 1000 is normal speed. It must be above 0, because Jump divides by a
  // speed derived from it.
  int64_t minSpeedMultiplier = Read("minSpeedMultiplier");
  int minEnemyCountForLine = Read("minEnemyCountForLine");
  // Must be smaller than lineAttackLength, since the difference is the radius in which
  // IsWorthwhile counts enemies.
  int64_t lineJumpDistance = Read("lineJumpDistance");
  int64_t lineAttackLength = Read("lineAttackLength");
  int64_t lineAttackWidth = Read("lineAttackWidth");
  int64_t tauntJumpDistance = Read("tauntJumpDistance");
  int64_t tauntTotalDuration = Read("tauntTotalDuration");
  int64_t minHealthForHeal = Read("minHealthForHeal");
  int64_t healJumpDistance = Read("healJumpDistance");
  // Counts from the landing, as ReachedEnd adds jumpDuration to it.
  int64_t healTotalDuration = Read("healTotalDuration");
  int64_t healMultiplier = Read("healMultiplier");
  int minEnemyCountForPush = Read("minEnemyCountForPush");
  int64_t pushPullRadius = Read("pushPullRadius");
  int64_t pushDamageRadius = Read("pushDamageRadius");
  int64_t pushMoveDuration = Read("pushMoveDuration");
  // Counts from the start of the move and so includes pushMoveDuration.
  int64_t pushTotalDuration = Read("pushTotalDuration");
  int64_t pushKnockbackDuration = Read("pushKnockbackDuration");
  int64_t pushKnockbackVelocity = Read("pushKnockbackVelocity");
  int minEnemyCountForSpin = Read("minEnemyCountForSpin");
  int maxSpinAttacks = Read("maxSpinAttacks");
  int64_t spinRadius = Read("spinRadius");
  int64_t spinTickDuration = Read("spinTickDuration");
  int64_t spinMoveDuration = Read("spinMoveDuration");
  // Also the radius for finding the next target and for deciding whether a spin is worthwhile, so
  // a change affects how often the unit spins.
  int64_t spinMoveDistance = Read("spinMoveDistance");
  int64_t spinKnockbackDuration = Read("spinKnockbackDuration");
  int64_t spinKnockbackVelocity = Read("spinKnockbackVelocity");
  int64_t spinWindDownDuration = Read("spinWindDownDuration");
  int64_t chanceToHeal = Read("chanceToHeal");

  // The haste aura, which affects allies on all layers.
  int hasteEffectRadius = Read("hasteEffectRadius");
  int tickDuration = Read("hasteTickDuration");
  int attackSpeedMultiplierIncrease = Read("attackSpeedAuraMultiplierIncrease");
  int moveSpeedMultiplierIncrease = Read("moveSpeedAuraMultiplierIncrease");
  // Relies on playerIndex, which the base has set by the time this initialiser runs.
  FlagCheck FlagValidityCheck{ObjectFlags::Team(playerIndex) | ObjectFlags::LayerMask};
  static bool IsTargetHasteUnitValid(const Unit& unit);

  // Sequence -1 of the rule is at index 0, -2 at index 1. No inner vector is empty.
  std::vector<std::vector<int>> attackSequences;  // if empty, the attack uses its default sequence
};

class MonkeyKingAttack final : public SpecialAttack {
 public:
  // The numeric values matter: rules store them, so 3 means Line, and the visual's indices derive
  // from them. Reordering would change both.
  enum class ActiveAttackType { Melee, Taunt, Heal, Line, Push, Spin };

  void Initialize(Unit& unit) override;

  // Keeps the last move after it has ended, until ChooseMove picks another.
  ActiveAttackType activeAttackType = ActiveAttackType::Melee;
  // Updated by each Jump; dashes leave it alone.
  int64_t jumpSpeedMultiplier = 0;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void EndAttack(Unit& unit) override;

  void ChooseMove(Unit& unit);
  bool IsWorthwhile(Unit& unit, ActiveAttackType move);
  bool SpinsOn(Unit& unit, int64_t elapsedMilliseconds);
  void Jump(Unit& unit, Vector2Fixed direction, int64_t distance);
  void StartFastMove(Unit& unit, Vector2Fixed direction, int64_t distance, int64_t duration);
  void EndFastMove(Unit& unit);
  void PullTitansInRadius(Unit& unit, int64_t radius);
  void DamageUnitsInLine(Unit& unit);
  void DamageKnockbackUnitsInRadius(Unit& unit);
  Unit* ChooseRandomTargetInRange(Unit& unit, int64_t range);
  Unit* ChooseOptimalTargetForLineAttack(Unit& unit);

  // Set by Initialize, which must run before any attack.
  const MonkeyKingStat* monkeyKingStat = nullptr;
  std::vector<ActiveAttackType> attackSequence;
  // The position to try next, not that of the move in progress.
  size_t currentAttackSequenceIndex = 0;
  int64_t currentSpinWaveMilliseconds = 0;
  int spinAttacksRemaining = 0;
  bool lineJumpComplete = false;
  // Set when ChooseMove skips a move and cleared by the next Taunt or Heal.
  bool jumpTowardsTarget = false;  // instead of in a random direction
  // Set by Jump and left unchanged by Push and Spin, whose timing does not use it.
  int64_t jumpDuration = 0;
  IUnitFacing* defaultFacing = nullptr;
  // The unit holds a plain pointer to this or targetFacing during a move, so this object must stay
  // in place until EndFastMove has run.
  NoFacing noFacing;
  TargetAlwaysFacing targetFacing;
  OverlapCircle overlapCircle;
  RectangleSearch rectangleSearch;
};

}  // namespace battle
