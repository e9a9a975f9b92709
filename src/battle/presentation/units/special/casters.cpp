/*
 * Turns the attacks, interruptions and deaths of five casters into animation, effects and sound.
 * The attack index picks the move: SecondsUntilDamage gives its wind-up, AttackStarted begins it,
 * and FireAttack shows it taking effect. Effects that travel or grow run as coroutines, which
 * advance by the game step and wait for the next frame. Members hold those coroutines or their
 * effects, so that a new attack, an interruption or a death can end them. Durations and radii in
 * the stats are thousandths of a second or unit, and unit stats of an unexpected type lead to a
 * fallback.
 */
#include "battle/presentation/units/special/casters.h"

#include <cmath>

#include "app/battle_positions.h"
#include "art/effects/hits.h"
#include "art/models.h"
#include "art/shots/flight.h"
#include "battle/presentation/lines/targeted_line_renderer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/titans/fire_elemental.h"
#include "battle/titans/healer.h"
#include "battle/titans/mana_troll.h"
#include "battle/titans/martyr.h"
#include "battle/titans/warlock.h"
#include "engine/geometry/chance.h"
#include "engine/object/engine.h"

using namespace art::effects;

// ---- Healer

void HealerUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  const auto* stat = dynamic_cast<const HealerStat*>(unit->unitStats().titanStat);
  // Without a HealerStat there are no beams, and then any attack index counts as the healer's own
  // strike.
  healBeams.resize(stat ? size_t(stat->healTargetCount) : 0);
  for (HealBeam& beam : healBeams) {
    beam.line = object.Make(BuildTargetedLine, Vec3{}, light::Mint, 0.26f);
    beam.line->lineLifeTime = 0;
    beam.line->lineRenderer->dash = 0.7f, beam.line->scrollSpeed = 6, beam.line->randomScrollTimeFirstStart = true;
  }
}

// There is one attack index for each healed ally, and a last one for the healer's own strike.
void HealerUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  // With three beams, indices 0 to 2 heal and 3 is the strike, which the base class knows as
  // attack 0. A negative index becomes huge in the cast and is taken for a strike as well.
  if (size_t(attackIndex) >= healBeams.size()) {
    ClearHealBeams();
    return UnitVisualizer::AttackStarted(0, otherUnit);
  }
  // The heals of one attack share a single animation and sound, so only the first index starts
  // them.
  if (attackIndex > 0) return;
  modelAnimator->SetTruth("Healing", true);
  // The base method is not called for a heal, so these flags must be set here.
  playingIdle = playingRun = false, isAttacking = true;
  PlayAttackAudio(-1);
}

// Ignores the index and asks for the timing of the last one, so heals and strike share it. With
// three beams that is index 3.
float HealerUnitVisualizer::SecondsUntilDamage(int) const {
  return UnitVisualizer::SecondsUntilDamage(int(healBeams.size()));
}

void HealerUnitVisualizer::AnimateRun() {
  // In the simulation, it may still walk as it begins, and a healer that waits walks to where it stands.
  if (IsStriking() || unit->SeekPoint == unit->Position) return;
  // Reached only when the healer really walks off. The beams go first, which also resets "Healing"
  // before the run animation begins.
  ClearHealBeams();
  UnitVisualizer::AnimateRun();
}

void HealerUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  if (size_t(attackIndex) >= healBeams.size()) return ShowBlow(otherUnit);
  ISceneUnitVisualizer* other = SceneOf(otherUnit);
  if (!other) return;
  // The beam belongs to the index, not to the ally. If it is still active from the previous heal,
  // it gets a new target and its clock restarts, but it is not played again.
  HealBeam& beam = healBeams[size_t(attackIndex)];
  const auto* healed = dynamic_cast<const UnitVisualizer*>(otherUnit);
  // If this stays null, the next EachFrame finds no ally in need and turns the beam off again.
  beam.targetUnit = healed ? healed->unit : nullptr;
  beam.timeSinceActivation = 0;
  beam.line->target = other->effectParentTransform();
  if (!beam.active) beam.line->Play();
  beam.active = true;
  // One glow serves all beams. It is made with the first and ended in DeactivateHealBeam with the
  // last.
  if (!healEffect) healEffect = Carry(Feat::HealGlow, {}, {.radius = 1.6f});
  // An ally of radius 0.75 gets size 1; one of radius 3 would get 4 and is held at 2.5.
  const float size = std::min(2.5f, other->unitRadius() / 0.75f);
  Show(Lane(), Burst::Healed, other->transform().position, other->teamSide() ? 0 : 1, size);
}

