/*
 * Adds to the common unit visual what certain buildings, plants, traps and corrupted warriors
 * need: fades, aiming, beams, charge lights and changes of model. Each Init calls its base's Init
 * and then adds its own parts; where `arrival` is set, that happens before the base call. Calls
 * from the simulation then switch states and start routines, while the per-frame methods read the
 * unit to update aim, beams and charge. RunDeathSequence first ends what the class itself started,
 * such as loops, routines and effects placed in the lane, since these could otherwise go on or
 * undo the death's look. Most then hand over to the base; the pool and the dying warrior destroy
 * their object themselves.
 */
#include "battle/presentation/units/special/builds.h"

#include <algorithm>
#include <cmath>

#include "app/battle_positions.h"
#include "art/effects/hits.h"
#include "art/models.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/lines/targeted_line_renderer.h"
#include "battle/simulation/combat/attacks.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/effects/soul_effects.h"
#include "engine/object/engine.h"
#include "shared_data/rules/battle_ruleset.h"

using namespace art::effects;

// ---- Spawners

void SpawnerUnitVisualizer::HandleRelease() { modelAnimator->SetTrigger("Spawn"); }

void CorruptedPoolUnitVisualizer::Init(battle::Unit& newUnit) {
  arrival = Arrival::IsThere;
  SpawnerUnitVisualizer::Init(newUnit);
  const Ref<Figure> pool = teamRenderer;
  // A dissolve of 1 is fully gone and 0 is whole, so the pool starts invisible and is half there
  // after half of FadeSeconds. The shadow waits for the end, as it would otherwise show before the
  // pool does.
  pool->material.dissolve = 1, pool->castsShadow = false;
  seepsIn = Play(Change<float>([pool] { return pool->material.dissolve; },
                               [pool](float part) { pool->material.dissolve = part; }, 0, FadeSeconds)
                     .Eased(Ease::Linear)
                     .WhenDone([pool] { pool->castsShadow = true; }));
}

void CorruptedPoolUnitVisualizer::HandleRelease() {
  SpawnerUnitVisualizer::HandleRelease();
  Play3D("onWarriorSpawnAudioClips");
}

void CorruptedPoolUnitVisualizer::RunDeathSequence() {
  // The pool may die while still fading in. The tween would then pull the dissolve back towards 0
  // against FadeAway, and switch the shadow on when done.
  seepsIn.Kill();
  Start(SeepAway());
}

// Takes the place of the base's death sequence, so it has to destroy the object itself.
Routine CorruptedPoolUnitVisualizer::SeepAway() {
  co_await FadeAway(FadeSeconds);
  object.Destroy();
}

// ---- Units that aim

void AimingUnitVisualizer::EachFrameLate() {
  if (!unit || !unit->Alive || AnimationPaused()) return;
  constexpr float TurnSpeed = 6;                            // fraction of the remaining angle, per second
  constexpr float scanRotationAngle = 24, ScanPace = 0.7f;  // while it has no target
  const battle::Unit* target = unit->unitAttack->CurrentTarget();
  if (!target || !target->Alive) {
    // In the midst of an attack whose target is gone, the weapon holds its last angle instead of
    // starting to sweep.
    if (unit->unitAttack->CurrentAttackPhase() > battle::AttackPhase::WaitingForTarget) return;
    // Sweeps around the last aim without changing it: with `aim` at 30 the weapon swings between 6
    // and 54, and tracking later resumes from 30. The random offset keeps neighbouring units from
    // swinging in step.
    const float sweep = std::sin(float(Time().game) * ScanPace + scanTimeOffset);
    return modelAnimator->SetNumber("Aim", aim + scanRotationAngle * sweep);
  }
  // Turned into the unit's own frame, since `aim` is relative to straight ahead.
  const Vec3 way = place.rotation.Inverse() * (ToVector3(target->Position) - place.position);
  const float wanted = Rotation::Looking(way).Angles().y;
  // With a step of 0.02 seconds, 0.12 of the remaining angle is covered, so the turn slows as it
  // closes in. The limit of 1 prevents overshooting after a long frame.
  aim = AngleBetween(aim, wanted, std::min(1.0f, TurnSpeed * Time().gameStep));
  // Keeps the angle within half a turn either way: 190 becomes -170.
  aim -= 360 * std::round(aim / 360);
  modelAnimator->SetNumber("Aim", aim);
}

