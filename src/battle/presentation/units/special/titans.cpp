/*
 * Shows how seven kinds of titan fight and die, by turning reports from the simulation into
 * animator parameters, effects, sounds and movement. Init hooks named events of the animation
 * clips, so some effects start when a clip reaches a point and not when a report comes in. An
 * attack index selects the move, and its meaning differs from class to class. Effects that may
 * have to end early are kept in members, so that an interruption, a lost head or a death can end
 * them. Base methods are called where the common behaviour is wanted too; where a death sequence
 * leaves the base out, it starts a routine of its own instead.
 */
#include "battle/presentation/units/special/titans.h"

#include <cmath>

#include "art/bodies/bodies.h"
#include "art/effects/hits.h"
#include "art/models.h"
#include "art/parts/movers.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/lines/targeted_line_renderer.h"
#include "battle/simulation/units/unit.h"
#include "battle/titans/monkey_king.h"
#include "battle/titans/orb_of_eyes.h"
#include "battle/titans/valkyrie.h"
#include "battle/titans/wind_elemental.h"
#include "engine/figure/tumble.h"
#include "engine/object/engine.h"

using namespace art::effects;

// ---- Monkey king

void MonkeyKingUnitVisualizer::Init(battle::Unit& newUnit) {
  // The base Init comes first, and the clip events are hooked up after it. The two staff events
  // only set a flag, from which EachFrame works out the staff's length.
  UnitVisualizer::Init(newUnit);
  modelAnimator->When("StartCloudEffect", [this] { StartCloudEffect(); });
  modelAnimator->When("StopCloudEffect", [this] { StopCloudEffect(); });
  modelAnimator->When("StartStaffStretch", [this] { stretchStaff = true; });
  modelAnimator->When("StopStaffStretch", [this] { stretchStaff = false; });
  modelAnimator->When("PlaySlashEffect", [this] { StartFeat(object, Feat::Slash, {0, 0, 1}, Side(), {.radius = 9}); });
}

void MonkeyKingUnitVisualizer::EachFrame() {
  UnitVisualizer::EachFrame();
  constexpr float Quickness = 9;  // of the staff's length, per second
  // The length is kept in the animator itself and moves towards 1 or 0 at a fixed speed, so a
  // change of the flag halfway turns it around without a jump. A full stretch takes 1/9 of a
  // second: with a gameStep of 0.02 the step is 0.18, and the clamp stops the sixth step at 1.
  const float length = modelAnimator->Number("StaffStretch"), step = Quickness * Time().gameStep;
  modelAnimator->SetNumber("StaffStretch", Clamp(length + (stretchStaff ? step : -step), 0, 1));
}

void MonkeyKingUnitVisualizer::StartCloudEffect() {
  // The check keeps a second start from replacing a cloud that is still held, which nothing could
  // end any more.
  if (!cloudEffect) cloudEffect = StartFeat(*sinkTransform, Feat::Cloud, {0, 0.1f, 0}, Side(), {.radius = 1.1f});
}
void MonkeyKingUnitVisualizer::StopCloudEffect() { End(cloudEffect); }

// A jump is timed to land when the simulation ends it, and a strike to hit when the simulation does.
float MonkeyKingUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const MonkeyKingStat*>(unit->unitStats().titanStat);
  const auto* attack = dynamic_cast<const MonkeyKingAttack*>(unit->unitAttack);
  // Ordinary blows use the base timing, and so does every move if the unit's stat or attack is not
  // the monkey king's.
  if (attackIndex <= HeavyBlow || !stat || !attack) return UnitVisualizer::SecondsUntilDamage(attackIndex);
  if (attackIndex == Push) return float(stat->pushMoveDuration) / 1000;
  // The quotient is taken as seconds as it stands: 800 with a multiplier of 1000 gives 0.8, with
  // 2000 it gives 0.4. A multiplier below 1 counts as 1, which rules out a division by zero.
  const float jump = float(stat->baseJumpDuration) / float(std::max<int64_t>(attack->jumpSpeedMultiplier, 1));
  // The line attack strikes after the jump, so the base time of attack 1, the heavy blow, is added
  // to that of the jump.
  return attackIndex == Line ? jump + UnitVisualizer::SecondsUntilDamage(1) : jump;
}

void MonkeyKingUnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  // Any new attack ends the cloud, whichever move had started it.
  StopCloudEffect();
  if (attackIndex <= HeavyBlow) return UnitVisualizer::AnimateAttack(attackIndex, otherUnit);
  // PulledTitan and SpunInto lie above Spin in the enum. They are reports for AttackHitTarget and
  // have no animation of their own.
  if (attackIndex > Spin || AnimationPaused()) return;
  if (attackIndex == Taunt || attackIndex == Heal) {
    modelAnimator->SetNumber("TauntVariation", float(chance.Whole(0, 2)));
    modelAnimator->SetTruth("isHealing", attackIndex == Heal);
    TriggerAttack("JumpTaunt", attackIndex);
    Play3D(attackIndex == Heal ? "healClip" : "tauntClips");
  } else if (attackIndex == Line) {
    TriggerAttack("JumpAttack", attackIndex);
    Play3D("lineAttackClip");
  } else if (attackIndex == Push) {
    TriggerAttack("PushAttack", attackIndex);
    Leave(Feat::PullWave, place.position, ReachOf("pushPullRadius"));
    staffSpinEffect = Carry(Feat::Whirl, {0, Height() * 0.6f, 0.8f}, {.radius = 1.6f});
    Play3D("pushAttackClip");
  } else {
    modelAnimator->SetTruth("Spin", true);
    // The spin is a state that is held until its truth is cleared, not a trigger, so the flags for
    // idling, running and attacking are set here by hand.
    playingIdle = playingRun = false, isAttacking = true;
    spinEffect = Carry(Feat::Whirl, {0, Height() * 0.35f, 0}, {.radius = ReachOf("spinRadius")});
    Play3D("spinAttackClip");
  }
}

// Not each index here is a hit. Spin reports the end of the spin, Push the moment at which the
// staff stops whirling and the wave goes out, and the last two cases name a titan or troop that
// was affected on the way. A taunt shows nothing at this point.
void MonkeyKingUnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) {
  const ISceneUnitVisualizer* other = SceneOf(otherUnit);
  switch (attackIndex) {
    case Blow:
    case HeavyBlow:
      FireAttack(attackIndex, otherUnit);
      return PlayHitAudio(0);
    case Heal:
      return Leave(Feat::HealWave, place.position, 3);
    case Line:
      Shake({0.35f, 22, 0.3f});
      return Leave(Feat::BlowWave, place.position + place.Ahead() * 3, 3);
    case Push:
      Shake({0.4f, 22, 0.3f});
      Leave(Feat::BlowWave, place.position, ReachOf("pushDamageRadius"));
      return End(staffSpinEffect);
    case Spin:
      modelAnimator->SetTruth("Spin", false);
      return End(spinEffect);
    case PulledTitan:
      if (other) PullTitan(*other);
      return;
    case SpunInto:
      if (other) SparkOn(*other);
      return;
  }
}

// Shows a rope of light to the titan while it is pulled.
void MonkeyKingUnitVisualizer::PullTitan(const ISceneUnitVisualizer& titan) {
  const auto* stat = dynamic_cast<const MonkeyKingStat*>(unit->unitStats().titanStat);
  const float seconds = stat ? float(stat->pushMoveDuration) / 1000 : 0;
  // Without the stat, or with a duration of zero, there is no time in which to show a pull, so
  // neither rope nor arrows are made.
  if (seconds <= 0) return;
  const auto rope = object.Make(BuildTargetedLine, Vec3{0, Height() * 0.7f, 0}, light::Brass.WithAlpha(0.85f), 0.5f);
  // The line and the arrows last as long as the pull: a pushMoveDuration of 600 gives 0.6 seconds.
  // The object that holds the line goes 0.1 seconds later.
  rope->lineLifeTime = seconds;
  rope->target = titan.effectParentTransform();
  rope->Play();
  rope->object.DestroyAfter(seconds + 0.1);
  // Above the titan, pointing at the puller.
  const Ref<Object> arrows = titan.effectParentTransform()->Make([&](Site at) {
    auto made = at.AddPlace<art::LookAtTransform>("Pulled", {{0, 1.7f, 0}}, place);
    const Ref<Figure> figure = made.AddComponent<Figure>(art::ModelOf("Homeward"), Side());
    figure->castsShadow = false, figure->material.tint = light::Brass, figure->material.glow = 0.6f;
    return Ref<Object>(made->object);
  });
  arrows->DestroyAfter(seconds);
}

