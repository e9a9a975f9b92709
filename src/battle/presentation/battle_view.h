// The picture of a battle without its interface: light, cameras, health bars, and the factories that the simulation
// calls for its visuals. It belongs to the battle's scene; the land has scenes of its own (kingdoms/).
#pragma once

#include <memory>
#include <vector>

#include "app/battles.h"
#include "app/sound/audio_objects.h"
#include "battle/presentation/effects/unit_effect_visualizers.h"
#include "battle/presentation/projectiles/projectile_visualizers.h"
#include "battle/presentation/spells/spell_visualizer_factory.h"

class LaneMap;

class UnitVisualizerFactory final : public Component, public battle::IUnitVisualizerFactory {
 public:
  Ref<Object> lane;

  battle::IUnitVisualizer* CreateVisualizer(int unitIdentifier, battle::Unit& unit, int playerIndex) override;
  battle::IUnitEffectVisualizer* CreateEffectVisualizer(UnitEffectId effectIdentifier, battle::Unit& unit) override;
  void LoadUnitResources(int unitIdentifier) override;

 private:
  void EachFrame() override;
  // Kept until the battle ends, since the simulation may still call them.
  std::vector<std::unique_ptr<UnitEffectVisualizer>> effects;
  std::vector<UnitEffectVisualizer*> atWork;
};

class BattleView final : public Component, public IBattleView {
 public:
  Ref<Object> lane;  // parent of everything that is created during the battle
  Ref<UnitVisualizerFactory> unitVisualizerFactory;
  Ref<ProjectileVisualizerFactory> projectileVisualizerFactory;
  Ref<SpellVisualizerFactory> spellVisualizerFactory;
  Ref<LaneMap> laneMap;

  void Attach(battle::GameSimulationContext& context) override;
  Ref<Camera> LookFrom(int playerIndex) override;
  Ref<Object> CreateUnitDummy(int unitId) override;
  Ref<Object> CreateSpellDummy(int cardId) override;

 private:
  void EachFrameLate() override;  // moves the light and the shadows with the camera
  void PrepareSounds() const;     // all that the battle may need, except those of units
  void StartAmbience(int playerIndex);

  const battle::GameSimulationContext* context = nullptr;
  Ref<SoundSetup> sound;
};

Ref<BattleView> BuildBattleView(Site scene);

// Registers the scenes of all kingdoms and of the ground between them.
void AddBattleGrounds(Engine& engine);