// ---- Mana cannon

void ManaCannonUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  beamLine = AddBeam(attackEffects, {}, light::Mana, 0.5f);
  // Needed for the width that FireAttack sets from the growth.
  beamLine->overrideLineWidth = true;
  beamLine->endPointEffect = object.Make([this](Site site) {
    auto sparks = site.AddPlace<Particles>("Sparks", {},
                                           Emission{.loops = true,
                                                    .from = Emission::From::Cone,
                                                    .spread = 60,
                                                    .life = {0.2f, 0.45f},
                                                    .speed = {3, 7},
                                                    .color = light::Mana,
                                                    .otherColor = light::Cream,
                                                    .sizes = Curve::Line(1, 0),
                                                    .look = Emission::Look::Spark,
                                                    .most = 40});
    emissionModifier = sparks.AddComponent<art::ParticleEmissionModifier>(Range{12, 60});
    sizeModifier = sparks.AddComponent<art::ParticleStartSizeModifier>(Range{0.2f, 0.5f});
    beamLine->endPointParticles = sparks;
    return Ref<Place>(sparks);
  });
  beamAudioSource = object.AddComponent<Speaker>(art::SoundNamed("ManaCannon beamAudioClip"));
  beamAudioSource->loops = true;
}

// Repeats the damage calculation from the time spent in the current attack. With 1700 ms elapsed,
// first damage at 200 and an interval of 500, there are 3 ticks; a plain damage of 100 and a
// multiplier of 500 per tick give 100 * 2500 / 1000 = 250, which is 0.25 of a maximum of 1000. The
// first strike therefore starts at plain / maximum, not at 0. Damage that does not scale counts as
// fully grown.
float ManaCannonUnitVisualizer::Growth() const {
  const auto* damage = dynamic_cast<const ScalingDamageStat*>(unit->unitStats().damageStat);
  const UnitNumbers::Attack& times = unit->numbers.attack;
  const auto* attack = dynamic_cast<const BaseAttack*>(unit->unitAttack);
  if (!damage || damage->maxDamage <= 0) return 1;
  const int64_t elapsed = attack ? attack->currentAttackElapsedMilliseconds : 0, interval = times.duration;
  const int64_t ticks = interval > 0 ? (elapsed - times.untilDamage) / interval : 0;
  const int64_t current = unit->numbers.damage.plain * (damage->damageMultiplierPerTick * ticks + 1000) / 1000;
  return float(std::min<int64_t>(current, damage->maxDamage)) / float(int64_t(damage->maxDamage));
}

void ManaCannonUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  StopBeamEffects();  // at high speed, its last strike may have ended since the last frame
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
}

void ManaCannonUnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) {
  // Only the first strike of a beam has a hit sound. The check must come before FireAttack, which
  // sets the flag.
  if (!beamEffectsActive) PlayHitAudio(-1);
  FireAttack(attackIndex, otherUnit);
}

void ManaCannonUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  const float growth = Growth();
  // A growth of 0.25 gives a width of 0.7 + 1.7 * 0.25 = 1.125.
  beamLine->lineWidth = Mix(0.7f, 2.4f, growth);
  emissionModifier->SetParticleEmissionRateRelative(growth, false);
  sizeModifier->SetParticleStartSizeRelative(growth, false);
  UnitVisualizer::FireAttack(attackIndex, otherUnit);
  // A wind-down still running from the previous beam would fade this one's sound and then stop the
  // speaker.
  beamAudioWindDownSequence.Stop();
  // Strikes repeat while the beam lasts, so the loop is started only if it is silent. The volume
  // is reset because a wind-down may have lowered it.
  if (!beamAudioSource->IsPlaying()) beamAudioSource->Play();
  beamAudioSource->volume = 1, beamAudioSource->pitch = Mix(0.8f, 1.5f, growth);
  beamEffectsActive = true;
}

