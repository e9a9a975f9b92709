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

// The behaviour of most spells: announced, cast, and removed automatically.
class RadiusSpellVisualization : public battle::ISpellVisualizer {
 public:
  // Null for a card that is no spell.
  static std::unique_ptr<RadiusSpellVisualization> Make(SpellVisualizerFactory& factory, int cardId, Spell& spell);

  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeUnitEffect(battle::Unit& unit) override;
  void RemoveFieldEffectNow() override;
  void RemoveUnitEffectNow(battle::Unit& unit) override;

  virtual void EachFrame() {}
  bool Over() const { return over; }  // EachFrame need not be called any more

 protected:
  using Cast = art::effects::Cast;

  // Where, how far, when and for how long, as the card's numbers say.
  virtual Cast CastOf(const CardStat& stats) const;
  void StrikesAfter(Cast& cast, int64_t delay) const;
  void Begin(Vec3 at, const Cast& cast);
  void Lands(const Cast& cast, Vec3 cameraShake);  // duration, speed, magnitude
  float Lasts(int64_t milliseconds) const;         // seconds that one sees
  void Hear(const char* part, bool hushesOthers = true) const;
  SoundRef SoundOf(const char* part) const;
  void DestroyIfNoEffectsRemain();
  Object& Lane() const;
  int Side() const;  // counted as in art: 0 for the player who sits here

  SpellVisualizerFactory* factory = nullptr;
  art::effects::Spell kind = {};
  const Spell* spell = nullptr;
  Ref<art::effects::Effect> fieldEffect;

 private:
  std::map<const battle::Unit*, Ref<art::effects::Effect>> unitEffects;
  bool fieldEffectRemoved = false, over = false;
};

// ---- Those that stay for as long as their spell works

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
  void EachFrame() override;  // as wide as the circle is
};

class BlizzardVisualization final : public LingeringSpellVisualization {
  void EachFrame() override;  // goes where the storm is
};

class TidalWaveVisualization final : public LingeringSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

// Rolls on until the simulation bursts it.
class BoulderVisualization final : public LingeringSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void EachFrame() override;
  void RemoveFieldEffectNow() override;
  Vec3 start, way;  // a second
  float impactDelay = 0, nextShake = 0;
};

// ---- Those that strike once, or again and again

class ArcaneAegisVisualization final : public RadiusSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

class UnsummonVisualization final : public RadiusSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
};

// Called first as it begins, and again when those it calls home are gone. They leave something behind.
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
  void InitializeFieldEffect(const CardStat&, Vector2Fixed) override {}  // it comes with the first arrows
  void LaunchArrows(const CardStat& cardStats) override;
};

class ChainLightningVisualization final : public RadiusSpellVisualization {
  Cast CastOf(const CardStat& stats) const override;
  void InitializeForkEffect(battle::LightningFork& fork, const std::vector<battle::Unit*>& targets) override;
};

// One for each fireball of the storm. They share one voice, and one rain of embers over the field.
class FirestormSpellVisualization final : public RadiusSpellVisualization {
 public:
  ~FirestormSpellVisualization() override { Rest(); }
  void FillField(const battle::FireStormCard& storm);
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void RemoveFieldEffectNow() override;

 private:
  void Rest();
  static inline bool audioPlaying = false;
  bool plays = false;
};

// Strengthens one building.
class BuildingRadiusSpellVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeBuildingEffect(battle::Unit& building) override;
  void RemoveBuildingEffect() override;
  Ref<Figure> affectedBuilding;
};
