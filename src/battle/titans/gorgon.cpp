/*
 * Puts a petrifying attack in front of the ordinary melee cycle. During the approach, Attack
 * checks whether the gaze is ready and the target suitable and in range; if so it starts the
 * wind-up itself, otherwise BaseAttack runs the frame. activeAttackType carries the choice to the
 * hooks, and AttackLaunched sets it back to Melee after the gaze has hit.
 */
#include "battle/titans/gorgon.h"

namespace battle {

void GorgonAttack::Initialize(Unit& unit) {
  gorgonStat = &TitanStatOf<GorgonStat>(unit);
  isStoneTarget = {ObjectFlags::Enemy(unit.playerIndex()) | ObjectFlags::OnGround |
                   (gorgonStat->canTargetAir ? ObjectFlags::InAir : 0)};
}

void GorgonAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // Starts at zero, so the gaze is available from the first approach, and keeps falling below zero
  // while it is unused.
  stoneCooldownRemaining -= elapsedMilliseconds;
  if (stoneCooldownRemaining <= 0 && currentAttackPhase == AttackPhase::ApproachingTarget) {
    if (!IsAlive(currentTarget)) {
      SearchTarget(unit);
      return;
    }
    if (TargetIsValidForStoneEffect(*currentTarget) && IsEnemyWithin(unit, gorgonStat->stoneRange, *currentTarget) &&
        unit.unitMovement->Stop(unit)) {
      // Has to be set before AttackStarted, which announces the attack by this value.
      activeAttackType = ActiveAttackType::Petrify;
      AttackStarted(unit);
      currentAttackElapsedMilliseconds = elapsedMilliseconds;
      currentAttackPhase = AttackPhase::StartingAttack;
      return;
    }
  }
  BaseAttack::Attack(unit, elapsedMilliseconds);
}

void GorgonAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, int(activeAttackType), currentTarget); }

void GorgonAttack::AttackLaunched(Unit& unit) {
  const int notice = int(activeAttackType);
  if (activeAttackType == ActiveAttackType::Petrify) {
    PetrifyUnitsInCone(unit);
    ShowAttackHitTarget(unit, notice, currentTarget);
    activeAttackType = ActiveAttackType::Melee;
    // The cooldown begins at the hit, so an interrupted gaze does not cost it.
    stoneCooldownRemaining = gorgonStat->stoneCooldownDuration;
  } else {
    unit.unitDamage->ApplyDamage(0, unit, currentTarget);
    ShowAttackHitTarget(unit, notice, currentTarget);
  }
}

void GorgonAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, int(activeAttackType)); }

bool GorgonAttack::TargetIsValidForStoneEffect(const Unit& target) const {
  // For a null titanStat, dynamic_cast returns null, so units without one pass the last test.
  return target.Alive && (gorgonStat->canTargetBuildings || !IsBuilding(target)) &&
         (gorgonStat->canTargetTitans || !IsTitan(target)) &&
         !dynamic_cast<const GorgonStat*>(target.unitStats().titanStat);  // gorgons cannot petrify each other
}

// Units that cannot be petrified still take damage.
void GorgonAttack::PetrifyUnitsInCone(Unit& unit) {
  coneSearch.SetParameters(unit.Position, gorgonStat->stoneRange, unit.Rotation, gorgonStat->stoneConeMinAngle,
                           gorgonStat->stoneConeMaxAngle);
  for (Unit& victim : UnitsIn(*unit.context, coneSearch, isStoneTarget)) {
    int64_t damage = gorgonStat->explosionDamage;
    // With explosionDamage 300 and 200 against buildings, the base damage for a building stays
    // 300: the special values can raise it but not lower it.
    if (IsBuilding(victim)) damage = Max(damage, gorgonStat->explosionDamageVsBuilding);
    if (IsTitan(victim)) damage = Max(damage, gorgonStat->explosionTitanDamage);
    victim.unitLife->TakeDamage(victim, unit.AdjustDamageDealt(damage));
    // Tested after the damage, so a victim that is no longer alive is not petrified.
    if (TargetIsValidForStoneEffect(victim))
      unit.context->extensions.effects->Petrify(victim, gorgonStat->stoneEffectDuration);
  }
}

}  // namespace battle
