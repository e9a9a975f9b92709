/*
 * Connects a castle's or tower's unit in the simulation with the building model in its kingdom's
 * scene. Build makes the visual and its target place, then Init stores the unit, copies its
 * position and rotation, lets Bind look up the building and puts the target on it. After that the
 * simulation's calls are passed on to the building, while EachFrame feeds the health bar. If the
 * building is missing, these calls skip it and the target stands at a fixed height.
 */
#include "battle/presentation/units/kingdom_unit_visualizers.h"

#include "app/battle_positions.h"
#include "app/game_ui.h"
#include "battle/presentation/health_bars/camera_health_bars.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/spells/effects/buff_effects.h"

namespace {

using BarType = CameraHealthBars::HealthBarType;

// Common to castles and towers. It stands at its unit's position; `building` may be null.
class KingdomUnitVisualizer : public Prop, public IUnitVisualizer, public ISceneUnitVisualizer {
 public:
  battle::Unit* unit = nullptr;
  Ref<KingdomBuilding> building;
  Ref<Place> target;  // where shots and effects hit it

  // Build must have set `target` before this, because AimAtBuilding writes to it. Bind comes after
  // the position and rotation, since the castle copies `place.position` for its shockwave.
  void Init(battle::Unit& newUnit) {
    unit = &newUnit;
    place.position = ToVector3(unit->Position);
    // The simulation counts in thousandths of a degree: 90000 becomes 90.
    place.rotation = Rotation::About({0, 1, 0}, float(unit->Rotation) / 1000);
    Bind();
    AimAtBuilding();
  }

  void ShotLeaves() override {
    if (building) building->ShotLeaves();
  }
  void HandleDamage() override {
    if (const auto* reversed = unit->GetUnitEffect<ReverseDamageEffect>(); reversed && reversed->picture.visualizer)
      reversed->picture.visualizer->TickEffect();
  }
  void HandleDeath() override {
    if (building) building->DisplayDeath();
  }
  Offset GetProjectileTargetOffset() const override {
    // Measured along the world's axes, not the unit's own.
    const Vec3 offset = target->WorldPosition() - place.position;
    return {offset.x, offset.y, offset.z};
  }

  Place& transform() override { return place; }
  Ref<Place> effectParentTransform() const override { return target; }
  Ref<Place> shakeTransform() const override { return {}; }
  Ref<Figure> unitTeamRenderer() const override { return building ? building->body : Ref<Figure>(); }
  float unitRadius() const override { return float(unit->RadiusFixed) / 1000; }
  float unitMilliManaCost() const override { return -1; }
  bool isTitan() const override { return false; }
  int teamSide() const override { return TeamSideOf(unit->playerIndex()); }

 protected:
  virtual void Bind() = 0;
  void AimAtBuilding() {
    // The target is a child of `place`, so the offset is turned back here and the parent's
    // rotation then cancels out. With a unit turned by 180 degrees, an offset of {0, 3, 1} is
    // stored as {0, 3, -1} and ends up at {0, 3, 1} from the unit again.
    target->position =
        place.rotation.Inverse() * Vec3(building ? building->GetProjectileTargetOffset() : Vec3{0, 3, 0});
  }
  void FeedHealthBar(BarType type) {
    // The building is checked as well as the unit, because a castle's HandleDeath brings down the
    // tower models without touching the towers' units.
    if (!unit || !unit->Alive || (building && building->hasDied)) return;
    // Life comes in thousandths: 750 gives a bar filled to 0.75.
    const float health = float(unit->unitLife->currentLifeFraction()) / 1000;
    CameraHealthBars::AddHealthBar(place.position, health, teamSide(), type, 0, unit);
    if (building) building->ShowHealth(health);
  }
};

class KingdomCastleUnitVisualizer final : public KingdomUnitVisualizer {
 public:
  void AttackStarted(int attackIndex, IUnitVisualizer*) override {
    if (!castle) return;
    // Set before DisplayAttack, so that each attack starts with the unit's current radius. 2500
    // becomes 2.5.
    castle->shockwaveRadius = float(unit->numbers.damage.splashRadius) / 1000;
    castle->DisplayAttack(attackIndex);
  }
  void HandleDamage() override {
    Tell(&IGameplayUI::CastleDamaged, unit->playerIndex());
    KingdomUnitVisualizer::HandleDamage();
  }
  // When a castle falls, its towers fall with it.
  void HandleDeath() override {
    // The towers are reached through the kingdom's scene, not through their units. A tower whose
    // own unit died earlier gets DisplayDeath a second time here.
    KingdomUnitVisualizer::HandleDeath();
    const KingdomAssetTracker* land = KingdomAssetTracker::Of(unit->playerIndex());
    if (!land) return;
    for (const Ref<KingdomTowerVisualizer>& tower : {land->backTower, land->frontTower})
      if (tower) tower->DisplayDeath();
  }
  Offset GetProjectileOffset(int damageIndex) const override {
    if (!castle) return {};
    const Vec3 offset = castle->GetProjectileOffset(damageIndex);
    return {offset.x, offset.y, offset.z};
  }
  // The castle's walls are narrower than its unit.
  float unitRadius() const override { return KingdomUnitVisualizer::unitRadius() * 0.5f; }

