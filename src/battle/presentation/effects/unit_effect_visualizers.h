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
  bool Removed() const { return removed; }  // no more EachFrame calls are needed

 protected:
  void Show(const art::effects::StateSettings& settings = {});
  void PlayClip(const char* part);  // "" for the start, " end" for the end
  void MarkRemoved() { removed = true; }

  UnitEffectId id = {};
  Ref<Figure> body;
  Ref<Place> shakeTransform;  // moves the body relative to its unit; null for a kingdom's buildings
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
  int sources = 0;
  float secondsLeft = 0;  // without a source

 private:
  void EachFrame() override;
};

// Enlarges the body. When the effect ends the body shrinks first, and then the visualizer is removed.
class GrowEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit&) override {}  // nothing to show until the body grows
  void StartEnlargeVisualizer(int64_t growFactor, battle::Unit& unit) override;
  void ShrinkVisualizer(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  float untilSmall = -1;  // seconds; negative while the effect lasts
};

// Shakes harder and harder until the unit has turned to stone.
class PetrifyUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  void ShakeBy(Vec3 offset);

  Vec3 shaken;  // current offset; kept separate, since the body may still be landing
  float elapsedTime = 0, shakeDuration = 0;
};

// When a unit was slowed to the limit, ice shatters at the end.
class BlizzardUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void TickEffect() override;
  void RemoveEffect() override;

 private:
  const battle::BlizzardEffect* blizzardEffect = nullptr;
  bool slowedToTheLimit = false;
};

// A lightning bolt in the direction in which the storm pushes the body. It is re-aimed from time to time.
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

// Drives the countdown of a unit that is about to turn into others.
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

// Replaces the body with a floating wisp, which drifts but never sinks below its height.
class WispUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  float shakeDuration = 0, progress = 0, randomStart = 0;
  Vec3 rest;
};

// For walls and roofs. A flash marks the end.
class UnitEffectVisualizerBuilding : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RemoveEffect() override;

 private:
  float size = 1;
};

// Exists from the start of the battle. The first tick means that the tower is too weak to spawn units, and sets it on
// fire.
class TowerBurnVisualizer final : public UnitEffectVisualizerBuilding {
 public:
  void Init(battle::Unit& tower) override { unit = &tower; }
  void TickEffect() override;

 private:
  battle::Unit* unit = nullptr;
};

// Haste that comes from an aura is switched on and off twice a second. Its wings stay visible throughout.
class HasteEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void RemoveEffect() override;

 private:
  const battle::Unit* unit = nullptr;
  Ref<HasteLook> look;
};

// The simulation creates it before the unit jumps; the effect is shown after the jump.
class NinjaBlinkEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void EachFrame(const Clock& time) override;

 private:
  const battle::Unit* unit = nullptr;
  Vec3 departure;
  float damageImmuneDuration = 0;
};

// The unit rises out of the portal.
class PortalUnitEffectVisualizer final : public UnitEffectVisualizer {
 public:
  void Init(battle::Unit& unit) override;
  void TickEffect() override;  // starts the rise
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
  // Returns false once it has arrived.
  bool Fly(float seconds, Vec3 target);
  void UpdateSoulDecay(int64_t currentManaValue);
  float ManaValuePercent() const { return manaValuePercent; }
  float TimeLeft() const { return moveTimeRemaining; }
  void End(bool consumed);  // if not consumed, it fizzles out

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
  void UpdateEffect(battle::Unit& unit, int64_t accumulatedMilliseconds) override;  // -1 adds one soul
  void EachFrame(const Clock& time) override;
  void RemoveEffect() override;

 private:
  Vec3 SoulTarget() const;
  Ref<UnitVisualizer> unitVis;                                       // plays the sounds
  const std::vector<battle::ConsumableSoul>* activeSouls = nullptr;  // owned by the simulation
  std::vector<ConsumableSoulVisualizer> soulVisualizers;
};