void HealerUnitVisualizer::EachFrame() {
  UnitVisualizer::EachFrame();
  if (!unit || !unit->Alive) return;
  const std::vector<UnitNumbers::Attack>& attacks = unit->numbers.attacks;
  // A beam outlives its last heal by at most one and a half attack durations: 2000 ms give 3
  // seconds. This leaves time for the next heal to renew it without a gap.
  const float limit = attacks.empty() ? 1.5f : 1.5f * float(int(attacks[0].duration)) / 1000;
  // Life is counted in thousandths, so 1000 is full health. During a strike even a fully healed
  // ally keeps its beam; between strikes the beam ends as soon as the ally is full.
  const auto needsMore = [&](const battle::Unit* ally) {
    return ally && ally->Alive && (IsStriking() || ally->unitLife->currentLifeFraction() < 1000);
  };
  // The clock is advanced inside the condition and comes first in it, so it runs in every frame in
  // which the beam is active. Moving it behind another test could skip a step.
  for (HealBeam& beam : healBeams)
    if (beam.active &&
        ((beam.timeSinceActivation += Time().gameStep) > limit || !needsMore(beam.targetUnit) || !beam.line->target))
      DeactivateHealBeam(beam);
}

void HealerUnitVisualizer::EachFrameLate() {
  constexpr Vec3 Balm{1.24f, 1.64f, 0.48f};  // the drop on the healer's staff
  for (HealBeam& beam : healBeams)
    if (beam.active) HoldBeam(*beam.line, Right(Role::Grip), Balm);
}

void HealerUnitVisualizer::DeactivateHealBeam(HealBeam& beam) {
  // Must be cleared before the search below, or this beam would find itself still active and the
  // glow would stay on.
  beam.active = false;
  beam.targetUnit = nullptr;
  beam.line->Stop();
  // While another beam is active, the shared glow and the healing animation go on.
  if (std::any_of(healBeams.begin(), healBeams.end(), [](const HealBeam& other) { return other.active; })) return;
  End(healEffect);
  modelAnimator->SetTruth("Healing", false);
}

void HealerUnitVisualizer::ClearHealBeams() {
  for (HealBeam& beam : healBeams)
    if (beam.active) DeactivateHealBeam(beam);
  // Needed even if no beam was active: AttackStarted sets "Healing" before FireAttack activates
  // the first beam, and the attack may be broken off in between.
  modelAnimator->SetTruth("Healing", false);
}

void HealerUnitVisualizer::RunDeathSequence() {
  ClearHealBeams();
  UnitVisualizer::RunDeathSequence();
}

// ---- Martyr

void MartyrUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  // Bell and spears follow events of the animation, not FireAttack, so they keep in step with what
  // the model does.
  modelAnimator->When("RingBell", [this] { Leave(Feat::Bell, Middle(), 3); });
  modelAnimator->When("DropSpears", [this] { Leave(Feat::Spears, place.position, ReachOf("healRadius")); });
}

void MartyrUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  AnimateAttack(attackIndex, otherUnit);
  // The heal does not play its sound at once like the other moves; it shows a small wave now and
  // is heard 1.5 seconds later.
  if (attackIndex != Heal) return PlayAttackAudio(attackIndex);
  Leave(Feat::BlowWave, place.position, 3);
  After(1.5, [this] { PlayAttackAudio(Heal); });
}

// Only the heal has a wind-up of its own in the stats. Other moves, and a unit without MartyrStat,
// use the base timing.
float MartyrUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const MartyrStat*>(unit->unitStats().titanStat);
  return attackIndex == Heal && stat ? SecondsFromReport(stat->healWindupDuration)
                                     : UnitVisualizer::SecondsUntilDamage(attackIndex);
}

void MartyrUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  // Heal and Damage cover the same healRadius and differ only in the kind of wave; the two
  // ordinary strikes show a blow on their target.
  if (attackIndex == Heal)
    Leave(Feat::HealWave, place.position, ReachOf("healRadius"));
  else if (attackIndex == Damage)
    Leave(Feat::BlowWave, place.position, ReachOf("healRadius"));
  else
    ShowBlow(otherUnit);
  ShakeForAttack(attackIndex);
}

void MartyrUnitVisualizer::RunDeathSequence() { Start(FadeWhereItFell(1)); }

// ---- Warlock

void WarlockUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  // Index 0 is the ordinary attack and the spells begin at 1, so index 2 becomes spell 1, the
  // lightning row in SummonMove.
  if (const auto* attack = dynamic_cast<const WarlockAttack*>(unit->unitAttack); attack && attackIndex > 0) {
    // There is one handle and one shot for all spells, so a spell still under way must end before
    // the next takes its place.
    StopSummonMove();
    summonMove =
        Start(SummonMove(attackIndex - 1, SecondsUntilDamage(attackIndex), ToVector3(attack->nextSpellPosition)));
  }
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
}

// All spells share the second attack's timing.
float WarlockUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  // Spell indices 2 and 3 become 1, while the ordinary attack keeps its own timing at 0.
  return UnitVisualizer::SecondsUntilDamage(std::min(attackIndex, 1));
}

Routine WarlockUnitVisualizer::SummonMove(int spell, float castTime, Vec3 endPoint) {
  constexpr float launchTimePercent = 0.4f;
  co_await Seconds(castTime * launchTimePercent);
  constexpr struct {  // fire, lightning, wind
    Burst launch;
    const char* shot;
    Feat impact;
    const char* radius;
  } summons[] = {{Burst::FireHit, "FireElemental", Feat::Eruption, "fireballRadius"},
                 {Burst::MagicHit, "Warlock", Feat::ManaWave, "lightningRadius"},
                 {Burst::FrostHit, "WindElemental", Feat::SpiritWave, "repulsionRadius"}};
  const auto& summoned = summons[std::clamp(spell, 0, 2)];
  const Vec3 start = LaunchPoint(0);
  Show(Lane(), summoned.launch, start, Side(), 0.8f);
  summonEffectMove = art::StartShot(Lane(), summoned.shot, start, Side(), 1.5f);
  Play3D("summonLaunchAudioClips", spell);
  const float flight = castTime * (1 - launchTimePercent);
  // The arc adds 8 * part * (1 - part) to the straight line: nothing at both ends and 2 units
  // halfway. The loop also ends early if the shot disappears.
  for (float progress = 0; progress <= flight && summonEffectMove;) {
    progress += Time().gameStep;
    const float part = Portion(progress, flight);
    summonEffectMove->position = Mix(start, endPoint, part) + Vec3{0, 8 * part * (1 - part), 0};
    co_await NextFrame();
  }
  StopSummonMove();
  Leave(summoned.impact, endPoint, ReachOf(summoned.radius));
}

// Used by a new spell, an interruption, death and the end of the flight. Before the launch there
// is no shot yet, hence the check; clearing the reference keeps a second call from ending the same
// shot twice.
void WarlockUnitVisualizer::StopSummonMove() {
  summonMove.Stop();
  if (summonEffectMove) art::EndShot(summonEffectMove);
  summonEffectMove = {};
}

void WarlockUnitVisualizer::AttackInterrupted(int) { StopSummonMove(); }

void WarlockUnitVisualizer::RunDeathSequence() {
  StopSummonMove();
  UnitVisualizer::RunDeathSequence();
}

// ---- Mana troll

void ManaTrollCrystalVisualizer::ConsumeCrystal() {
  // Hides the crystal but does not remove it, so that its trail can run out and the burst can
  // play. Fly destroys it afterwards.
  mesh->shown = trail->emitting = false;
  trail->widthFactor *= place.scale.x;
  particles->Stop();
  consumeParticles->Play();
}