void ManaCannonUnitVisualizer::EachFrame() {
  AimingUnitVisualizer::EachFrame();
  // Catches attacks that end without AttackInterrupted being called.
  if (unit && !IsStriking()) StopBeamEffects();
}

void ManaCannonUnitVisualizer::EachFrameLate() {
  AimingUnitVisualizer::EachFrameLate();
  if (beamEffectsActive) HoldBeam(*beamLine, muzzlesOn, muzzles[0]);
}

void ManaCannonUnitVisualizer::StopBeamEffects() {
  // EachFrame calls this in every frame without a strike. Without the check, each of them would
  // trigger "Idle" and restart the wind-down.
  if (!beamEffectsActive) return;
  beamEffectsActive = false;
  beamLine->Stop(true);
  modelAnimator->SetTrigger("Idle");
  beamAudioWindDownSequence = Start(BeamAudioWindDown());
}

Routine ManaCannonUnitVisualizer::BeamAudioWindDown() {
  constexpr float beamWindDownDuration = 0.4f;
  // Starts from the pitch the beam had reached. Halfway, at 0.2 seconds, a pitch of 1.5 is down to
  // 1.15 and the volume to 0.5.
  const float pitch = beamAudioSource->pitch;
  for (float progress = 0; progress <= beamWindDownDuration;) {
    progress += Time().gameStep;
    const float t = Portion(progress, beamWindDownDuration);
    beamAudioSource->pitch = Mix(pitch, 0.8f, t), beamAudioSource->volume = 1 - t;
    co_await NextFrame();
  }
  beamAudioSource->Stop();
}

void ManaCannonUnitVisualizer::RunDeathSequence() {
  StopBeamEffects();
  UnitVisualizer::RunDeathSequence();
}

// ---- Anti-air

void AntiAirUnitVisualizer::Init(battle::Unit& newUnit) {
  AimingUnitVisualizer::Init(newUnit);
  Play3D("openAudio");
}

// Modes other than these two are ignored.
void AntiAirUnitVisualizer::SetAnimationMode(int mode) {
  enum { Shut = 1, Reopening = 2 };
  if (mode != Shut && mode != Reopening) return;
  modelAnimator->SetTrigger(mode == Shut ? "Close" : "Open");
  Play3D(mode == Shut ? "closeAudio" : "openAudio");
}

void AntiAirUnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) {
  if (attackIndex != 0) return;  // other attacks only open or close the shell
  // Triggered on the hit, because AttackStarted does nothing for this unit.
  modelAnimator->SetTrigger("Attack");
  UnitVisualizer::AttackHitTarget(attackIndex, otherUnit);
}

// ---- Wall

void WallSegmentUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  // Both values are in thousandths: a radius of 500 and a spawn maximum of 8500 give a limit of 9.
  const auto limit = float((unit->RadiusFixed + unit->context->ruleset->MatchRuleset.FieldSpawnMaximumX) / 1000);
  const float yaw = place.rotation.Angles().y, x = place.position.x;
  if (std::abs(x) <= limit) return;  // only the segments at the edges of the field
  // Left and right are as the segment sees them. At x = 10 with a yaw of 180, the outer side is
  // the segment's own left, so it gets the left end.
  const bool turned = yaw > 90 && yaw < 270, right = (x > 0) != turned;
  // Made under sinkTransform so that it moves with the wall, and added to `others` so that it is
  // coloured with it.
  sinkTransform->Make([&](Site site) {
    teamColor->others.push_back(site.AddPlace<Figure>(
        "End", {}, art::ModelOf(right ? "WallSegment right end" : "WallSegment left end"), Side()));
  });
}

