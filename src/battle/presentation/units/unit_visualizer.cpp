/*
 * Shows one simulated unit: follows its position and health, and turns the simulation's events
 * into animation, sound, effects and camera shakes. Init binds the unit and must come first;
 * BeforeFirstFrame then begins the arrival, and EachFrame keeps up with the unit while it lives.
 * An attack runs from AttackStarted through TriggerAttack to FitToSimulation, which times the clip
 * to the damage, and AttackHitTarget shows the result. HandleDeath and HandleUnspawn start
 * routines that remove the body and finally destroy the object. playingIdle, playingRun and
 * isAttacking record what was last asked of the animator.
 */
#include "battle/presentation/units/unit_visualizer.h"

#include <algorithm>
#include <cmath>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "app/game_master.h"
#include "art/effects/hits.h"
#include "art/shots/flight.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/health_bars/camera_health_bars.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/stats/unit_stats.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"
#include "engine/object/engine.h"
#include "engine/time/tween.h"
#include "shared_data/rules/battle_ruleset.h"

using namespace art::effects;

namespace {

// Kept subtle, so that a unit under heavy attack still shows its own colours.
constexpr float FlashSeconds = 0.2f, FlashPause = 0.15f, FlashStrength = 0.55f, TitanFlashStrength = 0.25f;
constexpr float StrideSpeed = 2;   // speed for which the walking clip is made, in units per second
constexpr int64_t FirstStep = 50;  // the first simulation step of an attack, in milliseconds
// In units per second. A walking unit whose measured speed is no higher than this is shown
// standing.
constexpr float LeastPace = 0.1f;

// For example a grave or an obelisk of its own side.
bool ComesOutOfABuilding(const battle::Unit& unit) {
  // Positions are compared exactly, so a building slightly beside the unit doesn't count. Castles
  // are left out.
  const auto held = [&](const battle::Unit* other) {
    return IsBuilding(*other) && !other->unitStats().lifeStat->isCastle && other->Position == unit.Position;
  };
  return std::ranges::any_of(unit.context->unitTracker->activePlayerUnits[size_t(unit.playerIndex())], held);
}

}  // namespace

core::Random UnitVisualizer::chance;

// ---- Arriving, and following the unit

void UnitVisualizer::Init(battle::Unit& newUnit) {
  // Uses the body, animator, team colours and sounds without checking them, so the builder must
  // have set them before.
  unit = &newUnit;
  place.position = ToVector3(unit->Position);
  place.rotation = Rotation::About({0, 1, 0}, float(unit->Rotation) / 1000);
  const bool troop = IsTroop(*unit);
  // A multiplier of 0.5 plays the fall at half speed and doubles the wait before the body sinks,
  // so that troops killed together don't fall in step.
  if (troop) deathAnimMultiplier = chance.Real(0.5f, 1);
  // Only a drop is turned into a rise. If another way of arriving has been chosen already, it
  // stays.
  if (arrival == Arrival::Drops && (IsBuilding(*unit) || (isTitan() && ComesOutOfABuilding(*unit))))
    arrival = Arrival::Rises;
  modelAnimator->cycle = chance.Real();
  // A larger body covers more ground with each stride, so its legs move more slowly at the same
  // speed. At scale 1, a movement speed of 3000 gives 3 / 2 = 1.5 times the clip's speed.
  const float stride = StrideSpeed * sinkTransform->scale.y;
  const int walks = unit->numbers.movementSpeed;
  modelAnimator->SetClipSpeed("Walk", Clamp(float(walks) / 1000 / stride, 0.7f, 1.7f));
  ApplyTeamColor();
  // audioGroup stays empty without a manager, for units that aren't troops, and where groups are
  // switched off. PlayAttackAudio then uses the unit's own speaker.
  if (AudioManager* const audio = AudioManager::Now()) {
    audio->TrackUnit(Ref(*this));
    if (playAttackAudioInAudioGroup && troop)
      audioGroup = audio->AddToAudioGroup(Ref(*this), unit->playerIndex(), sounds->attack);
  }
  if (!sounds->wings.empty()) modelAnimator->When("WingFlap", [this] { WingFlap(); });
}