// Carries the crystal to the ally in 0.4 seconds, on an arc that is 10 * 0.25 = 2.5 units high
// halfway.
Routine ManaTrollCrystalVisualizer::Fly(Ref<Place> ally) {
  constexpr float Flight = 0.4f, Arc = 10, Lingers = 0.6f;
  const Vec3 start = place.position;
  Vec3 end = start;
  for (float progress = 0; progress <= Flight;) {
    progress += Time().gameStep;
    const float part = Portion(progress, Flight);
    // Follows an ally that moves. If the ally disappears, the crystal flies on to the last
    // position seen.
    if (ally) end = ally->WorldPosition();
    place.position = Mix(start, end, part) + Vec3{0, Arc * part * (1 - part), 0};
    co_await NextFrame();
  }
  ConsumeCrystal();
  // Long enough for what remains visible: the trail lasts 0.25 seconds and the sparks at most
  // 0.35.
  object.DestroyAfter(Lingers);
}

static Ref<ManaTrollCrystalVisualizer> BuildCrystal(Site lane, Vec3 at, float size) {
  auto crystal = lane.AddPlace<ManaTrollCrystalVisualizer>("Crystal", {at, {}, Vec3{1, 1, 1} * size});
  crystal->mesh = crystal.AddComponent<Figure>(art::ModelOf("Mana drop"));
  crystal->mesh->castsShadow = false;
  crystal->trail = crystal.AddComponent<Trail>();
  crystal->trail->seconds = 0.25f, crystal->trail->startWidth = 0.6f, crystal->trail->endWidth = 0;
  crystal->trail->colors = Gradient(light::Mana, light::Mana.WithAlpha(0)), crystal->trail->material.glow = 0.3f;
  const Emission glint{.loops = true,
                       .rate = 30,
                       .life = {0.2f, 0.35f},
                       .speed = {0.3f, 1},
                       .size = {0.25f, 0.45f},
                       .color = light::Mana,
                       .sizes = Curve::Line(1, 0),
                       .look = Emission::Look::Spark};
  crystal->particles = crystal.AddPlace<Particles>("Glint", {}, glint);
  Emission burst = glint;
  // A copy of the glint that gives 9 faster sparks at once instead of a steady stream, and waits
  // until ConsumeCrystal plays it.
  burst.loops = burst.playsWhenActivated = false, burst.rate = 0, burst.burst = 9, burst.speed = {3, 6};
  crystal->consumeParticles = crystal.AddPlace<Particles>("Spent", {}, burst);
  return crystal;
}

// One for each ally that has just been crystallised.
void ManaTrollUnitVisualizer::SendCrystals() {
  constexpr size_t Most = 8;
  const auto* stat = dynamic_cast<const ManaTrollStat*>(unit->unitStats().titanStat);
  size_t sent = 0;
  for (battle::Unit* ally : unit->context->unitTracker->activePlayerUnits[unit->playerIndex()]) {
    ISceneUnitVisualizer* scene = SceneOf(ally->unitVisualizer);
    const auto* shell = ally->GetUnitEffect<battle::ProtectionUnitEffect>();
    // A shell counts as new only while it has at least its full duration left: with 5000 ms, one
    // at 4900 is skipped. The counter comes last in the chain, so only allies that pass the other
    // tests use up one of the eight crystals.
    if (!scene || !shell || shell->effectId != UnitEffectId::Crystallize || !stat ||
        shell->millisecondsTillEffectExpires < stat->crystallizeEffectDuration || ++sent > Most)
      continue;
    const Vec3 back = teamRenderer->PointOn(Role::Trunk, {chance.Real(-0.4f, 0.4f), 2, -0.6f});
    Lane().Make(BuildCrystal, back, 1.4f)->FlyTo(scene->effectParentTransform());
  }
}

void ManaTrollUnitVisualizer::AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) {
  // The storm starts with the attack itself, which fits the delay of 0 that SecondsUntilDamage
  // reports for it.
  if (const auto* stat = dynamic_cast<const ManaTrollStat*>(unit->unitStats().titanStat); stat && attackIndex == Storm)
    Start(ExpandStorm(float(stat->stormDamageDuration) / 1000));
  UnitVisualizer::AttackStarted(attackIndex, otherUnit);
}

float ManaTrollUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const ManaTrollStat*>(unit->unitStats().titanStat);
  if (attackIndex == Crystallize && stat) return SecondsFromReport(stat->crystallizeWarmupDuration);
  return attackIndex == Storm ? 0 : UnitVisualizer::SecondsUntilDamage(attackIndex);
}

void ManaTrollUnitVisualizer::AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AttackHitTarget(attackIndex, otherUnit);
  ISceneUnitVisualizer* other = SceneOf(otherUnit);
  if (attackIndex == Crystallize) return PlayAttackAudio(3);
  if (attackIndex == Punch) {
    // The length of the punch's line sets how far the shock travels; without such a stat it is 6
    // units.
    const auto* line = dynamic_cast<const LineExtraSplashDamageStat*>(unit->unitStats().damageStat);
    const float length = line ? float(line->lineLength) / 1000 : 6;
    // The coroutine works on the shared punchEffect. If the earlier one kept running, it would
    // move the new shock and end it too soon.
    punchEffectMoveSequence.Stop();
    End(punchEffect);
    // The shock runs straight ahead for the full length, whether or not there is a target. The
    // target only decides where the final wave appears.
    punchEffectMoveSequence =
        Start(MovePunchEffect(place.position + place.Ahead() * length,
                              other ? Ref<Place>(other->transform()) : Ref<Place>(), other ? other->unitRadius() : 0));
  }
  const auto* stat = dynamic_cast<const ManaTrollStat*>(unit->unitStats().titanStat);
  if (attackIndex == Storm && other && stat)
    StartFeat(Lane(), Feat::ManaPatch, other->transform().position, Side(),
              {.radius = float(stat->manaPatchRadius) / 1000, .seconds = float(stat->manaPatchDuration) / 1000});
}

// The storm only shakes here, as ExpandStorm already shows it.
void ManaTrollUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer*) {
  if (attackIndex == Crystallize)
    Leave(Feat::ManaWave, place.position, ReachOf("secondarySplashRadius")), SendCrystals();
  if (attackIndex == Punch) Leave(Feat::BlowWave, place.position + place.Ahead() * 1.5f, 1.6f);
  ShakeForAttack(attackIndex);
}

Routine ManaTrollUnitVisualizer::MovePunchEffect(Vec3 destination, Ref<Place> target, float targetRadius) {
  constexpr float moveDuration = 0.35f, jitterSpeed = 6, jitterMagnitude = 1.2f;
  const Vec3 start = place.position, way = destination - start;
  // The direction turned a quarter around the vertical axis, to sway along: a way of (0, 0, 6)
  // gives (1, 0, 0). The lower limit avoids a division by zero when start and destination
  // coincide.
  const Vec3 side = Vec3{way.z, 0, -way.x} * (1 / std::max(way.Length(), 0.01f));
  // Starts each punch at a random place in the noise, so that they do not all sway alike.
  const float r = chance.Real(-1000, 1000);
  punchEffect = StartFeat(Lane(), Feat::Shock, start, Side());
  for (float progress = 0; progress <= moveDuration;) {
    progress += Time().gameStep;
    const float t = Portion(progress, moveDuration), n = Noise({0, r + t * jitterSpeed});
    // The sway grows with t, so the shock leaves the troll exactly at its position. At t = 0.5 a
    // noise value of 0.75 moves it 0.5 * 0.5 * 1.2 = 0.3 aside.
    if (punchEffect)
      punchEffect->place.position = Mix(start, destination, t) + side * ((2 * n - 1) * t * jitterMagnitude);
    co_await NextFrame();
  }
  End(punchEffect);
  Vec3 impact = destination;
  if (target) {
    // Puts the wave at the target's edge on the troll's side: for a radius of 1, it is 1.15 from
    // the target's middle. If the target is gone, the wave stays at the end of the path.
    const Vec3 back = place.position - target->position;
    impact = target->position + back * ((targetRadius + 0.15f) / std::max(back.Length(), 0.01f));
  }
  Leave(Feat::ManaWave, impact, 1.8f);
}

