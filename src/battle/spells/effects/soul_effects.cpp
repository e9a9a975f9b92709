/*
 * Carries the mana of dead units to a collector and turns it into healing or a new unit. AddSoul
 * puts a soul into FlyingSouls, and each update calls Fly, which returns the mana that has just
 * arrived. The harbinger heals with it at once, while the obelisk adds it up until it can pay for
 * a spawn. The harbinger's aura also damages living targets, in one of three ways chosen by
 * percentToDamagePerTick.
 */
#include "battle/spells/effects/soul_effects.h"

#include <algorithm>
#include <limits>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_factory.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void FlyingSouls::Add(const HarbingerStat& stat, const Unit& collector, const Unit& deadUnit) {
  const int64_t distance = Vector2Fixed::Distance(collector.Position, deadUnit.Position);
  // The flight time is fixed here, even if the collector moves later. A distance of 6000 at speed
  // 3000 takes 2000 ms, unless soulMoveDurationMin is longer.
  const int64_t duration = Max(stat.soulMoveDurationMin, Div(distance * 1000, stat.soulMoveSpeed));
  const int64_t mana = deadUnit.unitStats().rule->Mana;
  activeSouls.push_back(
      {.startPosition = deadUnit.Position,
       .moveDuration = duration,
       .moveRemaining = duration,
       .startingManaValue = mana,
       .currentManaValue = mana,
       .manaDecayPerSecond = IsTitan(deadUnit) ? stat.soulDecayPerSecondTitan : stat.soulDecayPerSecond});
}

int64_t FlyingSouls::Fly(int64_t elapsedMilliseconds) {
  int64_t arrived = 0;
  std::erase_if(activeSouls, [&](ConsumableSoul& soul) {
    soul.moveRemaining -= elapsedMilliseconds;
    // Arrival is checked before the decay, so the last frame costs nothing. A soul worth 100 that
    // decays by 20 per second and flies for 2000 ms loses 1 in each of 39 frames of 50 ms and
    // delivers 61 in the 40th. A soul that reaches 0 on the way vanishes and delivers nothing.
    if (soul.moveRemaining < 1) {
      arrived += soul.currentManaValue;
      return true;
    }
    soul.currentManaValue -= elapsedMilliseconds * soul.manaDecayPerSecond / 1000;
    return soul.currentManaValue <= 0;
  });
  return arrived;
}

SoulDrainRadiusEffect::SoulDrainRadiusEffect(const HarbingerStat& stat, const Unit& harbinger) : stat(stat) {
  // The damage is copied when the aura is built, so later changes to the harbinger's numbers do
  // not reach it.
  damagePerTick = harbinger.numbers.damage.plain;
  damagePerTickTitan = harbinger.numbers.damage.vsTitan;
  tickDuration = harbinger.numbers.attack.duration;
  effectRadius = harbinger.numbers.attack.range;
  effectId = UnitEffectId::SoulDrainRadius;
  FlagValidityCheck = harbinger.Foes();
  UnitValidityCheck = [](const Unit& unit) { return unit.Alive && !IsBuilding(unit); };
}

void SoulDrainRadiusEffect::AddSoul(Unit& harbinger, const Unit& deadUnit) {
  souls.Add(stat, harbinger, deadUnit);
  picture.Update(harbinger, -1);
}

bool SoulDrainRadiusEffect::UpdateEffect(Unit& harbinger, int64_t elapsedMilliseconds) {
  collecting = true;
  if (const int64_t mana = souls.Fly(elapsedMilliseconds); mana > 0)
    harbinger.unitLife->HealDamagePercent(harbinger, mana * stat.soulHealPercentPerMana / 1000,
                                          std::numeric_limits<int64_t>::max());
  AuraEffect::UpdateEffect(harbinger, elapsedMilliseconds);
  // Only for values between the two extremes. At 0 or from 1000 on, TargetTickUpdateInRadius
  // already takes care of the damage, and targets would be hit twice.
  if (stat.percentToDamagePerTick > 0 && stat.percentToDamagePerTick < 1000) DamageSomeTargets(harbinger);
  return true;
}

