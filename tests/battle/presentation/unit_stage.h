// A real battle with the game's rules, but only the units are shown, on bare ground.
//
//   UnitStage stage(engine);
//   Unit& titan = stage.Spawn(0, "OrcThrasher", {0, -3000});
//   stage.Spawn(1, "Swordsman", {0, 3000});
//   stage.Frame();                              // advances by one frame
//   stage.VisualOf(titan)->modelAnimator->Playing("Fall");
#pragma once

#include <map>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "battle/presentation/units/unit_templates.h"
#include "battle/session/command_forwarders.h"
#include "battle/session/extensions.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/units.h"
#include "core/assets.h"
#include "core/files.h"
#include "engine/object/engine.h"
#include "engine/object/scenes.h"
#include "shared_data/json.h"

// Plays the parts that a full battle view would have: it creates the visualizers for the
// simulation and tells them where units and projectiles are between two steps. Tests spawn units,
// advance the time and compare both sides.
class UnitStage final : public IBattleMotion, public battle::IUnitVisualizerFactory {
 public:
  static constexpr double StepSeconds = 0.05;  // of the simulation

  explicit UnitStage(Engine& engine) : lane(engine.scenes.Open("Lane")), engine(engine) {
    rules->FillOutRuleStats();
    PublicDeck deck;  // unused, but a battle requires one
    // Takes the first four cards that spawn a unit and the first four that do not; the rest are
    // skipped.
    for (const CardRule& card : rules->Cards)
      if (std::vector<PublicCard>& cards = card.SpawnsUnit ? deck.TroopCards : deck.SpellCards; cards.size() < 4)
        cards.push_back({card.CardId, 0});
    for (PlayerProfile& profile : context.playerProfiles) profile.ActiveDeck = deck;
    context.extensions = battle::AllBattleExtensions();
    // The context keeps using these rules and this factory, both of which belong to the stage.
    // They are set before units are created below.
    context.ruleset = &*rules;
    context.unitVisualizerFactory = this;
    context.InitializeSimulationContext({.networkMessenger = &messenger, .randomSeed = 1});
    // Number 0 is skipped. Spawn looks the stats up by number, player and level, so they are
    // registered for both players.
    for (int id = 1; id < UnitId::Count; ++id)  // some units summon others
      for (int player = 0; player < 2; ++player) context.unitFactory->AddUnitStat(id, player, 0, 0);
    context.CreateCastlesAndTowers();
    // However long a test runs, the castles and towers neither fall nor change the number of
    // buildings.
    for (int player = 0; player < 2; ++player)
      for (battle::Unit* building : context.unitTracker->activePlayerUnits[player])
        building->unitLife->SetDamageImmune();
  }

  Object& lane;
  battle::GameSimulationContext context;

  // The position is in thousandths of a unit of length.
  battle::Unit& Spawn(int player, std::string_view name, battle::Vector2Fixed position, int level = 0) {
    // The name must be one of the catalogue's, as its place in the list is the unit's number.
    const int id = int(std::ranges::find(UnitId::Names(), name) - UnitId::Names().begin());
    battle::UnitStats& stats = context.unitFactory->GetUnitStatForSpawn(id, player, level, 0);
    return context.unitFactory->SpawnUnitOnFieldUnrestricted(player, stats, position);
  }

  void Kill(battle::Unit& unit) {
    // A unit may be killed right after it was spawned, so it first leaves the state of entering
    // play.
    if (unit.enteringPlayMillisecondsRemaining > 0) unit.RemoveEnteringPlayStatus();
    unit.doAvoidance = true;
    unit.unitLife->TakeUnresistableDamage(unit, unit.unitLife->currentLife());
  }

  // Renders one frame, after the simulation steps that are due by then.
  void Frame(double seconds = 1.0 / 60) {
    // What is left over stays in due for the next frame. At 60 frames a second a step falls due
    // about every third frame; a single long frame of 0.21 s makes four.
    for (due += seconds; due >= StepSeconds; due -= StepSeconds) Step();
    engine.Frame(seconds);
  }
  void Step() { context.lockstepSimulation->SimulateOneFrame(); }
  void Run(double seconds) {
    for (double left = seconds; left > 1e-6; left -= 1.0 / 60) Frame();
  }

  Ref<UnitVisualizer> VisualOf(const battle::Unit& unit) const {
    // Castles and towers have no entry. The reference kept here also turns null once the
    // visualizer's object is destroyed.
    const auto known = visuals.find(&unit);
    return known == visuals.end() ? nullptr : known->second;
  }

 private:
  battle::GameSimulationContext* Context() const override {
    return const_cast<battle::GameSimulationContext*>(&context);
  }
  // Shows the unit between its last two steps: with 0.02 s due, it is 0.02 / 0.05 = 0.4 of the
  // way. The picture is therefore up to one step behind the simulation.
  Vec3 GetInterpolatedUnitPosition(const battle::Unit& unit) const override {
    return Mix(ToVector3(unit.lastSimulationPosition), ToVector3(unit.Position), float(due / StepSeconds));
  }
  float GetInterpolatedUnitRotation(const battle::Unit& unit) const override {
    return AngleBetween(float(unit.lastSimulationRotation) / 1000, float(unit.Rotation) / 1000,
                        float(due / StepSeconds));
  }
  Vec3 GetInterpolatedProjectilePosition(const battle::Projectile& shot) const override {
    return Mix(ToVector3(shot.lastSimulationPosition), ToVector3(shot.Position), float(due / StepSeconds));
  }

  battle::IUnitVisualizer* CreateVisualizer(int, battle::Unit& unit, int) override {
    // Buildings of the kingdom go without a picture, so their unitVisualizer must not be relied on
    // here.
    if (unit.unitStats().lifeStat->isCastle || unit.unitStats().lifeStat->isTower) return nullptr;
    return (visuals[&unit] = BuildUnitVisualizer(lane, unit)).Get();
  }

  Engine& engine;
  Read<BattleRuleset> rules{ReadFile(AssetPath("rules/battle.json")).value()};
  battle::SideBySideNetworkMessenger messenger;
  std::map<const battle::Unit*, Ref<UnitVisualizer>> visuals;
  // Time that has passed but is not simulated yet; below StepSeconds whenever a frame is drawn.
  double due = 0;
};
