/*
 * Makes and drives the looks and sounds that unit effects give to a unit's body. Make picks a
 * class by effect id, fills in the common fields and calls Init, which in most classes starts the
 * look through Show. Ticks, simulation updates and frames then move it on until RemoveEffect ends
 * it. The base RemoveEffect marks the visualizer as removed, so overrides undo their own changes
 * before they call it. Souls are objects of their own in the lane, which their visualizer flies,
 * shrinks and destroys.
 */
#include "battle/presentation/effects/unit_effect_visualizers.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "art/effects/hits.h"
#include "art/models.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/units/unit_visual_helpers.h"
#include "battle/presentation/units/unit_visualizer.h"
#include "battle/spells/cards/frost_spells.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/effects/spawner_effects.h"
#include "battle/spells/effects/wisp_effect.h"
#include "engine/geometry/chance.h"
#include "engine/sound/speaker.h"

using art::effects::Burst, art::effects::State, art::effects::StateSettings;

core::Random UnitEffectVisualizer::chance;

namespace {

constexpr int64_t SmallSoul = 2000;  // in thousandths of mana
constexpr float SecondsToEnlarge = 1;
constexpr float ArrivalSlack = 0.25f;  // the picture lags slightly behind the simulation

// Takes the first aura with this id and turns thousandths into world units, so 3500 gives 3.5.
// Effects without an aura get the default reach of the settings.
float ReachOf(const battle::Unit& unit, UnitEffectId id) {
  for (const auto* aura : unit.GetUnitEffects<battle::AuraEffect>())
    if (aura->effectId == id) return float(aura->effectRadius) / 1000;
  return StateSettings().reach;
}

// The type matters as well as the id, since the time is read from a field of that effect class.
// Without a match the result is 0.
template <class Effect>
float SecondsLeft(const battle::Unit& unit, UnitEffectId id) {
  int64_t left = 0;  // if there are several, the last one counts
  for (const Effect* effect : unit.GetUnitEffects<Effect>())
    if (effect->effectId == id) left = effect->millisecondsTillEffectExpires;
  return float(left) / 1000;
}

// Wraps make_unique so that the functions for all classes have one signature, returning the base
// pointer, and fit into the table below.
template <class Made>
std::unique_ptr<UnitEffectVisualizer> New() {
  return std::make_unique<Made>();
}
// Effects that are not listed here only attach a look to the body.
constexpr struct {
  UnitEffectId id;
  std::unique_ptr<UnitEffectVisualizer> (*make)();
} Special[] = {{UnitEffectId::NinjaBlink, New<NinjaBlinkEffectVisualizer>},
               {UnitEffectId::SpawnAndDie, New<SpawnUnitAndDieVisualizer>},
               {UnitEffectId::Wisp, New<WispUnitEffectVisualizer>},
               {UnitEffectId::Grow, New<GrowEffectVisualizer>},
               {UnitEffectId::Haste, New<HasteEffectVisualizer>},
               {UnitEffectId::Petrify, New<PetrifyUnitEffectVisualizer>},
               {UnitEffectId::BoarTowerBurn, New<TowerBurnVisualizer>},
               {UnitEffectId::Blizzard, New<BlizzardUnitEffectVisualizer>},
               {UnitEffectId::PortalSpawn, New<PortalUnitEffectVisualizer>},
               {UnitEffectId::HarbingerObelisk, New<ConsumeSoulsEffectVisualizer>},
               {UnitEffectId::SoulDrainRadius, New<ConsumeSoulsEffectVisualizer>},
               {UnitEffectId::Repulsion, New<RepulsionUnitEffectVisualizer>}};

}  // namespace