// ---- Obelisk

void HarbingerObeliskUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  const auto ray = [&](float width, float endWidth) {
    return object.Make([&](Site site) {
      auto made = site.AddPlace<Beam>("Ray", {});
      made->startWidth = width, made->endWidth = endWidth, made->material.glow = 0.9f;
      return Ref<Beam>(made);
    });
  };
  lightBeam = ray(0.8f, 0.8f);
  constexpr Vec3 Claw{0.57f, 1.62f, 0.57f};  // the tip of one of the four claws
  for (const Vec3 corner : {Vec3{1, 1, 1}, Vec3{1, 1, -1}, Vec3{-1, 1, -1}, Vec3{-1, 1, 1}}) {
    baseShineEffects.push_back(object.Make([&](Site site) {
      // The shine belongs to the object and not to sinkTransform, so the model's scale must be
      // applied by hand.
      const Vec3 at = sinkTransform->scale * Claw * corner;
      return Ref<Decal>(site.AddPlace<Decal>("Shine", {at}, Decal::Shape::Glow, 0.7f));
    }));
    // Shine and ray of one claw share an index, which ShowCharge relies on.
    baseLightRaysEffects.push_back(ray(0.12f, 0.3f));
  }
  rotateAudioSource = object.AddComponent<Speaker>(art::SoundNamed("HarbingerObelisk rotateAudioClip"));
  rotateAudioSource->loops = true;
  // Called again now that the beams and shines exist. If the base's Init applies the colour before
  // that, `lightBeam` is still null, hence the check in ApplyTeamColor.
  ApplyTeamColor();
  ShowCharge(0);
}

void HarbingerObeliskUnitVisualizer::ApplyTeamColor() {
  UnitVisualizer::ApplyTeamColor();
  const Color color = light::Souls[Side()];
  if (lightBeam) lightBeam->colors = Gradient(color, color.WithAlpha(0));
  for (const Ref<Decal>& shine : baseShineEffects) shine->color = color.WithAlpha(0.9f);
  for (const Ref<Beam>& ray : baseLightRaysEffects) ray->colors = color.WithAlpha(0.8f);
}

void HarbingerObeliskUnitVisualizer::EachFrame() {
  UnitVisualizer::EachFrame();
  // The check for life also keeps the lights and the sound, which RunDeathSequence switches off,
  // from coming back on.
  const auto* souls = unit && unit->Alive ? unit->GetUnitEffect<HarbingerSpawnAndDieEffect>() : nullptr;
  if (!souls) return;
  const int64_t full = souls->stat.manaValueForSpawn;
  // If no mana is needed for a spawn, it counts as full.
  const float fill = full > 0 ? Clamp(float(souls->accumulatedManaValue) / float(full), 0, 1) : 1;
  constexpr float obeliskRiseSpeed = 2;
  // The stone follows the fill gradually, while the claws, the beam's opacity and the sound use
  // `fill` at once.
  obeliskRiseValue = Mix(obeliskRiseValue, fill, std::min(1.0f, obeliskRiseSpeed * Time().gameStep));
  modelAnimator->SetNumber("Charge", obeliskRiseValue);
  modelAnimator->SetTruth("Full", fill > 0.8f);
  ShowCharge(fill);
  // The point where shots hit rises with the stone: for a model 4 high, from 2 to 3.
  projectileTargetTransform->position.y = teamRenderer->model->height * Mix(0.5f, 0.75f, obeliskRiseValue);
  if (!rotateAudioSource->IsPlaying()) rotateAudioSource->Play();
  rotateAudioSource->pitch = Mix(0.7f, 1.6f, fill), rotateAudioSource->volume = Mix(0.2f, 1.0f, fill);
}

