/*
 * Builds a viewing scene and runs it from a single component. The builder resets the World's light
 * and ground, then hands the component a parent for the units, a camera and a title. Before the
 * first frame, and again whenever the kind or count is changed, the component rebuilds the whole
 * crowd, keeps a reference to each Animator, and derives from the crowd's extent where the camera
 * looks and how far away it stands. Each frame then moves the camera and passes the keys to all
 * animators together. Turning, walking and dropping in change the places directly.
 */
#include "devtools/unit_parade.h"

#include <algorithm>
#include <cmath>

#include "art/kingdoms.h"
#include "art/models.h"
#include "art/units.h"
#include "core/format.h"
#include "engine/draw/camera.h"
#include "engine/draw/decal.h"
#include "engine/draw/ground.h"
#include "engine/time/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "ui/kit/parts.h"

namespace {

constexpr const char* Help =
    "Left, Right: another unit   Up, Down: more or fewer\n"
    "W: walk   A, D: turn   S: arrive   F: attack   C: cheer   X: die   M: attack repeatedly\n"
    "Drag: rotate the view   Wheel: zoom";

// From ten on these are multiples of InRow, so that rows are full and number / InRow is the number
// of rows.
constexpr int Counts[] = {1, 10, 50, 100, 200, 400};
constexpr int InRow = 10;

class UnitParade final : public Component {
 public:
  Ref<Object> ground;
  Ref<Camera> camera;
  Ref<Label> title;

 private:
  void BeforeFirstFrame() override { PlaceUnits(); }

  // `bodies` is cleared together with the children, since its references belong to the destroyed
  // units. Yaw and pitch survive a rebuild, but the zoom does not, because `away` is set anew.
  void PlaceUnits() {
    const art::Unit& unit = art::Units()[current];
    const int number = Counts[count];
    const Model& model = *art::ModelOf(unit.name);
    const float size = unit.size * art::WarriorSize, high = model.height * size;
    const float across = std::max(1.9f, model.radius * size * 1.8f), apart = across * (number > 100 ? 0.8f : 1);
    ground->DestroyChildren();
    bodies.clear();
    ground->Make([&](Site at) {
      for (int i = 0; i < number; ++i) {
        // Columns are centred on x = 0 and rows go back from z = 0. Unit 23 is in column 3 of row
        // 2, at x = -1.5 * across.
        const float x = number == 1 ? 0 : across * (float(i % InRow) - 4.5f), z = apart * float(i / InRow);
        auto body = at.AddPlace<Figure>(unit.name, {{x, 0, z}, Rotation::About({0, 1, 0}, 180), Vec3{1, 1, 1} * size},
                                        art::ModelOf(unit.name), i % 2);
        body.AddComponent<Decal>(Decal::Shape::Shade, body->model->radius * size, Color{0.14f, 0.07f, 0.16f, 0.6f});
        const Ref<Animator> moves = body.AddComponent<Animator>(art::MovesOf(unit.name));
        // Multiples of 0.618 give neighbours clearly different values: 0, 0.618, 0.236, 0.854.
        // With equal ones the crowd would move in step.
        moves->cycle = std::fmod(float(i) * 0.618f, 1.0f);
        bodies.push_back(moves);
      }
    });
    title->SetText(Format("{0}   {1}   {2} triangles, {3} from afar, {4} when tiny", unit.name, number,
                          model.near.corners.size() / 3, model.far.corners.size() / 3, model.tiny.corners.size() / 3));
    const float deep = apart * float(number / InRow);
    middle = {0, number == 1 ? high * 0.5f : 0, deep / 2};
    // With `across` at 1.9, 400 units are 1.52 * 40 = 60.8 deep, and the camera starts 60.8 + 30.4
    // = 91.2 away.
    away = number == 1 ? 3 + high * 4 : across * 32 + deep * 0.5f;
    World& world = engine.Use<World>();
    world.shadowMiddle = middle, world.shadowReach = {across * 6, std::max(deep, across * 6)};
  }

