// Lightning that strikes the unit closest to the cast point, and then jumps to units it has not hit yet. Each jump
// deals less damage.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

struct ChainLightningCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int initialDamage = Read("damage");
  int initialTitanDamage = Read("damageVsTitan");
  int initialDamageVsBuilding = Read("damageVsBuilding");
  int chainDamageMultiplier = Read("chainDamageMultiplier");  // applied with each jump
  int maxForks = Read("maxForks");                            // number of jumps
  int maxChainTargets = Read("maxChainTargets");              // units hit by each jump; no limit if negative
  int forkDelay = Read("forkDelay");
  int chainDistance = Read("chainDistance");
  bool useSmallVisual = false;

  // For the first strike. Unlike later ones, it may hit dead units, and canTargetTroops also applies to buildings.
  bool IsTargetSpatialObjectValid(ISpatialObject* object) const;
};

// A pending jump, at the unit where it starts.
class LightningFork {
 public:
  struct Damage {
    int64_t damage;
    int64_t titanDamage;
    int64_t damageVsBuilding;
  };

  Unit* originator;
  Vector2Fixed centerPoint;  // where that unit was struck
  int forksRemaining;
  Damage damageRemaining;
  int64_t accumulatedMilliseconds = 0;
};

class ChainLightningCard final : public RadiusSpell<ChainLightningCardStat> {
 public:
  int64_t startDelayDuration = 0;  // set this before calling Initialize

  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override;

 private:
  void Strike(Unit& unit, const LightningFork::Damage& damage);
  void AddFork(Unit& originator, int forksRemaining, const LightningFork::Damage& damage);
  void JumpToTargets(LightningFork& fork);
  std::vector<Unit*> ShuffledTargets(const LightningFork& fork);

  std::vector<Unit*> hitThisActivation;
  std::vector<LightningFork*> forks;
  std::vector<LightningFork*> forksToAdd;  // added in the next frame
  int64_t startDelayRemaining = 0;
  bool delayed = false;
};

}  // namespace battle
