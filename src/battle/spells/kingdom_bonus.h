// The bonus that a player's kingdom grants at the beginning of a battle. It applies to every unit that the player gets
// in that time, and is taken away from all of them at the end.
#pragma once

#include "battle/simulation/context/extensions.h"
#include "lockstep/simulation/lockstep_simulation.h"

struct KingdomRule;

namespace battle {

class KingdomBonusFrameHandler : public IKingdomBonus, public ILockstepFrameHandler {
 public:
  virtual void Initialize(GameSimulationContext& context, int kingdomId, int playerIndex);

  void TryAddBonusToUnit(Unit& unit) override;
  void ExtendKingdomBonus(int extraTimeMilliseconds) override;  // a bonus that has already ended is restored
  void CancelKingdomBonusForTutorial() override;

  void FrameBegin() override;
  void FrameEnd() override;

 protected:
  virtual void OnFrameBegin() {}
  // These grant a unit the bonus, and take it away again.
  virtual void OnUnitSpawn(Unit& /*unit*/) {}
  virtual void OnUnitBonusEnd(Unit& /*unit*/) {}
  int Stat(std::string_view key) const;

  GameSimulationContext* context = nullptr;
  const KingdomRule* kingdomRule = nullptr;
  int playerIndex = 0;

 private:
  void OnKingdomBonusEnd();
  bool IsOwn(const Unit& unit) const { return unit.unitStats().playerIndex == playerIndex; }

  bool cancelled = false;
};

class KingdomBonuses final : public IKingdomBonuses {
 public:
  IKingdomBonus* CreateKingdomBonusHandler(GameSimulationContext& context, int kingdomId, int playerIndex) override;
};

}  // namespace battle