// Returns null if the unit has no visualizer, no scene visualizer or no body, so callers must
// expect that.
std::unique_ptr<UnitEffectVisualizer> UnitEffectVisualizer::Make(UnitEffectId id, battle::Unit& unit) {
  if (!unit.unitVisualizer) return nullptr;
  ISceneUnitVisualizer* scene = SceneOf(unit.unitVisualizer);
  const Ref<Figure> body = scene ? scene->unitTeamRenderer() : Ref<Figure>();
  if (!body) return nullptr;
  std::unique_ptr<UnitEffectVisualizer> made;
  for (const auto& special : Special)
    if (special.id == id) made = special.make();
  // The table goes first, so a listed effect keeps its own class on a building too.
  if (!made) made = IsBuilding(unit) ? New<UnitEffectVisualizerBuilding>() : New<UnitEffectVisualizer>();
  // Init reads these fields to start the look, so they must be set before it is called.
  made->id = id;
  made->body = body, made->shakeTransform = scene->shakeTransform();
  made->teamSide = scene->teamSide();
  made->Init(unit);
  return made;
}

void UnitEffectVisualizer::Init(battle::Unit& unit) { Show({.reach = ReachOf(unit, id)}); }

// Also plays the start sound, so a class that calls this later than in Init delays both together.
void UnitEffectVisualizer::Show(const StateSettings& settings) {
  effect = art::effects::StartState(body, id, ArtSide(teamSide), settings);
  PlayClip("");
}

// The name is "State ", the effect's name and the part: nothing for the start, " end" for the
// removal. An effect without a sound of that name stays silent.
void UnitEffectVisualizer::PlayClip(const char* part) {
  if (!body || !TolvarkCameraControl::IsSeen(*body)) return;
  Sounds& sounds = body->engine.Use<Sounds>();
  if (!sounds.IsOpen()) return;
  const std::string name = "State " + std::string(NameOf(id)) + part;
  if (const SoundRef sound = art::SoundNamed(name)) sounds.PlayAt(body->place.WorldPosition(), sound);
}

void UnitEffectVisualizer::TickEffect() {
  if (effect) effect->Tick();
}

// A second call does nothing, so the end sound and the end of the look come once.
void UnitEffectVisualizer::RemoveEffect() {
  if (Removed()) return;
  MarkRemoved();
  PlayClip(" end");
  if (effect) effect->End();
}

// The factor is the growth in thousandths on top of the normal size: 500 makes the unit 1.5 times
// as large. A resizer left from an earlier growth is used again, so that two of them never work on
// the same visual.
void GrowEffectVisualizer::StartEnlargeVisualizer(int64_t growFactor, battle::Unit& unit) {
  Show();
  Place& visual = SceneOf(unit.unitVisualizer)->transform();
  Ref<UnitResizer> resizer = visual.Find<UnitResizer>();
  if (!resizer) resizer = visual.AddComponent<UnitResizer>();
  resizer->StartEnlargeVisualizer(visual, SecondsToEnlarge, 1 + float(growFactor) / 1000);
}
// Starts the shrinking but leaves the effect in place; EachFrame removes it when the second is
// over.
void GrowEffectVisualizer::ShrinkVisualizer(battle::Unit& unit) {
  ISceneUnitVisualizer* scene = body ? SceneOf(unit.unitVisualizer) : nullptr;
  // With no picture left to shrink there is nothing to wait for.
  if (!scene) return RemoveEffect();
  if (const Ref<UnitResizer> resizer = scene->transform().Find<UnitResizer>())
    resizer->ShrinkVisualizer(SecondsToEnlarge);
  art::effects::StartOnUnit(
      body, ArtSide(teamSide),
      [](art::effects::Effect& falls) {
        falls.object.name = "Grow end";
        art::effects::Chips(falls, 0, 8, "Leaf", 6, 1.2f, {0, 2, 0});
      },
      1);
  untilSmall = SecondsToEnlarge;
}
// A negative value means that no shrinking is under way. The countdown is tested before it is
// lowered, so it passes below 0 once and removes the effect once.
void GrowEffectVisualizer::EachFrame(const Clock& time) {
  if (untilSmall >= 0 && (untilSmall -= time.gameStep) < 0) RemoveEffect();
}

// The look belongs to the body and outlives the single haste effects. Time runs off only while no
// source is left, because the tests before it end the condition early.
void HasteLook::EachFrame() {
  if (sources > 0 || !effect || (secondsLeft -= Time().gameStep) > 0) return;
  effect->End();
  effect = {};
}

