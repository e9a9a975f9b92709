// The armadillo: a melee fighter that deals no damage while it rolls towards the enemy castle.
#pragma once

#include "battle/simulation/combat/attacks.h"

namespace battle {

class ChargeCastleEffect;

class ArmadilloAttack final : public MeleeAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  const ChargeCastleEffect* chargeEffect = nullptr;
};

}  // namespace battle