// Called after Init, when effects have had the chance to change `arrival`.
void UnitVisualizer::BeforeFirstFrame() {
  if (isTitan()) modelAnimator->When("Thud", [this] { Show(Lane(), Burst::Thud, place.position, Side()); });
  // A unit that is already there skips the movement and the burst, but still gets its sound and
  // camera shake.
  if (arrival == Arrival::IsThere)
    ShowLanding();
  else
    Start(Arrive());
}

void UnitVisualizer::ShowLanding() {
  Tell(&AudioManager::PlaySpawnSound, Ref(*this), unit->playerIndex());
  Shake(entranceCamShake);
  if (arrival != Arrival::IsThere) Show(Lane(), isTitan() ? Burst::TitanSpawn : Burst::Spawn, place.position, Side());
}

// Drops from above (titans from out of sight), lands in a ring of dust, and is squashed for a moment. Buildings rise
// out of the ground, and so do titans that come out of a building.
Routine UnitVisualizer::Arrive() {
  // Taken before the body is moved, as these are the values to which the movements below must
  // return.
  const Vec3 rest = sinkTransform->position, size = sinkTransform->scale;
  const bool drops = arrival == Arrival::Drops;
  // AxisY restricts the change to the height, so the zeros for x and z have no effect.
  const auto moveTo = [this](float height, double seconds) {
    return Change(sinkTransform, &Pose::position, Vec3{0, height, 0}, seconds, AxisY);
  };
  const float height = isTitan() ? 14 : 3;
  // Lifted above its place, or lowered by its own scaled height, so that its top starts where its
  // feet will rest.
  sinkTransform->position.y = rest.y + (drops ? height : -teamRenderer->model->height * size.y);
  // While this is set, GetProjectileTargetOffset aims at the final height instead of the moving
  // body. Both ways out must reset it.
  landsAt = rest.y;
  if (!drops) {
    // A rising unit raises its dust at the start, a dropping one when it touches the ground.
    ShowLanding();
    co_await Play(moveTo(rest.y, 0.5).Eased(Ease::OutBack));
    landsAt.reset();
    co_return;
  }
  co_await Play(moveTo(rest.y, 0.25).Eased(Ease::InQuad));
  landsAt.reset();
  ShowLanding();
  const auto stretchTo = [&](float part, double seconds) {
    return Change(sinkTransform, &Pose::scale, Vec3{0, size.y * part, 0}, seconds, AxisY);
  };
  // Both parts refer to the saved size, not the current one, so the body ends at exactly its
  // former height.
  co_await Play(stretchTo(0.85f, 0.05).Then(stretchTo(1, 0.15).Eased(Ease::OutBack)));
}

// Covers objects destroyed without a death or unspawning. After either of those, the manager is
// told a second time.
void UnitVisualizer::WhenDestroyed() { Tell(&AudioManager::UnTrackUnit, Ref(*this)); }

void UnitVisualizer::ApplyTeamColor() {
  TeamSide = TeamSideOf(unit->playerIndex());
  teamColor->SetTeamColor(*this, TeamSide);
}

void UnitVisualizer::EachFrame() {
  if (!unit) return;
  // A dead unit stays where it fell. During a knockback, DoKnockback moves the place, and
  // following the simulation would undo that.
  if (unit->Alive && !inKnockback) FollowUnit();
  for (const Ref<Decal>& decal : shadowMeshes) {
    decal->shown = unit->Alive && teamRenderer->shown, decal->layer = teamRenderer->layer;
    decal->material.tint.a = 1 - teamRenderer->material.dissolve;
  }
  if (ignoreAnimPausing) modelAnimator->frozen = false;
  ShowDamage();
  FeedHealthBar();
}

