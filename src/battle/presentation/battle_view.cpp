/*
 * Builds and runs the visible side of a battle. BuildBattleView resets the engine's light and
 * haze, then creates the factories, cameras, health bars and lane map. Attach must come before
 * LookFrom if there is to be ambience: it puts the factories into the simulation's context, and
 * through them the simulation creates its visuals. LookFrom turns everything towards one player
 * and returns the camera that is now active, which EachFrameLate follows with light and shadows.
 */
#include "battle/presentation/battle_view.h"

#include <algorithm>
#include <cmath>

#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/health_bars/camera_health_bars.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/presentation/units/kingdom_unit_visualizers.h"
#include "battle/presentation/units/unit_templates.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/catalogue.h"
#include "engine/object/scenes.h"
#include "engine/sound/speaker.h"

namespace {

// Distances along the lane from the camera rig at the near end, in its viewing direction.
constexpr float LampAhead = 7, ShadowsAhead = 11;
// The ambience spans the lane from minus to plus this distance.
constexpr float LaneEnd = 70;
constexpr float ShadowStep = 12;  // the shadow map moves in steps, so that shadows of still objects are rarely redrawn
// Rounding to steps of 12 can put the middle of the shadow map up to 6 away from where it is
// wanted. The reach is longer by those 6, so the visible part stays covered.
constexpr Vec2 ShadowReach{19, 46 + ShadowStep / 2};

}  // namespace

// ---- Units

battle::IUnitVisualizer* UnitVisualizerFactory::CreateVisualizer(int, battle::Unit& unit, int) {
  const battle::LifeStat& life = *unit.unitStats().lifeStat;
  // Castles and towers have a builder of their own; all other units go through the general one.
  if (life.isCastle || life.isTower) return BuildKingdomUnitVisualizer(*lane, unit);
  return BuildUnitVisualizer(*lane, unit).Get();
}

battle::IUnitEffectVisualizer* UnitVisualizerFactory::CreateEffectVisualizer(UnitEffectId effectIdentifier,
                                                                             battle::Unit& unit) {
  std::unique_ptr<UnitEffectVisualizer> made = UnitEffectVisualizer::Make(effectIdentifier, unit);
  // Not every effect has a visual; the simulation then gets null.
  if (!made) return nullptr;
  // The bare pointer stays valid when the effects vector grows, because only the owning pointers
  // move, not the objects.
  atWork.push_back(made.get());
  return effects.emplace_back(std::move(made)).get();
}

void UnitVisualizerFactory::LoadUnitResources(int unitIdentifier) { PrepareUnit(unitIdentifier); }

void UnitVisualizerFactory::EachFrame() {
  // Removed effects are no longer updated, but they stay in the effects vector, which owns them.
  std::erase_if(atWork, [](const UnitEffectVisualizer* effect) { return effect->Removed(); });
  // Counts by index, so that an effect added to the list during the loop does not invalidate it;
  // it gets its first update in the same frame.
  for (size_t i = 0; i < atWork.size(); ++i) atWork[i]->EachFrame(Time());
}

// ---- The scene

void BattleView::Attach(battle::GameSimulationContext& newContext) {
  context = &newContext;
  newContext.unitVisualizerFactory = unitVisualizerFactory.Get();
  newContext.projectileVisualizerFactory = projectileVisualizerFactory.Get();
  newContext.spellVisualizerFactory = spellVisualizerFactory.Get();
  projectileVisualizerFactory->InitializePools(newContext);
  if (engine.Use<Sounds>().IsOpen()) PrepareSounds();
}

static std::string AmbienceOf(const PlayerProfile& profile) {
  // A kingdom number outside the known range falls back to the nearest known one.
  const int land = std::clamp(profile.CurrentKingdom, 0, art::KingdomCount - 1);
  return std::string("Ambience ") + art::MasonryOf(art::Kingdom(land)).name;
}

void BattleView::PrepareSounds() const {
  std::vector<std::string> names;
  const auto add = [&](const std::string& list) {
    for (std::string& name : art::SoundsIn(list)) names.push_back(std::move(name));
  };
  for (const PlayerProfile& profile : context->playerProfiles) add(AmbienceOf(profile));
  // Four names per spell card of either player: the card's name alone and with each of the three
  // endings.
  for (const PlayerProfile& profile : context->playerProfiles)
    for (const PublicCard& card : profile.ActiveDeck.SpellCards)
      for (const char* part : {"", " hit", " end", " loop"}) add(std::string(CardId::NameOf(card.CardId)) + part);
  for (const char* building : {"KingdomTower", "KingdomCastle"})
    for (const char* part : {" attack", " hit", " break", " shockwave"}) add(std::string(building) + part);
  for (const char* sound : {"Battle noise", "Countdown", "Last minute", "Overtime", "Castle attacked", "victoryCheer",
                            "victorySound", "defeatSound", "drawSound"})
    add(sound);
  for (std::string& name : art::SoundNames())
    if (name.starts_with("State ")) names.push_back(std::move(name));
  art::PrepareSounds(names);
}

