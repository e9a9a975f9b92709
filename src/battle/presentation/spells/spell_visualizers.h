// Shows a spell in the lane: one of the effects of art/effects, sized and timed by the values of its card, and moved by
// the simulation. A spell may still call its picture after it has ended; then nothing happens.
#pragma once

#include <map>
#include <memory>

#include "art/effects/spells.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/spells/cards/strike_spells.h"
#include "engine/sound/sound.h"

class SpellVisualizerFactory;

// The behaviour of most spells: they are announced, strike, and are removed automatically.
class RadiusSpellVisualization : public battle::ISpellVisualizer {
 public:
  // Null if the card is not a spell.
  static std::unique_ptr<RadiusSpellVisualization> Make(SpellVisualizerFactory& factory, int cardId, Spell& spell);

  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeUnitEffect(battle::Unit& unit) override;
  void RemoveFieldEffectNow() override;
  void RemoveUnitEffectNow(battle::Unit& unit) override;

  virtual void EachFrame() {}
  bool Over() const { return over; }  // no more EachFrame calls are needed

 protected:
  using Cast = art::effects::Cast;

  // Position, size and timing, from the card's stats.
  virtual Cast CastOf(const CardStat& stats) const;
  void StrikesAfter(Cast& cast, int64_t delay) const;
  void Begin(Vec3 at, Cast cast);
  void Lands(const Cast& cast, Vec3 cameraShake);  // duration, speed, magnitude
  float GameSeconds(int64_t milliseconds) const;   // depends on the speed of the game
  void PlayClip(const char* part, bool ducksOthers = true) const;
  SoundRef SoundOf(const char* part) const;
  void DestroyIfNoEffectsRemain();
  Object& Lane() const;
  int Side() const;  // as in art: 0 is the player who sits here

  SpellVisualizerFactory* factory = nullptr;
  art::effects::Spell kind = {};
  const Spell* spell = nullptr;
  Ref<art::effects::Effect> fieldEffect;

 private:
  std::map<const battle::Unit*, Ref<art::effects::Effect>> unitEffects;
  bool fieldEffectRemoved = false, over = false;
};

// ---- Spells that are shown for as long as they work

class LingeringSpellVisualization : public RadiusSpellVisualization {
 public:
  void RemoveFieldEffectNow() override;

 protected:
  Cast CastOf(const CardStat& stats) const override;
};

class HealingCircleVisualization final : public LingeringSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

class SludgeVisualization final : public LingeringSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

class ProtectionVisualization final : public LingeringSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
  void EachFrame() override;  // follows the current radius
};

class BlizzardVisualization final : public LingeringSpellVisualization {
  void EachFrame() override;  // follows the storm's centre
};

class TidalWaveVisualization final : public LingeringSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

// Rolls until the simulation bursts it.
class BoulderVisualization final : public LingeringSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void EachFrame() override;
  void RemoveFieldEffectNow() override;
  Vec3 start, way;  // `way` is the velocity, per second
  float impactDelay = 0, nextShake = 0;
};

// ---- Spells that strike, once or repeatedly

class UnsummonVisualization final : public RadiusSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

// Called when the retreat begins, and again when the units have gone. An effect stays behind.
class RetreatVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeUnitEffect(battle::Unit& unit) override;
  Cast CastOf(const CardStat& stats) const override;
};

// Ends when the summoned units have appeared.
class SpawnMultiUnitsSpellVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  Cast CastOf(const CardStat& stats) const override;
};

class ArrowStormVisual final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat&, Vector2Fixed) override {}  // shown with the first arrows
  void LaunchArrows(const CardStat& cardStats) override;
};

class ChainLightningVisualization final : public RadiusSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
  void InitializeForkEffect(battle::LightningFork& fork, const std::vector<battle::Unit*>& targets) override;
};

// One fireball of the storm. All of a storm's fireballs share one sound, and the embers over the field.
class FirestormSpellVisualization final : public RadiusSpellVisualization {
 public:
  ~FirestormSpellVisualization() override { ReleaseSound(); }
  void FillField(const battle::FireStormCard& storm);
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void RemoveFieldEffectNow() override;

 private:
  void ReleaseSound();
  static inline bool audioPlaying = false;
  bool ownsSound = false;
};

// Strengthens one building.
class BuildingRadiusSpellVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeBuildingEffect(battle::Unit& building) override;
  void RemoveBuildingEffect() override;
  Ref<Figure> affectedBuilding;
};
