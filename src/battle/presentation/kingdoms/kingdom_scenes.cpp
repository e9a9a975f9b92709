// The layouts of the kingdoms, as seen by player 1: at the far end of the lane, looking back.
#include <cmath>

#include "app/battle_positions.h"
#include "art/models.h"
#include "art/units.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/simulation/context/game_constants.h"

using battle::GameConstants;

namespace {

// These scale the figures, not the places of the buildings. Offsets relative to a building
// therefore have to be multiplied by the size explicitly.
constexpr float TowerSize = 1.6f, CastleSize = 1.95f;
// A castle stands this far in front of its unit, so that units come out of its gate.
constexpr Vec3 ToGate{0, 0, 5.2f};
// Half the length of the board, which reaches from -84 to 84.
constexpr float LaneEnd = 84;

Color ColorOf(Paint p, float alpha = 1) { return {float(p.r) / 255, float(p.g) / 255, float(p.b) / 255, alpha}; }

// The alpha of the vein colour carries the strength of the veins.
Soil SoilOf(art::Kingdom kingdom) {
  const art::Masonry& m = art::MasonryOf(kingdom);
  return {ColorOf(m.ground), ColorOf(m.path), ColorOf(m.leaf), ColorOf(m.vein, m.veins)};
}

// The yaw is in degrees. The figure is marked as still, so code that moves it later has to clear
// that mark first, as KingdomBuilding::DisplayDeath does.
Built<Figure> Stand(Site at, const std::string& model, Vec3 place, float yaw, float size) {
  auto figure =
      at.AddPlace<Figure>(model, {place, Rotation::About({0, 1, 0}, yaw), {size, size, size}}, art::ModelOf(model));
  figure->still = true;
  return figure;
}

// The building is turned by 180 degrees to face the middle of the lane. `ahead` is in its own
// frame, so a positive z there leads towards the middle.
template <class Building>
Built<Building> Raise(Site land, art::Kingdom kingdom, const char* kind, const char* name, Vec3 at, float size,
                      Vec3 ahead = {}) {
  auto building = land.AddPlace<Building>(name, {at, Rotation::About({0, 1, 0}, 180)});
  // The names of the damaged and the fallen model are derived from this one by a suffix. `name` is
  // more than a label: KingdomBuilding compares it and builds the names of sounds and moves from
  // it.
  building->model = art::MasonryOf(kingdom).name + std::string(kind), building->name = name;
  building->ruin = building->model + " fallen";
  // Loaded now rather than during the battle.
  for (const char* later : {" damaged", " fallen"}) art::ModelOf(building->model + later);
  building->kingdom = int(kingdom);
  building->body = Stand(building, building->model, ahead, 0, size);
  // Shots aim at 45% of the height of the walls.
  building->projectileTarget = ahead + Vec3{0, building->body->model->height * size * 0.45f, 0};
  building->audioSource = building.template AddComponent<Speaker>();
  return building;
}

Ref<KingdomTowerVisualizer> BuildTower(Site land, art::Kingdom kingdom, Vec3 at) {
  auto tower = Raise<KingdomTowerVisualizer>(land, kingdom, " tower", "KingdomTower", at, TowerSize);
  tower->body->screens = true;
  tower->projectileLaunch = {0, tower->body->model->height * TowerSize * 0.72f, 0};
  // Shape and colour are preliminary, until KingdomTowerVisualizer::Initialize knows the team.
  tower->teamEffect = tower.AddComponent<Decal>(Decal::Shape::RoundRing, 3.4f);
  return tower;
}

// The castle is built with the look that the opponent sees. KingdomCastleVisualizer::SeenFrom
// switches to the home look for its owner.
Ref<KingdomCastleVisualizer> BuildCastle(Site land, art::Kingdom kingdom) {
  auto castle = Raise<KingdomCastleVisualizer>(land, kingdom, " castle", "KingdomCastle",
                                               ToVector3(GameConstants::blueCastlePosition), CastleSize, ToGate);
  constexpr float ArcherSize = art::WarriorSize * 1.1f;
  constexpr Vec3 Bow{0, 1.3f, 0.6f};
  // These posts and the HomePosts need an entry for each archer, since the loop below does not
  // check.
  const std::vector<Vec3>& posts = art::UnitNamed("KingdomCastle").muzzles;
  constexpr Vec3 HomePosts[]{{-2.6f, 1.05f, 2.1f}, {2.6f, 1.05f, 2.1f}, {-2.2f, 1.72f, -1.3f}, {2.2f, 1.72f, -1.3f}};
  // Indexed by whether the viewer is at home: 0 is the opponent's view, 1 the owner's.
  castle->looks = {{{castle->model, {}}, {art::MasonryOf(kingdom).name + std::string(" home"), {}}}};
  for (size_t i = 0; i < castle->archerAnimations.size(); ++i) {
    // Posts are in the units of the castle model, so they get the same scale and offset as the
    // walls. The first home post ends up at about (-5.07, 2.05, 9.3).
    castle->looks[0].archers[i] = posts[i] * CastleSize + ToGate;
    castle->looks[1].archers[i] = HomePosts[i] * CastleSize + ToGate;
    // The archers belong to the castle and not to its walls, so they must be moved separately when
    // the model changes.
    auto archer = castle.AddPlace<Figure>("Archer", {castle->looks[0].archers[i], {}, Vec3{1, 1, 1} * ArcherSize},
                                          art::ModelOf("Archer"));
    archer->castsShadow = false;
    castle->archerAnimations[i] = archer.AddComponent<Animator>(art::MovesOf("Archer"));
    // Staggers the idle movement, so that the archers do not move in step: the third one starts at
    // 0.54.
    castle->archerAnimations[i]->cycle = 0.27f * float(i);
    // A child of the archer, so that shots still start at the bow after SeenFrom has moved the
    // archer.
    castle->projectileLaunchTransforms[i] = archer.AddPlace("Bow", {Bow});
  }
  return castle;
}

// Tall plants stand on the banks only; low ones keep off the track.
void Plant(Site land, art::Kingdom kingdom) {
  // One row for each kingdom, in the order of art::Kingdom. A new kingdom needs a row here.
  static const char* const Sets[art::KingdomCount][3] = {{"Column", "Bush", "Tree"},
                                                         {"Cactus", "Rock", "Bush"},
                                                         {"Tomb", "Rock", "Pine"},
                                                         {"Tree", "Pine", "Mushrooms"},
                                                         {"Cinder", "Rock", "Cinder"}};
  // Shifts the scatter pattern, so that kingdoms differ. No random numbers are used, so a kingdom
  // looks the same in each battle.
  const float variety = float(kingdom) * 5;
  for (int i = 0; i < 68; ++i) {
    // Sides alternate, and z runs from 1.4 to about 82.5, just short of LaneEnd.
    const float n = float(i), z = 1.4f + n * 1.21f, side = i % 2 ? 1.0f : -1.0f;
    // Steps of 0.618, the golden ratio, spread the plants evenly without a visible row. They stand
    // between 10.9 and 12.8 from the middle.
    const float x = side * (10.9f + 1.9f * std::fmod((n + variety) * 0.618f, 1.0f));
    // The index runs 0, 2, 1, 1, 0, 2, 2 and so on, which hides the repetition. Plants are sunk by
    // 0.08, so that no gap shows beneath them on uneven ground.
    Stand(land, Sets[kingdom][(i * 7 / 3) % 3], {x, Ground::Height(x, z) - 0.08f, z}, n * 77,
          1.15f + 0.75f * std::fmod(n * 0.37f, 1.0f));
  }
  for (int i = 0; i < 44; ++i) {
    const float n = float(i), z = 2 + n * 1.3f, side = i % 2 ? 1.0f : -1.0f;
    // The sine moves both sides the same way, so the strip of 8.8 that stays free between them
    // winds along the lane.
    const float x = side * (4.4f + 5.0f * std::fmod((n + variety) * 0.618f, 1.0f)) + std::sin(z * 0.11f) * 1.6f;
    // The offset and the sine can add up to 11, which would be on the banks; such plants are left
    // out.
    if (std::abs(x) > 9.6f) continue;
    const std::string model =
        kingdom == art::Woodlands && i % 3 == 0 ? "Flowers" : std::string(art::MasonryOf(kingdom).name) + " tuft";
    Stand(land, model, {x, 0, z}, n * 83, 1 + 0.5f * std::fmod(n * 0.37f, 1.0f));
  }
}

}  // namespace