void HasteEffectVisualizer::Init(battle::Unit& hasted) {
  unit = &hasted;
  look = body->object.Find<HasteLook>();
  if (!look) look = body->object.AddComponent<HasteLook>();
  // Show fills this visualizer's own effect, which is then handed to the common look. While that
  // look lasts, a further source starts neither a second one nor its sound.
  if (!look->effect) Show(), look->effect = effect;
  ++look->sources;
}
void HasteEffectVisualizer::RemoveEffect() {
  constexpr float BetweenPulses = 0.6f;  // of an aura, in seconds; slightly more than the actual pause
  if (Removed()) return;
  MarkRemoved();
  // A living unit keeps the look for 0.6 seconds, so the next pulse of an aura finds it still
  // there and it doesn't flicker. For a dead unit the time is 0 and the look ends in its next
  // frame.
  if (look) --look->sources, look->secondsLeft = unit->Alive ? BetweenPulses : 0;
}

// ---- Stone, ice, storm

void PetrifyUnitEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  // The time left on the stun is read once, here; it sets how long the shaking takes to reach full
  // strength.
  shakeDuration = SecondsLeft<battle::StunEffect>(unit, id);
}
// Replaces the last offset instead of adding to it: going from 0.02 to 0.05 moves the body by
// 0.03. Movement that other code gives the same transform is kept.
void PetrifyUnitEffectVisualizer::ShakeBy(Vec3 offset) {
  if (shakeTransform) shakeTransform->position += offset - std::exchange(shaken, offset);
}
void PetrifyUnitEffectVisualizer::EachFrame(const Clock& time) {
  constexpr float MaxShakeMagnitude = 0.06f;
  if (shakeDuration <= 0) return;
  elapsedTime += time.gameStep;
  // The shaking grows with time: one second into a stun of two, its strength is 0.03.
  ShakeBy(InSphere(chance) * (MaxShakeMagnitude * Portion(elapsedTime, shakeDuration)));
}
void PetrifyUnitEffectVisualizer::RemoveEffect() {
  // A zero offset takes back the last shake, so the body ends where it would be without it.
  if (!Removed()) ShakeBy({});
  UnitEffectVisualizer::RemoveEffect();
}

void BlizzardUnitEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  blizzardEffect = unit.GetUnitEffect<battle::BlizzardEffect>();
}
void BlizzardUnitEffectVisualizer::TickEffect() {  // runs in every simulation step: too often to show a pulse
  // The result is kept in a flag, so RemoveEffect can use it without touching the simulation's
  // effect again.
  slowedToTheLimit = blizzardEffect && blizzardEffect->accumulatedMoveSpeedMultiplier >=
                                           blizzardEffect->blizzardStats.maxMoveSpeedMultiplierDecrease;
}
// The burst of frost is shown only if the slowing had reached its limit at the last tick and the
// body can be seen.
void BlizzardUnitEffectVisualizer::RemoveEffect() {
  if (!Removed() && slowedToTheLimit && body && TolvarkCameraControl::IsSeen(*body))
    art::effects::Show(body->object.Root(), Burst::FrostHit, body->place.WorldPosition(), ArtSide(teamSide), 1.4f);
  UnitEffectVisualizer::RemoveEffect();
}

