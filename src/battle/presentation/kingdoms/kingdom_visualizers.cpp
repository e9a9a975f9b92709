/*
 * Shows what happens to the castles and towers of a kingdom, and adapts the land to its player.
 * KingdomAssetTracker::Initialize comes first: it turns the land, sets the liveries and
 * initializes the buildings, whose effects depend on the team side found there. ShowHealth then
 * switches a building to its damaged model, and DisplayDeath replaces it with a ruin; `damaged`
 * and `hasDied` make sure that each happens once. After the death `body` is the ruin, while the
 * old walls remain as a separate figure until they have dissolved.
 */
#include "battle/presentation/kingdoms/kingdom_visualizers.h"

#include "art/effects/hits.h"
#include "art/models.h"
#include "art/sounds/sounds.h"
#include "art/units.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/presentation/units/scene_unit.h"
#include "core/random.h"
#include "engine/figure/tumble.h"

using namespace art::effects;

namespace {

// Indexed by team side. The alpha is the peak of the flash.
constexpr Color TeamFlash[] = {{1, 0.45f, 0.30f, 0.75f}, {0.65f, 0.90f, 1, 0.75f}};
constexpr float DamagedBelow = 0.5f;
constexpr double RubbleSeconds = 5;
constexpr float WithinEarshot = 400;

core::Random& Chance() {  // for the picture only: the simulation has its own
  static core::Random random;
  return random;
}

}  // namespace

// Outside a battle the player's index serves as the side.
int TeamSideOf(int playerIndex) {
  const IBattleMotion* motion = IBattleMotion::Now();
  return motion ? motion->teamMaterialIndex[playerIndex == 1] : playerIndex;
}

// ---- Towers and castles

void KingdomBuilding::Initialize(int player) { playerIndex = player, TeamSide = TeamSideOf(player); }

// Plays a random clip of the list. Without an audio manager, a speaker or clips it stays silent.
void KingdomBuilding::Sound(const std::string& list) {
  const std::vector<std::string> clips = art::SoundsIn(list);
  if (AudioManager::Now() && audioSource && !clips.empty())
    AudioManager::Now()->Play3DAudio(audioSource, art::SoundNamed(clips[size_t(Chance().Whole(0, int(clips.size())))]));
}

void KingdomBuilding::ShowHealth(float lifeFraction) {
  if (auto* map = KingdomMinimapVisualizer::Of(playerIndex)) map->SetHealthFraction(onMap, lifeFraction);
  // The map above is updated in any case, but the damage is shown once and is not undone by a
  // later rise in health. Exactly half of the health already counts as damaged.
  if (hasDied || damaged || lifeFraction > DamagedBelow) return;
  damaged = true;
  UpdateModel();
  Show(Lane(), Burst::StoneHit, place.World() * projectileTarget, ArtSide(TeamSide), body->model->radius);
  ThrowRubble(4);
}

void KingdomBuilding::FlashColor(float seconds) {
  // Half of the changes lead to the peak and half back, so 0.6 seconds give three flashes of 0.2
  // each. The number must stay even, or the walls would keep the colour.
  constexpr int Changes = 6;
  if (hasDied) return;
  // Captured instead of `body`, which refers to the ruin once the building has died. A running
  // flash thus stays with the old walls.
  const Ref<Figure> walls = body;
  walls->material.flash = TeamFlash[TeamSide].WithAlpha(0);
  Play(Change<float>([walls] { return walls->material.flash.a; },
                     [walls](float part) { walls->material.flash.a = part; }, TeamFlash[TeamSide].a, seconds / Changes)
           .Loops(Changes, Loop::BackAndForth));
}

void KingdomBuilding::UpdateModel() { body->model = art::ModelOf(damaged ? model + " damaged" : model); }

void KingdomBuilding::DisplayDeath() {
  if (std::exchange(hasDied, true)) return;
  // As `hasDied` is already set, this just empties the bar on the map, without the damaged model
  // or its rubble.
  ShowHealth(0);
  const bool castle = name == "KingdomCastle";
  if (audioSource) audioSource->farthest = WithinEarshot;
  Sound(name + " break " + std::to_string(kingdom));
  // A castle's body screens while its owner is watching, see SeenFrom. Towers have that mark too,
  // hence the check for a castle.
  const bool near = castle && body->screens;
  Show(Lane(),
       near     ? Burst::OwnCastleFalls
       : castle ? Burst::CastleFalls
                : Burst::TowerFalls,
       body->place.WorldPosition(), ArtSide(TeamSide), body->model->radius * body->place.World().scale.x);
  TolvarkCameraControl::ShakeCameras(castle ? 1.6f : 0.9f, 16, castle ? 1.1f : 0.6f);
  ThrowRubble(castle ? 14 : 8);
  // The walls sink into a cloud of dust, which hides the switch to the ruin.
  const Ref<Figure> walls = body;
  // Must be cleared before the walls start to move; Stand had set it.
  walls->still = false;
  const Ref<Animator> fall = walls->object.AddComponent<Animator>(art::MovesOf(name));
  fall->SetTrigger("Death");
  // From here on `body` is the ruin. The burst and the rubble above need the size of the old
  // walls, so they have to come first.
  body = RaiseRuin(fall->Length("Fall"));
  // The walls are destroyed once they have dissolved completely, so for a while both figures exist
  // in the same place.
  fall->When("Fallen", [this, walls] {
    constexpr float Seconds = 0.7f;
    walls->castsShadow = false;
    Play(Change<float>([walls] { return walls->material.dissolve; },
                       [walls](float part) { walls->material.dissolve = part; }, 1, Seconds)
             .WhenDone([walls] { walls->object.Destroy(); }));
  });
}