void HarbingerObeliskUnitVisualizer::ShowCharge(float fill) {
  constexpr float Longest = 6, Pieces = 10;
  // Read again each time, because the joint moves with the animation.
  const Vec3 stone = teamRenderer->JointPosition(Role::Spin);
  lightBeam->points.clear();
  // Eleven points, starting 1 above the joint. With a rise value of 0.5 the last one is at 1 + 6 *
  // 0.5 = 4.
  for (float i = 0; i <= Pieces; ++i)
    lightBeam->points.push_back(stone + Vec3{0, 1 + Longest * obeliskRiseValue * i / Pieces, 0});
  lightBeam->material.tint.a = Mix(0.15f, 1.0f, fill);
  for (size_t i = 0; i < baseShineEffects.size(); ++i) {
    // With four claws, a fill of 0.5 gives 2 and lights claws 0 and 1, while 0.6 gives 2.4 and
    // lights a third. At 0 all are dark.
    const bool lit = fill * float(baseShineEffects.size()) > float(i);
    baseShineEffects[i]->shown = baseLightRaysEffects[i]->shown = lit;
    baseLightRaysEffects[i]->points = {baseShineEffects[i]->place.WorldPosition(), stone};
  }
}

void HarbingerObeliskUnitVisualizer::RunDeathSequence() {
  hideHealthBar = true;
  lightBeam->shown = false;
  for (const Ref<Decal>& shine : baseShineEffects) shine->shown = false;
  for (const Ref<Beam>& ray : baseLightRaysEffects) ray->shown = false;
  rotateAudioSource->Stop();
  teamRenderer->model = art::ModelOf("HarbingerObelisk broken");
  UnitVisualizer::RunDeathSequence();
}

// ---- Tentacle

namespace {

constexpr float GroundHeight = 0.8f;

}  // namespace

void TentacleUnitVisualizer::Init(battle::Unit& newUnit) {
  arrival = Arrival::IsThere;
  UnitVisualizer::Init(newUnit);
  modelAnimator->Play("Rise");  // started here, so that it is never seen standing before it rises
  const Pose pose{place.position, place.rotation, sinkTransform->scale};
  // Made in the lane rather than in the unit, so both ways of leaving the field must see to its
  // removal.
  brokenGround = Lane().Make([&](Site site) {
    return Ref<Place>(site.AddPlace<Figure>("Broken ground", pose, art::ModelOf("Tentacle ground")));
  });
  brokenGround->position.y = -GroundHeight;
  // Only the height is animated, so the zero vector does not move the ground to the middle of the
  // lane.
  Play(Change(brokenGround, &Pose::position, Vec3{}, 0.4, AxisY).Eased(Ease::OutBack));
  Leave(Feat::BlowWave, place.position, ReachOf("attackRange"));
  groundCracks = StartAt(Lane(), place.position, Side(),
                         [](Effect& cracks) { cracks.Piece("Cracks", {.size = 4.6f, .in = 0.4f, .out = 0.8f}); });
}

void TentacleUnitVisualizer::RunDeathSequence() {
  // The cracks are in the lane too and would stay after the unit is gone.
  End(groundCracks);
  brokenGround->SetParent(object);  // so that it is removed with the unit
  Play(Change(brokenGround, &Pose::position, Vec3{0, -GroundHeight, 0}, sinkDelay, AxisY).Eased(Ease::InQuad));
  UnitVisualizer::RunDeathSequence();
}

void TentacleUnitVisualizer::HandleUnspawn() {
  End(groundCracks);
  // Here the ground does not sink first; it goes when the unit's object does.
  brokenGround->SetParent(object);
  UnitVisualizer::HandleUnspawn();
}

// ---- Bramble

namespace {

// Ordered from bare to thick, since both the health level and `thickest` are indices into it.
constexpr const char* Thickness[] = {"Bramble bare", "Bramble thin", "Bramble"};

}  // namespace

void BrambleUnitVisualizer::Init(battle::Unit& newUnit) {
  arrival = Arrival::IsThere, hideHealthBar = true;
  UnitVisualizer::Init(newUnit);
  sinkTransform->scale = sinkTransform->scale * chance.Real(0.85f, 1.15f);
  // Stays hidden until Grow shows it.
  HideUnit();
}