// The bolt is placed under the effect, so the base Init must have started that first.
void RepulsionUnitEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  prevPosition = body->place.WorldPosition();
  lineRenderer = effect->place.Make([](Site site) { return Ref<Beam>(site.AddPlace<Beam>("Bolt", {})); });
  lineRenderer->colors = Gradient({0.86f, 0.95f, 1, 1}, {0.70f, 0.78f, 0.92f, 0}), lineRenderer->material.glow = 0.9f;
  lineRenderer->startWidth = 0.3f, lineRenderer->endWidth = 0.1f;
}
void RepulsionUnitEffectVisualizer::EachFrame(const Clock& time) {
  constexpr float LightningDistance = 2.2f, Height = 0.9f;
  if (!body || !lineRenderer) return;
  const Vec3 now = body->place.WorldPosition(), moved = now - prevPosition, middle = now + Vec3{0, Height, 0};
  // Updated before the cooldown can return, so that the movement is that of a single frame.
  prevPosition = now;
  repositionCooldown -= time.gameStep;
  // The first frame gives the beam both its points, which the lines below then index.
  if (lineRenderer->points.size() < 2) lineRenderer->points = {middle, middle};
  lineRenderer->points[0] = middle;
  if (repositionCooldown > 0) return;
  repositionCooldown = chance.Real(0.06f, 0.16f);
  const float way = moved.Length();
  // Stretches the movement of this frame to a fixed length: a step of 0.05 is multiplied by 44 to
  // give 2.2. A unit that stands still gets a bolt of no length, which also avoids dividing by 0.
  // Between these moments the far end stays where it is while the near end follows the body.
  lineRenderer->points[1] = way > 0 ? middle + moved * (LightningDistance / way) : middle;
}
void RepulsionUnitEffectVisualizer::RemoveEffect() {
  if (lineRenderer) lineRenderer->object.Destroy();
  UnitEffectVisualizer::RemoveEffect();
}

// ---- Units that appear and disappear

void SpawnUnitAndDieVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  // For a unit with another kind of stat, the time keeps its initial value.
  if (const auto* stat = dynamic_cast<const battle::TitanUnitSpawnStat*>(unit.unitStats().titanStat))
    spawnInMilliseconds = stat->spawnInMilliseconds;
  ISceneUnitVisualizer& scene = *SceneOf(unit.unitVisualizer);
  // The model's height is in its own units; at 2 and a scale of 1.5, the effects spread over 3.
  const float height = body->model->height * body->place.World().scale.y;
  countDownEffect = scene.transform().Make(BuildCountdown, shakeTransform, scene.unitRadius(), height,
                                           art::effects::light::Souls[ArtSide(teamSide)]);
  // Building the countdown doesn't start it; without this call its updates would be ignored.
  countDownEffect->Init();
}
void SpawnUnitAndDieVisualizer::UpdateEffect(battle::Unit& unit, int64_t accumulatedMilliseconds) {
  if (countDownEffect)
    countDownEffect->UpdateCountDown(Portion(float(accumulatedMilliseconds), float(spawnInMilliseconds)));
  constexpr int64_t ClimbLasts = 800;
  // With a spawn time of 5000 the animation starts at 4200. The flag is exchanged only once that
  // time is reached, so early calls don't use it up and later ones don't trigger it again.
  if (accumulatedMilliseconds < spawnInMilliseconds - ClimbLasts || std::exchange(climbsOut, true)) return;
  if (auto* visual = dynamic_cast<UnitVisualizer*>(unit.unitVisualizer)) visual->modelAnimator->SetTrigger("Spawn");
}
void SpawnUnitAndDieVisualizer::RemoveEffect() {
  // Ends the shaking and puts the body back, which the base class knows nothing about.
  if (!Removed() && countDownEffect) countDownEffect->End();
  UnitEffectVisualizer::RemoveEffect();
}

void WispUnitEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  if (const auto* wisp = unit.GetUnitEffect<battle::WispEffect>()) shakeDuration = wisp->wispDuration;
  // A random place in the noise, so that several wisps don't sway in step.
  randomStart = chance.Real(-1000, 1000);
  if (effect) rest = effect->place.position;
}
void WispUnitEffectVisualizer::EachFrame(const Clock& time) {
  constexpr float ShakeMagnitude = 0.9f, ShakesASecond = 0.8f;
  if (!effect || shakeDuration <= 0) return;
  // Past the end the effect is held at its resting place, whatever offset the last step left.
  if (progress >= shakeDuration) return void(effect->place.position = rest);
  progress += time.gameStep;
  const float part = Portion(progress, shakeDuration), s = randomStart + progress * ShakesASecond;
  // Full strength is reached after an eighth of the time and fades in the last eighth: for 8
  // seconds, it holds from second 1 to second 7.
  const float strength = ShakeMagnitude * std::min({part * 8, (1 - part) * 8, 1.0f});  // fades in and out
  // The noise is doubled and lowered by 1 for the two ground directions, but used as it is for the
  // height.
  const Vec3 way{2 * Noise({0, s}) - 1, Noise({s, 0}), 2 * Noise({s, s}) - 1};
  effect->place.position = rest + way * strength;
}