 private:
  // Without a scene or a castle in it, both references stay null, and the other methods check for
  // that.
  void Bind() override {
    const KingdomAssetTracker* land = KingdomAssetTracker::Of(unit->playerIndex());
    if (!land || !land->castle) return;
    // Both refer to the same object: the base class works through `building`, this class needs the
    // castle's own members.
    building = castle = land->castle;
    castle->shockwavePosition = place.position;
    castle->shockwaveCameraShake = {0.6f, 20, 0.35f};
    // The call names the base class to get the full radius. A unit radius of 3000 gives 3 here,
    // whereas this class's own unitRadius() returns 1.5.
    castle->wallsRadius = KingdomUnitVisualizer::unitRadius();
  }
  void EachFrame() override {
    FeedHealthBar(BarType::Castle);
    AimAtBuilding();  // the castle's height depends on the viewing side
  }
  Ref<KingdomCastleVisualizer> castle;
};

class KingdomTowerUnitVisualizer final : public KingdomUnitVisualizer {
 public:
  Offset GetProjectileOffset(int damageIndex) const override {
    if (!tower) return {};
    const Vec3 offset = tower->GetProjectileOffset(damageIndex);
    return {offset.x, offset.y, offset.z};
  }

 private:
  // Nothing in the unit tells which tower it is, so it is recognised by its position, which must
  // equal one of the four constants exactly. The member pointer then picks the front or back tower
  // from that player's scene.
  void Bind() override {
    const struct {
      battle::Vector2Fixed position;
      int player;
      Ref<KingdomTowerVisualizer> KingdomAssetTracker::*tower;
    } towers[] = {{GameConstants::redFrontTowerPosition, 0, &KingdomAssetTracker::frontTower},
                  {GameConstants::redBackTowerPosition, 0, &KingdomAssetTracker::backTower},
                  {GameConstants::blueFrontTowerPosition, 1, &KingdomAssetTracker::frontTower},
                  {GameConstants::blueBackTowerPosition, 1, &KingdomAssetTracker::backTower}};
    for (const auto& known : towers) {
      if (known.position != unit->Position) continue;
      // A known position without a scene is allowed and returns quietly with `tower` null. Only a
      // position that matches no entry reaches the error below.
      if (const KingdomAssetTracker* land = KingdomAssetTracker::Of(known.player))
        building = tower = land->*known.tower;
      return;
    }
    LogError("A tower was created at an unknown position");
  }
  void EachFrame() override { FeedHealthBar(BarType::Tower); }
  Ref<KingdomTowerVisualizer> tower;
};

// The target is made inside the same Make call as the visual, so it exists when Init runs.
template <class Visualizer>
IUnitVisualizer* Build(Object& lane, battle::Unit& unit) {
  const Ref<Visualizer> visualizer = lane.Make([](Site site) {
    auto made = site.AddPlace<Visualizer>("Kingdom's unit", {});
    made->target = made.AddPlace("Target");
    return Ref<Visualizer>(made);
  });
  visualizer->Init(unit);
  return visualizer.Get();
}

}  // namespace

// Whatever is not a castle is built as a tower, so only a kingdom's own units may be passed in.
// Another unit would get a tower's health bar and log an error in Bind.
IUnitVisualizer* BuildKingdomUnitVisualizer(Object& lane, battle::Unit& unit) {
  return unit.unitStats().lifeStat->isCastle ? Build<KingdomCastleUnitVisualizer>(lane, unit)
                                             : Build<KingdomTowerUnitVisualizer>(lane, unit);
}