void MonkeyKingUnitVisualizer::SparkOn(const ISceneUnitVisualizer& struck) {
  Show(Lane(), Burst::BladeHit, NearEdge(struck) + Vec3{0, chance.Real(-0.5f, 1), 0}, Side(), 1.4f);
}

void MonkeyKingUnitVisualizer::ResetAttackVisuals() {
  // A clip that is broken off may not reach its StopStaffStretch event, so the flag is cleared
  // here. Interruption and death both come through this method, and ending the effects twice has
  // to stay harmless.
  stretchStaff = false;
  modelAnimator->SetTruth("Spin", false);
  End(spinEffect);
  End(staffSpinEffect);
}

void MonkeyKingUnitVisualizer::AnimateDeath() {
  ResetAttackVisuals();
  UnitVisualizer::AnimateDeath();
}

// The base sequence is not run. MoveOffScreen takes its place and has to destroy the object
// itself.
void MonkeyKingUnitVisualizer::RunDeathSequence() { Start(MoveOffScreen()); }

Routine MonkeyKingUnitVisualizer::MoveOffScreen() {
  constexpr float Outside = 26;  // beyond the banks, out of sight
  // A faster death animation shortens the wait: a delay of 2 with a multiplier of 2 waits one
  // second.
  co_await Seconds(sinkDelay / deathAnimMultiplier);
  StartCloudEffect();
  const Vec3 start = place.position, end{start.x < 1 ? Outside : -Outside, start.y + 3, start.z};
  constexpr float exitDuration = 1.5f;
  for (float elapsed = 0; elapsed < exitDuration;) {
    elapsed += Time().gameStep;
    const float part = Portion(elapsed, exitDuration);
    // Squaring the portion makes it leave slowly and speed up: after half the time, it has covered
    // a quarter of the way.
    place.position = Mix(start, end, part * part);
    co_await NextFrame();
  }
  object.Destroy();
}

// ---- Golem

void TolvarkBruteUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  chains = teamRenderer->object.AddComponent<Chains>(art::WreckingBallRadius);
}

void TolvarkBruteUnitVisualizer::EachFrame() {
  UnitVisualizer::EachFrame();
  // Evaluated anew in each frame, so the chains move again after a pause. Once gathered is set,
  // nothing here clears it, and they stay frozen.
  chains->frozen = gathered || AnimationPaused();
  // Only the first half of the clip flings the balls; in the second half they swing out by
  // themselves.
  const bool swings = modelAnimator->Playing("Smash") && modelAnimator->Part() < 0.5f;
  chains->flung = swings ? 260 : 0;
}

void TolvarkBruteUnitVisualizer::HandleUnspawn() {
  gathered = true;
  UnitVisualizer::HandleUnspawn();
}

void TolvarkBruteUnitVisualizer::RunDeathSequence() {
  // Until the delay is over, the chains still move freely while the body falls. Then they are
  // frozen, so that they go down with it instead of swinging on.
  After(sinkDelay, [this] { gathered = true; });
  UnitVisualizer::RunDeathSequence();
}

// ---- Hydra

void HydraUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  for (int i = 0; i < 2; ++i) {
    const std::string breath = i == 0 ? "IceEffect" : "FireEffect";
    // The clips decide when a breath starts and stops. Index 0 is the freezing head and 1 the
    // burning one, in the order of the heads array.
    modelAnimator->When("Start" + breath, [this, i] { Breathe(heads[size_t(i)]); });
    modelAnimator->When("Stop" + breath, [this, i] { End(heads[size_t(i)].breath); });
  }
}

// The simulation counts the middle head first; the clips are numbered from side to side.
void HydraUnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer*) {
  constexpr const char* triggers[] = {"Attack1", "Attack0", "Attack2"};
  // Attack 0 thus plays Attack1, the middle head, and attack 1 plays Attack0, the head whose
  // parameters are Lost0 and Regen0. Other indices play nothing.
  if (attackIndex >= 0 && attackIndex < 3) TriggerAttack(triggers[attackIndex], attackIndex);
}