void UnitEffectVisualizerBuilding::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  constexpr float NonKingdomTowerScale = 0.6f;
  const battle::LifeStat& life = *unit.unitStats().lifeStat;
  // Gives 4 for a castle, 2.5 for a tower and 1.5 for other buildings. The castle is tested first,
  // so it gets its own size even if it also counts as a tower.
  size = life.isCastle ? 4.0f : life.isTower ? 2.5f : 2.5f * NonKingdomTowerScale;
}
// The closing ripple and sparks are placed where the effect is, so they must start before the base
// class ends it.
void UnitEffectVisualizerBuilding::RemoveEffect() {
  if (!Removed() && effect)
    art::effects::StartAt(body->object.Root(), effect->place.WorldPosition(), ArtSide(teamSide),
                          [this](art::effects::Effect& end) {
                            end.object.name = std::string(NameOf(id)) + " end";
                            art::effects::Ripple(end, 0, art::effects::light::Brass, size);
                            art::effects::Sparks(end, 0, 8, art::effects::light::Brass, 3 * size, 0.4f);
                          });
  UnitEffectVisualizer::RemoveEffect();
}

// The look starts with a tick. Once there is an effect, further ticks do nothing, and the test for
// removal keeps a late tick from starting it again.
void TowerBurnVisualizer::TickEffect() {
  if (!effect && !Removed()) UnitEffectVisualizerBuilding::Init(*unit);
}

// Only notes where the jump begins and leaves a puff there. The look itself waits for EachFrame,
// which needs the position after the jump.
void NinjaBlinkEffectVisualizer::Init(battle::Unit& jumper) {
  unit = &jumper, departure = ToVector3(jumper.Position);
  if (const auto* stat = dynamic_cast<const battle::BlinkMovementStat*>(jumper.unitStats().movementStat))
    damageImmuneDuration = float(stat->damageImmuneDuration) / 1000;
  art::effects::StartAt(body->object.Root(), departure, ArtSide(teamSide), [](art::effects::Effect& gone) {
    gone.object.name = "NinjaBlink start";
    art::effects::Puffs(gone, 0, 6, 0.9f, "Soot", {0, 0.7f, 0});
  });
}
void NinjaBlinkEffectVisualizer::EachFrame(const Clock&) {
  // The start is given relative to the landing point: a jump from z 10 to z 14 gives -4.
  if (body) Show({.from = departure - ToVector3(unit->Position), .immune = damageImmuneDuration});
  // The base RemoveEffect returns at once from now on, so it can't cut the look short or play an
  // end sound.
  MarkRemoved();  // the look ends by itself
}

void PortalUnitEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  riseDuration = SecondsLeft<battle::PortalSpawnRiseEffect>(unit, id);
  if (!shakeTransform) return;
  if (auto* visual = dynamic_cast<UnitVisualizer*>(unit.unitVisualizer))
    visual->arrival = UnitVisualizer::Arrival::IsThere;
  startPosition = shakeTransform->position;
  // Deep enough to hide the whole body even if it stands above the ground: 2 high at a scale of
  // 1.5 and standing at 0.5, it sinks by 3.5.
  const float depth = body->model->height * body->place.World().scale.y + body->place.WorldPosition().y;
  undergroundPosition = startPosition - Vec3{0, depth, 0};
  // Lowered right away, so the unit isn't seen standing there before it rises.
  shakeTransform->position = undergroundPosition;
}
void PortalUnitEffectVisualizer::TickEffect() {
  UnitEffectVisualizer::TickEffect();
  // The first tick sets off the rise; until then the body waits below.
  rising = true;
}
void PortalUnitEffectVisualizer::EachFrame(const Clock& time) {
  if (!shakeTransform) return;
  if (rising) {
    progress += time.gameStep;
    shakeTransform->position = Mix(undergroundPosition, startPosition, Portion(progress, riseDuration));
  }
  if (effect)  // its ripples stay on the ground
    effect->place.position.y = (startPosition - shakeTransform->position).y / shakeTransform->scale.y;
}
void PortalUnitEffectVisualizer::RemoveEffect() {
  // If the effect is removed halfway through the rise, the unit must not stay stuck in the ground.
  if (!Removed() && shakeTransform) shakeTransform->position = startPosition;
  UnitEffectVisualizer::RemoveEffect();
}

