// What a spell shows in the lane: one of the spells of art/effects, told by the numbers of its card, and moved where
// the simulation moves it. A spell may call its picture long after it is over; then nothing happens.
#pragma once

#include <memory>

#include "art/effects/spells.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/spells/cards/strike_spells.h"

class SpellVisualizerFactory;

// What most spells are: announced, struck, and gone by themselves or when the spell says so.
class RadiusSpellVisualization : public battle::ISpellVisualizer {
 public:
  // Null for a card that is no spell.
  static std::unique_ptr<RadiusSpellVisualization> Make(SpellVisualizerFactory& factory, int cardId, Spell& spell);

  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void InitializeUnitEffect(battle::Unit& unit) override;
  void RemoveFieldEffectNow() override;
  float GetTargetReticleRadius() const override { return 2; }

  virtual void EachFrame() {}
  bool Over() const { return over; }  // nobody need call EachFrame any more

 protected:
  using Cast = art::effects::Cast;

  void Begin(Vec3 at, const Cast& cast);
  Cast CastOf(const CardStat& stats) const;
  float Lasts(int64_t milliseconds) const;  // seconds that one sees
  void Hear(const char* part, bool hushesOthers = true) const;
  Object& Lane() const;
  int Side() const;  // the art's: 0 for whoever plays here

  SpellVisualizerFactory* factory = nullptr;
  art::effects::Spell kind = {};
  const Spell* spell = nullptr;
  Ref<art::effects::Effect> fieldEffect;

 private:
  bool over = false;
};

// Rolls on until the simulation bursts it.
class BoulderVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
  void EachFrame() override;
  void RemoveFieldEffectNow() override;
  float Rolled() const;  // how far, in the lane
  Vec3 start, way;       // a second
  float impactDelay = 0, nextShake = 0;
};

class BlizzardVisualization final : public RadiusSpellVisualization {
  void EachFrame() override;  // goes where the storm is
};

class ProtectionVisualization final : public RadiusSpellVisualization {
  void EachFrame() override;  // as wide as the circle is
};

class ArrowStormVisual final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat&, Vector2Fixed) override {}  // it comes with the first arrows
  void LaunchArrows(const CardStat& cardStats) override;
};

class ChainLightningVisualization final : public RadiusSpellVisualization {
  void InitializeForkEffect(battle::LightningFork& fork, const std::vector<battle::Unit*>& targets) override;
};

// Called first as it begins, and again when those it calls home are gone.
class RetreatVisualization final : public RadiusSpellVisualization {
  void InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) override;
};

// One for each fireball of the storm. They share one voice, and one rain of embers over the field.
class FirestormSpellVisualization final : public RadiusSpellVisualization {
 public:
  ~FirestormSpellVisualization() override { Rest(); }
  void FillField(battle::FireStormCard& storm);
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
  void RemoveBuildingEffect() override { RemoveFieldEffectNow(); }
};
