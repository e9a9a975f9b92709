/*
 * Shows the simulation's projectiles from launch to impact, with visuals that are used again.
 * CreateVisualizer takes one from the pool of its unit and player and ties it to the projectile;
 * ProjectileLaunched has to come next, since it records the start and offsets from which later
 * positions are worked out. EachFrame follows the projectile while it is alive, ApplyHitEffect
 * shows the impact, and DestroyVisualizer ends the visual after a delay. Ending means deactivating
 * the object, which hands it back to its pool through TakeBack.
 */
#include "battle/presentation/projectiles/projectile_visualizers.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "app/sound/audio_manager.h"
#include "art/models.h"
#include "art/parts/movers.h"
#include "art/shots/flight.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/projectiles/anim_curve_projectile_visualizer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/catalogue.h"
#include "core/format.h"
#include "core/log.h"
#include "core/random.h"
#include "engine/draw/particles.h"
#include "engine/sound/speaker.h"
#include "shared_data/rules/battle_ruleset.h"

namespace {

constexpr float DestroyDelay = 1;  // seconds that a projectile stays after it has landed
constexpr float ShotSize = 1.45f;
constexpr float BurstHeight = 0.9f;  // minimum height, so that explosions don't sink into the ground

// One row of the table below. The unit must be spelled exactly as UnitId::NameOf gives it, or
// LookOf won't find the row.
struct Shooter {
  std::string_view unit;
  ProjectileLook look;
};
// Units that are not listed here shoot in a straight line.
const Shooter Shooters[] = {
    {"Archer", {.isParabolic = true, .arcHeight = 0.28f, .blast = 0.7f}},
    {"Huntress", {.isParabolic = true, .arcHeight = 0.2f, .spin = {0, 900, 0}}},
    {"AttackTower", {.isParabolic = true, .arcHeight = 0.16f}},
    {"KingdomTower", {.isParabolic = true, .arcHeight = 0.2f, .spin = {0, 0, 300}}},
    {"KingdomCastle", {.isParabolic = true, .arcHeight = 0.2f}},
    {"Bombard", {.isParabolic = true, .arcHeight = 0.4f, .ignoreTargetOffsetY = true, .blast = 1.7f, .scorches = 1.3f}},
    {"Trebuchet",
     {.isParabolic = true,
      .arcHeight = 0.6f,
      .ignoreTargetOffsetY = true,
      .camShakeOnExplode = {0.3f, 14, 0.2f},
      .blast = 2.2f,
      .scorches = 1.5f,
      .spin = {340, 0, 0}}},
    {"Mortar",
     {.isParabolic = true,
      .arcHeight = 1.1f,
      .ignoreTargetOffsetY = true,
      .camShakeOnExplode = {0.25f, 14, 0.15f},
      .blast = 2,
      .scorches = 1.6f}},
    {"Hydra", {.isParabolic = true, .arcHeight = 0.3f, .blast = 1.7f, .scorches = 1.4f}},
    {"WitchDoctor", {.isParabolic = true, .arcHeight = 0.5f, .blast = 1.2f, .spin = {400, 0, 0}}},
    {"FireElemental", {.isParabolic = true, .arcHeight = 0.3f, .blast = 2, .scorches = 1.8f}},
    {"Dragonling", {.blast = 1.1f}},
    {"WindElemental", {.blast = 1.7f, .spin = {0, 0, 500}}},
    {"ManaTroll", {.blast = 1.4f, .spiral = 0.5f}},
    {"Phantom", {.blast = 1.4f, .spiral = 0.7f}},
    {"Warlock", {.blast = 1.3f, .spiral = 0.5f, .spin = {0, 0, 420}}},
    {"Sorcerer", {.spiral = 0.25f}},
    {"TitanKiller", {.camShakeOnExplode = {0.2f, 14, 0.12f}, .blast = 1.5f, .spin = {720, 0, 0}}}};

// The result refers to static data, so Build can keep a pointer to it for as long as the visual
// exists.
const ProjectileLook& LookOf(std::string_view unit) {
  static const ProjectileLook straight;
  const auto known = std::ranges::find(Shooters, unit, &Shooter::unit);
  return known == std::end(Shooters) ? straight : known->look;
}

// Looks for a model called after the unit, such as "Archer shot". The list of models is fetched
// once, at the first call.
bool HasShot(int unitId) {
  static const std::vector<std::string> models = art::AllModels();
  return std::ranges::find(models, std::string(UnitId::NameOf(unitId)) + " shot") != models.end();
}

Vec3 Point(battle::IProjectileUnitVisualizer::Offset o) { return {o.x, o.y, o.z}; }

}  // namespace

