/*
 * Takes units through the states of their movement: walking, stopping, being pushed, being held,
 * stepping aside and turning. The fixture adds its unit types before Start; the tests spawn them,
 * give orders through unitMovement and check speed, position or the thing sought after an exact
 * number of 50 ms frames. Targets to walk to are immobilised, so the distance changes through the
 * tested unit alone. The facing test calls DoFacing directly and runs no frames. Rotations are in
 * thousandths of a degree, with 0 along positive Y and 90000 along positive X.
 */
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/units/unit_facing.h"
#include "battle/simulation/units/unit_movement.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

// These ids must differ from the units SmallBattle adds itself: 5, 20 and 21.
// VehiclesNeverSlideSideways derives its lanes from ForwardOnly being Vehicle + 1.
constexpr int Walker = 50, Heavy = 51, Vehicle = 52, ForwardOnly = 53, Watcher = 54;

// Units that do not attack, except for the heavy one, and an immobile target.
struct Walk : testing::Test {
  SmallBattle battle;

  Walk() {
    const auto add = [this](int unitId, const char* move, const std::map<std::string, int>& changes) {
      UnitComponents& keywords = battle.AddUnit(unitId, changes);
      keywords.Attack = "None";
      keywords.Move = move;
    };
    add(Walker, "", {{"stopMovementDuration", 100}});
    // With turnSpeed 0 the two vehicles cannot turn, so movement off their heading could only be
    // sliding.
    add(Vehicle, "Vehicle", {{"turnSpeed", 0}});
    add(ForwardOnly, "ForwardOnly", {{"turnSpeed", 0}});
    // Speed 0 keeps it from getting any closer to its target, which makes it count as stuck.
    battle.AddUnit(Heavy, {{"movementSpeed", 0}, {"repositioningDuration", 500}});  // finds its target in each frame
    // Keeps its attack, because the facing test casts unitAttack to BaseAttack to set a target.
    battle.AddUnit(Watcher).Face = "TargetAlways";
    battle.Start();
  }
  Unit& Start(int unitId = Walker, Vector2Fixed position = {0, 0}) { return battle.Spawn(0, unitId, position); }
  Unit& AddPost(Vector2Fixed position) {
    Unit& post = battle.Spawn(1, SmallBattle::Footman, position);
    post.unitMovement->SetImmobilized(post);
    return post;
  }
};

TEST_F(Walk, AcceleratesGraduallyAndSlowsNearItsDestination) {
  Unit& unit = Start();
  unit.unitMovement->ApproachPosition(unit, {0, 9000});
  auto& walk = static_cast<WalkMovement&>(*unit.unitMovement);
  battle.Run(1);
  EXPECT_EQ(walk.currentSpeed, 60);  // 2000 x 1500 / 1000 / 50
  battle.Run(33);
  // 34 steps of 60 overshoot the unit's speed of 2000, but MaxVelocityFixed is held to that limit.
  EXPECT_EQ(walk.currentSpeed, 2040);
  battle.Run(1);
  EXPECT_EQ(unit.MaxVelocityFixed, 2000);
  while (unit.distToDestination > 3000) battle.Run(1);
  // Near the destination the target speed falls to three tenths of 2000, while the current speed
  // follows gradually and is still at 1920.
  EXPECT_EQ(walk.targetSpeed, 600);
  EXPECT_EQ(walk.currentSpeed, 1920);
  unit.unitMovement->overrideDeceleration = true;
  battle.Run(1);
  EXPECT_EQ(walk.targetSpeed, 2000);
}

// stopMovementDuration is 100 ms, so after Stop the unit walks for two more frames and stands in
// the third. Stop returns true only when the unit is already standing. A new order in between
// drops the pending stop, as the 5 frames of continued walking show.
TEST_F(Walk, KeepsWalkingForAMomentWhenStopping) {
  Unit& unit = Start();
  Unit& target = AddPost({0, 9000});
  EXPECT_TRUE(unit.unitMovement->Stop(unit));  // already standing
  unit.unitMovement->ApproachTarget(unit, &target);
  battle.Run(1);
  EXPECT_FALSE(unit.unitMovement->Stop(unit));
  unit.unitMovement->ApproachTarget(unit, &target);  // cancels the stop
  battle.Run(5);
  EXPECT_TRUE(unit.unitMovement->unitMoving());
  EXPECT_FALSE(unit.unitMovement->Stop(unit));
  battle.Run(2);
  EXPECT_TRUE(unit.unitMovement->unitMoving());
  battle.Run(1);
  EXPECT_FALSE(unit.unitMovement->unitMoving());
  EXPECT_EQ(unit.Velocity, Vector2Fixed::Zero);
}

TEST_F(Walk, CombinesPushesAndContinuesAfterwards) {
  Unit& unit = Start();
  Unit& target = AddPost({0, 9000});
  unit.unitMovement->ApproachTarget(unit, &target);
  battle.Run(1);
  // The pushes last 4 and 2 frames. Their vectors add up while both are active, giving {1000,
  // 3000} twice, and then the longer one continues alone.
  unit.unitMovement->ForceMovement(unit, 200, {0, 3000});
  unit.unitMovement->ForceMovement(unit, 100, {1000, 0});
  // An order given during a push is refused, but the target is kept and sought again when the push
  // ends.
  EXPECT_FALSE(unit.unitMovement->ApproachTarget(unit, &target));
  std::vector<Vector2Fixed> velocities;
  for (int i = 0; i < 4; ++i) {
    EXPECT_FALSE(unit.unitMovement->unitSelfControlled());
    battle.Run(1);
    velocities.push_back(unit.Velocity);
  }
  EXPECT_EQ(velocities, (std::vector<Vector2Fixed>{{1000, 3000}, {1000, 3000}, {0, 3000}, {0, 3000}}));
  EXPECT_EQ(unit.SeekOther, &target);
  battle.Run(1);
  EXPECT_TRUE(unit.unitMovement->unitMoving());
}

