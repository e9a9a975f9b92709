/*
 * Turns a card's values into a timed effect in the lane, with its sounds and camera shakes. Make
 * picks the class for a card; after that the battle calls the Initialize and Remove methods, and
 * the factory calls EachFrame. To start a field effect, CastOf converts the stats, Begin starts
 * the effect and its loop, and Lands attaches the impact to it, so Begin has to come before Lands.
 * A picture is over once its field effect has been removed and no unit effects are left.
 */
#include "battle/presentation/spells/spell_visualizers.h"

#include <algorithm>
#include <string>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "app/sound/audio_objects.h"
#include "art/effects/hits.h"
#include "art/parts/particle_modifiers.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/spells/fireball_descent_effect.h"
#include "battle/presentation/spells/spell_visualizer_factory.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/spells/cards/boulder.h"
#include "battle/spells/cards/buff_spells.h"
#include "battle/spells/cards/chain_lightning.h"
#include "battle/spells/cards/frost_spells.h"
#include "battle/spells/cards/healing_spells.h"
#include "battle/spells/cards/lingering_spells.h"
#include "battle/spells/cards/push_spells.h"
#include "battle/spells/cards/summoning_spells.h"
#include "battle/spells/cards/transfer_spells.h"
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

using art::effects::Burst;
using Kind = art::effects::Spell;

namespace {

constexpr float Afterglow = 0.7f;              // seconds that the effect of a strike stays
constexpr Vec3 RollingShake{0.5f, 10, 0.18f};  // duration, speed, magnitude
// Most spells strike as soon as they are cast, which leaves no time for a long announcement.
constexpr float AtOnce = 0.15f;

// The simulation counts lengths in thousandths of a lane unit: 2500 becomes 2.5.
float InLane(int64_t length) { return float(length) / 1000; }

// The sound of an area effect for as long as it is active.
class FieldLoop final : public Prop {
 public:
  FieldLoop(Ref<art::effects::Effect> field, SoundRef loop) : field(std::move(field)), loop(std::move(loop)) {}

 private:
  void BeforeFirstFrame() override { Start(Hum()); }
  Routine Hum() {
    constexpr double FadesOut = 1;
    // Silent until the effect strikes, so the loop does not cover the announcement.
    co_await Seconds(field->strike);
    const Ref<AudioCleanUp> sound = object.AddComponent<AudioCleanUp>();
    sound->Crossfade(loop);
    // Keeps the sound at the effect's place, since some effects move while they last.
    for (; field && !field->Ended(); co_await NextFrame()) place.position = field->place.position;
    sound->Crossfade(nullptr);
    // The crossfade to silence needs the object for a moment longer; destroying it at once would
    // cut the sound off.
    object.DestroyAfter(FadesOut);
  }
  Ref<art::effects::Effect> field;
  SoundRef loop;
};

template <class Made>
std::unique_ptr<RadiusSpellVisualization> New() {
  return std::make_unique<Made>();
}
// Kinds that need more than the base class. The class chosen here must fit the card, because its
// methods cast the spell and the stats to that card's types without checking.
constexpr struct {
  Kind kind;
  std::unique_ptr<RadiusSpellVisualization> (*make)();
} Special[] = {{Kind::TidalWave, New<TidalWaveVisualization>},
               {Kind::Reinforce, New<BuildingRadiusSpellVisualization>},
               {Kind::Retreat, New<RetreatVisualization>},
               {Kind::Sludge, New<SludgeVisualization>},
               {Kind::ChainLightning, New<ChainLightningVisualization>},
               {Kind::ArrowStorm, New<ArrowStormVisual>},
               {Kind::GravityWell, New<LingeringSpellVisualization>},
               {Kind::Ninjutsu, New<SpawnMultiUnitsSpellVisualization>},
               {Kind::Wall, New<SpawnMultiUnitsSpellVisualization>},
               {Kind::FireStorm, New<FirestormSpellVisualization>},
               {Kind::BramblePatch, New<SpawnMultiUnitsSpellVisualization>},
               {Kind::Portal, New<LingeringSpellVisualization>},
               {Kind::Blizzard, New<BlizzardVisualization>},
               {Kind::Protection, New<ProtectionVisualization>},
               {Kind::Landmines, New<SpawnMultiUnitsSpellVisualization>},
               {Kind::HealingCircle, New<HealingCircleVisualization>},
               {Kind::Boulder, New<BoulderVisualization>},
               {Kind::Gorgonzola, New<SpawnMultiUnitsSpellVisualization>},
               {Kind::Unsummon, New<UnsummonVisualization>},
               {Kind::RepulsionStorm, New<LingeringSpellVisualization>}};

}  // namespace