// ---- In flight

void ProjectileVisualizer::WhenActivated() {
  // Searched for once and then kept, as the visual is activated again for each new shot.
  if (trailRenderers.empty()) trailRenderers = mainEffect->FindAll<Trail>();
  SetVisible(true);
}
// Deactivating the object is what returns it to the pool; nothing else calls TakeBack.
void ProjectileVisualizer::WhenDeactivated() {
  if (factory) factory->TakeBack(*this);
}

void ProjectileVisualizer::SetVisible(bool visible) {
  if (const auto body = mainEffect->Find<Figure>()) body->shown = visible;
  for (const Ref<Trail>& trail : trailRenderers) trail->emitting = visible;
  if (const auto crumbs = mainEffect->Find<Particles>()) visible ? crumbs->Play() : crumbs->Stop();
}

void ProjectileVisualizer::ProjectileLaunched() {
  const battle::Unit& source = *projectile->sourceUnit;
  const battle::Unit& target = *projectile->targetUnit;
  startOffset =
      source.unitVisualizer ? Point(source.unitVisualizer->GetProjectileOffset(projectile->damageIndex)) : Vec3{};
  targetOffset = target.unitVisualizer ? Point(target.unitVisualizer->GetProjectileTargetOffset()) : Vec3{};
  // Shells of this kind come down at the target's feet rather than at its body.
  if (look->ignoreTargetOffsetY) targetOffset.y = 0;
  startPosition = ToVector3(projectile->Position);
  // Damage along a line lets the shot fly on after the hit. A lineLength of 3000 is 3 units
  // straight ahead, and at a velocity of 12000 they take 0.25 seconds. Without velocity the
  // duration is 0, and ApplyHitEffect skips the piercing.
  if (const auto* line = dynamic_cast<const battle::SplashLineDamageStat*>(source.unitStats().damageStat)) {
    const float length = float(line->lineLength) / 1000;
    pierceDestination = {0, 0, length};
    pierceDuration = projectile->velocity > 0 ? length * 1000 / float(projectile->velocity) : 0;
  }
  place.position = startPosition + startOffset;
  // Looks a twentieth of the way ahead for the first direction, so that an arc starts out pointing
  // upwards. If both points coincide there is no direction to turn to.
  const Vec3 next = Where(Mix(startPosition, ToVector3(target.Position), 0.05f));
  if (next != place.position) place.LookAt(next);
  // Must follow the move to the start, or a reused trail would draw a streak from where the last
  // shot ended.
  for (const Ref<Trail>& trail : trailRenderers) trail->Clear();
  if (const auto spiral = mainEffect->Find<AnimCurveProjectileVisualizer>()) spiral->BeginFlight();
  if (ISceneUnitVisualizer* shooter = SceneOf(source.unitVisualizer)) shooter->ShotLeaves();
}

// Turns before it moves, since afterwards the next point would be its own position. Steps that are
// too small to give a direction are dropped, which keeps the last rotation.
void ProjectileVisualizer::FlyTo(Vec3 flown) {
  const Vec3 next = Where(flown);
  if ((next - place.position).Length() <= 1e-5f) return;
  place.LookAt(next);
  place.position = next;
}

// Turns a position of the simulation into the one to draw, by adding the offsets and the arc. The
// portion of the way is the distance flown from the start, divided by that from the start to the
// aim; the aim of a tracking shot moves along with its target.
Vec3 ProjectileVisualizer::Where(Vec3 flown) const {
  const IBattleMotion* motion = IBattleMotion::Now();
  if (!motion) return place.position;
  Vec3 aim = projectile->trackTargetUnit ? motion->GetInterpolatedUnitPosition(*projectile->targetUnit)
                                         : ToVector3(projectile->targetPosition);
  const float way = (aim - startPosition).Length(), part = Portion((flown - startPosition).Length(), way);
  // The offset at the shooter gives way to the target's height alone: from a height of 2 to one of
  // 1, the shot is raised by 1.5 halfway.
  if (!look->isParabolic) return flown + Mix(startOffset, Vec3{0, targetOffset.y, 0}, part);
  if (projectile->trackTargetUnit) aim += targetOffset;
  const Vec3 start = startPosition + startOffset;
  // The arc grows with the distance: over a way of 10 with an arcHeight of 0.4, the middle point
  // of the curve is raised by 4.
  return GetQuadraticCoordinates(part, start, (start + aim) * 0.5f + Vec3{0, way * look->arcHeight, 0}, aim);
}

