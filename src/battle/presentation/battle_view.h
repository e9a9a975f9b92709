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
  std::vector<std::unique_ptr<UnitEffectVisualizer>> effects;  // their effects may call them until the battle ends
  std::vector<UnitEffectVisualizer*> atWork;
};

class BattleView final : public Component, public IBattleView {
 public:
  Ref<Object> lane;  // where all stands that comes and goes
  Ref<UnitVisualizerFactory> unitVisualizerFactory;
  Ref<ProjectileVisualizerFactory> projectileVisualizerFactory;
  Ref<SpellVisualizerFactory> spellVisualizerFactory;
  Ref<LaneMap> laneMap;

  void Attach(battle::GameSimulationContext& context) override;
  Ref<Camera> LookFrom(int playerIndex) override;
  Ref<Object> CreateUnitDummy(int unitId) override;
  Ref<Object> CreateSpellDummy(int cardId) override;

 private:
  void EachFrameLate() override;  // the lamp and the shadows go along with the camera
  void PrepareSounds() const;     // of what the battle may bring besides units
  void LetLaneSound(int playerIndex);

  const battle::GameSimulationContext* context = nullptr;
  Ref<SoundSetup> sound;
};

Ref<BattleView> BuildBattleView(Site scene);

// Registers the land of all kingdoms, and the land between them.
void AddBattleGrounds(Engine& engine);