std::unique_ptr<RadiusSpellVisualization> RadiusSpellVisualization::Make(SpellVisualizerFactory& factory, int cardId,
                                                                         Spell& spell) {
  const Kind kind = Kind(cardId);
  const auto& known = art::effects::AllSpells();
  if (std::ranges::find(known, kind) == known.end()) return nullptr;
  const auto special = std::ranges::find(Special, kind, [](const auto& entry) { return entry.kind; });
  // A known spell without an entry in the table gets the plain base class.
  auto made = special == std::end(Special) ? New<RadiusSpellVisualization>() : special->make();
  // These must be set before FillField, which reads the lane through the factory and the game
  // speed through the spell.
  made->factory = &factory, made->kind = kind, made->spell = &spell;
  // Each fireball of a storm arrives here with the same spell object. The insertion succeeds only
  // for the first, so the embers are laid once.
  if (const auto* storm = dynamic_cast<const battle::FireStormCard*>(&spell);
      storm && factory.stormsSeen.insert(storm).second)
    static_cast<FirestormSpellVisualization&>(*made).FillField(*storm);
  return made;
}

Object& RadiusSpellVisualization::Lane() const { return *factory->lane; }
int RadiusSpellVisualization::Side() const { return ArtSide(TeamSideOf(spell->ownerIndex)); }

// The multiplier is the number of simulated milliseconds per second on screen: at 2000, a delay of
// 3000 takes 1.5 seconds. Zero or less falls back to 1000 per second.
float RadiusSpellVisualization::GameSeconds(int64_t milliseconds) const {
  const int speed = spell->context->ruleset->MatchRuleset.GameSpeedMultiplier;
  return speed > 0 ? float(milliseconds) / float(speed) : float(milliseconds) / 1000;
}

// The usual strike time is cut to at most AtOnce, unless the card has an impact delay of its own.
// That delay is applied last, so the cut does not shorten it.
RadiusSpellVisualization::Cast RadiusSpellVisualization::CastOf(const CardStat& stats) const {
  Cast cast = art::effects::UsualCast(kind);
  cast.strike = std::min(cast.strike, AtOnce);
  if (const auto* radius = dynamic_cast<const battle::RadiusSpellCardStat*>(&stats))
    cast.radius = InLane(radius->spellRadius);
  if (const auto* fire = dynamic_cast<const battle::FireballCardStat*>(&stats)) StrikesAfter(cast, fire->impactDelay);
  return cast;
}
// With a delay that converts to 1 second, the effect strikes at 1 and lasts until 1.7.
void RadiusSpellVisualization::StrikesAfter(Cast& cast, int64_t delay) const {
  cast.strike = GameSeconds(delay), cast.seconds = cast.strike + Afterglow;
}

// Takes its own copy of the cast, so setting the direction does not change the caller's, which is
// often passed on to Lands.
void RadiusSpellVisualization::Begin(Vec3 at, Cast cast) {
  cast.fromFarEnd = spell->ownerIndex == 1;
  fieldEffect = art::effects::StartSpell(Lane(), kind, at, Side(), cast);
  // The loop gets an object of its own in the lane, not below the effect, so that it can still
  // fade out when the effect has gone.
  if (const SoundRef loop = SoundOf(" loop"))
    Lane().Make([&](Site site) { site.AddPlace<FieldLoop>("Loop", {at}, fieldEffect, loop); });
}

// Needs the effect that Begin started, and the same cast, so that sound and shake coincide with
// the visible strike. A shake of all zeros means none, because the component tests the duration.
void RadiusSpellVisualization::Lands(const Cast& cast, Vec3 cameraShake) {
  const Ref<FireballDescentEffect> descent = fieldEffect->object.AddComponent<FireballDescentEffect>();
  descent->fireballFallDuration = cast.strike;
  descent->cameraShakeDuration = cameraShake.x, descent->cameraShakeSpeed = cameraShake.y;
  descent->cameraShakeMagnitude = cameraShake.z;
  descent->hitImpactAudioClip = SoundOf(" hit");
  // Other spells may hit in quick succession, and would keep ducking the battle's sounds.
  descent->ducksOthers = kind == Kind::Fireball;
}

void RadiusSpellVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  const Cast cast = CastOf(cardStats);
  Begin(ToVector3(origin), cast);
  PlayClip("", !SoundOf(" loop"));  // a spell with a loop is heard without ducking the other sounds
  Lands(cast, kind == Kind::Fireball ? Vec3{0.5f, 14, 0.5f} : Vec3{});
}

// Sounds are looked up by the name of the kind plus a part that starts with a space, such as "
// hit"; an empty part is the sound of the cast itself. Null while there is no audio manager or the
// sounds are not open.
SoundRef RadiusSpellVisualization::SoundOf(const char* part) const {
  if (!AudioManager::Now() || !Lane().engine.Use<Sounds>().IsOpen()) return nullptr;
  return art::SoundNamed(std::string(NameOf(kind)) + part);
}
void RadiusSpellVisualization::PlayClip(const char* part, bool ducksOthers) const {
  // SoundOf gives null without an audio manager, so Now() needs no check of its own here.
  if (const SoundRef sound = SoundOf(part)) AudioManager::Now()->PlayCardAudio(sound, ducksOthers);
}

void RadiusSpellVisualization::InitializeUnitEffect(battle::Unit& unit) {
  ISceneUnitVisualizer* scene = SceneOf(unit.unitVisualizer);
  if (!scene || !scene->unitTeamRenderer()) return;
  // Only units that really got an effect are recorded; an empty entry would keep the picture from
  // being over until that unit was removed.
  if (const auto effect = art::effects::StartReached(scene->unitTeamRenderer(), kind, Side()))
    unitEffects[&unit] = effect;
}

// Harmless for a unit that was never recorded. The effect may have disappeared by itself, but its
// entry must still be erased, or the picture would never be over.
void RadiusSpellVisualization::RemoveUnitEffectNow(battle::Unit& unit) {
  if (const auto known = unitEffects.find(&unit); known != unitEffects.end()) {
    if (known->second) known->second->End();
    unitEffects.erase(known);
  }
  DestroyIfNoEffectsRemain();
}

// The end sound plays on the first call only. The effect itself is not stopped here: it runs out
// after the seconds of its cast, unless a derived class ends it.
void RadiusSpellVisualization::RemoveFieldEffectNow() {
  if (!std::exchange(fieldEffectRemoved, true)) PlayClip(" end");
  DestroyIfNoEffectsRemain();
}

void RadiusSpellVisualization::DestroyIfNoEffectsRemain() { over = fieldEffectRemoved && unitEffects.empty(); }

// ---- Lingering spells

RadiusSpellVisualization::Cast LingeringSpellVisualization::CastOf(const CardStat& stats) const {
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  // Replaces the short afterglow with the full time for which the spell works.
  if (const auto* radius = dynamic_cast<const battle::RadiusSpellCardStat*>(&stats))
    cast.seconds = GameSeconds(radius->effectDuration);
  // Repulsion works in ticks, and the effect repeats at the same rate.
  if (const auto* repulsion = dynamic_cast<const battle::RepulsionCardStat*>(&stats))
    cast.interval = GameSeconds(repulsion->tickDuration);
  return cast;
}

// Ends the effect when the simulation says so, even if the seconds of its cast have not yet
// passed.
void LingeringSpellVisualization::RemoveFieldEffectNow() {
  if (fieldEffect) fieldEffect->End();
  RadiusSpellVisualization::RemoveFieldEffectNow();
}

RadiusSpellVisualization::Cast HealingCircleVisualization::CastOf(const CardStat& stats) const {
  Cast cast = LingeringSpellVisualization::CastOf(stats);
  // This card keeps its length in circleDuration, which therefore replaces the effectDuration set
  // by the base class.
  cast.seconds = GameSeconds(static_cast<const battle::HealingCircleCardStat&>(stats).circleDuration);
  return cast;
}

RadiusSpellVisualization::Cast SludgeVisualization::CastOf(const CardStat& stats) const {
  const auto& sludge = static_cast<const battle::SludgeCardStat&>(stats);
  Cast cast = LingeringSpellVisualization::CastOf(stats);
  // The puddle's time counts from the impact: a delay of 0.5 seconds and a puddle of 4 give an
  // effect of 4.5.
  cast.strike = GameSeconds(sludge.impactDelay), cast.seconds = cast.strike + GameSeconds(sludge.puddleDuration);
  return cast;
}