// ---- Souls

ConsumableSoulVisualizer::ConsumableSoulVisualizer(Object& lane, int side, const battle::ConsumableSoul& of,
                                                   Vec3 target)
    : startPosition(ToVector3(of.startPosition)),
      startingManaValue(of.currentManaValue),
      side(side),
      moveDuration(float(of.moveRemaining) / 1000),
      moveTimeRemaining(moveDuration),
      startingSize(of.currentManaValue <= SmallSoul ? 1.1f : 1.9f) {
  core::Random chance;
  // Souls from nearby spiral, distant ones fly straight.
  const float away = Portion((target - startPosition).Length(), 14);
  // The curl's largest width shrinks with distance: up to 2.4 close by, 1.35 at 7 units, and 0.3
  // from 14 on.
  spin = chance.Real(0, Mix(2.4f, 0.3f, away));
  if (chance.Whole(0, 2) == 0) spin = -spin;
  // Made in the lane and not under the unit, so the soul doesn't move along with its collector;
  // End has to destroy it.
  soul = lane.Make([&](Site site) {
    auto made =
        site.AddPlace<Figure>("Soul", {startPosition, {}, Vec3{1, 1, 1} * startingSize}, art::ModelOf("Soul"), side);
    made->castsShadow = false, made->material.glow = 0.5f;
    if (side) made->material.grey = 1, made->material.tint = (art::effects::light::Souls[1] * 1.8f).WithAlpha(1);
    const Ref<Trail> trail = made.AddComponent<Trail>();
    trail->startWidth = 0.5f * startingSize, trail->endWidth = 0, trail->material.glow = 0.8f;
    const Color color = art::effects::light::Souls[side];
    trail->colors = Gradient(color, color.WithAlpha(0));
    return Ref<Figure>(made);
  });
}

// Returns false on arrival. The target is passed in anew each time, so the path bends towards one
// that moves.
bool ConsumableSoulVisualizer::Fly(float seconds, Vec3 target) {
  moveTimeRemaining -= seconds;
  // Eases in and out: a quarter of the time covers about 0.16 of the way, half the time covers
  // half.
  const float t = 1 - Portion(moveTimeRemaining, moveDuration), way = t * t * (3 - 2 * t);
  const Vec3 line = target - startPosition, aside{line.z, 0, -line.x};
  // The sine is 0 at both ends, so the curl changes neither start nor arrival; halfway, the soul
  // is off the line by the full spin and 2.5 higher. The lower limit of 1 avoids dividing by
  // almost 0 when the target is very near.
  const float curl = std::sin(t * 3.1416f) * spin / std::max(aside.Length(), 1.0f);
  if (soul)
    soul->place.position = Mix(startPosition, target, way) + aside * curl + Vec3{0, std::sin(t * 3.1416f) * 2.5f, 0};
  return moveTimeRemaining > 0;
}

void ConsumableSoulVisualizer::UpdateSoulDecay(int64_t currentManaValue) {
  // Set even if the picture is gone, since the owner drops a soul when this reaches 0. It is
  // relative to the mana at the time the picture was made: 3000 of 4000 gives 0.75.
  manaValuePercent = Portion(float(currentManaValue), float(startingManaValue));
  if (!soul) return;
  soul->place.scale = Vec3{1, 1, 1} * Mix(0.35f, startingSize, manaValuePercent);
  const Ref<Trail> trail = soul->object.Find<Trail>();
  trail->widthFactor = Mix(0.2f, 1.0f, manaValuePercent), trail->material.tint.a = manaValuePercent;
}