// Grows at the same rate as the area that it damages.
Routine ManaTrollUnitVisualizer::ExpandStorm(float duration) {
  // This cast is unchecked. AttackStarted tests the type before it starts the coroutine, and any
  // other caller must do the same.
  const auto& stat = static_cast<const ManaTrollStat&>(*unit->unitStats().titanStat);
  // Only whole ticks count, and a tick duration of 0 gives none instead of a division by zero. For
  // 5 seconds and 400 ms that is 12; a start radius of 2000 and 250 per tick then grow from 2 to 5
  // units.
  const float ticks = stat.stormTickDuration > 0 ? std::floor(duration * 1000 / float(stat.stormTickDuration)) : 0;
  const float start = float(stat.stormStartRadius) / 1000, end = start + float(stat.stormRadiusPerTick) / 1000 * ticks;
  End(stormEffect);
  // The local reference ties this coroutine to its own storm. A later storm replaces the member,
  // and this one must not make that grow or end it.
  const Ref<Effect> storm = stormEffect = Carry(Feat::ManaStorm, {}, {.radius = start});
  for (float progress = 0; progress <= duration && storm;) {
    progress += Time().gameStep;
    storm->Reach(Mix(start, end, Portion(progress, duration)));
    co_await NextFrame();
  }
  if (storm) storm->End();
}

void ManaTrollUnitVisualizer::RunDeathSequence() {
  End(stormEffect);
  End(punchEffect);
  Start(FadeWhereItFell(1));
}

// ---- Fire elemental

namespace {

constexpr float FireballOffset = 4.6f, RingSeconds = 0.6f, RingTurn = 110;  // degrees per second

Emission Embers() {
  return {.loops = true,
          .rate = 14,
          .life = {0.35f, 0.6f},
          .speed = {0.2f, 0.7f},
          .size = {0.4f, 0.7f},
          .color = light::Fire,
          .sizes = Curve({{0, 1, 0, 0}, {1, 0, -1.5f, 0}}),
          .pull = {0, 2.5f, 0},
          .look = Emission::Look::Spark,
          .most = 10};
}

}  // namespace

void FireElementalFireballVisualizer::Reach(float open, float size) {
  // Moves the ball along its own forward axis only; the angle in the ring comes from the rotation
  // that SetRing gives the parent. Half open, it is 2.3 units out.
  fireballTrans->position = {0, 0, FireballOffset * open};
  fireballTrans->scale = {size, size, size};
  mainEffect->rateFactor = open;
}

void FireElementalUnitVisualizer::Init(battle::Unit& newUnit) {
  UnitVisualizer::Init(newUnit);
  // All fireballs hang from this one place, so turning or moving it carries the whole ring along.
  fireballRotator = object.Make([](Site site) { return Ref<Place>(site.AddPlace("Fireballs")); });
  AddFireball();
  sequences[0] = Start(FireballsReset());
}

void FireElementalUnitVisualizer::AddFireball() {
  fireballs.push_back(fireballRotator->Make([&](Site site) {
    auto fireball = site.AddPlace<FireElementalFireballVisualizer>("Fireball", {});
    const Rotation tailBehind = Rotation::About({0, 1, 0}, 90);
    auto ball = fireball.AddPlace<Figure>("Ball", {{}, tailBehind}, art::ModelOf("FireElemental ball"), Side());
    ball->castsShadow = false;
    teamColor->others.push_back(ball);
    fireball->fireballTrans = Ref<Place>(ball);
    fireball->mainEffect =
        fireball->fireballTrans->Make([](Site at) { return at.AddPlace<Particles>("Embers", {}, Embers()); });
    return Ref<FireElementalFireballVisualizer>(fireball);
  }));
}

// `open` is 0 when all fireballs are gathered at `middle`, and 1 when they are spread evenly around it.
void FireElementalUnitVisualizer::SetRing(float open, Vec3 middle) {
  fireballRotator->position = middle;
  for (size_t i = 0; i < fireballs.size(); ++i) {
    // The angles are worked out anew from the current count, so three balls stand at 0, 120 and
    // 240 degrees and a fourth makes them close up to 90.
    fireballs[i]->place.rotation = Rotation::About({0, 1, 0}, 360 * float(i) / float(fireballs.size()));
    // A ball grows from 0.4 when gathered to 1.1 when spread, and follows the vertical scale of
    // the unit's model.
    fireballs[i]->Reach(open, (0.4f + 0.7f * open) * sinkTransform->scale.y);
  }
}