  void EachFrame() override {
    const Keys& keys = engine.interface.keys;
    const int units = int(art::Units().size()), last = int(std::size(Counts)) - 1;
    const int step = keys.WentDown(Key::Right) - keys.WentDown(Key::Left);
    const int more = keys.WentDown(Key::Up) - keys.WentDown(Key::Down);
    if (step || more) {
      // Adding `units` keeps the remainder from becoming negative, so Left at the first unit leads
      // to the last. The count stops at its ends instead.
      current = size_t((int(current) + step + units) % units), count = std::clamp(count + more, 0, last);
      PlaceUnits();
    }
    Look();
    const auto down = [&](char letter) { return keys.WentDown(Key::Letter, letter); };
    const auto held = [&](char letter) { return keys.Held(Key::Letter, letter); };
    if (down('M')) keepsAttacking = !keepsAttacking;
    const bool attacks = down('F') || (keepsAttacking && Time().game > nextAttack);
    // F also postpones the next repeated attack, and successive attacks alternate between
    // variations 0 and 1.
    if (attacks) variation = 1 - variation, nextAttack = Time().game + 1.5;
    constexpr float WalkSpeed = 2, TurnSpeed = 150;
    const float turn = TurnSpeed * float(held('D') - held('A')) * Time().gameStep;
    for (const Ref<Animator>& body : bodies) {
      body->SetTruth("Moving", held('W'));
      if (attacks) body->SetNumber("Variation", float(variation)), body->SetTrigger("Attack");
      if (down('C')) body->SetTrigger("Celebration");
      if (down('X')) body->SetTrigger("Death");
      if (down('S')) Arrive(body->place);
      // Multiplying from the left turns the body about the upright axis of its surroundings. The
      // step below already follows the new direction.
      body->place.rotation = Rotation::About({0, 1, 0}, turn) * body->place.rotation;
      if (held('W')) body->place.position += body->place.Ahead() * (WalkSpeed * Time().gameStep);
    }
  }

  // Units drop in from above; titans start out of view.
  void Arrive(Place& body) {
    body.position.y = art::Units()[current].size >= 2 ? 14 : 3;
    // Only the height is animated, so a unit can walk or turn while it falls.
    Play(Change(Ref<Place>(body), &Pose::position, Vec3{}, 0.25, AxisY).Eased(Ease::InQuad));
  }

  // Dragging rotates the camera, the wheel zooms.
  void Look() {
    constexpr float Turn = 0.3f, Lowest = 3, Highest = 88;  // degrees per pixel; limits of the pitch
    const Pointer& pointer = engine.interface.pointer;
    // The last position is updated even without a drag, and the frame of the press is skipped, so
    // that a new drag does not start with a jump.
    const Vec2 way = pointer.position - std::exchange(lastPointer, pointer.position);
    if (pointer.down && !pointer.wentDown)
      yaw += way.x * Turn, pitch = std::clamp(pitch - way.y * Turn, Lowest, Highest);
    away *= std::exp(-0.1f * pointer.wheel);
    const Rotation facing = Rotation::Angles({pitch, yaw, 0});
    camera->place.position = middle - facing * Vec3{0, 0, away}, camera->place.rotation = facing;
  }

  std::vector<Ref<Animator>> bodies;
  Vec3 middle;
  Vec2 lastPointer;
  float away = 1, yaw = 0, pitch = 33;
  // The subtraction gives an index only because UnitNamed refers to an element of Units() itself,
  // not to a copy.
  size_t current = size_t(&art::UnitNamed("Swordsman") - art::Units().data());
  int count = 0, variation = 0;
  bool keepsAttacking = false;
  double nextAttack = 0;
};

}  // namespace

void BuildUnitParade(Site scene) {
  World& world = scene->engine.Use<World>();
  world.light = {}, world.haze = {}, world.backdrop = {0.30f, 0.20f, 0.18f, 1}, world.groundHeight = 0;
  const Color grass{0.46f, 0.55f, 0.30f, 1}, path{0.62f, 0.56f, 0.40f, 1};
  const Soil soil{grass, path, grass, Colors::Clear};
  scene.AddPlace<Ground>("Board", {}, soil, soil, 900.0f);
  auto canvas = scene.Add<Canvas>("Words", {}, Vec2{720, 1280});
  const Ref<UnitParade> parade = scene.AddComponent<UnitParade>();
  parade->ground = Ref<Object>(*scene.AddPlace("Units"));
  parade->camera = scene.AddPlace<Camera>("Camera", {});
  parade->camera->fieldOfView = 33, parade->camera->narrowest = 720.0f / 1280;
  parade->title = kit::AddText(canvas, kit::FromTop({0, 36}, {690, 40}), "", kit::Title(24));
  kit::AddText(canvas, kit::FromTop({0, 98}, {690, 74}), Help, kit::Lines(kit::Words(17)));
}