void ProjectileVisualizer::EachFrame() {
  if (!projectile || !projectile->Alive) return;
  if (const IBattleMotion* motion = IBattleMotion::Now()) FlyTo(motion->GetInterpolatedProjectilePosition(*projectile));
}

// ---- Where it lands

void ProjectileVisualizer::ApplyHitEffect() {
  FlyTo(ToVector3(projectile->Position));  // the picture lags slightly behind the simulation
  const int side = ArtSide(TeamSideOf(playerIndex));
  const std::string name(UnitId::NameOf(sourceUnitId));
  // Marks and bursts belong to the lane and not to the shot, so they don't disappear when the shot
  // is deactivated.
  Object& lane = *object.Parent();
  const bool burns = projectile->placedParticleSystemDuration > 0;
  if (burns) placedParticleSystemDuration = float(projectile->placedParticleSystemDuration) / 1000;
  // A burning shot leaves a mark even if its look has no scorches; its size is then the minimum of
  // 1.2.
  if (burns || look->scorches > 0)
    art::LeaveMark(lane, {place.position.x, 0, place.position.z}, side, std::max(look->scorches, 1.2f),
                   placedParticleSystemDuration, burns);
  const Vec3 burst{place.position.x, std::max(place.position.y, BurstHeight), place.position.z};
  art::effects::Show(lane, art::HitOf(name), burst, side, look->blast);
  if (Sounds& sounds = engine.Use<Sounds>(); sounds.IsOpen()) {
    const std::vector<std::string> clips = art::SoundsIn(name + " hit");
    const auto [volume, pitch] = AudioManager::NextBlow();
    if (!clips.empty())
      sounds.PlayAt(place.position, art::SoundNamed(clips[size_t(core::Random().Whole(0, int(clips.size())))]),
                    0.7f * volume, pitch);
  }
  if (pierceDuration > 0)
    Start(DoPiercing());
  else
    EndMainEffect();
}

// Flies straight on through the target, at the same speed.
Routine ProjectileVisualizer::DoPiercing() {
  for (float progress = 0; progress <= pierceDuration;) {
    progress += Time().gameStep;
    // Only the effect moves on, along the local z axis that points in the direction of flight. The
    // visual itself stays where it hit.
    mainEffect->position = Mix(Vec3{}, pierceDestination, Portion(progress, pierceDuration));
    co_await NextFrame();
  }
  EndMainEffect();
}

void ProjectileVisualizer::EndMainEffect() {
  // Hides the body and stops the emission, but leaves the object active until DisableInSeconds is
  // done, so that what was already emitted can fade out.
  SetVisible(false);
  if (const Vec3 shake = look->camShakeOnExplode; shake.x > 0)
    TolvarkCameraControl::ShakeCameras(shake.x, shake.y, shake.z);
}

// The time for piercing is added so that DoPiercing can finish first: with 0.25 seconds of it, the
// visual is returned after 1.25.
void ProjectileVisualizer::DestroyVisualizer() { Start(DisableInSeconds(DestroyDelay + pierceDuration)); }

Routine ProjectileVisualizer::DisableInSeconds(float seconds) {
  co_await Seconds(seconds);
  // Undoes the shift from piercing, or the next shot would fly that far ahead of its path.
  mainEffect->position = {};
  projectile = nullptr;
  // Has to come last: it makes the visual available again, and by then it must have let go of the
  // old projectile.
  object.SetActive(false);
}

// ---- The pools

battle::IProjectileVisualizer* ProjectileVisualizerFactory::CreateVisualizer(int unitIdentifier,
                                                                             battle::Projectile& projectile) {
  const int player = projectile.sourceUnit->playerIndex() == 1;
  // Needed for units without a pool from InitializePools; for the others it does nothing.
  CreatePool(unitIdentifier, player);
  Pool& pool = pools[size_t(player)].at(unitIdentifier);
  // Doubles the pool when all its visuals are in use: with 8 in flight, 8 more are built.
  if (pool.available.empty()) IncrementPool(pool, unitIdentifier, player, pool.unavailable.size());
  // Taken from the front, while TakeBack appends at the end, so the one that has rested longest is
  // used first.
  const Ref<ProjectileVisualizer> next = pool.available.front();
  pool.available.erase(pool.available.begin());
  pool.unavailable.push_back(next);
  // Set before activation, so that the visual is never active in flight without its projectile.
  next->projectile = &projectile;
  next->object.SetActive(true);
  return next.Get();
}