void ConsumableSoulVisualizer::End(bool consumed) {
  if (!soul) return;
  const Vec3 at = soul->place.position;
  // A consumed soul bursts more strongly the more mana it has left: at full value 1.8 makes 14
  // sparks, while a lost one makes 7.
  const float strength = consumed ? Mix(0.7f, 1.8f, manaValuePercent) : 0.5f;
  art::effects::StartAt(soul->object.Root(), at, side, [&](art::effects::Effect& burst) {
    const Color color = art::effects::light::Souls[side];
    burst.object.name = consumed ? "Soul consumed" : "Soul lost", burst.seconds = 0.6f;
    art::effects::Flash(burst, 0, color, 1.6f * strength, {});
    art::effects::Sparks(burst, 0, int(4 + 6 * strength), color, 4 * strength, 0.35f, {});
    if (consumed) art::effects::Ripple(burst, 0, color, 2.2f * strength);
  });
  soul->object.Destroy();
}

void ConsumeSoulsEffectVisualizer::Init(battle::Unit& unit) {
  UnitEffectVisualizer::Init(unit);
  if (auto* visualizer = dynamic_cast<UnitVisualizer*>(unit.unitVisualizer)) unitVis = Ref<UnitVisualizer>(*visualizer);
  // Points into the list that the effect itself keeps, so changes there show up without copying.
  // It may be used only as long as that effect exists.
  if (const auto* spawn = unit.GetUnitEffect<battle::HarbingerSpawnAndDieEffect>())
    activeSouls = &spawn->souls.activeSouls;
  else if (const auto* drain = unit.GetUnitEffect<battle::SoulDrainRadiusEffect>())
    activeSouls = &drain->souls.activeSouls;
}

void ConsumeSoulsEffectVisualizer::UpdateEffect(battle::Unit&, int64_t accumulatedMilliseconds) {
  // Here -1 serves as the signal that a soul was added, and the newest is the last in the list.
  // Calls with a real time add nothing.
  if (accumulatedMilliseconds != -1 || !activeSouls || activeSouls->empty() || !body) return;
  soulVisualizers.emplace_back(body->object.Root(), ArtSide(teamSide), activeSouls->back(), SoulTarget());
}

// An obelisk collects souls at its stone, which moves up.
Vec3 ConsumeSoulsEffectVisualizer::SoulTarget() const {
  // Without a unit visualizer, souls fly to a point 0.6 of the way from the body's foot to its
  // top.
  return unitVis ? unitVis->effectParentTransform()->WorldPosition()
                 : Mix(body->place.WorldPosition(), body->Top(), 0.6f);
}

void ConsumeSoulsEffectVisualizer::EachFrame(const Clock& time) {
  if (!body || !activeSouls) return;
  const Vec3 target = SoulTarget();
  std::erase_if(soulVisualizers, [&](ConsumableSoulVisualizer& soul) {
    // Arrival is checked before the list, because the simulation may have dropped the soul already
    // and it would then be taken for a lost one.
    if (!soul.Fly(time.gameStep, target)) {
      soul.End(true);
      if (effect) effect->Tick();
      if (unitVis) unitVis->PlayHitAudio(-1);
      return true;
    }
    // The simulation lists a soul until it arrives or fades.
    const auto own = std::ranges::find_if(*activeSouls, [&](const battle::ConsumableSoul& other) {
      // Souls are told apart by where they started and with how much mana; two that agree in both
      // are matched to the same entry.
      return ToVector3(other.startPosition) == soul.startPosition && other.startingManaValue == soul.startingManaValue;
    });
    if (own != activeSouls->end())
      soul.UpdateSoulDecay(own->currentManaValue);
    else if (soul.TimeLeft() > ArrivalSlack)
      soul.UpdateSoulDecay(0);
    if (soul.ManaValuePercent() > 0) return false;
    soul.End(false);
    return true;
  });
}

void ConsumeSoulsEffectVisualizer::RemoveEffect() {
  // The list is emptied before the souls end, so a second call finds none.
  for (ConsumableSoulVisualizer& soul : std::exchange(soulVisualizers, {})) soul.End(false);
  UnitEffectVisualizer::RemoveEffect();
}