void UnitVisualizer::FollowUnit() {
  const Vec3 before = place.position;
  // Without a battle in motion, the place stays unchanged.
  if (const IBattleMotion* motion = IBattleMotion::Now()) {
    place.position = motion->GetInterpolatedUnitPosition(*unit);
    place.rotation = Rotation::About({0, 1, 0}, motion->GetInterpolatedUnitRotation(*unit));
  }
  if (const auto* walking = dynamic_cast<const WalkMovement*>(unit->unitMovement)) {
    const int64_t most = unit->numbers.movementSpeed;
    // A unit at 300 of 1000 would get 0.3, which is raised to 0.5. Speeds below 1 never reach the
    // division.
    moveSpeedMultiplier = most < 1 ? 0.5f : Clamp(float(walking->currentSpeed) / float(most), 0.5f, 1);
    modelAnimator->SetNumber("MoveSpeed", moveSpeedMultiplier);
  }
  // In the simulation, a unit that is blocked or has arrived keeps walking. The picture shows it waiting.
  constexpr float Quickness = 5;
  const float step = Time().gameStep;
  // A paused game has a step of 0, by which the next line would divide.
  if (!playingRun || step <= 0) return;
  // Smooths the measured speed, so that a brief stop doesn't halt the legs. With steps of 0.02
  // seconds, each frame takes over a tenth of the difference: a blocked unit that starts at 2
  // falls below LeastPace after 29 frames, or about 0.6 seconds. The limit of 1 prevents
  // overshooting in long frames.
  pace = Mix(pace, (place.position - before).Length() / step, std::min(Quickness * step, 1.0f));
  modelAnimator->SetTruth("Moving", pace > LeastPace);
}

void UnitVisualizer::FeedHealthBar() {
  // Some units leave undamaged, others have yet to enter.
  if (!unit->Alive || !unit->doAvoidance || hideHealthBar) return;
  using Type = CameraHealthBars::HealthBarType;
  const Type type = IsTroop(*unit) ? Type::Warrior : Type::Titan;
  // A body that is dropping or hovering lifts its bar with it, but one still below the ground
  // doesn't pull it down.
  const float foot = std::max(sinkTransform->position.y, 0.0f);
  CameraHealthBars::AddHealthBar(place.position, float(unit->unitLife->currentLifeFraction()) / 1000, TeamSide, type,
                                 float(unit->unitLife->currentArmorFraction()) / 1000, unit, {foot, foot + Height()});
}

// ---- Effects of the simulation on it

void UnitVisualizer::HandleTeamChange(int newTeamIndex) {
  // The index is tested but not passed on: ApplyTeamColor asks the unit for its owner, which must
  // have changed by now.
  if (newTeamIndex >= 0) ApplyTeamColor();
}

void UnitVisualizer::HandleDamage() {
  const GameMaster* root = GameMaster::Now();
  // Hits within 0.35 seconds of the start of a flash begin no new one, so steady damage shows as
  // separate flashes and not as a constant glow.
  if (!useDamageColorFlash || (root && root->hideGameUI) || Time().Real() < flashEnds + FlashPause) return;
  flashEnds = Time().Real() + FlashSeconds, flashing = true;
}

void UnitVisualizer::ShowDamage() {
  // After death, DeathColorTransition writes the same colour, and the two must not compete.
  if (!flashing || !unit->Alive) return;
  const float left = std::max(float(flashEnds - Time().Real()) / FlashSeconds, 0.0f);
  const float strength = IsTroop(*unit) ? FlashStrength : TitanFlashStrength;
  teamRenderer->material.flash = damageColor.WithAlpha(left * strength);
  // Cleared after the colour has been written, so the last frame of a flash leaves a strength of 0
  // behind.
  flashing = left > 0;
}

// Moves the picture, not the simulated unit. A duration of 300 at a speed of 2000 covers 0.6 units
// along a direction of length 1.
void UnitVisualizer::ApplyVisualizerKnockback(Vector2Fixed direction, int duration, int speed) {
  if (!IsBuilding(*unit)) Start(DoKnockback(ToVector3(direction), float(duration) / 1000, float(speed) / 1000));
}

Routine UnitVisualizer::DoKnockback(Vec3 direction, float duration, float speed) {
  for (float elapsed = 0; elapsed < duration;) {
    // Set again in every turn, because another knockback that ends in the meantime clears it.
    inKnockback = true;
    co_await NextFrame();
    // The last step is cut to the time that is left, so the distance doesn't depend on the frame
    // rate.
    const float step = std::min(Time().gameStep, duration - elapsed);
    elapsed += step;
    place.position += direction * (speed * step);
  }
  inKnockback = false;
}

// EachFrame hides the shadow and the ring along with the body.
void UnitVisualizer::HideUnit() { teamRenderer->shown = false; }
void UnitVisualizer::UnhideUnit() { teamRenderer->shown = true; }

