// Effects that collect the souls of dead units. A soul flies from the body to its collector and loses value on the way.
// The harbinger is healed by each soul, and also drains living units around it. The obelisk stores souls until it can
// spawn a unit.
#pragma once

#include "battle/spells/effects/damage_effects.h"

namespace battle {

struct HarbingerStat : TitanStat {
  using TitanStat::TitanStat;
  bool consumeAllySouls = Is("consumeAllySouls");
  int64_t soulDecayPerSecond = Read("soulDecayPerSecond");
  int64_t soulDecayPerSecondTitan = Read("soulDecayPerSecondTitan");
  int64_t soulMoveSpeed = Read("soulMoveSpeed");
  int64_t soulMoveDurationMin = Read("soulMoveDurationMin");
  int64_t soulHealPercentPerMana = Read("soulHealPercentPerMana");
  int64_t percentToDamagePerTick = Read("percentToDamagePerTick", 0);
  int64_t moveTargetSearchRadius = Read("moveTargetSearchRadius", 0);
};

struct HarbingerSpawnStat : HarbingerStat {
  using HarbingerStat::HarbingerStat;
  int64_t manaValueForSpawn = Read("manaValueForSpawn");
};

struct ConsumableSoul {
  Vector2Fixed startPosition;
  int64_t moveDuration = 0;
  int64_t moveRemaining = 0;
  int64_t startingManaValue = 0;
  int64_t currentManaValue = 0;
  int64_t manaDecayPerSecond = 0;
};

// The souls that are flying to one collector. Its visual displays them.
class FlyingSouls {
 public:
  void Add(const HarbingerStat& stat, const Unit& collector, const Unit& deadUnit);
  int64_t Fly(int64_t elapsedMilliseconds);  // returns the mana value that has arrived

  std::vector<ConsumableSoul> activeSouls;
};

// If percentToDamagePerTick is 0, each target gets a damage effect of its own. At 1000, every tick damages all targets;
// for values in between, it damages that share of them, chosen at random.
class SoulDrainRadiusEffect : public AuraEffect {
 public:
  SoulDrainRadiusEffect(const HarbingerStat& stat, const Unit& harbinger);
  bool UpdateEffect(Unit& harbinger, int64_t elapsedMilliseconds) override;
  void TargetTickUpdateInRadius(Unit& target) override;
  void TargetRemovedFromRadius(Unit& target) override;
  void AddSoul(Unit& harbinger, const Unit& deadUnit);

  bool collecting = false;  // true once it has been updated for the first time
  FlyingSouls souls;

 private:
  void DamageSomeTargets(Unit& harbinger);
  void Damage(Unit& target);

  const HarbingerStat& stat;
  int64_t damagePerTick;
  int64_t damagePerTickTitan;
};

class SoulDrainUnitEffect : public DamagePerTickEffect {
 public:
  explicit SoulDrainUnitEffect(UnitEffectId id = UnitEffectId::SoulDrain) : DamagePerTickEffect(id) {}
  void EffectAdded(Unit& unit) override;  // starts at a random time within a tick
};

class RepulsionUnitEffect : public SoulDrainUnitEffect {
 public:
  RepulsionUnitEffect() : SoulDrainUnitEffect(UnitEffectId::Repulsion) {}
};

class HarbingerSpawnAndDieEffect : public IUnitEffect {
 public:
  explicit HarbingerSpawnAndDieEffect(const HarbingerSpawnStat& stat) : stat(stat) {}
  bool UpdateEffect(Unit& obelisk, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override { picture.Close(); }
  void AddSoul(Unit& obelisk, const Unit& deadUnit);

  const HarbingerSpawnStat& stat;
  bool collecting = false;  // true once it has been updated for the first time
  FlyingSouls souls;
  int64_t accumulatedManaValue = 0;

 private:
  EffectPicture picture;
};

}  // namespace battle
