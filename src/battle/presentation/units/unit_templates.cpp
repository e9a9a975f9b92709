/*
 * Assembles the visual of a unit. BuildUnitVisualizer looks up the art by the unit's id, lets a
 * table choose the component class by the art's name, adds body, shadow and speaker, and then
 * binds the result to the simulated unit with Init. The order inside BuildVisualizer matters,
 * because the shadow and the titan settings read the body, the animator and the moves that were
 * stored just before. BuildUnitDummy uses the body alone, and PrepareUnit runs the same lookups
 * ahead of time.
 */
#include "battle/presentation/units/unit_templates.h"

#include <algorithm>
#include <map>

#include "art/models.h"
#include "art/sounds/sounds.h"
#include "art/units.h"
#include "battle/presentation/units/special/builds.h"
#include "battle/presentation/units/special/casters.h"
#include "battle/presentation/units/special/fighters.h"
#include "battle/presentation/units/special/titans.h"
#include "battle/simulation/units/unit.h"
#include "core/log.h"
#include "engine/object/engine.h"

namespace {

using Maker = Ref<UnitVisualizer> (*)(const Site&);
// Turns a component class into a plain function pointer, so that a constant table can hold it. The
// new component is handed back as its base class.
template <class Visualizer>
Ref<UnitVisualizer> Make(const Site& at) {
  return at.AddComponent<Visualizer>();
}

// Units that are not listed here use the base class.
constexpr struct {
  // Compared exactly with art::Unit::name, not with the unit's id. An entry that matches no name
  // has no effect, and the unit silently gets the base class.
  std::string_view art;
  Maker make;
} Special[] = {{"AntiAirBuilding", Make<AntiAirUnitVisualizer>},
               {"Armadillo", Make<ArmadilloUnitVisualizer>},
               {"AttackTower", Make<AimingUnitVisualizer>},
               {"BoarTower", Make<SpawnerUnitVisualizer>},
               {"Bramble", Make<BrambleUnitVisualizer>},
               {"Corrupted", Make<CorruptedWarriorUnitVisualizer>},
               {"CorruptedPool", Make<CorruptedPoolUnitVisualizer>},
               {"CorruptedZombie", Make<CorruptedWarriorUnitVisualizer>},
               {"FireElemental", Make<FireElementalUnitVisualizer>},
               {"Gorgon", Make<GorgonUnitVisualizer>},
               {"Gyrocopter", Make<GyrocopterUnitVisualizer>},
               {"HarbingerObelisk", Make<HarbingerObeliskUnitVisualizer>},
               {"Healer", Make<HealerUnitVisualizer>},
               {"Huntress", Make<HuntressUnitVisualizer>},
               {"Hydra", Make<HydraUnitVisualizer>},
               {"Landmine", Make<LandmineUnitVisualizer>},
               {"ManaCannon", Make<ManaCannonUnitVisualizer>},
               {"ManaTroll", Make<ManaTrollUnitVisualizer>},
               {"Martyr", Make<MartyrUnitVisualizer>},
               {"MonkeyKing", Make<MonkeyKingUnitVisualizer>},
               {"Mortar", Make<MortarUnitVisualizer>},
               {"OrbOfEyes", Make<OrbOfEyesUnitVisualizer>},
               {"OrcBerserker", Make<OrcBerserkerUnitVisualizer>},
               {"Phantom", Make<PhantomUnitVisualizer>},
               {"RageRam", Make<RageOrcRamUnitVisualizer>},
               {"Sapper", Make<SapperUnitVisualizer>},
               {"Sniper", Make<SniperUnitVisualizer>},
               {"SwordsmanTower", Make<SpawnerUnitVisualizer>},
               {"Tentacle", Make<TentacleUnitVisualizer>},
               {"TitanKiller", Make<TitanKillerUnitVisualizer>},
               {"TolvarkGolem", Make<TolvarkBruteUnitVisualizer>},
               {"Trebuchet", Make<TrebuchetUnitVisualizer>},
               {"Valkyrie", Make<ValkyrieUnitVisualizer>},
               {"WallSegment", Make<WallSegmentUnitVisualizer>},
               {"Warlock", Make<WarlockUnitVisualizer>},
               {"Werewolf", Make<WerewolfUnitVisualizer>},
               {"WindElemental", Make<WindElementalUnitVisualizer>}};

// Units that choose between several strike clips at random, and units with a sound for each attack.
constexpr std::string_view StrikeByChance[] = {"Minotaur", "Ninja", "ShieldKnight", "Swordsman", "Werewolf"};
// For these, the index of the attack picks the clip from the list of attack sounds, and an index
// past its end stays silent.
constexpr std::string_view SoundByAttack[] = {"ManaTroll", "Martyr"};
// Titans whose second attack is a blow, too, e.g. against buildings.
constexpr std::string_view TwoBlows[] = {"Martyr", "MonkeyKing", "OrcThrasher", "Phantom"};

Maker MakerOf(std::string_view art) {
  for (const auto& special : Special)
    if (special.art == art) return special.make;
  return Make<UnitVisualizer>;
}

// Builds the set on first use and shares it among all units with this art. The map lasts as long
// as the program and std::map doesn't move its entries, so the returned reference stays valid.
const std::shared_ptr<const UnitSounds>& SoundsOf(const std::string& art) {
  static std::map<std::string, std::shared_ptr<const UnitSounds>> made;
  auto& sounds = made[art];
  if (!sounds) {
    // Finds names such as "Ninja attack". Names without a clip are skipped, so an index into the
    // list counts the clips that were found, not the names.
    const auto list = [&](const char* what) {
      std::vector<SoundRef> clips;
      for (const std::string& name : art::SoundsIn(art + " " + what))
        if (SoundRef clip = art::SoundNamed(name)) clips.push_back(std::move(clip));
      return clips;
    };
    // The lists are passed by position, so their order must match that of the fields in
    // UnitSounds.
    sounds = std::make_shared<UnitSounds>(
        UnitSounds{list("spawn"), list("attack"), list("hit"), list("death"), list("flap")});
  }
  return sounds;
}

// Shape and brightness tell the teams apart: round and light, or pointed and dark. Only the shadow shows where a flyer
// is.
void BuildShadows(const Built<Place>& at, UnitVisualizer& visualizer, float size) {
  // teamRenderer must already be set, since the size of the shadow and the test for flying come
  // from its model.
  const Ref<Figure> body = visualizer.teamRenderer;
  const bool flies = body->model->hover > 0;
  // Wide models are capped before scaling: at size 1, a radius of 1.2 gives 0.85, while 0.5 stays
  // 0.5. A flyer's shadow ignores this radius.
  const float radius = std::min(body->model->radius, 0.85f) * size;
  const auto spot = at.AddPlace<Decal>("Shadow", {}, Decal::Shape::Shade, flies ? 1.4f * size : radius,
                                       Color{0.14f, 0.07f, 0.16f, 0.62f});
  spot->onGround = flies, spot->order = -1;  // below all rings
  const Ref<BlobShadow> shadow = spot.AddComponent<BlobShadow>();
  // The same product that BuildBody uses to lift the body. Only what the body rises above it
  // weakens the shadow.
  shadow->body = body, shadow->restingHeight = body->model->hover * size;
  // UnitVisualizer::EachFrame hides and fades what is in this list together with the body, so the
  // ring is added to it below, too.
  visualizer.shadowMeshes = {spot};
  visualizer.teamColor = at.AddComponent<UnitTeamColor>();
  if (flies) return;
  // The shape is provisional: SetTeamColor replaces it, and sets the colour, when Init applies the
  // team.
  visualizer.teamColor->rings = {at.AddComponent<Decal>(Decal::Shape::RoundRing, radius * 1.08f)};
  visualizer.shadowMeshes.push_back(visualizer.teamColor->rings[0]);
}

// Puts the figure on a place of its own below the unit's, so that dropping, squashing and sinking
// can move the body while the unit's position stays.
Built<Figure> BuildBody(const Site& at, const art::Unit& unit, int side) {
  const ModelRef model = art::ModelOf(unit.name);
  const float size = art::WarriorSize * unit.size;
  auto figure = at.AddPlace<Figure>("Body", {{0, model->hover * size, 0}, {}, {size, size, size}}, model, side);
  figure.AddComponent<Animator>(art::MovesOf(unit.name));
  figure->screens = unit.size >= 2, figure->shinesThrough = !figure->screens;  // warriors behind titans stay visible
  return figure;
}

// Titans shake the camera when they arrive, strike and fall.
void GiveWeight(UnitVisualizer& visualizer, const art::Unit& unit) {
  // Needs the animator, the body and the moves. Small units pass through here as well, for the
  // times of their sinking.
  const float fall = visualizer.modelAnimator->Length("Fall"), height = visualizer.teamRenderer->model->height;
  // A fall of 1.5 seconds gives a delay of 1.7, and one of 0.5 gives the minimum of 1.
  visualizer.sinkDelay = std::max(1.0f, fall + 0.2f);
  // A "Gone" mark in the fall replaces this delay. Marks are fractions of the clip: at 0.5 in a
  // fall of 2 seconds, sinking begins after 1 second.
  for (const Clip& clip : visualizer.moves->clips)
    for (const ClipCall& call : clip.calls)
      if (clip.name == "Fall" && call.call == "Gone") visualizer.sinkDelay = fall * call.at;
  visualizer.sinkDuration = 0.6f;
  // Fast enough to lower the body by its whole scaled height in that time: 1.8 units in 0.6
  // seconds need a speed of 3.
  visualizer.sinkSpeed = height * unit.size * art::WarriorSize / visualizer.sinkDuration;
  if (unit.size < 2) return;
  visualizer.entranceCamShake = {0.4f, 22, 0.3f};
  // One entry for each attack that shakes. ShakeForAttack ignores an index beyond the list, so a
  // second attack shakes nothing unless the name is in TwoBlows.
  visualizer.attackCamShakes.assign(std::ranges::count(TwoBlows, unit.name) ? 2 : 1, {0.2f, 22, 0.10f});
  visualizer.deathCamShake = {0.5f, 18, 0.3f, fall * 0.62f};
}

Ref<UnitVisualizer> BuildVisualizer(Site lane, const art::Unit& unit) {
  const auto at = lane.AddPlace(unit.name);
  const Ref<UnitVisualizer> visualizer = MakerOf(unit.name)(at);
  // Side 0 is just a start value, which Init overwrites with the side of the unit's owner.
  const auto body = BuildBody(at, unit, 0);
  visualizer->artName = unit.name;
  visualizer->randomizeAttackAnimation = std::ranges::count(StrikeByChance, unit.name) > 0;
  visualizer->randomizeAttackAudio = std::ranges::count(SoundByAttack, unit.name) == 0;
  visualizer->moves = art::MovesOf(unit.name);
  visualizer->muzzles = unit.muzzles, visualizer->muzzlesOn = unit.muzzlesOn;
  visualizer->sounds = SoundsOf(unit.name);
  visualizer->teamRenderer = body;
  visualizer->modelAnimator = body->object.Find<Animator>();
  visualizer->sinkTransform = body;
  // Hangs below the body and is given in the model's own scale, so it drops, stretches and sinks
  // with it.
  visualizer->projectileTargetTransform = body.AddPlace("Middle", {{0, body->model->height * 0.5f, 0}});
  BuildShadows(at, *visualizer, art::WarriorSize * unit.size);
  visualizer->audioSource = at.AddComponent<Speaker>();
  GiveWeight(*visualizer, unit);
  return visualizer;
}

}  // namespace