// Only the camera shakes here, since the breath itself comes from the clip events.
void HydraUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer*) { ShakeForAttack(attackIndex); }

// Ends the breath of both side heads, whatever the index. The death sequence relies on this too.
void HydraUnitVisualizer::AttackInterrupted(int) {
  for (Head& head : heads) End(head.breath);
}

// The current position of a head's mouth, and its direction, tilted towards the ground.
Pose HydraUnitVisualizer::MouthOf(const Head& head) const {
  const Part part = head.side < 0 ? Left(Role::Head) : Right(Role::Head);
  const Vec3 mouth = teamRenderer->PointOn(part, {head.side * 1.3f, 1.85f, 0.95f}),
             neck = teamRenderer->PointOn(part, {head.side * 1.04f, 1.96f, 0.34f});
  // The direction from neck to mouth is turned from the scene's space into the unit's, as the
  // returned position is, because the breath is carried by the unit.
  const Vec3 way = place.rotation.Inverse() * (mouth - neck);
  // Lowering the direction by 0.4 of its length tilts a level one by about 22 degrees.
  return {place.Inverse(mouth), Rotation::Looking(way + Vec3{0, -0.4f * way.Length(), 0})};
}

void HydraUnitVisualizer::Breathe(Head& head) {
  constexpr float LongestBreath = 0.8f;  // the clip of another head may end it sooner
  End(head.breath);
  // The clip event can still come after the head was lost or the unit died, and must not start a
  // breath then.
  if (!head.alive || !unit->Alive) return;
  constexpr float FromMouth = 2;  // the range is measured from its centre
  // The left head uses attack 1 and the right one attack 2. A range of 6000 is 6 units from the
  // centre, which leaves a reach of 4 from the mouth.
  const float reach = float(unit->numbers.attacks[head.side < 0 ? 1 : 2].range) / 1000 - FromMouth;
  head.breath = Carry(head.breathFeat, {}, {.radius = reach, .seconds = LongestBreath});
  // The effect was made with an empty pose, so it is moved to the mouth at once and not only in
  // the next late update.
  EachFrameLate();
}

void HydraUnitVisualizer::EachFrameLate() {
  for (const Head& head : heads)
    if (head.breath) static_cast<Pose&>(head.breath->place) = MouthOf(head);
}

void HydraUnitVisualizer::UpdateHeadLivelyness(bool freezeHeadAlive, bool burnHeadAlive) {
  SetAlive(0, freezeHeadAlive);
  SetAlive(1, burnHeadAlive);
}

void HydraUnitVisualizer::SetAlive(int index, bool alive) {
  Head& head = heads[size_t(index)];
  // The state of both heads is reported together, so the one that did not change must be passed
  // over, or it would burst or regrow again.
  if (head.alive == alive) return;
  head.alive = alive;
  // A regrowth still running would go on lowering the parameter that is set below, and bring back
  // a head that has just been lost again.
  head.regrow.Stop();
  if (alive) {
    head.regrow = Start(Regrow(index));
    return;
  }
  End(head.breath);
  modelAnimator->SetNumber(head.lost, 0.9f);
  StartFeat(object, Feat::Impact, MouthOf(head).position, Side(), {.radius = 2.4f});
}

Routine HydraUnitVisualizer::Regrow(int index) {
  Head& head = heads[size_t(index)];
  modelAnimator->SetTrigger(head.regen);
  Carry(Feat::HealGlow, MouthOf(head).position - Vec3{0, 1, 0}, {.radius = 1.4f, .seconds = 1});
  for (float elapsed = 0; elapsed < 1;) {
    elapsed += Time().gameStep;
    // Falls from the 0.9 that SetAlive has set to 0 within one second; after half a second it is
    // 0.45.
    modelAnimator->SetNumber(head.lost, 0.9f * (1 - Clamp(elapsed, 0, 1)));
    co_await NextFrame();
  }
}