// ---- Animation

bool UnitVisualizer::AnimationPaused() const { return animPauseStack > 0 || modelAnimator->frozen; }

// Relies on the order of AttackPhase: StartingAttack and whatever follows it count as striking.
bool UnitVisualizer::IsStriking(int attackIndex) const {
  return unit->Alive && unit->unitAttack->PhaseOf(attackIndex) >= battle::AttackPhase::StartingAttack;
}

void UnitVisualizer::AnimateIdle() {
  // A request during a pause is dropped, not stored. The flags stay as they were, so a later call
  // can still succeed.
  if (playingIdle || AnimationPaused()) return;
  modelAnimator->SetTrigger("Idle");
  modelAnimator->SetTruth("Moving", false);
  playingIdle = true, playingRun = false;
}

// In the simulation, a unit may still walk, or be pushed, while it strikes.
void UnitVisualizer::AnimateRun() {
  // Both must hold to keep the run back: the clip is still playing and the simulation is still
  // striking. An attack that the simulation has broken off therefore gives way at once.
  if (playingRun || AnimationPaused() || (Time().game < strikeEnds && IsStriking(attackUnderWay))) return;
  modelAnimator->SetTruth("Moving", true);
  playingIdle = false, playingRun = true, isAttacking = false;
  pace = StrideSpeed;  // until the actual speed has been measured
}

void UnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer*) {
  if (!unit->Alive || AnimationPaused()) return;
  // Must be set before TriggerAttack, which reads it to find out which clip the trigger leads to.
  modelAnimator->SetNumber("Variation", float(randomizeAttackAnimation ? chance.Whole(0, 2) : attackIndex));
  TriggerAttack("Attack", attackIndex);
}

void UnitVisualizer::TriggerAttack(std::string_view trigger, int attackIndex) {
  modelAnimator->SetTruth("Moving", false);
  modelAnimator->SetTrigger(trigger);
  playingIdle = playingRun = false, isAttacking = true;
  attackUnderWay = attackIndex, attackBegan = Time().game;
  attackClip = nullptr;
  // Repeats the animator's own test of a change's second condition, because the clip has to be
  // known now to set its speed.
  const auto holds = [&](const AnimationCondition& also) {
    const float value = modelAnimator->Number(also.parameter);
    return also.kind == AnimationCondition::Always ||
           (also.kind == AnimationCondition::IsAbove && value > also.value) ||
           (also.kind == AnimationCondition::IsBelow && value < also.value) ||
           (also.kind == AnimationCondition::IsTrue && value != 0);
  };
  // The first change that fits decides. If its clip isn't found, attackClip stays null and the
  // animation keeps its usual speed.
  for (const AnimationChange& change : moves->changes) {
    if (change.when.kind != AnimationCondition::IsTriggered || change.when.parameter != trigger || !holds(change.also))
      continue;
    for (const Clip& clip : moves->clips)
      if (clip.name == change.to) attackClip = &clip;
    break;
  }
  FitToSimulation();
  // A clip marked as aside leaves this at 0, so it doesn't keep AnimateRun from starting.
  strikeEnds = attackClip && !attackClip->aside ? Time().game + modelAnimator->Length(attackClip->name) : 0;
  // Several limbs may attack in the same frame, which one trigger can't express.
  if (attackClip && attackClip->aside) modelAnimator->ResetTrigger(trigger), modelAnimator->Play(attackClip->name);
}