// The visual keeps a pointer to the unit, which must stay alive while the visual is updated.
// Callers can still change how it arrives after this returns, because the arrival starts in
// BeforeFirstFrame.
Ref<UnitVisualizer> BuildUnitVisualizer(Object& lane, battle::Unit& unit) {
  const Ref<UnitVisualizer> visualizer = lane.Make(BuildVisualizer, art::UnitOf(unit.unitStats().unitId));
  visualizer->Init(unit);
  return visualizer;
}

// The result has an animator but no visualizer, shadow or speaker, so nothing here moves it or
// ties it to a simulated unit.
Ref<Object> BuildUnitDummy(Object& lane, int unitId, int teamSide) {
  return lane.Make(
      [&](Site site) { return Ref<Object>(BuildBody(site, art::UnitOf(unitId), ArtSide(teamSide))->object); });
}

// The lookups are made for their effect alone, and their results are dropped.
void PrepareUnit(int unitId) {
  const art::Unit& unit = art::UnitOf(unitId);
  art::ModelOf(unit.name);
  art::MovesOf(unit.name);
  std::vector<std::string> names;  // includes the sounds that only this unit has
  // The added space keeps a name from matching longer ones: "Corrupted " doesn't fit
  // "CorruptedPool attack".
  for (std::string& name : art::SoundNames())
    if (name.starts_with(unit.name + std::string(" "))) names.push_back(std::move(name));
  // Must come before SoundsOf, which keeps its lists for good, even those that turned out empty.
  art::PrepareSounds(names);
  SoundsOf(unit.name);
}