// Its position within the patch is not known until after Init.
void BrambleUnitVisualizer::BeforeFirstFrame() {
  UnitVisualizer::BeforeFirstFrame();
  constexpr float spawnRiseDelay = 0.5f;
  float delay = spawnRiseDelay;
  const auto* patch = unit ? unit->GetUnitEffect<DamageAndDecayEffect>() : nullptr;
  if (patch && patch->spellRadius > 0) {
    // Halfway between the middle and the edge, the delay is 0.25 seconds and the thickest model is
    // still allowed. At 0.6 the delay is 0.3 and `thickest` is 1. A bramble without a patch waits
    // the full 0.5 seconds.
    const float out = Clamp(float(patch->distanceFromCenter) / float(patch->spellRadius), 0, 1);
    delay = spawnRiseDelay * out;
    thickest = out > 0.8f ? 0 : out > 0.5f ? 1 : 2;
  }
  growing = Start(Grow(delay));
}

void BrambleUnitVisualizer::RunDeathSequence() {
  growing.Stop();  // it may be destroyed before it has grown
  UnitVisualizer::RunDeathSequence();
}

Routine BrambleUnitVisualizer::Grow(float delay) {
  co_await Seconds(delay);
  // Chooses the model while the bramble is still hidden, so that this first change does not throw
  // leaves.
  HandleHealthChange();
  UnhideUnit();
  modelAnimator->Play("Grow");
}

void BrambleUnitVisualizer::HandleHealthChange() {
  constexpr int64_t Levels = std::size(Thickness);
  // Life in thousandths is split into three levels: 300 gives 0, 500 gives 1, and 1000 would give
  // 3 and is held at 2. The place in the patch then limits it further, so a bramble at the edge
  // stays bare at any health.
  const int64_t level = std::min(unit->unitLife->currentLifeFraction() * Levels / 1000, Levels - 1);
  const ModelRef before = std::exchange(teamRenderer->model, art::ModelOf(Thickness[std::min(int(level), thickest)]));
  if (teamRenderer->model != before && teamRenderer->shown)
    StartAt(Lane(), place.position, Side(), [](Effect& torn) { Chips(torn, 0, 5, "Leaf", 5, 1, {0, 0.7f, 0}); });
}

// ---- Landmine

void LandmineUnitVisualizer::Init(battle::Unit& newUnit) {
  arrival = Arrival::IsThere, hideHealthBar = true;
  UnitVisualizer::Init(newUnit);
  modelAnimator->When("Beep", [this] {
    if (activated) Play3D("triggeredAudioClip");
  });
  Show(1.2f);
}

void LandmineUnitVisualizer::HideUnit() {
  // The figure is moved to the owner's layer instead of being switched off, so the owner still
  // sees it.
  teamRenderer->layer = engine.Use<World>().LayerNamed(TolvarkCameraControl::OwnLayer(unit->playerIndex()));
}

void LandmineUnitVisualizer::Show(float seconds) {
  if (activated) return;
  // No opponent on this device could see it.
  if (TeamSide == 1 && !TolvarkCameraControl::Of(1 - unit->playerIndex())) return HideUnit();
  // A new hit during the fade starts the time afresh; two routines at once would both work on the
  // same material.
  showing.Stop();
  showing = Start(ShowAndFade(seconds));
}

Routine LandmineUnitVisualizer::ShowAndFade(float seconds) {
  UnhideUnit();
  co_await FadeAway(seconds);
  HideUnit();
  // FadeAway leaves the figure dissolved and without a shadow, but the owner must see it whole.
  // The layer is changed first, so opponents do not see it return.
  teamRenderer->material.dissolve = 0, teamRenderer->castsShadow = true;
}

