/*
 * Writes chosen values of the active units at their places on the screen. The table Stats joins a
 * name to a function that reads a value and turns it into text; the place in that table is the
 * number by which callers choose. UnitReadout goes through the units once a frame and gives each
 * the next label from a growing pool. The battle is only referred to, so it has to outlive the
 * readout.
 */
#include "programs/workbench/unit_readout.h"

#include <algorithm>

#include "app/battle_positions.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"
#include "catalogue/catalogue.h"
#include "core/format.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "ui/kit/parts.h"

namespace {

// The type that a reader returns picks the overload. A plain int would fit both int64_t and bool
// and not compile, which is why some readers below state their type. 1500 with "#,##0.000" gives
// 1.500.
std::string TextOf(int64_t thousandths, std::string_view format) {
  return FormatNumber(double(thousandths) / 1000, format);
}
// Also what a const char* would pick, as its conversion to bool goes before the one to
// string_view. Names must therefore arrive as string_view.
std::string TextOf(bool truth, std::string_view) { return truth ? "1" : "0"; }
std::string TextOf(std::string_view name, std::string_view) { return std::string(name); }
std::string TextOf(battle::Vector2Fixed place, std::string_view format) {
  // Both parts use the same format: (1500, -2000) becomes (1.500,-2.000) with three decimals.
  return Format("({0},{1})", TextOf(place.X, format), TextOf(place.Y, format));
}

// Indexed with the numeric value of the simulation's enums, so the order here has to follow
// theirs.
constexpr std::string_view Movements[] = {"Idle", "FollowingAttackOrders", "ForcedMovement", "Immobilized"},
                           Phases[] = {"StartTargetSearch", "WaitingForTarget", "ApproachingTarget", "StartingAttack",
                                       "FinishingAttack"};

using Body = const battle::Unit&;
// The reader is a template argument, which a lambda without captures can be. Each row thus becomes
// a plain function of one common type, although the readers return different types.
template <auto Read>
std::string StatOf(Body unit, std::string_view format) {
  return TextOf(Read(unit), format);
}
// Rows may be added anywhere, as long as callers get their numbers from FloatingStats, which lists
// the names in this order.
constexpr struct {
  std::string_view stat;
  std::string (*read)(Body unit, std::string_view format);
} Stats[] = {
    {"Position", StatOf<[](Body u) { return u.Position; }>},
    {"Rotation", StatOf<[](Body u) { return u.Rotation; }>},
    {"RadiusFixed", StatOf<[](Body u) { return u.RadiusFixed; }>},
    {"doAvoidance", StatOf<[](Body u) { return u.doAvoidance; }>},
    {"enteringPlayMillisecondsRemaining", StatOf<[](Body u) { return u.enteringPlayMillisecondsRemaining; }>},
    {"unitStats-unitId", StatOf<[](Body u) { return UnitId::NameOf(u.unitStats().unitId); }>},
    {"unitLife-currentLife", StatOf<[](Body u) { return u.unitLife->currentLife(); }>},
    {"unitLife-currentLifeFraction", StatOf<[](Body u) { return u.unitLife->currentLifeFraction(); }>},
    {"unitLife-currentArmor", StatOf<[](Body u) { return u.unitLife->currentArmor(); }>},
    {"unitLife-currentDamageMultiplier", StatOf<[](Body u) { return u.unitLife->currentDamageMultiplier(); }>},
    {"unitLife-isDamageImmune", StatOf<[](Body u) { return u.unitLife->isDamageImmune(); }>},
    {"unitMovement-movementState", StatOf<[](Body u) { return Movements[int(u.unitMovement->movementState)]; }>},
    {"unitAttack-CurrentAttackPhase", StatOf<[](Body u) { return Phases[int(u.unitAttack->CurrentAttackPhase())]; }>},
    {"numbers-maxHealth", StatOf<[](Body u) -> int64_t { return u.numbers.maxHealth; }>},
    {"numbers-movementSpeed", StatOf<[](Body u) -> int64_t { return int(u.numbers.movementSpeed); }>},
    {"numbers-attack-range", StatOf<[](Body u) -> int64_t { return int(u.numbers.attack.range); }>},
    {"numbers-attack-duration", StatOf<[](Body u) -> int64_t { return int(u.numbers.attack.duration); }>},
    {"numbers-damage-plain", StatOf<[](Body u) -> int64_t { return u.numbers.damage.plain; }>},
    {"numbers-isSpellImmune", StatOf<[](Body u) -> bool { return u.numbers.isSpellImmune; }>}};

// Converts lengths, times and health from thousandths to whole units.
std::string GetFloatingStat(Body unit, int stat, std::string_view numberFormat) {
  // stat has to be a place in Stats; it is not checked here.
  return Stats[size_t(stat)].read(unit, numberFormat);
}

constexpr std::string_view NumberFormats[] = {"#,##0.000", "", "#,##0"};
constexpr Color Red{1, 0.42f, 0.36f, 1};

class UnitReadout final : public Component {
 public:
  std::vector<int> stats;
  // Not owned.
  const battle::GameSimulationContext* battle = nullptr;
  Ref<Canvas> canvas;

 private:
  // Runs late in the frame, so that the labels use the places that units and camera have reached
  // by then.
  void EachFrameLate() override {
    if (engine.interface.keys.WentDown(Key::Letter, 'N')) format = (format + 1) % std::size(NumberFormats);
    size_t used = 0;
    // Without a camera used stays 0, and the loop below empties all labels.
    if (const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing())
      for (const auto& units : battle->unitTracker->activePlayerUnits)
        for (const battle::Unit* unit : units) Write(*unit, *eye->theCamera, used++);
    // Labels belong to places in the sequence, not to units. With five labels and three units, the
    // last two are emptied and kept for later.
    for (size_t i = used; i < labels.size(); ++i) labels[i]->SetText("");
  }
  void Write(const battle::Unit& unit, const Camera& eye, size_t index) {
    // index grows by one from call to call, so it can reach the size of the pool but not skip past
    // it.
    if (index == labels.size())
      labels.push_back(canvas->object.Make([&](Site at) -> Ref<Label> {
        // 20 for each line, so three values need a height of 60. stats must be complete before the
        // first label is made, as the height is not adjusted later.
        return kit::AddText(at, {.size = {300, 20.0f * float(stats.size())}}, "", kit::Lines(kit::Words(16, Red)));
      }));
    std::string text;
    for (const int stat : stats) text += GetFloatingStat(unit, stat, NumberFormats[format]) + "\n";
    labels[index]->SetText(text);
    // From the simulation to the scene, through the camera to the screen, and from there into the
    // canvas, which has a scale of its own.
    labels[index]->rect.SetInParent(canvas->rect.FromScreen(eye.ToScreen(ToVector3(unit.Position))));
  }

  std::vector<Ref<Label>> labels;
  size_t format = 0;
};

}  // namespace

std::span<const std::string_view> FloatingStats() {
  // Built at the first call and kept until the program ends, so the returned span stays valid.
  static const std::vector<std::string_view> names = [] {
    std::vector<std::string_view> all;
    for (const auto& known : Stats) all.push_back(known.stat);
    return all;
  }();
  return names;
}

void BuildUnitReadout(Site scene, const battle::GameSimulationContext& battle, std::vector<int> stats) {
  const Ref<UnitReadout> readout = scene.AddComponent<UnitReadout>();
  // Everything is set before the first frame, in which the readout already uses it.
  readout->stats = std::move(stats), readout->battle = &battle;
  readout->canvas = scene.Add<Canvas>("Readout", {}, Vec2{720, 1280});
}
