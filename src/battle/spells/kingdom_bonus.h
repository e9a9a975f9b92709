// The bonus that a player's kingdom grants at the beginning of a battle. It applies to every unit created during that
// time, and is taken back from all of them at the end.
#pragma once

#include "battle/simulation/context/extensions.h"
#include "lockstep/simulation/lockstep_simulation.h"

struct KingdomRule;

namespace battle {

class KingdomBonusFrameHandler : public IKingdomBonus, public ILockstepFrameHandler {
 public:
  virtual void Initialize(GameSimulationContext& context, int kingdomId, int playerIndex);

  void TryAddBonusToUnit(Unit& unit) override;
  void ExtendKingdomBonus(int extraTimeMilliseconds) override;  // an ended bonus comes back to all
  void CancelKingdomBonusForTutorial() override;

  void FrameBegin() override;
  void FrameEnd() override;

 protected:
  virtual void OnFrameBegin() {}
  // Gives a unit the bonus, or takes back what it gave.
  virtual void OnUnitSpawn(Unit& /*unit*/) {}
  virtual void OnUnitBonusEnd(Unit& /*unit*/) {}
  int Stat(std::string_view key) const;

  GameSimulationContext* context = nullptr;
  const KingdomRule* kingdomRule = nullptr;
  int playerIndex = 0;

 private:
  void OnKingdomBonusEnd();
  bool IsOwn(const Unit& unit) const { return unit.unitStats().playerIndex == playerIndex; }

  bool registered = false;
};

class KingdomBonuses final : public IKingdomBonuses {
 public:
  IKingdomBonus* CreateKingdomBonusHandler(GameSimulationContext& context, int kingdomId, int playerIndex) override;
};

}  // namespace battle
