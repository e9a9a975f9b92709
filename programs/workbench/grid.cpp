/*
 * Steps a small crowd in fixed ticks of 50 ms and draws it as lines on the ground. BuildGrid hands
 * the table its camera and label, which have to be there before the first frame. In each frame the
 * pointer is projected to the ground, where it drags a unit and becomes the goal of the turrets
 * and the golden unit; then the steps that are due run, and Draw shows the result. The simulation
 * counts in thousandths, the drawing in whole units.
 */
#include "programs/workbench/grid.h"

#include <cmath>

#include "app/battle_positions.h"
#include "battle/simulation/combat/target_search.h"
#include "core/format.h"
#include "engine/draw/camera.h"
#include "engine/draw/line.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "tests/lockstep/crowd.h"
#include "ui/kit/parts.h"

using lockstep::GameUnit;

namespace {

constexpr const char* Words =
    "Blue units walk up, red ones down. Overlapping units are white.\n"
    "The cone and the rectangle follow the pointer, and mark the units that they hit.\n"
    "The golden unit walks to the pointer. Units can be dragged.   P: pause   N: one step";
constexpr int Walkers = 60, FrameMs = 50;
constexpr int64_t LaneEnd = 18000;
constexpr Color Sides[] = {{0.40f, 0.76f, 1, 1}, {0.95f, 0.30f, 0.24f, 1}}, Stone{0.62f, 0.5f, 0.42f, 1},
                Reached{1, 0.85f, 0.3f, 1};

class GridTable final : public Component {
 public:
  Ref<Camera> camera;
  Ref<Label> count;

 private:
  // Stones and turrets get the speed 0, by which Draw later tells them from walkers. The pointers
  // to turrets and hunter stay valid when more units are added, because the crowd holds its units
  // through smart pointers.
  void BeforeFirstFrame() override {
    crowd.AddArmies(Walkers, 3);
    for (const auto& [x, y, radius] : {std::array{-5500, 3000, 1800}, {5000, -4000, 2400}, {0, 10000, 1200}})
      crowd.Add({x, y}, radius, 0);
    for (const int x : {-6000, 6000}) {
      GameUnit& turret = crowd.Add({x, -10000}, 700, 0);
      turret.TurnSpeed = 120000;
      turrets.push_back(&turret);
    }
    hunter = &crowd.Add({0, -16000}, 500, 2000);
  }

  void EachFrame() override {
    const Pointer& pointer = engine.interface.pointer;
    // Empty if the line through the pointer misses the ground. Then nothing is dragged, and the
    // units keep their last goal.
    const std::optional<Vec3> ground = camera->Through(pointer.position).AtHeight(0);
    if (ground) Drag(ToVector2Fixed(*ground), pointer.wentDown, pointer.down);
    const Keys& keys = engine.interface.keys;
    if (keys.WentDown(Key::Letter, 'P')) halted = !halted;
    // While halted, due is replaced and not increased, so N gives exactly 50 ms, which is one
    // step, and time does not pile up. Otherwise the rest below 50 is carried over: at 60 frames a
    // second, about 16.7 ms each, a step runs in every third frame.
    due = halted ? float(keys.WentDown(Key::Letter, 'N') * FrameMs) : due + Time().gameStep * 1000;
    for (; due >= FrameMs; due -= FrameMs) Step(ground);
    Draw();
  }

  // A press picks the nearest unit within 1000, one whole unit, or nothing. It stays picked until
  // the release, even if the pointer outruns it. The position is written directly, so dragging
  // also works while the steps are halted.
  void Drag(Vector2Fixed at, bool begins, bool goesOn) {
    if (begins) {
      lockstep::ISpatialObject* nearest = crowd.grid.GetNearestObjectInRadius(at, 1000, [](int) { return true; });
      dragged = nearest ? nearest->AsGameUnit() : nullptr;
    }
    if (!goesOn) dragged = nullptr;
    if (dragged) dragged->Position = at;
  }

  void Step(const std::optional<Vec3>& pointer) {
    if (pointer) goal = *pointer, hunter->SetSeekPoint(ToVector2Fixed(goal), 100);
    crowd.simulation.SimulateOneFrame();
    // Someone who passes 18000 continues from -18000, and the other way round. The comparison is
    // strict, so a unit put exactly on the end is not sent back in the next step.
    for (const auto& unit : crowd.units)
      if (unit->SeekBehavior == GameUnit::SeekBehaviors::SeekPoint && lockstep::Abs(unit->Position.Y) > LaneEnd)
        unit->Position.Y = unit->Position.Y > 0 ? -LaneEnd : LaneEnd;  // starts again at its own end
    // Turrets are not turned by their own goal but here, by at most what TurnSpeed allows in one
    // step. The heading is the pointer's place minus the turret's.
    for (GameUnit* turret : turrets)
      if (pointer)
        turret->Rotation = turret->GetRotationTowardHeading(
            turret->Rotation, ToVector2Fixed(*pointer) - turret->Position, turret->TurnSpeed, FrameMs, 1000);
  }

  // ---- Drawing

