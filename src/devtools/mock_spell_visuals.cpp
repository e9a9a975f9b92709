/*
 * Draws plain shapes for spells while the simulation runs them. The factory picks a visualizer by
 * the type of the spell: the wave and the lightning have their own, and the rest use the circle.
 * Shapes are made through Show and given up through End, which lets them linger briefly. The
 * visualizers keep references to the lane and the spell, so both must outlive their use.
 */
#include "devtools/mock_spell_visuals.h"

#include <map>

#include "app/battle_positions.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "battle/spells/cards/chain_lightning.h"
#include "battle/spells/cards/push_spells.h"
#include "engine/draw/decal.h"
#include "engine/draw/line.h"
#include "shared_data/rules/battle_ruleset.h"

namespace {

using namespace battle;

constexpr Color Reach{1, 0.85f, 0.3f, 0.9f}, Held{0.35f, 1, 0.75f, 1}, Bolt{0.7f, 0.9f, 1, 1};

// Serves as the fallback for spells without a class of their own, and as the base that gives the
// others Show, End and the lane.
class MockRadiusSpellVisualization : public ISpellVisualizer {
 public:
  MockRadiusSpellVisualization(Object& lane, const Spell& spell) : lane(lane), spell(spell) {}

  void InitializeFieldEffect(const CardStat& stats, Vector2Fixed origin) override {
    const auto* circle = dynamic_cast<const RadiusSpellCardStat*>(&stats);
    // Card stats are in thousandths: a spellRadius of 2500 draws a radius of 2.5. Stats of another
    // type get a radius of 1.
    const float radius = circle ? float(circle->spellRadius) / 1000 : 1;
    // Ends an earlier shape first, since overwriting its reference would leave it on the lane for
    // good.
    RemoveFieldEffectNow();
    fieldEffect = Show(lane, [&](Site at) {
      return at.AddPlace<Decal>("Reach", {ToVector3(origin)}, Decal::Shape::SpellArea, radius, Reach);
    });
  }
  void RemoveFieldEffectNow() override { End(fieldEffect); }

  void InitializeUnitEffect(battle::Unit& unit) override {
    ISceneUnitVisualizer* scene = SceneOf(unit.unitVisualizer);
    // A unit may be reported twice or have no scene visualizer. A second ring would replace the
    // entry of the first, which could then no longer be removed.
    if (!scene || unitEffects.contains(&unit)) return;
    // The ring is made on the transform of the unit and not on the lane, so it goes where the unit
    // goes.
    unitEffects[&unit] = Show(scene->transform(), [&](Site at) {
      auto ring = at.AddPlace<Decal>("Held", {}, Decal::Shape::RoundRing, scene->unitRadius() * 1.3f, Held);
      ring->overBodies = true;
      return ring;
    });
  }
  void RemoveUnitEffectNow(battle::Unit& unit) override {
    if (const auto known = unitEffects.find(&unit); known != unitEffects.end()) {
      End(known->second);
      unitEffects.erase(known);
    }
  }

 protected:
  template <class Layout>
  static Ref<Object> Show(Object& on, Layout layout) {
    // Layouts return different kinds of shapes, which are all Drawn. What is kept is the object
    // that holds the shape, so its destruction also takes components such as Drift along.
    return Ref<Object>(on.Make([&](Site at) { return Ref<Drawn>(*layout(at)); })->object);
  }
  // Many spells last only one step, so their shapes stay visible for a moment.
  static void End(Ref<Object>& effect) {
    constexpr double Moment = 0.4;
    // The reference is cleared at once while the object lives on for 0.4 seconds, so a new effect
    // can start before the old one is gone.
    if (effect) effect->DestroyAfter(Moment);
    effect = {};
  }

  Object& lane;
  const Spell& spell;
  Ref<Object> fieldEffect;

 private:
  std::map<const battle::Unit*, Ref<Object>> unitEffects;
};

// A rectangle that moves with the wave.
class MockTidalWaveVisualization final : public MockRadiusSpellVisualization {
 public:
  using MockRadiusSpellVisualization::MockRadiusSpellVisualization;