// Sets the clip's speed so that its hit coincides with the simulation's, even if the attack speed changes meanwhile.
void UnitVisualizer::FitToSimulation() {
  // Runs at the start of an attack, after changes of the attack speed, and again at the hit if the
  // speed was corrected on the way.
  if (!attackClip) return;
  float until = SecondsUntilDamage(attackUnderWay);
  const auto hit = std::find_if(attackClip->calls.begin(), attackClip->calls.end(),
                                [](const ClipCall& call) { return call.call == "Hit"; });
  // Without a time or a mark for the hit, there is nothing to align.
  if (until <= 0 || hit == attackClip->calls.end()) return;
  const IBattleMotion* motion = IBattleMotion::Now();
  const GameSimulationContext* context = motion ? motion->Context() : nullptr;
  const float gameSpeed = context ? float(context->ruleset->MatchRuleset.GameSpeedMultiplier) / 1000 : 1;
  float part = hit->at;
  // Only a clip that is really playing and has yet to reach its hit is corrected. In all other
  // cases, the speed is worked out for the whole way from the clip's start to its hit.
  if (Time().game > attackBegan && IsStriking(attackUnderWay) && modelAnimator->State() == attackClip->name &&
      modelAnimator->Part() < hit->at) {
    // The time until the damage is counted in simulation time, so what has been played is
    // multiplied by the game speed before it is subtracted.
    const float played = float(Time().game - attackBegan) - Time().gameStep;  // without the current frame
    const bool isDue = unit->unitAttack->PhaseOf(attackUnderWay) == battle::AttackPhase::FinishingAttack;
    // What counts from here on is the rest of the way: with the hit at 0.5 and the clip at 0.2,
    // 0.3 is left. The minimum of 0.001 prevents a division by zero, and the limit of 10 below
    // then sets the speed.
    part -= modelAnimator->Part(), until = isDue ? 0.001f : std::max(until - played * gameSpeed, 0.001f);
    After(until / gameSpeed, [this] { FitToSimulation(); });  // what follows the hit has its usual speed
  }
  // A hit at 0.5 of a clip of 1.2 seconds, due in 0.3 seconds, needs twice the speed. At a game
  // speed of 2, it needs four times.
  modelAnimator->SetClipSpeed(attackClip->name, Clamp(part * attackClip->seconds / until * gameSpeed, 0.2f, 10));
}

float UnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  // A result of 0 makes FitToSimulation leave the clip alone.
  if (!unit->unitStats().attackStat) return 0;
  const std::vector<UnitNumbers::Attack>& attacks = unit->numbers.attacks;
  // An index outside the list, such as -1, falls back to the unit's general attack numbers.
  const bool own = attackIndex >= 0 && size_t(attackIndex) < attacks.size();
  return SecondsFromReport((own ? attacks[size_t(attackIndex)] : unit->numbers.attack).untilDamage);
}

float UnitVisualizer::SecondsFromReport(int64_t milliseconds) {
  // Rounds up to whole steps and takes one off, but leaves at least one. 120 milliseconds make 3
  // steps, less one is 2, or 0.1 seconds; 0 milliseconds still give 0.05.
  const int64_t steps = (milliseconds + FirstStep - 1) / FirstStep;
  return float(std::max<int64_t>(steps - 1, 1) * FirstStep) / 1000;
}

// The argument is ignored, as FitToSimulation reads the unit's current numbers.
void UnitVisualizer::HandleAttackSpeedChange(int64_t) {
  if (isAttacking) FitToSimulation();
}

void UnitVisualizer::PlayCelebration(bool winner) {
  AttackInterrupted(0);  // it will not hit anything any more
  if (AnimationPaused()) return;
  if (!winner) return AnimateIdle();
  playingRun = false;
  modelAnimator->SetTruth("Moving", false);
  // A trigger that is still waiting could end the cheer.
  modelAnimator->ResetTrigger("Idle");
  modelAnimator->Play("Cheer", 0.25f);  // even if the attack has just been interrupted
}

void UnitVisualizer::PauseAnimation() {
  if (ignoreAnimPausing) return;
  // Pauses are counted, so that overlapping ones don't release each other: after two, the first
  // UnpauseAnimation leaves the unit still.
  ++animPauseStack;
  modelAnimator->speed = 0;
}

void UnitVisualizer::UnpauseAnimation() {
  if (ignoreAnimPausing) return;
  // Unpausing too often has no effect on later pauses, because the count stops at 0.
  animPauseStack = std::max(animPauseStack - 1, 0);
  if (animPauseStack == 0) modelAnimator->speed = 1;
}

void UnitVisualizer::PauseAnimationForSeconds(float seconds) {
  PauseAnimation();
  After(seconds, [this] { UnpauseAnimation(); });
}

// ---- Attacks

