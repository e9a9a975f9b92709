// The valkyrie: fights in the air, lands among groups of enemies with a strike that also strengthens its allies, and
// takes off again.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct ValkyrieStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t flightTakeOffWindup = Read("flightTakeOffWindup");
  int64_t flightTakeOffDuration = Read("flightTakeOffDuration");
  int64_t flightLandWindup = Read("flightLandWindup");
  int64_t flightLandDuration = Read("flightLandDuration");
  int64_t groundMinDuration = Read("groundMinDuration");
  int64_t groundCooldownDuration = Read("groundCooldownDuration");  // minimum time in the air before it can land
  int64_t groundUnitSearchRange = Read("groundUnitSearchRange");
  int minTargetsForLanding = Read("minTargetsForLanding");
  int damageMultiplierIncrease = Read("damageMultiplierIncrease");
  int titanDamageMultiplierIncrease = Read("titanDamageMultiplierIncrease");
  int64_t damageMultiplierDuration = Read("damageMultiplierDuration");
  bool applyBuffToSelf = Is("applyBuffToSelf");
  bool applyBuffToFlying = Is("applyBuffToFlying");
  bool applyBuffToTroops = Is("applyBuffToTroops");
  bool applyBuffToTitans = Is("applyBuffToTitans");
};

class ValkyrieAttack final : public SpecialAttack {
 public:
  // The values are also the attack indices of hits for the visual.
  enum class ActiveAttackType { Melee, FlightTakeOff, FlightLand };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Melee;
  bool flying = true;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  bool MaySearch(const Unit& unit) const override { return !IsHeldNow(unit); }
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  bool EnoughGroundUnitsInRange(Unit& unit);
  void Land(Unit& unit);
  void BuffUnitsInRadius(Unit& unit);
  void BuffUnit(Unit& target, int multiplierIncrease);

  const ValkyrieStat* valkyrieStat = nullptr;
  int64_t groundAttackCooldownRemaining = 0;  // only counts down in the air
  int64_t takeOffCooldownRemaining = 0;       // only counts down on the ground
  OverlapCircle overlapCircle;
};

}  // namespace battle
