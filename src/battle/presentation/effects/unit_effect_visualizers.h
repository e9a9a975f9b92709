// Shows the simulation's effects on a unit: one of the states of art/effects, and whatever else belongs to it. The
// simulation may still call a visual after the unit has gone; then nothing happens.
#pragma once

#include <memory>
#include <vector>

#include "art/effects/states.h"
#include "battle/presentation/effects/countdown_visualizer.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/spells/effects/soul_effects.h"

class UnitVisualizer;
namespace battle {
class BlizzardEffect;
}

class UnitEffectVisualizer : public IUnitEffectVisualizer {
 public:
  // Null for a unit that has no body in the scene.
  static std::unique_ptr<UnitEffectVisualizer> Make(UnitEffectId id, battle::Unit& unit);

  virtual void Init(battle::Unit& unit);
  void RemoveEffect() override;
  void TickEffect() override;
  virtual void EachFrame(const Clock& /*time*/) {}
  bool Removed() const { return removed; }  // EachFrame need not be called any more

 protected:
  void Show(const art::effects::StateSettings& settings = {});
  void Hear(const char* part);  // "": as it takes hold; " end"
  void Leave() { removed = true; }

  UnitEffectId id = {};
  Ref<Figure> body;
  Ref<Place> shakeTransform;  // the body apart from where its unit stands; none for a kingdom's buildings
  int teamSide = 0;
  Ref<art::effects::Effect> effect;
  static core::Random chance;

 private:
  bool removed = false;
};

// The combined look of all haste effects on one body.
class HasteLook final : public Component {
 public:
  Ref<art::effects::Effect> effect;
  int givers = 0;
  float holdsFor = 0;  // seconds, without a giver

 private:
  void EachFrame() override;
};

// The body grows with its effect. When that is over it shrinks, and only then this one goes.
class GrowEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit&) override {}  // it shows when it grows
  void StartEnlargeVisualizer(int64_t growFactor, battle::Unit& unit) override;
  void ShrinkVisualizer(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  float untilSmall = -1;  // seconds; below 0: it does not shrink yet
};

// Trembles more and more until it is stone.
class PetrifyUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  void ShakeBy(Vec3 offset);

  Vec3 shaken;                               // from where the body would be: it may still be landing
  float elapsedTime = 0, shakeDuration = 0;  // of whole seconds
};

// For a unit that was slowed to the limit: breaks out of the ice.
class BlizzardUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void TickEffect() override;
  void RemoveEffect() override;

 private:
  const battle::BlizzardEffect* blizzardEffect = nullptr;
  bool slowedToTheLimit = false;
};

// A bolt that points where the storm drives the body; it is aimed anew now and then.
class RepulsionUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  Ref<Beam> lineRenderer;
  Vec3 prevPosition;
  float repositionCooldown = 0;
};

// Drives the countdown on a unit that is about to turn into others.
class SpawnUnitAndDieVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void UpdateEffect(battle::Unit& unit, int64_t accumulatedMilliseconds) override;
  void RemoveEffect() override;

 private:
  int64_t spawnInMilliseconds = 0;
  bool climbsOut = false;
  Ref<CountdownVisualizer> countDownEffect;
};

// A floating replacement for the body, which is blown about but never sinks below its height.
class WispUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  float shakeDuration = 0, progress = 0, randomStart = 0;
  Vec3 rest;
};

// On walls and roofs; a flash shows that it is over.
class UnitEffectVisualizerBuilding : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RemoveEffect() override;

 private:
  float size = 1;
};

// There from the beginning; the pulse shows that the tower is too weak to spawn units, and is burning.
class TowerBurnVisualizer final : public UnitEffectVisualizerBuilding {
 public:
  void Init(battle::Unit& tower) override { unit = &tower; }
  void TickEffect() override;

 private:
  battle::Unit* unit = nullptr;
};

// An aura that hastes a body on and off, twice a second. Its wings stay on all the time.
class HasteEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RemoveEffect() override;

 private:
  const battle::Unit* unit = nullptr;
  Ref<HasteLook> look;
};

// Gone there, here again. Asked for before the unit jumps, seen when it has.
class NinjaBlinkEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  const battle::Unit* unit = nullptr;
  Vec3 departure;
  float damageImmuneDuration = 0;
};

// Out of the portal's ground.
class PortalUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void TickEffect() override;  // it begins to rise
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  Vec3 startPosition, undergroundPosition;
  float riseDuration = 0, progress = 0;
  bool rising = false;
};

// A soul on its way to its collector, shrinking as its mana fades.
class ConsumableSoulVisualizer {
 public:
  ConsumableSoulVisualizer(Object& lane, int side, const battle::ConsumableSoul& soul, Vec3 target);
  // False when it has arrived.
  bool Fly(float seconds, Vec3 target);
  void UpdateSoulDecay(int64_t currentManaValue);
  float ManaValuePercent() const { return manaValuePercent; }
  float TimeLeft() const { return moveTimeRemaining; }
  void End(bool consumed);  // else it fizzles

  Vec3 startPosition;
  int64_t startingManaValue;

 private:
  Ref<Figure> soul;
  int side;
  float moveDuration, moveTimeRemaining, startingSize, spin;
  float manaValuePercent = 1;
};

class ConsumeSoulsEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void UpdateEffect(battle::Unit& unit, int64_t accumulatedMilliseconds) override;  // -1: one more soul
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  Vec3 Mouth() const;
  Ref<UnitVisualizer> unitVis;                                       // the unit on which they are heard
  const std::vector<battle::ConsumableSoul>* activeSouls = nullptr;  // the battle's own
  std::vector<ConsumableSoulVisualizer> soulVisualizers;
};
