// The healer: heals several allies at once, strikes enemies that come too close, and otherwise stays behind its own
// lines.
#pragma once

#include "battle/titans/volley_attack.h"

namespace battle {

struct HealerStat : TitanStat {
  using TitanStat::TitanStat;
  int healTargetCount = ReadWithin("healTargetCount", 1, 100);
  int64_t retreatPointX = Read("retreatPointX");  // as seen by player 1
  int64_t retreatPointY = Read("retreatPointY");
};

// One status for each healed ally. The first one is also used for the melee target.
class HealerAttack final : public VolleyAttack {
 public:
  enum class ActiveAttackType { Heal, Melee };

  void Initialize(Unit& unit) override;
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;

  bool VerifyHealTargetObject(Unit& ally) const;
  bool VerifyMeleeTargetObject(const Unit& enemy) const;

  ActiveAttackType activeAttackType = ActiveAttackType::Heal;

 private:
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  void Launch(Unit& unit, int64_t elapsedMilliseconds) override;
  int64_t Duration(const Unit& unit) const override { return unit.numbers.attacks[0].duration; }

  Vector2Fixed retreatPosition;
  FlagCheck isMeleeTarget;
};

class HealerFindNearestAlly final : public IFindTarget {
 public:
  void Initialize(Unit& unit) override;
  Unit* Find(Unit& unit, int targetIndex) override;

 private:
  const HealerAttack* attack = nullptr;
};

}  // namespace battle