// Turning is kept apart from the coroutines, so the ring goes on circling while they open or
// gather it. A full turn takes a little over three seconds.
void FireElementalUnitVisualizer::EachFrameLate() {
  if (fireballRotator && unit && unit->Alive && !AnimationPaused())
    fireballRotator->rotation = fireballRotator->rotation * Rotation::About({0, 1, 0}, RingTurn * Time().gameStep);
}

Routine FireElementalUnitVisualizer::FireballsReset() {
  const Vec3 root = RingRest();
  for (float progress = 0; progress <= RingSeconds;) {
    progress += Time().gameStep;
    const float c = Portion(progress, RingSeconds);
    // Spread and height grow together, from the unit's origin up to the resting place.
    SetRing(c, root * c);
    co_await NextFrame();
  }
  for (const auto& ball : fireballs) Show(Lane(), Burst::FireHit, ball->fireballTrans->WorldPosition(), Side(), 0.8f);
}

Routine FireElementalUnitVisualizer::FireballsAttack() {
  const float duration = std::max(SecondsUntilDamage(Lob), 0.1f);  // gathered by the time the shot leaves
  const Vec3 root = RingRest();
  for (float progress = 0; progress <= duration;) {
    progress += Time().gameStep;
    const float a = Portion(progress, duration);
    // LaunchPoint is in world space and the ring's middle is local to the unit, hence the inverse.
    // It is asked for in every frame because the unit may move meanwhile.
    SetRing(1 - a, Mix(root, place.Inverse(LaunchPoint(0)), a));
    co_await NextFrame();
  }
  co_await FireballsReset();
}

Routine FireElementalUnitVisualizer::FireballsLevelUp() {
  const Vec3 root = RingRest();
  for (float progress = 0; progress <= RingSeconds;) {
    progress += Time().gameStep;
    const float a = Portion(progress, RingSeconds);
    SetRing(1 - a, root * (1 - a));
    co_await NextFrame();
  }
  // Added while the ring is gathered, so the new ball appears among the others and the change of
  // spacing does not show.
  AddFireball();
  Play3D("powerUpClip");
  co_await FireballsReset();
}

void FireElementalUnitVisualizer::AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit) {
  UnitVisualizer::AnimateAttack(attackIndex, otherUnit);
  if (attackIndex != Lob && attackIndex != Empower) return;
  // Every sequence sets the same ring, so two at once would pull it back and forth.
  for (RoutineHandle& sequence : sequences) sequence.Stop();
  if (attackIndex == Empower) Show(Lane(), Burst::FireHit, Middle(), Side(), 3);
  // Slot 0 belongs to the opening from Init; Lob uses slot 1 and Empower slot 2.
  sequences[size_t(attackIndex) + 1] = Start(attackIndex == Lob ? FireballsAttack() : FireballsLevelUp());
}

float FireElementalUnitVisualizer::SecondsUntilDamage(int attackIndex) const {
  const auto* stat = dynamic_cast<const FireElementalStat*>(unit->unitStats().titanStat);
  if (attackIndex == Empower && stat) return SecondsFromReport(stat->eruptTimeTillDamage);
  return UnitVisualizer::SecondsUntilDamage(attackIndex);
}

void FireElementalUnitVisualizer::FireAttack(int attackIndex, IUnitVisualizer*) {
  if (attackIndex == Empower) Leave(Feat::Eruption, place.position, 4);
  ShakeForAttack(attackIndex);
}

void FireElementalUnitVisualizer::RunDeathSequence() {
  // A sequence left running would go on moving the ring and could still show bursts after death.
  for (RoutineHandle& sequence : sequences) sequence.Stop();
  fireballRotator->SetActive(false);
  Start(FadeWhereItFell(1));  // burns out and crumbles to ashes
}
