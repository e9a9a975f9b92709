/*
 * Adds the sounds, effects, poses and timings that set a number of fighters and war machines apart
 * from the shared unit display. Many methods call the base version and add to it, while others
 * replace it for certain attacks. Effects that last, such as dust, an aiming line or a burning
 * fuse, are kept in members and ended when the attack fires, is interrupted or the unit dies. The
 * sapper changes most: firing turns it into a rocket, EachFrameLate lifts it along its path, and
 * its death sequence is the explosion.
 */
#include "battle/presentation/units/special/fighters.h"

#include "art/effects/hits.h"
#include "battle/presentation/lines/targeted_line_renderer.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/titans/gyrocopter.h"
#include "battle/titans/mortar.h"
#include "battle/titans/sapper.h"
#include "battle/titans/titan_killer.h"
#include "engine/object/engine.h"

using namespace art::effects;

// ---- Gorgon, armadillo, trebuchet, mortar, werewolf

void GorgonUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  constexpr int Gaze = 1;
  if (attackIndex == Gaze) Play3D("stoneSpellClip");
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
}

void ArmadilloUnitVisualizer::SetAnimationMode(int mode) {
  // Every mode other than 1 returns the model to its normal movement.
  modelAnimator->SetNumber("AnimMode", mode == 1 ? 1 : 0);
  if (mode == 1) Play3D("rollClip");
}

// The simulation reports a charge only if it is aimed at a castle. Here other buildings count, too.
void ArmadilloUnitVisualizer::EachFrame() {
  UnitVisualizer::EachFrame();
  const auto* charge = unit && unit->Alive ? unit->GetUnitEffect<battle::ChargeBuildingEffect>() : nullptr;
  // Acts only when the effect differs from what was last shown, so the roll sound does not start
  // again in every frame. The flag is flipped in the same expression and passed on as mode 1 or 0.
  if (charge && charge->usingChargeMovement != charges) SetAnimationMode(charges = !charges);
}

float GyrocopterUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const GyrocopterStat*>(unit->unitStats().titanStat);
  if (!stat) return UnitVisualizer::SecondsUntilDamage(attackIndex);
  // With four missiles, index 3 leaves first with no extra delay and index 0 last with three. At
  // 500 ms until damage and 200 ms per missile, index 0 takes 1100 ms.
  const int64_t later = int64_t(unit->numbers.attacks.size()) - 1 - attackIndex;  // missiles are fired in reverse order
  return SecondsFromReport(unit->numbers.attack.untilDamage + stat->individualMissileDelay * later);
}

void TrebuchetUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  modelAnimator->When("Retract", [this] { Play3D("retractClip"); });
}

void MortarUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  using Type = battle::MortarAttack::ActiveAttackType;
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  // The attack index is the mortar's ActiveAttackType, so setting up and packing up arrive here as
  // attacks like any other.
  if (Type(attackIndex) == Type::Setup) Play3D("setUpClip");
  if (Type(attackIndex) == Type::Takedown) Play3D("packUpClip");
}

void WerewolfUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  const ISceneUnitVisualizer* other = SceneOf(otherUnit);
  // Only a titan gets a blow effect, but the shake follows whatever the target is.
  if (other && other->isTitan()) ShowBlow(otherUnit);
  ShakeForAttack(attackIndex);
}

// ---- Ram

void RageOrcRamUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  // Ends the dust of an earlier start first, since the member can hold only one effect and the old
  // one would be left without an owner.
  End(peelOutEffect);
  peelOutEffect = Carry(Feat::Dust, {});
}

// This is the start of the charge, not a hit.
void RageOrcRamUnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer*) {
  PlayHitAudio(attackIndex);
  End(peelOutEffect);
  End(chargeEffect);
  // Besides being visible, this effect marks the charge as running: AnimateRun leaves the
  // animation alone while it exists.
  chargeEffect = Carry(Feat::Dust, {});
}