void ProjectileVisualizerFactory::CreatePool(int unitIdentifier, int playerIndex) {
  const auto [pool, isNew] = pools[size_t(playerIndex)].try_emplace(unitIdentifier);
  if (isNew) IncrementPool(pool->second, unitIdentifier, playerIndex, PROJECTILE_POOL_MIN_SIZE);
}

void ProjectileVisualizerFactory::IncrementPool(Pool& pool, int unitIdentifier, int playerIndex, size_t count) {
  for (size_t i = 0; i < count; ++i) pool.available.push_back(Build(unitIdentifier, playerIndex));
}

Ref<ProjectileVisualizer> ProjectileVisualizerFactory::Build(int unitIdentifier, int playerIndex) {
  const std::string name(UnitId::NameOf(unitIdentifier));
  std::string art = name;
  if (!HasShot(unitIdentifier)) {
    core::LogError(Format("No projectile for unit {0}; using arrows", unitIdentifier));
    // Only the model is replaced. The look, the hit effect and the sounds still go by the unit's
    // own name.
    art = "Archer";
  }
  return lane->Make([&](Site site) {
    auto shot = site.AddPlace<ProjectileVisualizer>("Shot", {});
    // These must be set before the object is deactivated below, because WhenDeactivated and
    // TakeBack read them.
    shot->factory = this, shot->playerIndex = playerIndex, shot->sourceUnitId = unitIdentifier;
    shot->look = &LookOf(name);
    shot->mainEffect = art::StartShot(shot->object, art, {}, ArtSide(TeamSideOf(playerIndex)), ShotSize);
    if (shot->look->spin != Vec3{}) {
      const Ref<art::RotateObject> spin = shot->mainEffect->AddComponent<art::RotateObject>();
      spin->rotation = shot->look->spin, spin->useRotateFunction = spin->useLocalSpace = true;
    }
    if (shot->look->spiral > 0) {  // widest in the middle of the path, and back on it at the end
      const auto spiral = shot->mainEffect->AddComponent<AnimCurveProjectileVisualizer>();
      spiral->projectileVisualizer = Ref<ProjectileVisualizer>(shot);
      spiral->maxDistanceFromCenter = shot->look->spiral;
      // A spinning shot is already turned by RotateObject, so the spiral must not turn the same
      // effect as well.
      spiral->facesItsWay = shot->look->spin == Vec3{};
      // Rises from 0 to 1 at half the way and falls back to 0, so a Phantom's shot strays 0.7 from
      // its path at most.
      spiral->centerDisplacementCurve = Curve({{0, 0, 4, 4}, {0.5f, 1, 0, 0}, {1, 0, -4, -4}});
    }
    shot->object.SetActive(false);
    return Ref<ProjectileVisualizer>(shot);
  });
}

void ProjectileVisualizerFactory::TakeBack(ProjectileVisualizer& visualizer) {
  Pool& pool = pools[size_t(visualizer.playerIndex)][visualizer.sourceUnitId];
  const auto used = std::ranges::find(pool.unavailable, &visualizer, &Ref<ProjectileVisualizer>::Get);
  // Build deactivates visuals that were never handed out. They are not in this list, and adding
  // them here would put them in the pool twice.
  if (used == pool.unavailable.end()) return;
  pool.available.push_back(*used);
  pool.unavailable.erase(used);
}

// Builds the shots for both decks in advance, rather than at the first shot in battle.
void ProjectileVisualizerFactory::InitializePools(const battle::GameSimulationContext& context) {
  for (int player = 0; player < 2; ++player) {
    const PublicDeck& deck = context.playerProfiles[size_t(player)].ActiveDeck;
    for (const auto* cards : {&deck.TroopCards, &deck.SpellCards})
      for (const PublicCard& card : *cards) {
        const CardRule* rule = context.ruleset->GetCardRule(card.CardId);
        // Without the check for a shot, each card whose unit has none would get a pool of arrows
        // and an error in the log.
        if (rule && HasShot(rule->SpawnsUnit)) CreatePool(rule->SpawnsUnit, player);
      }
  }
}

size_t ProjectileVisualizerFactory::Available(int unitIdentifier, int playerIndex) const {
  // Looked up without creating an entry: an empty pool left behind here would make CreatePool skip
  // its first filling.
  const auto pool = pools[size_t(playerIndex)].find(unitIdentifier);
  return pool == pools[size_t(playerIndex)].end() ? 0 : pool->second.available.size();
}
size_t ProjectileVisualizerFactory::Unavailable(int unitIdentifier, int playerIndex) const {
  const auto pool = pools[size_t(playerIndex)].find(unitIdentifier);
  return pool == pools[size_t(playerIndex)].end() ? 0 : pool->second.unavailable.size();
}
