// What is seen and heard in a battle, by name, for tests on a stage as well as those of the whole client:
//
//   Senses& senses = engine.Use<Senses>();         // notices everything from now on
//   stage.Run(2);
//   senses.lately.Hears("Archer attack")           // a sound that has begun, "Archer attack 0" or any other
//   senses.lately.Sees("Archer shot")
//   senses.lately.Plays(archer, "Shoot")           // a clip
//   senses.lately.Flashes(foe), senses.lately.shakes
//   senses.now.Sees("Frozen", &foe)                // the effect of a state, on this unit
//   senses.now.BarOf(foe)                          // 0.4: its health as it is drawn
//   senses.Forget();                               // `lately` begins anew
//   EXPECT_TRUE(...) << senses.lately;             // lists everything
//
// A thing has the name of its object, of all objects that hold it, and of its model. So an effect is found by its own
// name (as NameOf returns it) and by those of its pieces. Whatever draws nothing, or is hidden from the viewer's
// camera, isn't seen; whether it is on the screen doesn't matter.
//
// The game prepares some sounds only if somebody may hear them: those of spells, states, shots, music and taps. To hear
// them, call engine.Use<Sounds>().OpenMuted() before the battle begins.
#pragma once

#include <map>
#include <optional>
#include <ostream>
#include <set>
#include <string>

#include "app/battles.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/health_bars/camera_health_bars.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/units/unit_visualizer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "engine/draw/camera.h"
#include "engine/draw/decal.h"
#include "engine/draw/particles.h"
#include "tests/sounds_heard.h"

struct Impressions {
  using On = const battle::Unit*;
  std::map<std::pair<std::string, On>, Vec3> sights;  // and where each was last seen; null: not part of a unit
  std::set<std::pair<std::string, On>> clips;
  std::map<On, float> flashes, bars;     // their greatest strength, and the least health
  std::map<On, std::string_view> kinds;  // names of all units above, which may no longer exist
  SoundsHeard sounds;
  bool shakes = false;  // the camera

  // Without a unit: anywhere.
  bool Sees(std::string_view thing, On on = nullptr) const { return Where(thing, on).has_value(); }
  std::optional<Vec3> Where(std::string_view thing, On on = nullptr) const {
    for (const auto& [sight, at] : sights)
      if (sight.first == thing && (!on || sight.second == on)) return at;
    return {};
  }
  bool Plays(const battle::Unit& unit, const std::string& clip) const { return clips.contains({clip, &unit}); }
  bool Flashes(const battle::Unit& unit) const { return flashes.contains(&unit); }
  std::optional<float> BarOf(const battle::Unit& unit) const {
    const auto known = bars.find(&unit);
    return known == bars.end() ? std::nullopt : std::optional(known->second);
  }
  const Sounds::Heard* Find(std::string_view sound) const { return sounds.Find(sound); }  // a single one, or of a list
  bool Hears(std::string_view sound) const { return Find(sound) != nullptr; }

  friend std::ostream& operator<<(std::ostream& out, const Impressions& all) {
    const auto on = [&](On unit) { return unit ? " (" + std::string(all.kinds.at(unit)) + ")" : ""; };
    out << "seen:";
    for (const auto& [sight, at] : all.sights) out << " " << sight.first << on(sight.second) << ",";
    out << "\nclips:";
    for (const auto& [clip, unit] : all.clips) out << " " << clip << on(unit) << ",";
    out << "\nheard:";
    for (const auto& [name, heard] : all.sounds) out << " " << name << ",";
    return out << "\n";
  }
};

class Senses final : public Room {
 public:
  explicit Senses(Engine& engine)
      : world(engine.Use<World>()),
        sounds(engine.Use<Sounds>()),
        hearing(sounds.began.Subscribe([this](const Sounds::Heard& heard) { lately.sounds[heard.name] = heard; })) {}

  Impressions now;     // in the last frame; a sound for as long as it plays
  Impressions lately;  // since the last Forget; a sound if it has begun since
  void Forget() { lately = {}; }