RadiusSpellVisualization::Cast ProtectionVisualization::CastOf(const CardStat& stats) const {
  const auto& circle = static_cast<const battle::ProtectionCardStat&>(stats);
  Cast cast = LingeringSpellVisualization::CastOf(stats);
  // Sized for the largest radius that the circle can have; EachFrame then sets how far it reaches
  // at the moment.
  cast.seconds = GameSeconds(circle.circleDuration), cast.radius = InLane(circle.maxRadius);
  return cast;
}
void ProtectionVisualization::EachFrame() {
  if (fieldEffect) fieldEffect->Reach(InLane(static_cast<const battle::ProtectionCard*>(spell)->currentRadius));
}

void BlizzardVisualization::EachFrame() {
  if (!fieldEffect) return;
  const Vec3 storm = ToVector3(static_cast<const battle::BlizzardCard*>(spell)->blizzardCenter);
  constexpr float Catching = 12;  // per second; smooths the steps in which the simulation moves the storm
  Vec3& at = fieldEffect->place.position;
  // Covers a share of the remaining distance: with a step of 1/60 second, a fifth of it. The limit
  // of 1 keeps a long frame, above 1/12 second, from overshooting the storm.
  at = Mix(at, storm, std::min(fieldEffect->Time().gameStep * Catching, 1.0f));
}

RadiusSpellVisualization::Cast TidalWaveVisualization::CastOf(const CardStat& stats) const {
  const auto& wave = static_cast<const battle::TidalWaveCardStat&>(stats);
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  // The card gives the full width, while a cast wants the distance from the middle to the edge.
  cast.radius = InLane(wave.width) / 2, cast.strike = 0.01f;
  // Speed is lane length per 1000 simulated milliseconds. A value of 3000 is 3 units, and if those
  // milliseconds take half a second on screen, the wave moves at 6 per second.
  cast.seconds = GameSeconds(wave.effectDuration), cast.speed = InLane(wave.speed) / GameSeconds(1000);
  return cast;
}

void BoulderVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  const auto& stats = static_cast<const battle::BoulderCardStat&>(cardStats);
  Cast cast = CastOf(stats);
  // The delay is kept because RemoveFieldEffectNow has to work out how long the boulder has been
  // rolling.
  cast.strike = impactDelay = GameSeconds(stats.impactDelay);
  // Longer than the boulder rolls: the simulation decides when it bursts.
  cast.seconds = GameSeconds(stats.effectDuration) + 1;
  cast.speed = InLane(stats.speed) / GameSeconds(1000);
  start = ToVector3(origin), way = ToVector3(stats.moveVector) * cast.speed;
  // Lands already shakes the cameras at the impact, so the next shake is due when that one ends:
  // for a strike at 1 second, at 1.5, then 2, and so on.
  nextShake = cast.strike + RollingShake.x;
  Begin(start, cast);
  Lands(cast, RollingShake);
  PlayClip("", false);
}

void BoulderVisualization::EachFrame() {
  // No call to remove the boulder can be expected any more, so the picture ends itself.
  if (spell->context->gameComplete) return RemoveFieldEffectNow();  // the simulation has stopped
  if (!fieldEffect || fieldEffect->Age() < nextShake) return;
  nextShake += RollingShake.x;
  TolvarkCameraControl::ShakeCameras(RollingShake.x, RollingShake.y, RollingShake.z);
}

void BoulderVisualization::RemoveFieldEffectNow() {
  // The base method below ends the effect, so a repeated call does not show a second burst.
  if (fieldEffect && !fieldEffect->Ended()) {
    // Computes the place from the time spent rolling: with an age of 3 seconds and a delay of 1,
    // two seconds of `way` from the start. Before the impact this is the start itself.
    const Vec3 at = start + way * std::max(fieldEffect->Age() - impactDelay, 0.0f);
    const float radius = fieldEffect->radius;
    art::effects::StartAt(Lane(), at, Side(), [radius](art::effects::Effect& burst) {
      burst.object.name = "Boulder burst", burst.seconds = 1;
      art::effects::Flash(burst, 0, art::effects::light::Cream, radius * 1.4f);
      art::effects::Ripple(burst, 0, art::effects::light::Cream, radius * 1.6f);
      art::effects::Chips(burst, 0, 12, "Brick", 13, 1.2f);
      art::effects::Puffs(burst, 0, 7, 2);
    });
    TolvarkCameraControl::ShakeCameras(0.6f, 14, 0.6f);
  }
  // Comes last, because the burst needs the age and radius of the effect that this ends.
  LingeringSpellVisualization::RemoveFieldEffectNow();
}

