// The pictures on cards. A unit's card shows the unit; a spell's card shows a small scene with its effect.
#include <algorithm>
#include <cmath>
#include <map>

#include "art/kingdoms.h"
#include "art/models.h"
#include "art/skin/photographs.h"
#include "art/units.h"
#include "catalogue/cards.h"
#include "engine/figure/clip.h"

namespace skin {
namespace {

// Positions as seen from the front: x to the right, z toward the viewer. A warrior is two units high. Yaw 0 faces the
// viewer.
struct Actor {
  // PoseIn uses this name too, to find the unit's moves. It is a view, so the text must outlive
  // the actor; the scene table uses literals, which last for the whole run.
  std::string_view model;
  // PlaceOf negates z when it leaves these coordinates, so a piece at z 0.5 ends up at -0.5 in the
  // picture's space.
  Vec3 at;
  float size = 1;
  Vec3 turn = {};  // degrees about its own x, y and z axes
  // Photograph combines this with the requested livery by exclusive or, so it is relative to that
  // livery and not a fixed colour.
  int livery = 0;
  // If empty, the piece is drawn without a pose. A name that the unit's moves lack has the same
  // result, because PoseIn then returns nothing.
  std::string_view clip = {};
  float time = 0;
  Color tint = {};
};
struct Scene {
  CardId::Id card;
  art::Kingdom land;
  std::vector<Actor> pieces = {};  // if empty: the unit with the card's name
  // Photograph centres the picture at half this height and derives the width from it, and Alone
  // fits a single unit to it. A smaller value, such as the 1.8 of the bramble patch, makes the
  // same pieces look larger.
  float high = 2.3f;               // the visible height
};

// Under livery 0 such a piece gets 1 ^ 0 = 1, under livery 1 it gets 1 ^ 1 = 0. It therefore
// differs from a piece with livery 0 in both cases.
constexpr int Foe = 1;
constexpr Color Blight{0.72f, 0.84f, 0.26f, 1}, Frost{0.74f, 0.90f, 1.12f, 1}, Steel{0.70f, 0.78f, 0.92f, 1},
    Ink{0.10f, 0.06f, 0.13f, 1}, Mint{0.42f, 1, 0.64f, 1};

// Members are filled by position, so a piece that needs only a late one, such as the tint, must
// spell out the ones before it: turn {}, livery 0, clip {} and time 0. A new member in the middle
// of Actor or Scene would shift the values of these rows.
const std::vector<Scene>& Scenes() {
  using namespace art;
  // Built on the first call and kept until the program ends, so SceneOf can hand out references to
  // its rows. The first row doubles as the fallback for unknown cards; apart from that, the order
  // matters only if a card is listed twice, when the earlier row wins.
  static const std::vector<Scene> all{
      {CardId::Swordsman, Woodlands},
      {CardId::Dragonling, Necropolis},
      {CardId::Boar, Woodlands},
      {CardId::Ninja, Volcano},
      {CardId::Werewolf, Woodlands},
      {CardId::Sorcerer, Desert},
      {CardId::Archer, Necropolis},
      {CardId::Huntress, Woodlands},
      {CardId::Ballista, Volcano},
      {CardId::Bombard, Ruins},
      {CardId::Minotaur, Desert},
      {CardId::Gorgon, Necropolis},
      {CardId::ShieldKnight, Woodlands},
      {CardId::Fireball,
       Volcano,
       {{"Comet", {-0.1f, 1.0f, 0.2f}, 1.1f, {52, 60, 0}}, {"Pyre", {-0.5f, 0, 0.2f}, 0.5f}}},
      {CardId::ArcaneAegis,
       Ruins,
       {{"Sorcerer", {0, 0, 0}, 0.86f, {0, 20, 0}, 0, "Cheer", 0.3f}, {"Hoops", {0, 1.05f, 0}, 1.1f, {0, 60, 12}}}},
      {CardId::TolvarkGolem, Desert},
      {CardId::TidalWave,
       Necropolis,
       {{"Wave", {-0.62f, 0, 0}, 0.92f, {0, 40, 0}},
        {"Wave", {0.72f, 0, -0.8f}, 0.92f, {0, 40, 0}},
        {"CorruptedZombie", {0.62f, 0.28f, 0.56f}, 0.56f, {-40, 60, 20}, Foe, "Cheer", 0.3f}}},
      {CardId::Haste, Woodlands, {{"Boot", {0, 0.5f, 0}, 1.3f, {0, -24, -8}}, {"Wings", {-0.1f, 1.3f, -0.3f}, 0.9f}}},
      {CardId::Grow,
       Volcano,
       {{"Swordsman", {0.18f, 0, -0.3f}, 0.98f, {0, 20, 0}, 0, "Cheer", 0.4f},
        {"Swordsman", {-0.72f, 0, 0.5f}, 0.36f, {0, -30, 0}, 0, "Stand"},
        {"Sprouts", {0.16f, 0, -0.2f}, 0.8f}}},
      {CardId::HoldTheLine,
       Ruins,
       {{"AncientRuins tower", {0.1f, 0, -0.2f}, 0.38f, {0, 20, 0}},
        {"AttackTower shot", {-0.62f, 1.66f, 0.4f}, 0.5f, {20, -50, 0}},
        {"AttackTower shot", {-0.74f, 1.16f, 0.4f}, 0.5f, {26, -50, 0}},
        {"AttackTower shot", {-0.60f, 0.66f, 0.4f}, 0.5f, {30, -50, 0}}}},
      {CardId::Hydra, Necropolis},
      {CardId::ManaTower, Necropolis},
      {CardId::Reinforce,
       Woodlands,
       {{"Woodlands tower", {0.16f, 0, -0.3f}, 0.36f, {0, 20, 0}},
        {"Hammer", {-0.5f, 0.9f, 0.4f}, 0.42f, {0, -20, 150}},
        {"Brick", {-0.6f, 0.12f, 0.6f}, 0.5f, {0, 30, 0}},
        {"Brick", {-0.16f, 0.12f, 0.8f}, 0.5f, {0, -20, 0}}}},
      {CardId::Retreat,
       Volcano,
       {{"Volcano castle", {0.1f, 0.3f, -1.2f}, 0.24f, {0, 10, 0}},
        {"Swordsman", {0.36f, 0, 0.5f}, 0.54f, {0, 150, 0}, 0, "Walk", 0.1f},
        {"Archer", {-0.42f, 0, 0.3f}, 0.52f, {0, 200, 0}, 0, "Walk", 0.4f}}},
      {CardId::SwordsmanTower, Ruins},
      {CardId::Sludge,
       Desert,
       {{"Puddle", {0, 0, 0.2f}, 1.2f},
        {"Paint pot", {-0.2f, 1.5f, 0}, 0.9f, {0, 0, 115}},
        {"Bubble", {0.5f, 1.16f, 0}, 0.5f},
        {"Bubble", {0.62f, 0.8f, 0}, 0.42f},
        {"Bubble", {0.66f, 0.42f, 0}, 0.36f},
        {"Bubble", {0.62f, 0.1f, 0.1f}, 0.6f},
        {"Boot", {-0.3f, -0.04f, 0.4f}, 0.56f, {0, 0, 8}}}},
      {CardId::ShieldBreak,
       Necropolis,
       {{"Split shield", {0, 0.74f, 0.2f}, 1.05f, {0, 12, 0}}, {"Hammer", {0.1f, 1.5f, -0.2f}, 0.6f, {0, 20, -24}}}},
      {CardId::WindElemental, Woodlands},
      {CardId::HealingRay,
       Woodlands,
       {{"Swordsman", {0, 0, 0}, 0.8f, {0, 20, 0}, 0, "Cheer", 0.4f},
        {"Cross", {-0.76f, 1.5f, 0.1f}, 0.7f},
        {"Cross", {0.82f, 1.1f, 0.1f}, 0.5f},
        {"Cross", {-0.7f, 0.7f, 0.4f}, 0.4f}}},
      {CardId::OrcThrasher, Ruins},
      {CardId::Enrage,
       Volcano,
       {{"Boar", {0.1f, 0, 0.1f}, 0.84f, {0, 40, 0}, 0, "Cheer", 0.3f}, {"War signs", {-0.1f, 1.66f, -0.6f}, 0.86f}}},
      {CardId::Contagion,
       Necropolis,
       {{"ShieldKnight", {0, 0, -0.2f}, 0.7f, {0, 40, 0}, Foe, "Fall", 0.12f},
        {"Burrs", {0, 1.2f, 0.4f}, 0.8f},
        {"Wool", {-0.6f, 0.5f, 0.5f}, 0.9f, {}, 0, {}, 0, Blight},
        {"Wool", {0.7f, 0.9f, 0.2f}, 0.9f, {0, 90, 0}, 0, {}, 0, Blight},
        {"Wool", {0.4f, 0.3f, 0.8f}, 0.7f, {0, 40, 0}, 0, {}, 0, Blight}}},
      {CardId::Coldsnap,
       Ruins,
       {{"Swordsman", {0, 0, 0}, 0.92f, {0, 20, 0}, Foe, "Swing", 0.4f, Frost}, {"Ice", {0, 0, 0}, 0.95f}}},
      {CardId::ChainLightning,
       Volcano,
       {{"Bolt", {-0.42f, 0.7f, 0}, 1.0f, {0, 10, 0}},
        {"Bolt", {0.5f, 0.9f, -0.3f}, 0.8f, {0, -10, -20}},
        {"CorruptedZombie", {-0.5f, 0, 0.2f}, 0.44f, {0, 30, 0}, Foe, "Cheer", 0.3f},
        {"CorruptedZombie", {0.42f, 0, 0.1f}, 0.44f, {0, -20, 0}, Foe, "Cheer", 0.6f}}},
      {CardId::AttackTower, Ruins},
      {CardId::Martyr, Desert},
      {CardId::FireElemental, Volcano},
      {CardId::ArrowStorm,
       Woodlands,
       {{"ShieldKnight", {0.1f, 0, 0}, 0.72f, {0, 30, 0}, Foe, "Walk", 0.2f},
        {"Quiver", {-0.2f, 0.6f, 0.6f}, 0.6f, {0, 20, 24}},
        {"Quiver", {0.6f, 0.9f, 0.2f}, 0.6f, {0, -40, 24}},
        {"Quiver", {-0.4f, 0, 0.8f}, 0.6f, {0, 80, 20}}}},
      {CardId::GravityWell,
       Volcano,
       {{"Spiral", {}, 1.2f, {}, 0, {}, 0, Ink},
        {"Dark ball", {0, 1.1f, 0}, 1.1f},
        {"Pebbles", {0, 0.9f, 0}, 0.9f},
        {"Boar", {0.75f, 0.5f, 0.2f}, 0.4f, {-50, 100, 30}, Foe, "Cheer", 0.3f}}},
      {CardId::Gyrocopter, Ruins},
      {CardId::Phantom, Desert},
      {CardId::ManaTroll, Necropolis},
      {CardId::Wisp,
       Woodlands,
       {{"Lantern", {-0.1f, 1.3f, 0.2f}, 0.82f, {0, 10, 0}}, {"Lantern", {0.7f, 1.6f, -0.5f}, 0.42f, {0, 20, 0}}}},
      {CardId::Ninjutsu,
       Volcano,
       {{"Ninja", {0, 0.66f, 0.1f}, 0.72f, {10, 30, -16}, 0, "Cross", 0.36f},
        {"Throwing star", {-0.8f, 1.7f, 0.3f}, 0.5f, {-80, 0, 10}},
        {"Throwing star", {0.82f, 0.6f, 0.4f}, 0.6f, {-70, 0, 30}},
        {"Soot", {-0.4f, 0.24f, 0.3f}, 0.7f},
        {"Soot", {0.4f, 0.2f, 0.1f}, 0.9f, {0, 90, 0}}}},
      {CardId::Banshee, Ruins},
      {CardId::Armadillo, Desert},
      {CardId::Corrupted, Necropolis},
      {CardId::OrcBerserker, Woodlands},
      {CardId::Wall, Volcano, {{"WallSegment", {0, 0, 0}, 0.8f, {0, 24, 0}}}, 2.0f},
      {CardId::FireStorm,
       Volcano,
       {{"Comet", {-0.45f, 1.2f, 0.2f}, 0.7f, {52, 60, 0}},
        {"Comet", {0.5f, 1.5f, -0.5f}, 0.5f, {52, 60, 0}},
        {"Comet", {0.35f, 0.62f, 0.5f}, 0.6f, {52, 60, 0}},
        {"Pyre", {-0.7f, 0, 0.1f}, 0.4f},
        {"Pyre", {0.1f, 0, -0.6f}, 0.4f}}},
      {CardId::BramblePatch,
       Desert,
       {{"Bramble", {-0.4f, 0, 0.3f}, 0.9f, {0, 20, 0}},
        {"Bramble", {0.5f, 0, 0.1f}, 0.9f, {0, 150, 0}},
        {"Bramble", {0, 0.1f, -0.6f}, 1.2f, {0, 80, 0}}},
       1.8f},
      {CardId::Sniper, Necropolis},
      {CardId::Healer, Woodlands},
      {CardId::Trebuchet, Volcano},
      {CardId::TitanKiller, Ruins},
      {CardId::CorruptedPool, Desert},
      {CardId::MonkeyKing, Necropolis},
      {CardId::Tentacle, Woodlands},
      {CardId::WitchDoctor, Volcano},
      {CardId::BoarTower, Ruins},
      {CardId::Sapper, Desert},
      {CardId::Mortar, Necropolis},
      {CardId::Valkyrie, Woodlands},
      {CardId::Portal,
       Volcano,
       {{"Gate", {0, 0, -0.3f}, 0.98f, {0, 12, 0}},
        {"Whirl", {0, 0.98f, -0.3f}, 0.98f, {0, 192, 0}},
        {"Swordsman", {0.1f, 0, 0.3f}, 0.56f, {0, 24, 0}, 0, "Walk", 0.1f}}},
      {CardId::Blizzard,
       Ruins,
       {{"Archer", {0, 0, 0}, 0.74f, {0, 30, 0}, Foe, "Walk", 0.3f, Frost},
        {"Snowcap", {0, 1.62f, 0}, 0.6f},
        {"Wool", {-0.7f, 1.5f, 0.2f}, 0.8f, {}, 0, {}, 0, Frost},
        {"Wool", {0.72f, 1.1f, 0.3f}, 0.9f, {0, 120, 0}, 0, {}, 0, Frost},
        {"Flake sign", {-0.72f, 0.62f, 0.5f}, 0.34f, {0, 20, 10}},
        {"Flake sign", {0.6f, 1.9f, 0}, 0.3f, {0, -20, 30}}}},
      {CardId::Protection,
       Desert,
       {{"Archer", {0, 0, 0}, 0.8f, {0, 30, 0}, 0, "Shoot", 0.3f}, {"Shields", {0, 0.7f, 0}, 0.82f}}},
      {CardId::Landmines,
       Necropolis,
       {{"Landmine", {-0.3f, 0, 0.5f}, 0.9f},
        {"Boot", {0.1f, 1.0f, 0}, 0.86f, {0, 0, 14}},
        {"Landmine", {0.66f, 0, -0.5f}, 0.7f}}},
      {CardId::HealingCircle,
       Woodlands,
       {{"Wreath", {0, 0, 0}, 1.25f, {}, 0, {}, 0, Mint},
        {"Archer", {-0.5f, 0, -0.1f}, 0.55f, {0, -10, 0}, 0, "Stand"},
        {"ShieldKnight", {0.5f, 0, -0.1f}, 0.55f, {0, 40, 0}, 0, "Stand"},
        {"Cross", {0, 1.6f, 0}, 0.9f}}},
      {CardId::Boulder,
       Volcano,
       {{"Boulder", {-0.24f, 0.86f, -0.2f}, 0.86f, {0, 40, 20}},
        {"CorruptedZombie", {0.62f, 0, 0.5f}, 0.5f, {0, 60, 0}, Foe, "Walk", 0.1f}}},
      {CardId::ManaCannon, Ruins},
      {CardId::UniversalCommon, Woodlands, {{"Wild card 0", {}, 1.3f, {0, 16, 0}}}, 2.1f},
      {CardId::UniversalUncommon, Desert, {{"Wild card 1", {}, 1.3f, {0, 16, 0}}}, 2.1f},
      {CardId::UniversalTitan, Volcano, {{"Wild card 4", {}, 1.3f, {0, 16, 0}}}, 2.1f},
      {CardId::UniversalRare, Ruins, {{"Wild card 2", {}, 1.3f, {0, 16, 0}}}, 2.1f},
      {CardId::UniversalHeroic, Necropolis, {{"Wild card 3", {}, 1.3f, {0, 16, 0}}}, 2.1f},
      {CardId::Gorgonzola,
       Desert,
       {{"Gorgon", {-0.5f, 0, -0.1f}, 0.66f, {0, 0, 0}, 0, "Cheer", 0.2f},
        {"Gorgon", {0.5f, 0, -0.1f}, 0.66f, {0, 30, 0}, 0, "Stand"},
        {"Cheese", {0, 0, 0.7f}, 0.4f}}},
      {CardId::Unsummon,
       Necropolis,
       {{"Minotaur", {0, 0, 0}, 0.8f, {0, 24, 0}, 0, "Stand", 0, {0.9f, 0.5f, 1.3f, 1}},
        {"Mana drop", {-0.7f, 1.5f, 0.2f}, 0.7f},
        {"Mana drop", {0.72f, 1.8f, 0}, 0.5f},
        {"Mana drop", {0.3f, 1.9f, 0.4f}, 0.6f},
        {"Mana drop", {-0.5f, 0.5f, 0.6f}, 0.5f}}},
      {CardId::AntiAirBuilding, Woodlands},
      {CardId::Harbinger, Volcano},
      {CardId::RepulsionStorm,
       Ruins,
       {{"Outward", {}, 1.3f, {}, 0, {}, 0, Steel},
        {"Bolts", {0, 1.0f, 0}, 0.7f, {0, 20, 0}},
        {"CorruptedZombie", {-0.74f, 0.3f, 0.3f}, 0.46f, {0, 30, 40}, Foe, "Cheer", 0.3f},
        {"Swordsman", {0.74f, 0.4f, 0.2f}, 0.46f, {0, -10, -40}, Foe, "Cheer", 0.3f}}},
      {CardId::RageRam, Desert},
      {CardId::OrbOfEyes, Necropolis},
      {CardId::Warlock, Woodlands},
  };
  return all;
}

// A linear search is enough here, as CardPicture keeps its results. A card without a row gets the
// first one, so callers receive a usable scene for any number.
const Scene& SceneOf(int card) {
  const auto& all = Scenes();
  const auto known = std::find_if(all.begin(), all.end(), [&](const Scene& s) { return s.card == card; });
  return known == all.end() ? all[0] : *known;
}

// Poses a model at one moment of a named clip. The result is indexed by joint, as Alone does with
// point.joint, and is empty if the unit has no such clip. Callers must check for that before they
// index it.
std::vector<Affine3> PoseIn(const Model& model, std::string_view unit, std::string_view clip, float time) {
  // The iterator below points into this plan's clips, so the plan has to stay in scope until the
  // last turn is computed.
  const AnimationPlanRef plan = art::MovesOf(unit);
  const auto found =
      std::find_if(plan->clips.begin(), plan->clips.end(), [&](const Clip& c) { return c.name == clip; });
  if (found == plan->clips.end()) return {};
  std::vector<Turn> turns;
  // One turn per joint, in the order of model.joints. Skipping a joint would shift the turns of
  // those after it.
  for (const Joint& joint : model.joints) turns.push_back(found->move(model, joint, time));
  return PoseOf(model, turns);
}

// Units walk, buildings stand still. Some need a different angle or animation to be recognisable.
struct Stance {
  // The defaults below apply to units without a row in Stances, and to the members that a row
  // leaves out.
  std::string_view unit;
  float yaw = 24;
  std::string_view clip = "Walk";
  float time = 0.12f;
};
// The first row changes only the yaw and keeps the walk at 0.12; the second also replaces the clip
// and its time.
constexpr Stance Stances[] = {{"ShieldKnight", 62}, {"Archer", 50, "Shoot", 0.3f}};

// Alone measures units with this angle and Photograph hands it to the picture. Both must use the
// same value, or units would be fitted to a view that is not the one drawn.
constexpr float Pitch = 14;  // degrees; the camera looks slightly down

// Models face away from the viewer, so everything is turned round.
Affine3 PlaceOf(const Actor& piece) {
  // The rightmost rotation acts first: roll about z, then x, then yaw. As yaw comes last, a tilted
  // piece can be turned on the spot without changing its tilt. A yaw of 0 becomes 180 degrees, and
  // the usual 24 becomes 156.
  const Rotation turn = Rotation::About({0, 1, 0}, 180 - piece.turn.y) * Rotation::About({1, 0, 0}, piece.turn.x) *
                        Rotation::About({0, 0, 1}, piece.turn.z);
  // The same factor on the three axes keeps the model's proportions.
  return Affine3::From({piece.at.x, piece.at.y, -piece.at.z}, turn, Vec3{1, 1, 1} * piece.size);
}

// A unit fills the picture, whatever its size. Wide parts, such as wings, may be cut off.
Actor Alone(std::string_view unit, float high) {
  // Starts with the defaults, which a matching row of the table then replaces as a whole.
  Stance stance{unit};
  for (const Stance& own : Stances)
    if (own.unit == unit) stance = own;
  const ModelRef model = art::ModelOf(unit);
  // Comes after the table lookup, so that a model that stands still gets this clip even if a row
  // names another one.
  if (model->gait == Gait::Still) stance.clip = "Stand";
  // Size 1 at the origin is provisional: the unit is measured like this first, and the final size
  // and position follow from the measurements.
  Actor piece{unit, {}, 1, {0, stance.yaw, 0}, 0, stance.clip, stance.time};
  const std::vector<Affine3> pose = PoseIn(*model, unit, piece.clip, piece.time);
  // Must be computed before size and position are set below, because the measurements are meant to
  // be those of the unscaled unit.
  const Affine3 place = PlaceOf(piece);
  // Looking down by 14 degrees, height counts by cos 14 = 0.97 and depth by sin 14 = 0.24. A point
  // one unit further back thus appears 0.24 higher, which is why depth enters the vertical extent.
  std::vector<float> across, up;  // as seen by the camera
  for (const MeshPoint& point : model->near.points) {
    // The joint's transform moves the point within the model, and only then does the placement
    // turn the whole model.
    const Vec3 p = place * (pose.empty() ? point.position : pose[point.joint] * point.position);
    across.push_back(p.x), up.push_back(p.y * std::cos(Radians(Pitch)) + p.z * std::sin(Radians(Pitch)));
  }
  // The lookup below takes values by rank, which requires sorted lists. From here on, the two
  // lists no longer belong together point by point.
  std::sort(across.begin(), across.end()), std::sort(up.begin(), up.end());
  // Returns the value below which roughly the given share of the points lies. With 1001 points,
  // 0.05 gives index 1000 * 0.05 = 50.
  const auto at = [](const std::vector<float>& sorted, float part) {
    return sorted[size_t(float(sorted.size() - 1) * part)];
  };
  // A twentieth of the points is ignored on either side and 1.5 percent at the top, so that a few
  // protruding points do not shrink the unit. The foot is the very lowest point, since a cut there
  // would let the unit sink into its base.
  const float left = at(across, 0.05f), right = at(across, 0.95f), top = at(up, 0.985f), foot = at(up, 0);
  // The tighter of the two limits wins; the width is allowed to be as large as the height. For a
  // unit 2 high and 1.5 wide in a height of 2.3, the factors are 1.15 and 1.53, so it is scaled by
  // 1.15.
  piece.size = std::min(high / (top - foot), high / (right - left));
  // Centres the unit between its left and right limits. It is raised if points lie below the
  // ground: a foot at -0.1 and size 1.15 give 0.115. A foot above the ground counts as 0, so the
  // unit is not pulled down.
  piece.at = {(left + right) * -0.5f * piece.size, -std::min(foot, 0.0f) * piece.size, 0};
  // Moves a hovering unit to the middle of the height it leaves free. If it takes up 1.5 of 2.3,
  // it rises by 0.4; if the height was the tighter limit, nothing is left and it stays.
  if (model->hover > 0.4f) piece.at.y += (high - (top - foot) * piece.size) * 0.5f;
  return piece;
}

// Renders the scene on a round base of the card's kingdom, with a prop of that kingdom in the background.
PictureRef Photograph(const Scene& scene, Vec2 pixels, int livery) {
  // For a card without pieces, this is also the name of the model and of its moves, so the
  // catalogue and the models have to agree on it.
  const std::string_view name = NameOf(scene.card);
  // Indexed by the kingdom's value, so the props must follow the order of that enumeration.
  static const char* const behind[art::KingdomCount] = {"Column", "Cactus", "Tomb", "Pine", "Cinder"};
  auto picture = std::make_shared<Portrait>();
  picture->name = name, picture->size = pixels;
  // Turns an actor into a sitter. The scene's own pieces, the single unit, the plinth and the
  // props all pass through here, so the livery and tint rules apply to them alike.
  const auto add = [&](const Actor& piece) {
    const ModelRef model = art::ModelOf(piece.model);
    Portrait::Sitter sitter{
        model,
        PlaceOf(piece),
        piece.clip.empty() ? std::vector<Affine3>{} : PoseIn(*model, piece.model, piece.clip, piece.time),
        piece.livery ^ livery,
        {}};
    sitter.material.tint = piece.tint;
    picture->sitters.push_back(std::move(sitter));
  };
  if (scene.pieces.empty())
    add(Alone(name, scene.high));
  else
    for (const Actor& piece : scene.pieces) add(piece);
  const char* const prop = behind[scene.land];
  // Brings the prop to a height of 1, whatever the size of its model. The factors 1.15 and 0.75
  // below are then its actual heights in the scene.
  const float tall = 1 / art::ModelOf(prop)->height;
  // The joined name is a temporary that lives until this call ends. That suffices, because the
  // sitter keeps the model and the finished pose but not the actor's name.
  add({std::string(art::MasonryOf(scene.land).name) + " plinth", {}, 0.8f});
  add({prop, {0.96f, 0, -0.96f}, 1.15f * tall, {0, 20, 0}});
  add({prop, {-1.14f, 0, -0.66f}, 0.75f * tall, {0, 60, 0}});
  picture->pitch = Pitch;
  picture->middle = {0, scene.high * 0.5f, 0};
  // Half the visible height times the aspect ratio, that is, half the visible width. A large
  // picture of a scene 2.3 high gets 1.15 * 320 / 336, or about 1.10.
  picture->radius = scene.high * 0.5f * pixels.x / pixels.y;
  return picture;
}

}  // namespace

// For a card without a scene, this is the kingdom of the fallback row, Woodlands.
int LandOfCard(int card) { return SceneOf(card).land; }

PictureRef CardPicture(int card, bool large, int livery) {
  // Card, size and livery each influence the result, so all three form the key. Entries are not
  // removed here, so a picture requested once stays referenced.
  static std::map<std::tuple<int, bool, int>, PictureRef> taken;
  // The lookup inserts an empty reference for a new key. Assigning through it below fills the map
  // itself, so the next call with this key finds the picture.
  PictureRef& picture = taken[{card, large, livery}];
  if (!picture) picture = Photograph(SceneOf(card), large ? Vec2{320, 336} : Vec2{160, 172}, livery);
  return picture;
}

}  // namespace skin