void HydraUnitVisualizer::RunDeathSequence() {
  AttackInterrupted(0);
  // Hooked up only at death, so a Thud event before that has no such effect. The middle head has
  // no entry in heads, which is why its parameter Lost1 is named directly.
  modelAnimator->When("Thud", [this] {  // the last head bursts
    StartAt(Lane(), teamRenderer->JointPosition({Role::Head, Part::Side::Middle}), Side(), [](Effect& spilt) {
      Puffs(spilt, 0, 5, 1.2f, "Bubble", {}), Sparks(spilt, 0, 9, light::Blight, 8, 0.6f, {});
    });
    modelAnimator->SetNumber("Lost1", 0.9f);
  });
  UnitVisualizer::RunDeathSequence();
}

// ---- Orb of eyes

void OrbOfEyesUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  for (Eye& eye : eyes) {
    const bool main = &eye == &eyes[0];
    eye.beam = AddBeam(attackEffects, {}, Colors::White, main ? 0.55f : 0.28f);
    eye.sound = object.AddComponent<Speaker>(art::SoundNamed("OrbOfEyes beamAudioClip"));
    eye.sound->loops = true, eye.sound->pitch = main ? 1 : 1.35f;
  }
  // The beams have to exist before they can be coloured, hence the call after the loop.
  // ApplyTeamColor skips eyes without a beam, so it can also run earlier.
  ApplyTeamColor();
}

void OrbOfEyesUnitVisualizer::ApplyTeamColor() {
  UnitVisualizer::ApplyTeamColor();
  for (const Eye& eye : eyes)
    if (eye.beam) eye.beam->lineRenderer->colors = Gradient(TeamSide ? light::Spirit : Color{1, 0.42f, 0.36f, 1});
}

void OrbOfEyesUnitVisualizer::EachFrameLate() {
  for (const Eye& eye : eyes)
    if (eye.beam && eye.beam->IsVisible()) HoldBeam(*eye.beam, eye.part, eye.place);
}

void OrbOfEyesUnitVisualizer::EachFrame() {
  // The index of an eye is also that of its attack. A beam stays on between the hits of a strike
  // and is put out in the first frame in which that attack no longer strikes.
  for (size_t i = 0; unit && i < eyes.size(); ++i)
    if (eyes[i].beam->IsVisible() && !IsStriking(int(i))) StopBeam(eyes[i]);
  UnitVisualizer::EachFrame();
}

void OrbOfEyesUnitVisualizer::StopBeam(Eye& eye) {
  eye.beam->Stop(true);
  eye.sound->Stop();
}
void OrbOfEyesUnitVisualizer::StopAllBeams() {
  for (Eye& eye : eyes)
    if (eye.beam) StopBeam(eye);
}

// The index has to be 0, 1 or 2, as at() throws on others.
void OrbOfEyesUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  StopBeam(eyes.at(size_t(attackIndex)));  // at high speed, its last strike may have ended since the last frame
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
}

void OrbOfEyesUnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  if (attackIndex == 0) UnitVisualizer::AnimateAttack(0, otherUnit);  // the side eyes turn by themselves
}

void OrbOfEyesUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  if (attackIndex < 0 || size_t(attackIndex) >= eyes.size()) return;
  Eye& eye = eyes[size_t(attackIndex)];
  // The sound loops, so a further hit of the same strike must not start it from the beginning.
  if (!eye.sound->IsPlaying()) eye.sound->Play();
  UnitVisualizer::FireAttack(attackIndex, otherUnit);
}

void OrbOfEyesUnitVisualizer::AttackInterrupted(int) { StopAllBeams(); }

void OrbOfEyesUnitVisualizer::UpdateHeadLivelyness(bool rightEyeAlive, bool leftEyeAlive) {
  bool popped = false;
  // Acts only on a change. An eye that comes back just has its parameter reset, while a lost one
  // also loses its beam and bursts.
  const auto set = [&](Eye& eye, const char* lost, bool alive) {
    if (eye.alive == alive) return;
    eye.alive = alive;
    modelAnimator->SetNumber(lost, alive ? 0 : 1);
    if (alive) return;
    popped = true;
    StopBeam(eye);
    StartFeat(*sinkTransform, Feat::EyePops, eye.place, Side());
  };
  set(eyes[1], "LostRight", rightEyeAlive);
  set(eyes[2], "LostLeft", leftEyeAlive);
  // If both eyes go in the same report, each has its own burst, but the trigger and the sound come
  // only once.
  if (!popped) return;
  modelAnimator->SetTrigger("EyePop");
  Play3D("eyePopAudioClip");
}