  void Line(std::vector<Vec3> points, Color color, float width = 0.12f) {
    // Beams are reused from frame to frame; a new one is made only when all existing ones are
    // taken. This relies on Draw setting used to 0 first and hiding the rest afterwards.
    if (used == lines.size())
      lines.push_back(object.Make([](Site at) -> Ref<Beam> { return at.AddPlace<Beam>("Line", {}); }));
    Beam& line = *lines[used++];
    line.points = std::move(points), line.colors = color, line.startWidth = line.endWidth = width, line.shown = true;
  }
  void Circle(const GameUnit& unit, Color color, float width) {
    constexpr int Corners = 20;
    std::vector<Vec3> points;
    // Runs to Corners inclusive, as the last point repeats the first and closes the ring.
    for (int i = 0; i <= Corners; ++i) {
      // Half the width is taken off, so that the outer edge of the line marks the radius: 500 with
      // a width of 0.14 gives 0.43, plus 0.07 is 0.5.
      const float angle = float(i) / Corners * 6.2831853f, radius = float(unit.RadiusFixed) / 1000 - width / 2;
      points.push_back(ToVector3(unit.Position) + Vec3{std::sin(angle), 0, std::cos(angle)} * radius);
    }
    Line(std::move(points), color, width);
  }

  void Draw() {
    used = 0;
    constexpr int64_t Range = 9000, Length = 12000, Width = 4000;
    constexpr int Half = 30000;
    // Rotations are thousandths of a degree. 0 looks along +Z and 90000 along +X, which is why a
    // turn of 90000 gives the sideways direction below.
    const auto ahead = [](const GameUnit& from, int64_t turn) {
      const float angle = float(from.Rotation + turn) / 1000 * 3.14159265f / 180;
      return Vec3{std::sin(angle), 0, std::cos(angle)};
    };
    const Vec3 tip = ToVector3(turrets[0]->Position);
    cone.SetParameters(turrets[0]->Position, Range, int(turrets[0]->Rotation), -Half, Half);
    std::vector<Vec3> edge{tip};
    // Half is 30 degrees to either side. Steps of 6 degrees give 11 points on the arc, including
    // both ends.
    for (int turn = -Half; turn <= Half; turn += Half / 5)
      edge.push_back(tip + ahead(*turrets[0], turn) * (float(Range) / 1000));
    edge.push_back(tip);
    Line(std::move(edge), Reached);

    const Vec3 foot = ToVector3(turrets[1]->Position), along = ahead(*turrets[1], 0) * (float(Length) / 1000),
               aside = ahead(*turrets[1], 90000) * (float(Width) / 2000);
    // The search takes the middle of the rectangle, half its length ahead, whereas the outline
    // starts at the turret. aside is half the width, 2 units, as it is applied to both sides.
    rectangle.SetParameters(ToVector2Fixed(foot + along * 0.5f), Length, Width, turrets[1]->Rotation);
    Line({foot - aside, foot - aside + along, foot + aside + along, foot + aside, foot - aside}, Reached);
    for (auto& [shape, from] : {std::pair<lockstep::IOverlapShape&, Vec3>(cone, tip), {rectangle, foot}})
      for (lockstep::ISpatialObject* unit : crowd.grid.ListOverlappedObjects(shape, [](int) { return true; }))
        Line({from, ToVector3(unit->Position)}, Reached.WithAlpha(0.5f), 0.05f);

    for (const GameUnit* turret : turrets) {  // the direction of its target
      const Vec3 from = ToVector3(turret->Position), way = goal - from;
      // Scaled to a length of 2.5. The check avoids a division by almost zero when the pointer is
      // on the turret.
      if (way.Length() > 0.1f) Line({from, from + way * (2.5f / way.Length())}, Colors::White, 0.1f);
    }

    int overlapping = 0;
    for (const auto& unit : crowd.units) {
      const bool walks = unit->MaxVelocityFixed > 0;
      // Compares each walker with all other units, stones included. Touch tolerates slight
      // contact: two units with a radius of 500 overlap only when they are closer than 950.
      const bool overlaps = walks && std::ranges::any_of(crowd.units, [&](const auto& other) {
                              constexpr int64_t Touch = 50;
                              return other != unit && Vector2Fixed::Distance(unit->Position, other->Position) + Touch <
                                                          unit->RadiusFixed + other->RadiusFixed;
                            });
      overlapping += overlaps;
      // The order matters: an overlapping hunter is white, not golden.
      Circle(*unit,
             overlaps               ? Colors::White
             : unit.get() == hunter ? Reached
             : !walks               ? Stone
                                    : Sides[(unit->gameUnitObjectFlags & 2) != 0],
             walks ? 0.14f : 0.3f);
    }
    // Hides what an earlier frame needed and this one did not, for example when fewer units are
    // hit.
    for (size_t i = used; i < lines.size(); ++i) lines[i]->shown = false;
    count->SetText(Format("{0} of {1} overlap", overlapping, Walkers));
  }

  lockstep::Crowd crowd;
  std::vector<GameUnit*> turrets;
  GameUnit *dragged = nullptr, *hunter = nullptr;
  Vec3 goal;
  bool halted = false;
  battle::ConeSearch cone;
  battle::RectangleSearch rectangle;
  float due = 0;  // milliseconds
  std::vector<Ref<Beam>> lines;
  size_t used = 0;
};

}  // namespace

void BuildGrid(Site scene) {
  scene->engine.Use<World>().backdrop = {0.16f, 0.11f, 0.13f, 1};
  const Ref<GridTable> table = scene.AddComponent<GridTable>();
  // The camera looks straight down, so the direction that is up on the screen has to be given: +Z.
  table->camera = scene.AddPlace<Camera>("Camera", {{0, 60, 2}, Rotation::Looking({0, -1, 0}, {0, 0, 1})});
  table->camera->fieldOfView = 40, table->camera->narrowest = 720.0f / 1280;
  auto canvas = scene.Add<Canvas>("Words", {}, Vec2{720, 1280});
  kit::AddText(canvas, kit::FromTop({0, 50}, {690, 80}), Words, kit::Lines(kit::Words(18)));
  table->count = kit::AddText(canvas, kit::FromTop({0, 108}, {690, 40}), "", kit::Title(24));
}