// Any mode counts as triggered. The running fade is stopped first, because it would end by hiding
// the mine again; `activated` then makes Show ignore later hits.
void LandmineUnitVisualizer::SetAnimationMode(int) {
  showing.Stop();
  activated = true;
  UnhideUnit();
  teamRenderer->material.dissolve = 0, teamRenderer->castsShadow = true;
  modelAnimator->SetNumber("AnimMode", 1);
}

void LandmineUnitVisualizer::PlayCelebration(bool winner) {
  // Also silences the beeps, which check this flag.
  activated = false;
  modelAnimator->SetNumber("AnimMode", 0);
  UnitVisualizer::PlayCelebration(winner);
}

void LandmineUnitVisualizer::RunDeathSequence() {
  // A mine destroyed before it was triggered goes without an explosion.
  if (activated) Leave(Feat::Explosion, place.position, ReachOf("explosionRadius"));
  activated = false;
  showing.Stop();
  // Names the base class, because this class's own HideUnit would leave the mine visible to its
  // owner.
  UnitVisualizer::HideUnit();
  UnitVisualizer::RunDeathSequence();
}

// ---- Corrupted

void CorruptedWarriorUnitVisualizer::Init(battle::Unit& newUnit) {
  if (IsZombie()) arrival = Arrival::IsThere;
  UnitVisualizer::Init(newUnit);
}

void CorruptedWarriorUnitVisualizer::SetAnimationMode(int mode) {
  enum { Lying = 1, Rising = 2 };
  if (!IsZombie()) return;
  if (mode == Lying) {  // looks like the warrior that just died here
    teamRenderer->model = art::ModelOf("Corrupted");
    AnimateDeath();
    // The warrior's visual is gone, and its death sound with it.
    Play3D(art::SoundNamed(chance.Chance(0.5f) ? "Corrupted death 0" : "Corrupted death 1"));
    corruptEffect = Carry(Feat::Corruption, {}, {.radius = 1});
  } else if (mode == Rising) {
    const int64_t rise = unit->unitStats().lifeStat->enterPlayfieldMilliseconds;
    // The time left before entering play includes the rising. With 3000 ms left and a rise of
    // 1200, it lies for 1.8 seconds and then rises for 1.2.
    Start(Resurrect(float(unit->enteringPlayMillisecondsRemaining - rise) / 1000, float(rise) / 1000));
  }
}

Routine CorruptedWarriorUnitVisualizer::Resurrect(float delay, float duration) {
  co_await Seconds(delay);
  End(corruptEffect);
  Leave(Feat::Rises, place.position, 1);
  teamRenderer->model = art::ModelOf("CorruptedZombie");
  modelAnimator->speed = 1;
  const float length = modelAnimator->Length("Rise");
  // Fits the clip to the simulation's time: a clip of 1.8 seconds plays at 1.5 times its speed to
  // last 1.2. The check avoids dividing by zero.
  if (duration > 0) modelAnimator->SetClipSpeed("Rise", length / duration);
  modelAnimator->SetTrigger("Resurrect");
  playingIdle = playingRun = false;
  if (const SoundRef clip = art::SoundNamed("Corrupted resurrectClip")) Play3D(clip);
  const float lay = place.rotation.Angles().y;  // it was twisted as it fell
  for (float progress = 0; progress < duration;) {
    progress += Time().gameStep;
    // The unit's rotation is read in each frame, so the body ends up facing the right way even if
    // the unit turns meanwhile.
    const float yaw = AngleBetween(lay, float(unit->Rotation) / 1000, Portion(progress, duration));
    place.rotation = Rotation::About({0, 1, 0}, yaw);
    co_await NextFrame();
  }
}

void CorruptedWarriorUnitVisualizer::RunDeathSequence() {
  // The zombie may be killed while still lying, before Resurrect has ended the effect.
  End(corruptEffect);
  if (IsZombie())
    UnitVisualizer::RunDeathSequence();
  else
    object.Destroy();  // the zombie already lies in its place
}