// ---- Spells that strike

RadiusSpellVisualization::Cast UnsummonVisualization::CastOf(const CardStat& stats) const {
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  // Here effectDuration is the wait before the strike, not the time that the effect stays
  // afterwards.
  StrikesAfter(cast, static_cast<const battle::RadiusSpellCardStat&>(stats).effectDuration);
  return cast;
}

RadiusSpellVisualization::Cast RetreatVisualization::CastOf(const CardStat& stats) const {
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  StrikesAfter(cast, static_cast<const battle::RecallCardStat&>(stats).returnDelay);
  return cast;
}
void RetreatVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  // The second call comes when the units have gone, and must not announce the retreat again over
  // the effect that is still there.
  if (!fieldEffect) RadiusSpellVisualization::InitializeFieldEffect(cardStats, origin);
}
void RetreatVisualization::InitializeUnitEffect(battle::Unit& unit) {
  RadiusSpellVisualization::InitializeUnitEffect(unit);
  // The burst is scaled to the unit: a radius of 0.75 gives size 1, and 1.5 gives size 2.
  if (ISceneUnitVisualizer* scene = SceneOf(unit.unitVisualizer))
    art::effects::Show(Lane(), Burst::Spawn, scene->transform().WorldPosition(), Side(), scene->unitRadius() / 0.75f);
}

RadiusSpellVisualization::Cast SpawnMultiUnitsSpellVisualization::CastOf(const CardStat& stats) const {
  const auto& spawn = static_cast<const battle::SpawnMultiUnitsCardStat&>(stats);
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  cast.radius = InLane(spawn.spellRadius), cast.strike = GameSeconds(spawn.spawnInMilliseconds);
  cast.seconds = cast.strike + 0.3f;
  if (kind == Kind::Wall) {  // segment by segment, across the whole width
    // For a wall, the time until the units appear becomes the interval of the segments, and the
    // strike itself follows almost at once. The radius is half the lane, measured from its middle.
    cast.interval = std::exchange(cast.strike, 0.05f);
    cast.radius = factory->laneHalf, cast.seconds = 0.8f;
  }
  return cast;
}
void SpawnMultiUnitsSpellVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  const Cast cast = CastOf(cardStats);
  if (kind == Kind::Wall) origin.X = 0;  // a wall always spans the whole lane, wherever it was aimed
  Begin(ToVector3(origin), cast);
  PlayClip("");
  Lands(cast, kind == Kind::Gorgonzola ? Vec3{0.3f, 14, 0.25f} : Vec3{});
}

// The first call starts all waves. They fall at the rate at which the simulation strikes.
void ArrowStormVisual::LaunchArrows(const CardStat& cardStats) {
  PlayClip("");
  // Later calls only tick the running effect; starting another would show all waves again.
  if (fieldEffect) return fieldEffect->Tick();
  const auto& stats = static_cast<const battle::ArrowStormCardStat&>(cardStats);
  Cast cast = CastOf(stats);
  // Despite its name, the value counts waves per million milliseconds: 4000 means one every 250.
  // The minimum of 1 prevents a division by zero.
  cast.strike = cast.interval = GameSeconds(1'000'000 / std::max(stats.wavesPerMillsecond, 1));
  // The first wave falls after one interval, so five waves at 0.25 seconds end at 1.25. The extra
  // half interval keeps the effect until 1.375, past the last of them.
  cast.seconds = cast.interval * (float(stats.numberOfWaves) + 0.5f);
  Begin(ToVector3(spell->position), cast);
}

RadiusSpellVisualization::Cast ChainLightningVisualization::CastOf(const CardStat& stats) const {
  const auto& chain = static_cast<const battle::ChainLightningCardStat&>(stats);
  Cast cast = RadiusSpellVisualization::CastOf(stats);
  // Allows for one delay more than there are forks: 3 forks at 200 milliseconds take 800, plus the
  // afterglow.
  cast.strike = 0.03f, cast.seconds = GameSeconds(chain.forkDelay * (chain.maxForks + 1)) + Afterglow;
  if (chain.useSmallVisual) cast.radius = 1.2f;
  return cast;
}