// Returns false if there is no effect for this attack.
static bool PlayAt(const std::vector<Ref<EffectPlayer>>& effects, int attackIndex, IUnitVisualizer* otherUnit) {
  if (attackIndex < 0 || size_t(attackIndex) >= effects.size()) return false;
  EffectPlayer& effect = *effects[size_t(attackIndex)];
  // Without a visual in the scene, the effect keeps the target it had before.
  if (ISceneUnitVisualizer* other = SceneOf(otherUnit))
    effect.targetTransform = other->effectParentTransform(), effect.targetRadius = other->unitRadius();
  effect.Play();
  return true;
}

// The beam is appended, so its place in the list becomes the attack index that plays it. The order
// of these calls therefore matters.
Ref<TargetedLineRenderer> UnitVisualizer::AddBeam(std::vector<Ref<EffectPlayer>>& effects, Vec3 from, Color color,
                                                  float width) {
  const Ref<TargetedLineRenderer> beam = object.Make(BuildTargetedLine, from, color, width);
  beam->lineLifeTime = 0;
  effects.push_back(beam->object.AddComponent<EffectPlayer>());
  effects.back()->targetedLineRenderers = {beam};
  return beam;
}

void UnitVisualizer::HoldBeam(TargetedLineRenderer& beam, Part part, Vec3 inModel) const {
  // The result is relative to the unit, so it has to be set again whenever the animation moves the
  // part.
  beam.place.position = place.Inverse(teamRenderer->PointOn(part, inModel));
}

void UnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  PlayAt(attackWindupEffects, attackIndex, otherUnit);
  AnimateAttack(attackIndex, otherUnit);
  // Attacks that shoot get no attack sound here and no hit sound in AttackHitTarget. An index of
  // -1 asks for a random clip.
  if (!Shoots(attackIndex)) PlayAttackAudio(randomizeAttackAudio ? -1 : attackIndex);
}

void UnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) {
  FireAttack(attackIndex, otherUnit);
  if (!Shoots(attackIndex)) PlayHitAudio(randomizeHitAudio ? -1 : attackIndex);
}

// Only the first attack counts as a shot, so further attacks of a unit with projectiles still have
// the sounds of a blow.
bool UnitVisualizer::Shoots(int attackIndex) const { return attackIndex == 0 && unit->unitStats().projectileStat; }

void UnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  // An effect for this attack takes the place of the blow.
  if (!PlayAt(attackEffects, attackIndex, otherUnit) && !unit->unitStats().projectileStat)
    ShowBlow(otherUnit);  // projectiles show their own impact
  ShakeForAttack(attackIndex);
}

void UnitVisualizer::ShowBlow(IUnitVisualizer* otherUnit) {
  ISceneUnitVisualizer* other = SceneOf(otherUnit);
  if (!other) return;
  const Burst hit = isTitan() ? Burst::StoneHit : art::HitOf(artName);
  Show(Lane(), hit, NearEdge(*other), Side(), isTitan() ? 1.6f : 0.7f);
}

// Finds the point of the target's circle that faces this unit, at the height of the target's
// middle. With a radius of 1 and a distance of 4, that is a quarter of the way from the target. If
// this unit stands inside the circle, its own position is used.
Vec3 UnitVisualizer::NearEdge(const ISceneUnitVisualizer& other) const {
  const Vec3 middle = other.effectParentTransform()->WorldPosition();
  Vec3 toward = place.position - middle;
  toward.y = 0;
  // Two units on the same spot would otherwise cause a division by zero.
  const float distance = std::max(toward.Length(), 0.01f);
  return middle + toward * (std::min(other.unitRadius(), distance) / distance);
}

// Starts the effect on the unit's own object, whereas Leave starts it in the lane, where it
// doesn't depend on the unit.
Ref<Effect> UnitVisualizer::Carry(Feat feat, Vec3 at, const FeatSettings& settings) {
  return StartFeat(object, feat, at, Side(), settings);
}
void UnitVisualizer::Leave(Feat feat, Vec3 where, float radius) {
  StartFeat(Lane(), feat, where, Side(), {.radius = radius});
}
float UnitVisualizer::ReachOf(std::string_view key) const {
  const UnitRule* rule = unit->context->ruleset->GetUnitRule(unit->unitStats().unitId);
  return rule ? float(rule->Stats.Or(key, 0, 0)) / 1000 : 0;
}
void UnitVisualizer::End(Ref<Effect>& effect) {
  if (effect) effect->End();
  // Emptied so that a second call does nothing.
  effect = {};
}