// The ambience is that of the viewer's kingdom, and gets louder near the fighting.
void BattleView::StartAmbience(int playerIndex) {
  // LookFrom comes here at every change of viewpoint, but the ambience is made once. Without a
  // context there are no profiles to choose it from.
  if (sound || !context) return;
  sound = object.Make([&](Site at) {
    const Ref<SoundSetup> made = at.AddComponent<SoundSetup>();
    made->startZ = -LaneEnd, made->endZ = LaneEnd;
    made->ambience = AmbienceOf(context->playerProfiles[playerIndex == 1]);
    return made;
  });
}

Ref<Camera> BattleView::LookFrom(int playerIndex) {
  Ref<Camera> eye;
  for (const auto& rig : TolvarkCameraControl::tolvarkCameras) {
    if (!rig) continue;
    rig->AssignPlayerIndex(playerIndex);
    // Just one rig is active after the assignment, and its camera is the result. Without rigs the
    // result is null.
    if (rig->object.Active()) eye = rig->theCamera;
  }
  for (const int player : {0, 1})
    if (KingdomAssetTracker* land = KingdomAssetTracker::Of(player); land && land->castle)
      land->castle->SeenFrom(playerIndex);
  if (laneMap) laneMap->Show(playerIndex);
  StartAmbience(playerIndex);
  return eye;
}

Ref<Object> BattleView::CreateUnitDummy(int unitId) { return BuildUnitDummy(*lane, unitId, 1); }
Ref<Object> BattleView::CreateSpellDummy(int cardId) { return spellVisualizerFactory->CreateDummyVisualizer(cardId); }

void BattleView::EachFrameLate() {
  const TolvarkCameraControl* rig = TolvarkCameraControl::Seeing();
  if (!rig) return;
  // The main rig looks towards positive z and the other towards negative z, so one sign mirrors
  // all distances below.
  const float z = rig->place.position.z, ahead = rig->isMain ? 1.0f : -1.0f;
  World& world = engine.Use<World>();
  world.light.pool = {-3 * ahead, z + LampAhead * ahead};
  const Vec3 lamp = Lamplight().toward;  // the light comes from behind the viewer's left shoulder
  // Half a turn about the vertical axis: x and z change sign, the height stays.
  world.light.toward = {lamp.x * ahead, lamp.y, lamp.z * ahead};
  // With the main rig at z = -40 the wanted middle is -29; divided by 12 that is about -2.4,
  // rounded -2, so the map stands at -24.
  world.shadowMiddle.z = std::round((z + ShadowsAhead * ahead) / ShadowStep) * ShadowStep;
}

Ref<BattleView> BuildBattleView(Site scene) {
  World& world = scene->engine.Use<World>();
  // The world belongs to the engine, not to this scene, so the values of an earlier scene are
  // cleared first.
  world.light = {}, world.light.poolRadius = 38, world.light.poolDark = 0.62f;
  world.haze = {76, 175, 0.42f, {0.62f, 0.37f, 0.22f}};
  world.backdrop = {0.30f, 0.20f, 0.18f, 1};
  world.shadowMiddle = {}, world.shadowReach = ShadowReach, world.groundHeight = 0;

  const Site view = scene.AddPlace("Battle");
  const Ref<BattleView> battle = view.AddComponent<BattleView>();
  battle->lane = Ref<Object>(*view.AddPlace("Lane"));
  battle->unitVisualizerFactory = view.AddComponent<UnitVisualizerFactory>();
  battle->projectileVisualizerFactory = view.AddComponent<ProjectileVisualizerFactory>();
  battle->spellVisualizerFactory = view.AddComponent<SpellVisualizerFactory>();
  // Whatever the factories create hangs under one common lane object.
  battle->unitVisualizerFactory->lane = battle->projectileVisualizerFactory->lane =
      battle->spellVisualizerFactory->lane = battle->lane;
  BuildCameras(view);
  BuildHealthBars(view);
  battle->laneMap = BuildLaneMap(scene);
  return battle;
}

void AddBattleGrounds(Engine& engine) {
  engine.scenes.Register(scene::MiddleGround, BuildMiddleGround);
  // The kingdom is captured by value, because the builder runs after this loop is over.
  for (int kingdom = 0; kingdom < art::KingdomCount; ++kingdom)
    engine.scenes.Register(scene::Kingdom(kingdom), [kingdom](Site at) { BuildKingdom(at, art::Kingdom(kingdom)); });
}