// A single target is damaged in every frame, even between two scans.
void SoulDrainRadiusEffect::DamageSomeTargets(Unit& harbinger) {
  if (tickedThisFrame && previousTickTargets.size() >= 2) {
    std::vector<Unit*> left = previousTickTargets;
    // With 5 targets, a share of 700 chooses 3 and a share of 100 still chooses 1. The share is
    // below 1000, so there are always enough targets left to draw from.
    std::vector<Unit*> chosen(Max(1, stat.percentToDamagePerTick * int64_t(left.size()) / 1000));
    for (Unit*& unit : chosen) {
      const auto index = left.begin() + harbinger.context->randomSystem.genrand_intToN(int(left.size()));
      unit = *index;
      // Removing the drawn unit from the copy prevents it from being chosen twice.
      left.erase(index);
    }
    // Damage starts only when the choice is complete, so the consequences of a hit cannot
    // influence the draws.
    for (Unit* unit : chosen) Damage(*unit);
  } else if (previousTickTargets.size() == 1) {
    Damage(*previousTickTargets.front());
  }
}

void SoulDrainRadiusEffect::Damage(Unit& target) {
  target.unitLife->TakeDamage(target, IsTitan(target) ? damagePerTickTitan : damagePerTick);
}

void SoulDrainRadiusEffect::TargetTickUpdateInRadius(Unit& target) {
  // Slightly longer than a tick, 550 for 500, so the effect survives until the next tick renews it
  // and runs out soon after the target has left.
  const int64_t lasting = tickDuration + 50;
  if (stat.percentToDamagePerTick > 0) {
    if (stat.percentToDamagePerTick >= 1000) Damage(target);
    ShowVisualizerEffect(target, UnitEffectId::SoulDrain, lasting);
  } else if (auto* drain = target.GetUnitEffect<SoulDrainUnitEffect>()) {  // also finds the effect of a repulsion storm
    drain->millisecondsTillEffectExpires = lasting;
    drain->picture.Tick();
  } else {
    drain = target.context->Make<SoulDrainUnitEffect>();
    drain->millisecondsTillEffectExpires = lasting;
    // Must be set before AddEffect, because SoulDrainUnitEffect::EffectAdded draws its random
    // start from tickDuration.
    drain->tickDuration = tickDuration;
    drain->damagePerTick = IsTitan(target) ? damagePerTickTitan : damagePerTick;
    target.AddEffect(drain);
  }
}

void SoulDrainRadiusEffect::TargetRemovedFromRadius(Unit& target) {
  // Removes only the marker. A SoulDrainUnitEffect is left to expire by itself.
  if (VisualizerEffect* marker = GetShownEffect<VisualizerEffect>(target, UnitEffectId::SoulDrain))
    target.RemoveEffect(marker);
}

void SoulDrainUnitEffect::EffectAdded(Unit& unit) {
  // Units caught in the same scan are thus not all damaged in the same frame. With a tick of 500,
  // a draw of 400 brings the first damage after 100 ms.
  accumulatedTickMilliseconds = unit.context->randomSystem.genrand_intToN(int(tickDuration));
  DamagePerTickEffect::EffectAdded(unit);
}

void HarbingerSpawnAndDieEffect::AddSoul(Unit& obelisk, const Unit& deadUnit) {
  souls.Add(stat, obelisk, deadUnit);
  picture.Update(obelisk, -1);
}

bool HarbingerSpawnAndDieEffect::UpdateEffect(Unit& obelisk, int64_t elapsedMilliseconds) {
  collecting = true;
  if (!picture.visualizer) picture.Open(UnitEffectId::HarbingerObelisk, obelisk);
  accumulatedManaValue += souls.Fly(elapsedMilliseconds);
  picture.Update(obelisk, 0);
  // The stored mana is not reset after a spawn, so the Alive check is what keeps a dead obelisk
  // from spawning again if it is updated once more.
  if (accumulatedManaValue >= stat.manaValueForSpawn && obelisk.Alive) {
    const auto& spawnStat = Need<SpawnUnitStat>(obelisk, obelisk.unitStats().spawnStat, UnitComponent::Spawn);
    obelisk.context->unitFactory->SpawnUnitOnFieldUnrestricted(obelisk.playerIndex(), *spawnStat.spawnedUnitStats,
                                                               obelisk.Position);
    obelisk.unitDeath->HandleDeath(obelisk);
  }
  return true;
}

}  // namespace battle