void UnitVisualizer::ShakeForAttack(int attackIndex) {
  if (attackIndex >= 0 && size_t(attackIndex) < attackCamShakes.size()) Shake(attackCamShakes[size_t(attackIndex)]);
}

void UnitVisualizer::Shake(const CameraShake& shake) {
  if (shake.duration <= 0) return;
  // The shake is copied, since the reference may no longer be valid when the delay is over.
  After(shake.delay, [shake] { TolvarkCameraControl::ShakeCameras(shake.duration, shake.speed, shake.magnitude); });
}

Vec3 UnitVisualizer::LaunchPoint(int damageIndex) const {
  if (muzzles.empty()) return teamRenderer->JointPosition(Right(Role::Grip));
  // Wraps around: with two muzzles, the indices 0, 1 and 2 use the first, the second and the first
  // again. Negative indices count as 0.
  return teamRenderer->PointOn(muzzlesOn, muzzles[size_t(std::max(damageIndex, 0)) % muzzles.size()]);
}

IProjectileUnitVisualizer::Offset UnitVisualizer::GetProjectileOffset(int damageIndex) const {
  // Measured along the axes of the world, so it isn't turned with the unit.
  const Vec3 from = LaunchPoint(damageIndex) - place.position;
  return {from.x, from.y, from.z};
}

IProjectileUnitVisualizer::Offset UnitVisualizer::GetProjectileTargetOffset() const {
  Vec3 offset = Middle() - place.position;
  // Takes away the height that the body has yet to fall: 2 units above its rest, the aim moves
  // down by 2. For a rising body, it moves up.
  if (landsAt) offset.y += *landsAt - sinkTransform->position.y;
  return {offset.x, offset.y, offset.z};
}

// ---- Death

void UnitVisualizer::HandleDeath() {
  PlayDeathAudio();
  Tell(&AudioManager::UnTrackUnit, Ref(*this));
  Shake(deathCamShake);
  AnimateDeath();
  if (useDamageColorFlash) Start(DeathColorTransition());
  RunDeathSequence();
}

void UnitVisualizer::AnimateDeath() {
  if (deathAnimMultiplier < 0.99f) place.rotation = place.rotation * Rotation::About({0, 1, 0}, chance.Real(-45, 45));
  // A unit may die while it is frozen or paused, and its fall would then not play. The speed is
  // set directly, whatever the count of pauses.
  modelAnimator->frozen = false, modelAnimator->speed = deathAnimMultiplier;
  modelAnimator->SetTrigger("Death");
}

Routine UnitVisualizer::DeathColorTransition() {
  constexpr float Transition = 0.35f;
  for (float progress = 0; progress <= Transition;) {
    // Counted before the colour is set, so the last turn reaches the end and the full colour
    // remains.
    progress += Time().gameStep;
    const float part = Portion(progress, Transition);
    teamRenderer->material.flash = deathColor.WithAlpha(deathColor.a * part);
    co_await NextFrame();
  }
}

void UnitVisualizer::RunDeathSequence() { Start(SinkUnit()); }

// Sinks into the ground in a puff of smoke.
Routine UnitVisualizer::SinkUnit() {
  // A slower fall takes longer, so a delay of 1 second becomes 2 at a multiplier of 0.5.
  co_await Seconds(sinkDelay / deathAnimMultiplier);
  Show(Lane(), isTitan() ? Burst::TitanDeath : Burst::Death, place.position, Side());
  for (float progress = 0; progress < sinkDuration;) {
    progress += Time().gameStep;
    // Lowers the body alone, while the unit's place stays on the ground.
    sinkTransform->position.y -= sinkSpeed * Time().gameStep;
    co_await NextFrame();
  }
  object.Destroy();
}

// Another way to end a death: waits as long as SinkUnit does, but lets the body dissolve where it
// lies.
Routine UnitVisualizer::FadeWhereItFell(float seconds) {
  co_await Seconds(sinkDelay / deathAnimMultiplier);
  co_await FadeAway(seconds);
  object.Destroy();
}