// Also serves as the cleanup after death. Only the reason Struck leaves an impact; any other index
// just ends dust and charge.
void RageOrcRamUnitVisualizer::AttackInterrupted(int attackIndex) {
  End(peelOutEffect);
  End(chargeEffect);
  // The exchange clears the flag as it reads it, so a second call does not restart the standing
  // pose.
  if (std::exchange(isAttacking, false)) modelAnimator->Play("Stand", 0.12f);  // otherwise it keeps running
  if (attackIndex == Struck) Leave(Feat::Impact, place.position, ReachOf("splashRadius"));
}

void RageOrcRamUnitVisualizer::AnimateRun() {  // the attack controls its animation while it charges
  if (!chargeEffect) UnitVisualizer::AnimateRun();
}

void RageOrcRamUnitVisualizer::HandleDeath() {
  UnitVisualizer::HandleDeath();
  // BrokenOff is passed so that a ram that dies does not show an impact.
  AttackInterrupted(BrokenOff);
}

// ---- Sniper

void SniperUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  attackLineRenderer = AddBeam(attackWindupEffects, {0, Height() * 0.5f, 0}, Colors::White, 0.13f);
  // The line exists only from here on. An earlier call finds no renderer and skips it, so the
  // colours must be applied now.
  ApplyTeamColor();
}

void SniperUnitVisualizer::ApplyTeamColor() {
  UnitVisualizer::ApplyTeamColor();
  if (attackLineRenderer)
    attackLineRenderer->lineRenderer->colors =
        Gradient(TeamSide ? Color{0.80f, 0.95f, 1, 0.55f} : Color{1, 0.30f, 0.24f, 0.6f});
}

void SniperUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  // Clears any fixed end point, so the new one is set afterwards.
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  ISceneUnitVisualizer* other = SceneOf(otherUnit);
  if (!other) return;
  const Offset middle = otherUnit->GetProjectileTargetOffset();
  attackLineRenderer->useFixedEndPoint = true;
  // Taken once as the aim begins, so the line keeps pointing at this spot even if the target moves
  // on.
  attackLineRenderer->fixedEndPoint = other->transform().position + Vec3{middle.x, middle.y, middle.z};
}

void SniperUnitVisualizer::AttackInterrupted(int) { attackLineRenderer->Stop(); }

void SniperUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  // The aiming line goes out before the shot is shown.
  attackLineRenderer->Stop();
  UnitVisualizer::FireAttack(attackIndex, otherUnit);
}

void SniperUnitVisualizer::RunDeathSequence() {
  attackLineRenderer->Stop();
  UnitVisualizer::RunDeathSequence();
}

// ---- Huntress

void HuntressUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  // Only the spin is handled here. It bypasses the base method, which is why the animation flags
  // are set by hand below.
  if (attackIndex != Spin) return UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  // If a whirl is still running it is kept, so that repeated spins do not pile up effects.
  if (!spinEffect) spinEffect = Carry(Feat::Whirl, {0, Height() * 0.5f, 0}, {.radius = 1.7f});
  // A huntress that is already dead must not be put back into the spinning pose.
  modelAnimator->SetTruth("Spinning", unit->Alive);
  playingIdle = playingRun = false, isAttacking = true;
  Play3D("spinAttackClips");
}

void HuntressUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer*) {  // the hoop has an effect of its own
  if (attackIndex == Spin) StopSpinning();
}

void HuntressUnitVisualizer::AnimateDeath() {
  StopSpinning();
  UnitVisualizer::AnimateDeath();
}

void HuntressUnitVisualizer::StopSpinning() {
  End(spinEffect);
  modelAnimator->SetTruth("Spinning", false);
}

// ---- Titan killer

void TitanKillerUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  // Throwing leaves the model unarmed until the forge attack gives it a weapon again. Neither
  // shows a blow; the remaining attacks do.
  if (attackIndex == Throw || attackIndex == Forge)
    modelAnimator->SetNumber("Unarmed", attackIndex == Throw ? 1 : 0);
  else
    ShowBlow(otherUnit);
  ShakeForAttack(attackIndex);
}

float TitanKillerUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const TitanKillerStat*>(unit->unitStats().titanStat);
  return attackIndex == Forge && stat ? SecondsFromReport(stat->weaponAppearDuration)
                                      : UnitVisualizer::SecondsUntilDamage(attackIndex);
}

// ---- Berserker

void OrcBerserkerUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  for (Ref<Decal>& hand : handEffects)
    hand =
        object.Make([](Site site) { return Ref<Decal>(site.AddPlace<Decal>("Hand", {}, Decal::Shape::Glow, 0.8f)); });
  // The glows are created first, as SetRaging reaches for both hands without a check.
  SetRaging(false);
  ApplyTeamColor();
}

void OrcBerserkerUnitVisualizer::ApplyTeamColor() {
  UnitVisualizer::ApplyTeamColor();
  for (const Ref<Decal>& hand : handEffects)
    if (hand) hand->color = TeamSide ? light::Spirit : light::Ember;
}

void OrcBerserkerUnitVisualizer::SetRaging(bool rages) {
  for (const Ref<Decal>& hand : handEffects) hand->shown = rages;
}

void OrcBerserkerUnitVisualizer::EachFrameLate() {
  // Glows that are hidden need no position. Both hands are switched together, so testing the first
  // is enough.
  if (!handEffects[0] || !handEffects[0]->shown) return;
  handEffects[0]->place.SetWorldPosition(teamRenderer->JointPosition(Left(Role::Grip)));
  handEffects[1]->place.SetWorldPosition(teamRenderer->JointPosition(Right(Role::Grip)));
}

void OrcBerserkerUnitVisualizer::SetAnimationMode(int mode) {
  constexpr int IsThrownOut = 2;
  if (mode == IsThrownOut) modelAnimator->SetTrigger("SpawnStun");
}

void OrcBerserkerUnitVisualizer::HandleBerserk(bool begins) {
  if (begins) Play3D("berserkClip");
  // Counts rages that overlap. Two that begin and then end take the count through 1, 2, 1 and 0;
  // only the first and last step change the look, while the sound plays at each beginning.
  const int before = std::exchange(rages, rages + (begins ? 1 : -1));
  if (before > 0 && rages > 0) return;
  // Two blends at once would both write "AnimMode" and make the pose flicker.
  blending.Stop();
  blending = Start(BlendTo(rages > 0 ? 1 : 0));
  SetRaging(rages > 0);
}

// Blends into and out of its rage. An interrupted blend takes less time to reverse.
Routine OrcBerserkerUnitVisualizer::BlendTo(float rage) {
  constexpr float FullBlend = 0.4f;
  // The time depends on how far the blend still has to go: from 0.25 back to 0 it takes 0.25 * 0.4
  // = 0.1 seconds.
  const float start = 1 - rage, duration = std::abs(rage - modelAnimator->Number("AnimMode")) * FullBlend;
  while (AnimationPaused()) co_await NextFrame();
  for (float progress = 0; progress < duration;) {
    progress += Time().gameStep;
    modelAnimator->SetNumber("AnimMode", Mix(start, rage, Portion(progress, duration)));
    co_await NextFrame();
  }
  // Sets the exact end value, also when the duration was 0 and the loop did not run.
  modelAnimator->SetNumber("AnimMode", rage);
}

void OrcBerserkerUnitVisualizer::AnimateDeath() {
  SetRaging(false);
  UnitVisualizer::AnimateDeath();
}

void OrcBerserkerUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  if (attackIndex != Jump) return UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  // While animation is paused the jump is not triggered, but its sound still plays.
  if (!AnimationPaused()) TriggerAttack("JumpAttack", attackIndex);
  PlayAttackAudio(-1);
}

// The attack's clock stands still during the leap.
float OrcBerserkerUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const float strike = UnitVisualizer::SecondsUntilDamage(attackIndex);
  // The doubling applies only while the berserker is being moved by force. Once it has landed, or
  // for another attack, the plain time holds: 0.4 seconds instead of 0.8.
  const bool leaps = attackIndex == Jump && unit->unitMovement->movementState == battle::MovementState::ForcedMovement;
  return leaps ? strike * 2 : strike;
}