void OrbOfEyesUnitVisualizer::RunDeathSequence() {
  StopAllBeams();
  Start(DeathSequence());
}

Routine OrbOfEyesUnitVisualizer::DeathSequence() {  // swells until it bursts
  const Vec3 size = sinkTransform->scale;
  const float duration = modelAnimator->Length("Fall");
  for (float progress = 0; progress <= duration;) {
    progress += Time().gameStep;
    const float part = Portion(progress, duration);
    // Grows from the size it had at the start, slowly at first: by 11 percent after half the clip
    // and by 45 percent at its end.
    sinkTransform->scale = size * (1 + 0.45f * part * part);
    co_await NextFrame();
  }
  Show(Lane(), Burst::TitanDeath, Middle(), Side());
  // The unit is only hidden at first, because destroying it now would cut off the sound that it
  // still plays.
  HideUnit();
  co_await Seconds(sinkDelay);  // the sound of its death ends later
  object.Destroy();
}

// ---- Phantom

void PhantomUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  constexpr int Strike = 1;
  if (ISceneUnitVisualizer* other = SceneOf(otherUnit); other && attackIndex == Strike) {
    const auto* damage = dynamic_cast<const ExtraSplashDamageStat*>(unit->unitStats().damageStat);
    ShowBlow(otherUnit);
    // The wave starts at the struck unit, not at the phantom. Its radius is the splash radius in
    // units, so 2500 gives 2.5; without that stat it is 2.
    Leave(Feat::BlowWave, other->transform().position, damage ? float(damage->extraSplashRadius) / 1000 : 2);
  }
  ShakeForAttack(attackIndex);
}

// ---- Valkyrie

void ValkyrieUnitVisualizer::Init(battle::Unit& newUnit) {
  // Read before the base Init, so that it is the height at which the model was placed, whatever
  // happens to it afterwards. Later landings set the same coordinate to 0, so it could not be read
  // again then.
  flyingHeight = sinkTransform->position.y;
  UnitVisualizer::Init(newUnit);
}

void ValkyrieUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
  const auto* stat = dynamic_cast<const ValkyrieStat*>(unit->unitStats().titanStat);
  if (!stat || (attackIndex != TakeOff && attackIndex != Landing)) return;
  const bool lands = attackIndex == Landing;
  // Two routines would both write the height in each frame, so the old one must stop before the
  // new one starts.
  move.Stop();
  move = Start(
      MoveTo(lands ? 0 : flyingHeight, float(lands ? stat->flightLandDuration : stat->flightTakeOffDuration) / 1000));
}

// On its way down or up, it may not have arrived in the simulation.
void ValkyrieUnitVisualizer::AttackInterrupted(int) {
  constexpr float Recovers = 0.3f;
  move.Stop();
  // OwnHeight goes by the animation mode. If a landing is broken off before mode 1 was set, she
  // rises back to her flying height; after that, she finishes the descent.
  if (sinkTransform->position.y != OwnHeight()) move = Start(MoveTo(OwnHeight(), Recovers));
}

void ValkyrieUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  constexpr int HasTakenOff = 1;  // hits have other indices
  if (attackIndex != HasTakenOff) UnitVisualizer::FireAttack(attackIndex, otherUnit);
}

float ValkyrieUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const ValkyrieStat*>(unit->unitStats().titanStat);
  if (attackIndex == TakeOff && stat) return SecondsFromReport(stat->flightTakeOffWindup);
  if (attackIndex == Landing && stat) return SecondsFromReport(stat->flightLandWindup);
  return UnitVisualizer::SecondsUntilDamage(attackIndex);
}

Routine ValkyrieUnitVisualizer::MoveTo(float height, float duration) {
  const float start = sinkTransform->position.y;
  const bool lands = height < start;
  for (float progress = 0; progress <= duration;) {
    progress += Time().gameStep;
    const float part = Portion(progress, duration);
    // A descent speeds up like a fall, with an eighth of the way done at half time. A rise starts
    // and ends gently and is halfway by then. The heights alone decide which is used, so a
    // recovery follows the same curves.
    sinkTransform->position.y = Mix(start, height, lands ? part * part * part : part * part * (3 - 2 * part));
    co_await NextFrame();
  }
}