TEST_F(Walk, CannotBePushedWhileImmobilised) {
  Unit& unit = Start();
  unit.unitMovement->ForceMovement(unit, 500, {0, 3000});
  // Holding a unit ends the push in progress and blocks new ones. No frame has run since the first
  // push, so the position must still be exactly zero.
  unit.unitMovement->SetImmobilized(unit);
  EXPECT_TRUE(unit.unitMovement->unitSelfControlled());
  unit.unitMovement->ForceMovement(unit, 500, {0, 3000});
  battle.Run(3);
  EXPECT_EQ(unit.Position, Vector2Fixed::Zero);
  EXPECT_FALSE(unit.unitMovement->ApproachPosition(unit, {0, 5000}));
  unit.unitMovement->CancelImmobilized(unit);
  battle.Run(1);
  EXPECT_TRUE(unit.unitMovement->ApproachPosition(unit, {0, 5000}));
}

TEST_F(Walk, StepsAsideTowardTheMiddleWhenStuck) {
  Unit& unit = Start(Heavy, {3000, 0});
  Unit& target = AddPost({3000, 4000});
  unit.unitMovement->ApproachTarget(unit, &target);
  // After 20 frames, or 1000 ms, without progress the unit gives up its target and seeks a point
  // 4000 to the side, towards X = 0: 3000 - 4000 = -1000. The repositioningDuration of 500 ms
  // keeps it there for 10 frames. The second attempt takes 30 frames instead of 20.
  battle.Run(19);
  EXPECT_EQ(unit.SeekOther, &target);
  battle.Run(1);
  EXPECT_EQ(unit.SeekOther, nullptr);
  EXPECT_EQ(unit.SeekPoint, Vector2Fixed(-1000, 0));
  battle.Run(10);
  EXPECT_EQ(unit.SeekOther, &target);
  battle.Run(29);  // the next attempt lasts longer
  EXPECT_EQ(unit.SeekOther, &target);
  battle.Run(1);
  EXPECT_EQ(unit.SeekOther, nullptr);
}

TEST_F(Walk, VehiclesNeverSlideSideways) {
  for (const int unitId : {Vehicle, ForwardOnly}) {
    // Separate lanes, at Y = 0 and Y = 5000, keep the two vehicles out of each other's way.
    const int64_t lane = (unitId - Vehicle) * 5000;
    Unit& unit = Start(unitId, {0, lane});
    unit.Rotation = 90000;
    // The destination lies 3000 to the side of the heading along X, so a unit free to slide would
    // leave its lane.
    unit.unitMovement->ApproachPosition(unit, {5000, lane + 3000});
    EXPECT_TRUE(unit.unitMovement->forceFaceVelocity);
    battle.Run(30);
    EXPECT_EQ(unit.Position.Y, lane);
    EXPECT_GT(unit.Position.X, 500);
  }
}

TEST_F(Walk, FacesTheDirectionOfItsKeyword) {
  using enum GameUnit::SeekBehaviors;
  struct {
    const char* what;
    int unitId;
    bool hasTarget;
    MovementState state;
    GameUnit::SeekBehaviors seek;
    int64_t rotation;
  } cases[] = {
      {"walks along its velocity", SmallBattle::Footman, true, MovementState::FollowingAttackOrders, SeekPoint, 90000},
      {"keeps the target in view", Watcher, true, MovementState::FollowingAttackOrders, SeekOther, 180000},
      {"has no target to keep in view", Watcher, false, MovementState::FollowingAttackOrders, SeekOther, 90000},
      {"stands and looks at its target", SmallBattle::Footman, true, MovementState::Idle, None, 180000},
      {"stands without a target", SmallBattle::Footman, false, MovementState::Idle, None, 135000},
      {"is pushed", Watcher, true, MovementState::ForcedMovement, Move, 135000},
      {"is held", Watcher, true, MovementState::Immobilized, None, 135000},
  };
  Unit& target = battle.Spawn(1, SmallBattle::Footman, {0, -5000});
  for (const auto& c : cases) {
    Unit& unit = battle.Spawn(0, c.unitId, {0, 0});
    // The cast is unchecked, so each unit in the table needs an attack derived from BaseAttack.
    static_cast<BaseAttack*>(unit.unitAttack)->currentTarget = c.hasTarget ? &target : nullptr;
    unit.unitMovement->movementState = c.state;
    // 135000 lies midway between the velocity's direction, 90000, and the target's, 180000, so a
    // unit that does not turn is told apart from both. At 360000 per second, ten steps of 50 ms
    // allow 180 degrees, far more than the 45 needed.
    unit.Rotation = 135000;
    for (int i = 0; i < 10; ++i) unit.unitFacing->DoFacing(unit, 50, c.seek, {1000, 0});
    EXPECT_EQ(unit.Rotation, c.rotation) << c.what;
  }
}

}  // namespace
}  // namespace battle