// ---- Sapper

void SapperUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  End(fuseEffect);
  fuseEffect = Carry(Feat::Fuse, {0, Height() * 0.6f, -0.6f});
  Play3D("fuseAudioClip");
}

void SapperUnitVisualizer::AttackInterrupted(int) { End(fuseEffect); }

void SapperUnitVisualizer::FireAttack(int, IUnitVisualizer* otherUnit) {
  // The launch happens once. A second one would take a position in mid-air as the start of the
  // flight and add another rocket.
  if (flying) return;
  flying = true;
  flightStartPos = sinkTransform->position;
  if (const auto* stat = dynamic_cast<const SapperStat*>(unit->unitStats().titanStat))
    flightDuration = float(stat->flyingDuration) / 1000;
  // The height of the target decides the shape of the flight in EachFrameLate. Without a target,
  // the member keeps its present value.
  if (const ISceneUnitVisualizer* other = SceneOf(otherUnit))
    flightHeight = other->effectParentTransform()->WorldPosition().y;
  End(fuseEffect);
  const auto* attack = dynamic_cast<const SapperAttack*>(unit->unitAttack);
  const bool wild = attack && attack->wildFlight;
  modelAnimator->SetNumber("AnimMode", wild ? 1 : 0);
  modelAnimator->SetTrigger("Death");  // the flying pose is part of the death clip
  // Attached to the part that EachFrameLate lifts, so the rocket rises with the sapper.
  rocketEffect = StartFeat(*sinkTransform, wild ? Feat::WildRocket : Feat::Rocket, {0, 0.5f, -0.5f}, Side());
  Play3D(wild ? "wildLaunchAudioClips" : "launchAudioClips");
  hideHealthBar = true;
}

void SapperUnitVisualizer::EachFrameLate() {
  if (!unit || !unit->Alive || !flying || AnimationPaused()) return;
  constexpr float Tall = 4, Least = 2.5f;  // height of a tall target, and the least height of the arc
  flightProgress += Time().gameStep;
  const float t = Portion(flightProgress, flightDuration);
  const float top = std::max(flightHeight, Least);
  // To a tall target it climbs all the way; to others it flies in an arc.
  const float height = flightHeight >= Tall ? 1 - (1 - t) * (1 - t) : 4 * t * (1 - t);
  // Only height is added here. A target at height 1 gives an arc that peaks at 2.5 halfway and
  // comes back down; one at height 6 gives 4.5 halfway and 6 at the end.
  sinkTransform->position = flightStartPos + Vec3{0, height * top, 0};
}

void SapperUnitVisualizer::PlayCelebration(bool winner) {
  // A sapper that is in the air when the battle ends explodes instead of celebrating.
  flying ? RunDeathSequence() : UnitVisualizer::PlayCelebration(winner);
}

void SapperUnitVisualizer::RunDeathSequence() { Start(Explode()); }

Routine SapperUnitVisualizer::Explode() {
  End(fuseEffect);
  End(rocketEffect);
  HideUnit();
  Leave(Feat::Explosion, Middle(), ReachOf("splashRadius"));
  constexpr Color fireworks[] = {light::Brass, light::Frost, light::Cream};  // from the firework that it was tied to
  // One random choice sets both the colour of the sparks and the sound, so the order of the
  // colours and that of the clips belong together.
  const int kind = chance.Whole(0, int(std::size(fireworks)));
  StartAt(Lane(), Middle(), Side(), [&](Effect& burst) { Sparks(burst, 0.05f, 16, fireworks[kind], 12, 0.8f, {}); });
  Play3D("explosionAudioClips", kind);
  // The unit is hidden at once, but its object stays for sinkDelay seconds before it is destroyed.
  co_await Seconds(sinkDelay);
  object.Destroy();
}