// The ruin starts one full height below its place, waits for 35% of the fall and rises during the
// next 40%. If the fall takes 2 seconds, it moves from 0.7 to 1.5. It inherits pose and livery
// from the walls, so `body` must still be those.
Ref<Figure> KingdomBuilding::RaiseRuin(double seconds) {
  const ModelRef left = art::ModelOf(ruin);
  const Pose pose = body->place;
  const Ref<Figure> made = object.Make([&](Site at) -> Ref<Figure> {
    auto figure = at.AddPlace<Figure>("Ruin", pose, left, body->livery);
    figure->place.position.y -= left->height * pose.scale.y;
    return figure;
  });
  Play(Change(Ref<Place>(made->place), &Pose::position, pose.position, seconds * 0.4, AxisY)
           .Eased(Ease::OutCubic)
           .After(seconds * 0.35)
           .WhenDone([made] { made->still = true; }));
  return made;
}

void KingdomBuilding::ThrowRubble(int pieces) {
  const Vec3 middle = place.World() * projectileTarget;
  const float reach = body->model->radius * body->place.World().scale.x;
  const Paint wall = art::MasonryOf(art::Kingdom(kingdom)).wall;
  // Relative to the brick's own pale colour.
  const Color tint{float(wall.r) / 230, float(wall.g) / 220, float(wall.b) / 205, 1};
  for (int i = 0; i < pieces; ++i) {
    const Vec3 at =
        middle + Vec3{Chance().Real(-1, 1), Chance().Real(-0.3f, 0.6f), Chance().Real(-1, 1)} * (reach * 0.6f);
    const float size = Chance().Real(0.7f, 1.5f);
    // Bricks belong to the lane rather than to the building, so changes to the building do not
    // affect them.
    const Ref<Tumble> brick = Lane().Make([&](Site lane) {
      auto made = lane.AddPlace<Figure>("Brick", {at, {}, {size, size, size}}, art::ModelOf("Brick"));
      made->material.tint = tint, made->castsShadow = false;
      return made.AddComponent<Tumble>();
    });
    brick->gravity = 28;  // looks heavy next to a tower
    // The burst starts half a reach below the middle. The lowest brick is only 0.18 of a reach
    // below it, so the burst comes from beneath them all.
    brick->Burst(middle - Vec3{0, reach * 0.5f, 0}, 17, reach * 2);
    brick->object.DestroyAfter(RubbleSeconds);
  }
}

void KingdomCastleVisualizer::Initialize(int player) {
  // Has to come first, since SeenFrom compares the viewer with `playerIndex`.
  KingdomBuilding::Initialize(player);
  if (const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing()) SeenFrom(eye->isMain ? 0 : 1);
}

void KingdomCastleVisualizer::SeenFrom(int player) {
  if (hasDied) return;
  const bool home = player == playerIndex;
  const Look& look = looks[home];
  // Set before the return below, because it can need a change even if the model is already right.
  body->screens = home;  // covers the units that come out of it
  if (model == look.model) return;
  // Both names change together, so that a castle which falls later leaves the matching ruin.
  // UpdateModel keeps the damage visible in the new look.
  model = look.model, ruin = model + " fallen";
  UpdateModel();
  // The two models differ in height, so the target is placed at 45% again, as when the castle was
  // built.
  projectileTarget.y = body->model->height * body->place.scale.y * 0.45f;
  for (size_t i = 0; i < archerAnimations.size(); ++i) archerAnimations[i]->place.position = look.archers[i];
}