 private:
  void FrameEnds() override {
    now = {};
    for (const Sounds::Heard& heard : sounds.HeardNow()) now.sounds[heard.name] = heard;
    const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing();
    now.shakes = eye && eye->theCamera->jolt != Vec2{};
    LookAtUnits();
    for (const Figure* one : world.figures)
      if (one->place.World().scale.y > 0 && one->material.dissolve < 1) See(*one, one->model.get());
    for (const Decal* one : world.decals)
      if (one->radius > 0 && one->color.a > 0) See(*one);
    for (const Beam* one : world.beams)
      if (one->points.size() > 1 && one->widthFactor > 0) See(*one);
    for (const Trail* one : world.trails)
      if (one->Pieces().size() > 1) See(*one);
    for (const Particles* one : world.particles)
      if (!one->Flying().empty()) See(*one);
    for (const auto& [sight, at] : now.sights) lately.sights[sight] = at;
    lately.kinds.insert(now.kinds.begin(), now.kinds.end());
    lately.shakes |= now.shakes;
    lately.clips.insert(now.clips.begin(), now.clips.end());
    for (const auto& [unit, flash] : now.flashes) lately.flashes[unit] = std::max(lately.flashes[unit], flash);
    for (const auto& [unit, bar] : now.bars)
      lately.bars[unit] = std::min(lately.bars.try_emplace(unit, 1).first->second, bar);
  }

  void LookAtUnits() {
    const IBattleMotion* motion = IBattleMotion::Now();
    const battle::GameSimulationContext* context = motion ? motion->Context() : nullptr;
    buildings.clear();
    if (!context) return;
    const CameraHealthBars* bars = CameraHealthBars::Now();
    for (const auto& units : context->unitTracker->activePlayerUnits)
      for (const battle::Unit* unit : units) {
        if (const Gauges::Bar* bar = bars ? bars->HealthShown(*unit) : nullptr) now.bars[unit] = bar->part;
        if (!unit->unitStats().lifeStat->isCastle && !unit->unitStats().lifeStat->isTower) continue;
        ISceneUnitVisualizer* building = SceneOf(unit->unitVisualizer);
        const Ref<Figure> body = building ? building->unitTeamRenderer() : nullptr;
        if (const Ref<KingdomBuilding> whole = body ? body->object.FindAbove<KingdomBuilding>() : nullptr)
          buildings[&whole->object] = unit;
      }
  }

  void See(const Drawn& one, const Model* model = nullptr) {
    const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing();
    if (!one.shown || one.material.tint.a <= 0 || (eye && !(eye->theCamera->layers >> one.layer & 1))) return;
    const battle::Unit* on = nullptr;
    std::vector<std::pair<std::string, Vec3>> things;
    if (model) things.emplace_back(model->name, one.place.WorldPosition());
    for (Object* above = &one.object; above->Parent() && !on; above = above->Parent()) {
      things.emplace_back(above->name, above->AsPlace() ? above->AsPlace()->WorldPosition() : Vec3{});
      if (const auto building = buildings.find(above); building != buildings.end()) on = building->second;
      if (const Ref<UnitVisualizer> unit = above->Find<UnitVisualizer>()) on = unit->unit;
    }
    if (on) now.kinds[on] = UnitId::NameOf(on->unitStats().unitId);
    for (auto& [name, at] : things) now.sights[{std::move(name), on}] = at;
    if (!on || !model) return;
    if (one.material.flash.a > 0 && on->Alive) now.flashes[on] = std::max(now.flashes[on], one.material.flash.a);
    const Ref<Animator> animator = one.object.Find<Animator>();
    if (!animator || animator->frozen || animator->speed <= 0) return;
    for (std::string& clip : animator->Clips()) now.clips.emplace(std::move(clip), on);
  }

  World& world;
  Sounds& sounds;
  Subscription hearing;
  std::map<const Object*, const battle::Unit*> buildings;  // their bodies stand in scenes of their own
};