// The land is laid out for player 1. KingdomAssetTracker::Initialize later turns it round for
// player 0 and passes the player on to the buildings.
void BuildKingdom(Site scene, art::Kingdom kingdom) {
  auto land = scene.AddPlace<KingdomAssetTracker>("Kingdom", {});
  land->ground = SoilOf(kingdom);
  land->castle = BuildCastle(land, kingdom);
  land->frontTower = BuildTower(land, kingdom, ToVector3(GameConstants::blueFrontTowerPosition));
  land->backTower = BuildTower(land, kingdom, ToVector3(GameConstants::blueBackTowerPosition));
  land->frontTower->onMap = KingdomMinimapVisualizer::FrontTower;
  land->backTower->onMap = KingdomMinimapVisualizer::BackTower;
  Plant(land, kingdom);
}

void BuildMiddleGround(Site scene) {
  auto land = scene.AddPlace<NoMansLandVisualizer>("Middle ground", {});
  // These two soils are preliminary; each kingdom puts in its own when it is initialized.
  auto board = land.AddPlace<Ground>("Board", {}, SoilOf(art::Woodlands), SoilOf(art::Volcano), 0.0f);
  land->board = board;
  board->region = {{-14, -LaneEnd}, {14, LaneEnd}};
  for (const float end : {-1.0f, 1.0f}) {
    for (const auto& tower : {GameConstants::blueFrontTowerPosition, GameConstants::blueBackTowerPosition}) {
      // Mirrors the tower through the middle of the board, which matches the half turn that player
      // 0's land gets.
      const Vec3 at = ToVector3(tower) * end;
      board->feet.push_back({{at.x, at.z}, 1.66f * TowerSize, 0.5f});
    }
    // The walls stand ToGate in front of the castle's position. That offset is subtracted because
    // the castle is turned to face the middle.
    const Vec3 castle = ToVector3(GameConstants::blueCastlePosition) - ToGate;
    board->feet.push_back({{castle.x, castle.z * end}, 9.5f, 0.5f});
  }
  constexpr float Table = -3;
  Stand(land, "Table", {0, Table, 0}, 0, 1);
  // The tools that the model was built with. They are visible on wide screens only.
  static const struct {
    const char* model;
    float x, z, yaw, size;
    int livery;
  } tools[] = {{"Paint pot", -34, -34, 20, 6, 0}, {"Paint pot", -42, -27, 70, 6, 1}, {"Brush", -34, -14, 64, 5, 0},
               {"Pine", -33, 6, 0, 2.4f, 0},      {"Pine", -37, 12, 40, 2, 0},       {"Tree", -29, 13, 80, 2, 0},
               {"Column", -40, 2, 10, 2.2f, 0},   {"Rock", -30, 33, 0, 3, 0},        {"Brush", -38, 42, 118, 5, 1}};
  for (const auto& tool : tools)
    for (const float end : {1.0f, -1.0f}) {  // point symmetric, so that both players see the same
      auto placed =
          Stand(land, tool.model, {tool.x * end, Table, tool.z * end}, tool.yaw + (end < 0 ? 180 : 0), tool.size);
      placed->livery = tool.livery, placed->castsShadow = false;  // shadows are only drawn between the banks
      // A painted shade in place of the shadow. Its size is limited to 1.08, however wide the
      // model is.
      placed.AddComponent<Decal>(Decal::Shape::Shade, std::min(placed->model->radius, 0.9f) * 1.2f,
                                 Color{0.14f, 0.07f, 0.10f, 0.5f});
    }
}