void ValkyrieUnitVisualizer::SetAnimationMode(int mode) {
  // OwnHeight reads this number back, so it also settles where an interruption or a death puts
  // her. Mode 1 is the ground, and the wave marks her impact.
  modelAnimator->SetNumber("AnimMode", float(mode));
  if (mode == 1) Leave(Feat::BlowWave, place.position, ReachOf("secondarySplashRadius"));
}

// Falls either from its flying height or from the ground, never from in between.
void ValkyrieUnitVisualizer::RunDeathSequence() {
  // The routine must be stopped first, or it would overwrite the height set below in the next
  // frame.
  move.Stop();
  sinkTransform->position.y = OwnHeight();
  UnitVisualizer::RunDeathSequence();
}

// ---- Wind elemental

void WindElementalUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  // The clip decides when it bursts, so the debris flies at that moment and not when the death
  // sequence starts.
  modelAnimator->When("Burst", [this] {
    Show(Lane(), Burst::TitanDeath, place.position, Side());
    Leave(Feat::Impact, Middle(), 5);
    ThrowDebris();
  });
}

// Everything that it has picked up on its way.
void WindElementalUnitVisualizer::ThrowDebris() {
  constexpr int Pieces = 9;
  constexpr float deathDebrisForce = 16, deathDebrisLifeTime = 3, Reach = 8;
  const Vec3 middle = place.position + Vec3{0, 1, 0};
  const std::array<ModelRef, 3> debris{art::ModelOf("WindElemental gust"), art::ModelOf("WindElemental plank"),
                                       art::ModelOf("WindElemental crate")};
  for (int i = 0; i < Pieces; ++i) {
    const Vec3 at = middle + Vec3{chance.Real(-1.5f, 1.5f), chance.Real(0.5f, 4), chance.Real(-1.5f, 1.5f)};
    // The pieces are made in the lane and not under the unit, so that they do not fade with it.
    // With nine pieces and three models, each model appears three times.
    const Ref<Tumble> piece = Lane().Make([&](Site lane) {
      return lane.AddPlace<Figure>("Debris", {at, {}, sinkTransform->scale}, debris[size_t(i) % debris.size()], Side())
          .AddComponent<Tumble>();
    });
    piece->gravity = 18;
    // Each piece starts 1.5 to 5 units above the unit's position, and the burst comes from 1 unit
    // above it, so they are thrown upwards and outwards.
    piece->Burst(middle, deathDebrisForce, Reach);
    piece->object.DestroyAfter(deathDebrisLifeTime);
  }
}

void WindElementalUnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AnimateAttack(attackIndex, otherUnit);
  // A strike can follow another before its whirl has run out. The old one is ended first, so that
  // only one is shown and the member always refers to it.
  End(spinAttackEffect);
  if (attackIndex == PullIn) Leave(Feat::PullWave, place.position, ReachOf("whirlwindKnockinRadius"));
  if (attackIndex == Strike)
    spinAttackEffect =
        Carry(Feat::Whirl, {0, Height() * 0.4f, 0}, {.radius = ReachOf("whirlwindDamageRadius"), .seconds = 0.8f});
}

// The simulation reports a strike only when it hits.
float WindElementalUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const WindElementalStat*>(unit->unitStats().titanStat);
  if (attackIndex == PullIn && stat) return SecondsFromReport(stat->whirlwindKnockinWindupDuration);
  // As the report arrives together with the hit, no time is left to wind up, and the strike has to
  // show at once.
  return attackIndex == Strike ? 0 : UnitVisualizer::SecondsUntilDamage(attackIndex);
}

void WindElementalUnitVisualizer::AttackInterrupted(int) { End(spinAttackEffect); }

void WindElementalUnitVisualizer::RunDeathSequence() {
  // The whirl would otherwise go on around a body that is already fading.
  End(spinAttackEffect);
  Start(FadeWhereItFell(0.4f));
}