void ChainLightningVisualization::InitializeForkEffect(battle::LightningFork&,
                                                       const std::vector<battle::Unit*>& targets) {
  // Lightning runs from one target to the next, so a single target gives nothing to draw.
  if (targets.size() < 2) return;
  std::vector<art::effects::LightningTarget> struck;
  for (const battle::Unit* unit : targets) {
    ISceneUnitVisualizer* scene = SceneOf(unit->unitVisualizer);
    // A target without a scene object is still added, with its position alone, so the chain keeps
    // its order and has no gap. The point is raised by 1 to strike above the ground.
    struck.push_back(
        {scene ? scene->effectParentTransform() : Ref<Place>(), ToVector3(unit->Position) + Vec3{0, 1, 0}});
  }
  art::effects::ShowLightning(Lane(), struck, Side());
  PlayClip(" hit", false);
}

// ---- Firestorm

void FirestormSpellVisualization::FillField(const battle::FireStormCard& storm) {
  const float seconds = GameSeconds(storm.totalCardDuration);
  const Ref<Object> fill = art::effects::FillWithEmbers(Lane());
  // The embers last for the whole storm, not for the fireball that happened to lay them, and so
  // they belong to the lane and not to its effect.
  for (const auto& part : fill->FindAllBelow<art::ParticleDurationModifier>()) part->SetParticleDuration(seconds, true);
  fill->DestroyAfter(seconds);
}

void FirestormSpellVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  Cast cast = CastOf(cardStats);
  StrikesAfter(cast, static_cast<const battle::FireStormCardStat&>(cardStats).impactDelay);
  // The kind's usual cast is overridden to show a single fireball, at the origin and without
  // repeats; the simulation makes a picture for each of the others.
  cast.interval = 0, cast.spots = {{}};
  Begin(ToVector3(origin), cast);
  Lands(cast, {0.3f, 14, 0.25f});
  // The flag is shared by all pictures of this class. The fireball that finds it clear plays the
  // sound and becomes its owner.
  if (audioPlaying) return;
  audioPlaying = ownsSound = true;
  PlayClip("");
}

void FirestormSpellVisualization::RemoveFieldEffectNow() {
  ReleaseSound();
  RadiusSpellVisualization::RemoveFieldEffectNow();
}
void FirestormSpellVisualization::ReleaseSound() {
  // Only the owner may clear the shared flag, and only once, since this also runs in the
  // destructor. Without that second call, a picture destroyed before its removal would leave later
  // storms silent.
  if (std::exchange(ownsSound, false)) audioPlaying = false;
}

// ---- Buildings

void BuildingRadiusSpellVisualization::InitializeFieldEffect(const CardStat&, Vector2Fixed) { PlayClip(""); }

void BuildingRadiusSpellVisualization::InitializeBuildingEffect(battle::Unit& building) {
  ISceneUnitVisualizer* scene = SceneOf(building.unitVisualizer);
  affectedBuilding = scene ? scene->unitTeamRenderer() : Ref<Figure>();
  // Without a figure no effect starts, and RemoveBuildingEffect then merely marks the picture as
  // finished.
  if (!affectedBuilding) return;
  Cast cast = art::effects::UsualCast(kind);
  // The model's radius is unscaled: 0.8 at a scale of 1.5 gives 1.2.
  cast.radius = affectedBuilding->model->radius * affectedBuilding->place.World().scale.x;
  Begin(affectedBuilding->place.WorldPosition(), cast);
}

void BuildingRadiusSpellVisualization::RemoveBuildingEffect() {
  if (affectedBuilding && fieldEffect) {
    const float radius = fieldEffect->radius;
    fieldEffect->End();
    // Started as a separate effect in the lane, because the one around the building has just been
    // ended.
    art::effects::StartAt(Lane(), affectedBuilding->place.WorldPosition(), Side(), [radius](art::effects::Effect& end) {
      end.object.name = "Reinforce end";
      art::effects::Ripple(end, 0, art::effects::light::Brass, radius * 1.5f);
      art::effects::Sparks(end, 0, 10, art::effects::light::Brass, 3 * radius, 0.5f, {0, radius, 0});
    });
  }
  // Forgetting the building keeps a repeated call from showing the closing effect again.
  affectedBuilding = {};
  RemoveFieldEffectNow();
}