  void InitializeUnitEffect(battle::Unit&) override {}  // units are visibly carried along, so they need no ring
  void InitializeFieldEffect(const CardStat& stats, Vector2Fixed origin) override {
    // The cast is unchecked and relies on the factory, which creates this class just for
    // TidalWaveCard.
    const auto& wave = static_cast<const TidalWaveCardStat&>(stats);
    const int multiplier = spell.context->ruleset->MatchRuleset.GameSpeedMultiplier;
    fieldEffect = Show(lane, [&](Site at) {
      // Half sizes in units: a width of 4000 gives x = 2, so the outline runs from -2 to 2. The
      // fifth point repeats the first to close the rectangle.
      const float x = float(wave.width) / 2000, z = float(wave.height) / 2000;
      auto edge = at.AddPlace<Beam>("Reach", {ToVector3(origin)},
                                    std::vector<Vec3>{{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}, {-x, 0, -z}});
      edge->inWorld = false, edge->colors = Reach;
      // Speed and multiplier are both divided by 1000: a speed of 3000 with a multiplier of 1000
      // moves the outline 3 units per second for a knockback vector of length 1.
      edge.AddComponent<Drift>(ToVector3(wave.knockbackVector) * (float(wave.speed) / 1000 * float(multiplier) / 1000));
      return edge;
    });
  }

 private:
  class Drift final : public Prop {
   public:
    explicit Drift(Vec3 way) : way(way) {}

   private:
    void EachFrame() override { place.position += way * Time().gameStep; }
    Vec3 way;  // per second
  };
};

class MockChainLightningVisualization final : public MockRadiusSpellVisualization {
 public:
  using MockRadiusSpellVisualization::MockRadiusSpellVisualization;

  // A line needs two ends, so a fork with fewer targets draws nothing. Each target is stored with
  // its present position, which serves as a fixed point if the unit has no scene visualizer.
  void InitializeForkEffect(LightningFork& fork, const std::vector<battle::Unit*>& targets) override {
    if (targets.size() < 2) return;
    std::vector<std::pair<Ref<Place>, Vec3>> way;
    for (const battle::Unit* unit : targets) {
      ISceneUnitVisualizer* scene = SceneOf(unit->unitVisualizer);
      way.emplace_back(scene ? scene->effectParentTransform() : Ref<Place>(), ToVector3(unit->Position));
    }
    forkEffects[&fork] = Show(lane, [&](Site at) {
      auto line = at.AddPlace<Beam>("Fork", {});
      line->colors = Bolt;
      // Moves the list out of the enclosing method, so this layout may run just once.
      line.AddComponent<ThroughUnits>(std::move(way));
      return line;
    });
  }
  void RemoveForkEffect(LightningFork& fork) override {
    if (const auto known = forkEffects.find(&fork); known != forkEffects.end()) {
      End(known->second);
      forkEffects.erase(known);
    }
  }

 private:
  class ThroughUnits final : public Prop {
   public:
    explicit ThroughUnits(std::vector<std::pair<Ref<Place>, Vec3>> way) : way(std::move(way)) {}

   private:
    // Rebuilds the line from the current places of the units. Once a place no longer exists, its
    // last position is used, so the line keeps all its corners during the moment it lingers.
    void EachFrameLate() override {
      std::vector<Vec3>& points = object.Find<Beam>()->points;
      points.clear();
      for (auto& [unit, last] : way) {
        if (unit) last = unit->WorldPosition();
        points.push_back(last);
      }
    }
    std::vector<std::pair<Ref<Place>, Vec3>> way;
  };
  std::map<const LightningFork*, Ref<Object>> forkEffects;
};

}  // namespace

// The card id is ignored, as the type of the spell decides. The caller gets a plain pointer while
// the list stays the owner; growing the list moves the owning pointers but not the visualizers.
ISpellVisualizer* MockSpellVisualizerFactory::CreateVisualizer(int, Spell& spell) {
  std::unique_ptr<ISpellVisualizer> made;
  if (dynamic_cast<ChainLightningCard*>(&spell))
    made = std::make_unique<MockChainLightningVisualization>(object, spell);
  else if (dynamic_cast<TidalWaveCard*>(&spell))
    made = std::make_unique<MockTidalWaveVisualization>(object, spell);
  else
    made = std::make_unique<MockRadiusSpellVisualization>(object, spell);
  return all.emplace_back(std::move(made)).get();
}