Routine UnitVisualizer::FadeAway(float seconds) {
  // The cast shadow goes at once. The decals below the unit fade with the body, as EachFrame reads
  // the same dissolve value.
  teamRenderer->castsShadow = false;
  for (float progress = 0; progress < seconds;) {
    progress += Time().gameStep;
    teamRenderer->material.dissolve = Portion(progress, seconds);
    co_await NextFrame();
  }
}

void UnitVisualizer::HandleUnspawn() {
  Tell(&AudioManager::UnTrackUnit, Ref(*this));
  Start(UnspawnUnit());
}

Routine UnitVisualizer::UnspawnUnit() {
  // PauseAnimation does nothing while this is set, so it has to be cleared first.
  ignoreAnimPausing = false;
  PauseAnimation();
  hideHealthBar = true;
  // The unit may still be alive, and EachFrame would show these decals again after they are hidden
  // below.
  shadowMeshes.clear();
  // Switches off what hangs on the unit and on its body, but not the body, which has yet to
  // dissolve.
  for (Object* near : {&object, &teamRenderer->object})
    for (Object* other : near->Children())
      if (other != &teamRenderer->object) other->SetActive(false);
  // Catches what sits on the object itself and not on a child, such as the ring of the team.
  for (const Ref<Drawn>& ring : object.FindAll<Drawn>()) ring->shown = false;
  // Short sounds may play to their end.
  for (const Ref<Speaker>& speaker : object.FindAll<Speaker>())
    if (speaker->loops) speaker->Stop();
  co_await FadeAway(1);
  object.Destroy();
}

// ---- For other visuals, and for sounds

float UnitVisualizer::unitRadius() const { return unit ? float(unit->RadiusFixed) / 1000 : 1; }
float UnitVisualizer::unitMilliManaCost() const { return float(unit->unitStats().lifeStat->milliManaValue); }
bool UnitVisualizer::isTitan() const { return unit && IsTitan(*unit); }
int UnitVisualizer::UnitId() const { return unit ? unit->unitStats().unitId : 0; }

SoundRef UnitVisualizer::AnyOf(const std::vector<SoundRef>& clips) {
  // The upper bound is excluded, so the result is a valid index. An empty list gives null, which
  // Play3D ignores.
  return clips.empty() ? nullptr : clips[size_t(chance.Whole(0, int(clips.size())))];
}

void UnitVisualizer::Play3D(const SoundRef& clip) {
  if (clip && AudioManager::Now()) AudioManager::Now()->Play3DAudio(audioSource, clip);
}
void UnitVisualizer::Play3D(std::string_view clips, int index) {
  const std::vector<std::string> names = art::SoundsIn(artName + " " + std::string(clips));
  // A negative index chooses at random. If there are no names, -1 turns into the largest size_t,
  // which the next test rejects.
  const size_t chosen = size_t(index < 0 && !names.empty() ? chance.Whole(0, int(names.size())) : index);
  if (chosen < names.size()) Play3D(art::SoundNamed(names[chosen]));
}

SoundRef UnitVisualizer::GetSpawnAudio() { return AnyOf(sounds->spawn); }
void UnitVisualizer::PlaySpawnAudio(const SoundRef& clip) { Play3D(clip); }
void UnitVisualizer::PlayDeathAudio() { Play3D(AnyOf(sounds->death)); }
void UnitVisualizer::WingFlap() { Play3D(AnyOf(sounds->wings)); }

void UnitVisualizer::PlayAttackAudio(int index) {
  const std::vector<SoundRef>& clips = sounds->attack;
  if (clips.empty() || index >= int(clips.size())) return;
  const size_t chosen = size_t(index < 0 ? chance.Whole(0, int(clips.size())) : index);
  // The group gets just an index, which fits because Init gave it this same list of clips.
  audioGroup ? audioGroup->PlaySound(Ref(*this), chosen) : Play3D(clips[chosen]);
}

void UnitVisualizer::PlayHitAudio(int index) {
  // As with attacks, a negative index means any clip, and one past the end stays silent.
  if (index < 0) return Play3D(AnyOf(sounds->hit));
  if (size_t(index) < sounds->hit.size()) Play3D(sounds->hit[size_t(index)]);
}
