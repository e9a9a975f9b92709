// Spells that strike from above: fireballs on one place, fireballs all over the field, and waves of arrows.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

// Declares three spells that strike an area, each pairing a stat struct, which holds the numbers
// from the rules, with a card that keeps the state of one cast. The default member initializers
// read their keys while a stat is being constructed. The two fireball cards keep a list with times
// and flags for each fireball, while the arrow card gets by with a count of waves.
struct FireballCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int damage = Read("damage");
  // The key is damageVsTitan, although the field is named otherwise. ArrowStormCardStat does the
  // same, while FireStormCardStat uses the key as its field name.
  int titanDamage = Read("damageVsTitan");
  int damageVsBuilding = Read("damageVsBuilding");
  int impactDelay = Read("impactDelay");  // from launch to impact
  int knockbackDuration = Read("knockbackDuration");
  int knockbackSpeed = Read("knockbackSpeed");
  int fireballCount = ReadWithin("fireballCount", 0, MostAtOnce);
  int impactRadius = Read("impactRadius");  // how far the visuals scatter; the damage is always dealt at the cast point
  int durationBetweenImpacts = Read("durationBetweenImpacts");
};

class FireballCard final : public RadiusSpell<FireballCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override;

 private:
  // The two times have no initial value, so they must be set before anything reads them.
  struct Fireball {
    int64_t startTime;
    int64_t damageTime;
    Vector2Fixed position;
    bool hasBeenFired = false;
    bool hasDoneDamage = false;
  };
  void DamageUnitsInRadius();

  std::vector<Fireball> fireballs;
  size_t fireballsRemaining = 0;
};

struct FireStormCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int damage = Read("damage");
  int damageVsTitan = Read("damageVsTitan");
  int damageVsBuilding = Read("damageVsBuilding");
  int impactDelay = Read("impactDelay");
  int knockbackDuration = Read("knockbackDuration");
  int knockbackSpeed = Read("knockbackSpeed");
  int fireballCount = ReadWithin("fireballCount", 0, MostAtOnce);
  int fireballSpawnOffset = Read("fireballSpawnOffset");  // interval between two launches
};

class FireStormCard final : public RadiusSpell<FireStormCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;
  void RemovedFromSimulation() override;

  int64_t totalCardDuration = 0;

 private:
  struct FireStormFireball {
    Vector2Fixed position;
    // Has no initial value, unlike the times and flags below, so it must be set before it is read
    // or compared with null.
    ISpellVisualizer* visualizer;
    int64_t spawnTime = 0;
    int64_t impactTime = 0;
    bool spawned = false;
    bool impacted = false;
  };
  // Takes the point of impact because each fireball has its own position, whereas FireballCard
  // deals its damage at the cast point.
  void DamageUnitsInRadius(Vector2Fixed impact);

  std::vector<FireStormFireball> fireballs;  // in order of impact
  bool burntOut = false;
};

struct ArrowStormCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int damage = Read("damage");
  int titanDamage = Read("damageVsTitan");
  int damageVsBuilding = Read("damageVsBuilding");
  // At 4000, four waves fall per second, one every 250 ms.
  int wavesPerMillsecond = Read("wavesPerMillsecond");  // despite the name, waves per 1000 seconds
  int numberOfWaves = Read("numberOfWaves");
};

class ArrowStormCard final : public RadiusSpell<ArrowStormCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override;

 private:
  int wavesRemaining = 0;
};

}  // namespace battle
