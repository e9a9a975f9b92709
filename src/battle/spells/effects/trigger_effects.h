// Effects that wait for a condition, for mines, buried zombies and mana towers.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

// Makes its unit explode a moment after an enemy has come close, or when a timer runs out.
class TriggerDeathRadiusEffect : public IUnitEffect {
 public:
  explicit TriggerDeathRadiusEffect(const TriggerDeathRadiusStat& stat)
      : stat(stat), timerDuration(stat.triggerTimerDuration) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit&) override {}

 private:
  bool EnemyIsNear(Unit& unit);
  void Activate(Unit& unit);

  const TriggerDeathRadiusStat& stat;
  int64_t timerDuration;
  int64_t countdownDuration = 0;
  bool activated = false;
  int64_t accumulatedTickMilliseconds = 0;
  int64_t accumulatedCountdownMilliseconds = 0;
};

// Keeps its unit out of play until the area around it is clear, or a maximum time has passed.
class EnterPlayWhenClearEffect : public IUnitEffect {
 public:
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit& unit) override;

  int64_t minEnterTime = 0;
  int64_t maxEnterTime = 0;
  int64_t tickDuration = 0;
  int64_t clearRadius = 0;

 private:
  int64_t accumulatedMilliseconds = 0;
  int64_t accumulatedTickMilliseconds = 0;
};

// Increases its owner's mana income while the unit stands.
class ManaTowerEffect : public IUnitEffect {
 public:
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit& unit) override;

 private:
  void Register(Unit& unit);
  void Unregister(Unit& unit);

  bool manaTowerActive = false;
  int currentPlayerIndex = 0;
};

}  // namespace battle