// The index of an archer makes that archer shoot. Other values, such as -1, stand for the
// shockwave.
void KingdomCastleVisualizer::DisplayAttack(int attackIndex) {
  if (attackIndex >= 0 && attackIndex < int(archerAnimations.size())) {
    if (const auto& archer = archerAnimations[size_t(attackIndex)]) archer->SetTrigger("Attack");
    return;
  }
  Sound(name + " shockwave");
  StartAt(Lane(), shockwavePosition, ArtSide(TeamSide), [&](Effect& wave) {
    wave.object.name = "Shockwave";
    constexpr float Rolls = 0.6f;
    wave.seconds = 1.2f;
    // The last ring starts at 0.3 and rolls for 0.6 seconds, so it is done at 0.9, within the 1.2
    // seconds of the effect.
    for (const float from : {0.0f, 0.15f, 0.3f})
      wave.Light(TeamSide == 1 ? Decal::Shape::RoundRing : Decal::Shape::PointedRing, light::Cream.WithAlpha(0.4f),
                 {.size = wallsRadius * 0.8f,
                  .grown = shockwaveRadius,
                  .from = from,
                  .until = from + Rolls,
                  .in = 0.05f,
                  .out = 0.3f,
                  .ease = Ease::OutQuad,
                  .over = true});
    // The speed at which dust would get from the walls to the edge while a ring rolls: for radii
    // of 5 and 17, 20 per second. The dust gets 70% to 100% of it.
    const float speed = (shockwaveRadius - wallsRadius) / Rolls;
    wave.Dust({.duration = 0.1f,
               .burst = 130,
               .from = Emission::From::Ring,
               .radius = wallsRadius,
               .life = {Rolls, Rolls * 1.5f},
               .speed = {speed * 0.7f, speed},
               .size = {1.4f, 2.6f},
               .turn = {0, 360},
               .sizes = Curve({{0, 0.4f, 0, 3}, {0.3f, 1, 0, 0}, {1, 0, -2, 0}}),
               .look = Emission::Look::Model,
               .model = art::ModelOf("Wool")},
              {.at = {0, 0.4f, 0}, .until = 0.1f});
    Flash(wave, 0, light::Cream, wallsRadius);
  });
  TolvarkCameraControl::ShakeCameras(shockwaveCameraShake.x, shockwaveCameraShake.y, shockwaveCameraShake.z);
}

// The archers jump off and disappear in the dust.
void KingdomCastleVisualizer::DisplayDeath() {
  // The base class has the same check, but its return would not stop the code below, and the
  // archers would jump a second time.
  if (hasDied) return;
  KingdomBuilding::DisplayDeath();
  for (const Ref<Animator>& archer : archerAnimations) {
    archer->SetTrigger("Death");
    archer->object.AddComponent<Tumble>()->velocity = {Chance().Real(-2, 2), 5, Chance().Real(1, 3)};
    archer->object.DestroyAfter(1.2);
  }
}

// The offset is along the world's axes, from the castle's position. An index outside the range
// falls back to the first archer, and a missing bow gives zero.
Vec3 KingdomCastleVisualizer::GetProjectileOffset(int damageIndex) const {
  const size_t archer = damageIndex >= 0 && damageIndex < int(archerAnimations.size()) ? size_t(damageIndex) : 0;
  const Ref<Place>& bow = projectileLaunchTransforms[archer];
  return bow ? bow->WorldPosition() - place.WorldPosition() : Vec3{};
}

void KingdomTowerVisualizer::Initialize(int playerIndex) {
  KingdomBuilding::Initialize(playerIndex);
  // Needs the team side that the base class has just looked up. As with the shockwave, side 1 is
  // round and side 0 pointed.
  teamEffect->shape = TeamSide == 1 ? Decal::Shape::RoundRing : Decal::Shape::PointedRing;
  teamEffect->color = TeamSide == 1 ? Color{0.72f, 0.93f, 1, 0.5f} : Color{0.42f, 0.03f, 0.08f, 0.7f};
}

// A ruin shows no team.
void KingdomTowerVisualizer::DisplayDeath() {
  KingdomBuilding::DisplayDeath();
  teamEffect->shown = false;
}

// ---- The land

KingdomAssetTracker* KingdomAssetTracker::Of(int playerIndex) {
  // Null outside a battle, and also if the coordinator has no tracker of this type for the player.
  const IGameCoordinator* battle = IGameCoordinator::Now();
  return battle ? dynamic_cast<KingdomAssetTracker*>(battle->kingdomAssetTrackers[playerIndex == 1].Get()) : nullptr;
}

void KingdomAssetTracker::Initialize(int playerIndex) {
  // The layout is that of player 1, so a half turn about the middle of the board brings it to the
  // other end.
  if (playerIndex == 0) place.rotation = Rotation::About({0, 1, 0}, 180);
  SetTeamColor(playerIndex);
  for (KingdomBuilding* building :
       {static_cast<KingdomBuilding*>(castle.Get()), static_cast<KingdomBuilding*>(frontTower.Get()),
        static_cast<KingdomBuilding*>(backTower.Get())})
    building->Initialize(playerIndex);
  // Player 0's soil goes to the near half of the board and player 1's to the far half.
  if (const auto& land = NoMansLandVisualizer::Now())
    playerIndex == 0 ? land->SetRedSideBlend(ground) : land->SetBlueSideBlend(ground);
}

void KingdomAssetTracker::SetTeamColor(int playerIndex) {
  // Reaches the figures that exist now. A ruin is made later and copies the livery of its walls
  // instead.
  for (const Ref<Figure>& figure : object.FindAllBelow<Figure>()) figure->livery = ArtSide(TeamSideOf(playerIndex));
}

// The soil alone changes nothing in the picture until the board is repainted.
void NoMansLandVisualizer::SetRedSideBlend(const Soil& soil) { board->near = soil, board->Repaint(); }
void NoMansLandVisualizer::SetBlueSideBlend(const Soil& soil) { board->far = soil, board->Repaint(); }
