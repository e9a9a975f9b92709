#include "battle/presentation/spells/spell_visualizers.h"

#include <algorithm>
#include <string>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "app/sound/audio_manager.h"
#include "art/effects/hits.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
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
#include "shared_data/rules/battle_ruleset.h"

using art::effects::Burst;
using Kind = art::effects::Spell;

namespace {

constexpr float Afterglow = 0.7f;  // of a strike, before its picture goes
constexpr float AtOnce = 0.15f;    // most spells work in the moment they are cast: no time for a long announcement

float InLane(int64_t length) { return float(length) / 1000; }

template <class Stat>
const Stat* As(const CardStat& stats) {
  return dynamic_cast<const Stat*>(&stats);
}

// These stay for as long as their spell does; all others strike and are gone.
bool Lingers(Kind kind) {
  static constexpr Kind All[] = {Kind::Sludge, Kind::GravityWell, Kind::Blizzard,      Kind::RepulsionStorm,
                                 Kind::Portal, Kind::Protection,  Kind::HealingCircle, Kind::TidalWave};
  return std::ranges::find(All, kind) != std::end(All);
}

}  // namespace

std::unique_ptr<RadiusSpellVisualization> RadiusSpellVisualization::Make(SpellVisualizerFactory& factory, int cardId,
                                                                         Spell& spell) {
  const Kind kind = Kind(cardId);
  const auto& known = art::effects::AllSpells();
  if (std::ranges::find(known, kind) == known.end()) return nullptr;
  std::unique_ptr<RadiusSpellVisualization> made;
  switch (kind) {
    case Kind::Boulder:
      made = std::make_unique<BoulderVisualization>();
      break;
    case Kind::Blizzard:
      made = std::make_unique<BlizzardVisualization>();
      break;
    case Kind::Protection:
      made = std::make_unique<ProtectionVisualization>();
      break;
    case Kind::ArrowStorm:
      made = std::make_unique<ArrowStormVisual>();
      break;
    case Kind::ChainLightning:
      made = std::make_unique<ChainLightningVisualization>();
      break;
    case Kind::Retreat:
      made = std::make_unique<RetreatVisualization>();
      break;
    case Kind::FireStorm:
      made = std::make_unique<FirestormSpellVisualization>();
      break;
    case Kind::Reinforce:
      made = std::make_unique<BuildingRadiusSpellVisualization>();
      break;
    default:
      made = std::make_unique<RadiusSpellVisualization>();
  }
  made->factory = &factory, made->kind = kind, made->spell = &spell;
  if (auto* storm = dynamic_cast<battle::FireStormCard*>(&spell))
    static_cast<FirestormSpellVisualization&>(*made).FillField(*storm);
  return made;
}

Object& RadiusSpellVisualization::Lane() const { return *factory->lane; }
int RadiusSpellVisualization::Side() const { return ArtSide(TeamSideOf(spell->ownerIndex)); }

float RadiusSpellVisualization::Lasts(int64_t milliseconds) const {
  const int speed = spell->context->ruleset->MatchRuleset.GameSpeedMultiplier;
  return speed > 0 ? float(milliseconds) / float(speed) : float(milliseconds) / 1000;
}

// Where, how far, when and for how long, as the card's numbers say.
art::effects::Cast RadiusSpellVisualization::CastOf(const CardStat& stats) const {
  Cast cast = art::effects::UsualCast(kind);
  cast.strike = std::min(cast.strike, AtOnce);
  const auto strikesAfter = [&](int64_t delay) { cast.strike = Lasts(delay), cast.seconds = cast.strike + Afterglow; };
  if (const auto* radius = As<battle::RadiusSpellCardStat>(stats)) {
    cast.radius = InLane(radius->spellRadius);
    if (Lingers(kind)) cast.seconds = Lasts(radius->effectDuration);
  }
  if (const auto* spawn = As<battle::SpawnMultiUnitsCardStat>(stats)) {
    cast.radius = InLane(spawn->spellRadius), strikesAfter(spawn->spawnInMilliseconds);
    cast.seconds = cast.strike + 0.3f;  // then those who were called stand there
  }
  if (const auto* fire = As<battle::FireballCardStat>(stats)) strikesAfter(fire->impactDelay);
  if (const auto* storm = As<battle::FireStormCardStat>(stats)) strikesAfter(storm->impactDelay);
  if (const auto* recall = As<battle::RecallCardStat>(stats)) strikesAfter(recall->returnDelay);
  if (const auto* sludge = As<battle::SludgeCardStat>(stats))
    cast.strike = Lasts(sludge->impactDelay), cast.seconds = Lasts(sludge->impactDelay + sludge->puddleDuration);
  if (const auto* circle = As<battle::HealingCircleCardStat>(stats)) cast.seconds = Lasts(circle->circleDuration);
  if (const auto* circle = As<battle::ProtectionCardStat>(stats))
    cast.seconds = Lasts(circle->circleDuration), cast.radius = InLane(circle->maxRadius);
  if (const auto* chain = As<battle::ChainLightningCardStat>(stats)) {
    cast.strike = 0.03f, cast.seconds = Lasts(chain->forkDelay * (chain->maxForks + 1)) + Afterglow;
    if (chain->useSmallVisual) cast.radius = 1.2f;
  }
  if (const auto* repulsion = As<battle::RepulsionCardStat>(stats)) cast.interval = Lasts(repulsion->tickDuration);
  if (const auto* aegis = As<battle::ArcaneAegisCardStat>(stats)) cast.radius = float(aegis->spellRadius / 1000);
  if (const auto* wave = As<battle::TidalWaveCardStat>(stats)) {
    cast.radius = InLane(wave->width) / 2, cast.strike = 0.01f;
    cast.seconds = Lasts(wave->effectDuration), cast.speed = InLane(wave->speed) / Lasts(1000);
  }
  if (kind == Kind::Unsummon) strikesAfter(As<battle::RadiusSpellCardStat>(stats)->effectDuration);
  if (const auto* wall = As<battle::WallCardStat>(stats)) {
    cast.radius = factory->laneHalf, cast.strike = 0.05f, cast.seconds = 0.8f;
    cast.interval = Lasts(wall->spawnInMilliseconds);
  }
  return cast;
}

void RadiusSpellVisualization::Begin(Vec3 at, const Cast& cast) {
  fieldEffect = art::effects::StartSpell(*factory->lane, kind, at, Side(), cast);
}

void RadiusSpellVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  const Cast cast = CastOf(cardStats);
  Begin(ToVector3(origin), cast);
  Hear("");
  factory->After(cast.strike, [this] { Hear(" hit", false); });
  if (kind == Kind::Fireball) factory->After(cast.strike, [] { TolvarkCameraControl::ShakeCameras(0.5f, 14, 0.5f); });
}

void RadiusSpellVisualization::Hear(const char* part, bool hushesOthers) const {
  if (!AudioManager::instance || !Lane().engine.Use<Sounds>().IsOpen()) return;
  const SoundRef sound = art::SoundNamed(std::string(art::effects::NameOf(kind)) + part);
  AudioManager::instance->PlayCardAudio(sound, hushesOthers);
}

void RadiusSpellVisualization::InitializeUnitEffect(battle::Unit& unit) {
  ISceneUnitVisualizer* scene = SceneOf(unit.unitVisualizer);
  if (!scene) return;
  const Vec3 at = scene->transform().WorldPosition();
  const float size = std::clamp(scene->unitRadius() / 0.5f, 0.8f, 2.5f);
  const Burst burst = kind == Kind::HealingRay ? Burst::Healed : kind == Kind::Retreat ? Burst::Spawn : Burst::FireHit;
  art::effects::Show(Lane(), burst, at, Side(), size);
}

void RadiusSpellVisualization::RemoveFieldEffectNow() {
  if (std::exchange(over, true)) return;
  Hear(" end", false);
  if (fieldEffect && Lingers(kind)) fieldEffect->End();
}

// ---- Those that move

void BoulderVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  const auto& stats = static_cast<const battle::BoulderCardStat&>(cardStats);
  Cast cast = CastOf(stats);
  cast.strike = impactDelay = Lasts(stats.impactDelay);
  cast.seconds = Lasts(stats.effectDuration) + 1;  // it never bursts by itself
  cast.speed = InLane(stats.speed) / Lasts(1000);
  start = ToVector3(origin), way = ToVector3(stats.moveVector) * cast.speed;
  nextShake = cast.strike;
  Begin(start, cast);
  Hear("");
}

void BoulderVisualization::EachFrame() {
  if (!fieldEffect || fieldEffect->Age() < nextShake) return;
  if (nextShake == impactDelay) Hear(" hit", false);
  nextShake += 0.5f;
  TolvarkCameraControl::ShakeCameras(0.5f, 10, 0.18f);
}

void BoulderVisualization::RemoveFieldEffectNow() {
  if (Over()) return;
  if (fieldEffect) {
    const Vec3 at = start + way * std::max(fieldEffect->Age() - impactDelay, 0.0f);
    fieldEffect->End();
    const float radius = fieldEffect->radius;
    art::effects::StartAt(Lane(), at, Side(), [radius](art::effects::Effect& burst) {
      burst.seconds = 1;
      art::effects::Flash(burst, 0, art::effects::light::Cream, radius * 1.4f);
      art::effects::Ripple(burst, 0, art::effects::light::Cream, radius * 1.6f);
      art::effects::Chips(burst, 0, 12, "Brick", 13, 1.2f);
      art::effects::Puffs(burst, 0, 7, 2);
    });
    TolvarkCameraControl::ShakeCameras(0.6f, 14, 0.6f);
  }
  RadiusSpellVisualization::RemoveFieldEffectNow();
}

void BlizzardVisualization::EachFrame() {
  if (!fieldEffect) return;
  const Vec3 storm = ToVector3(static_cast<const battle::BlizzardCard*>(spell)->blizzardCenter);
  constexpr float Catching = 12;  // a second; the battle moves it in steps
  Vec3& at = fieldEffect->place.position;
  at = Mix(at, storm, std::min(fieldEffect->Time().gameStep * Catching, 1.0f));
}

void ProtectionVisualization::EachFrame() {
  if (fieldEffect) fieldEffect->Reach(InLane(static_cast<const battle::ProtectionCard*>(spell)->currentRadius));
}

// ---- Those that strike again and again

// All waves are told at once, and fall as often as the battle strikes.
void ArrowStormVisual::LaunchArrows(const CardStat& cardStats) {
  Hear("", false);
  if (fieldEffect) return fieldEffect->Tick();
  const auto& stats = static_cast<const battle::ArrowStormCardStat&>(cardStats);
  Cast cast = CastOf(stats);
  cast.strike = cast.interval = Lasts(1'000'000 / std::max(stats.wavesPerMillsecond, 1));
  cast.seconds = cast.interval * (float(stats.numberOfWaves) + 0.5f);
  Begin(ToVector3(spell->position), cast);
}

void ChainLightningVisualization::InitializeForkEffect(battle::LightningFork&,
                                                       const std::vector<battle::Unit*>& targets) {
  constexpr Vec3 Breast{0, 1, 0};
  if (targets.size() < 2 || !fieldEffect) return;
  const IBattleMotion* motion = IBattleMotion::Now();
  std::vector<Vec3> points;
  for (const battle::Unit* unit : targets) {
    ISceneUnitVisualizer* scene = SceneOf(unit->unitVisualizer);
    const Ref<Place> middle = scene ? scene->effectParentTransform() : Ref<Place>();
    points.push_back(middle   ? middle->WorldPosition()
                     : motion ? motion->GetInterpolatedUnitPosition(*unit) + Breast
                              : ToVector3(unit->Position) + Breast);
  }
  art::effects::Fork(*fieldEffect, points);
  Hear(" hit", false);
}

void RetreatVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  if (!fieldEffect) RadiusSpellVisualization::InitializeFieldEffect(cardStats, origin);
}

// ---- Fire from one end of the field to the other

void FirestormSpellVisualization::FillField(battle::FireStormCard& storm) {
  if (std::exchange(storm.fillEffectInstantiated, true)) return;
  const auto seconds = float(storm.totalCardDuration / 1000);
  art::effects::StartAt(Lane(), {}, Side(), [seconds](art::effects::Effect& embers) {
    embers.seconds = seconds;
    for (int part = -2; part <= 2; ++part)
      embers.Dust({.loops = true,
                   .rate = 9,
                   .from = Emission::From::Sphere,
                   .radius = 11,
                   .life = {1.2f, 2},
                   .speed = 0.4f,
                   .size = {0.16f, 0.34f},
                   .color = art::effects::light::Fire,
                   .otherColor = art::effects::light::Ember,
                   .sizes = Curve::Line(1, 0),
                   .pull = {0.6f, 1.6f, 0},
                   .look = Emission::Look::Spark,
                   .most = 20},
                  {.at = {0, 4, 24.0f * float(part)}});
  });
}

void FirestormSpellVisualization::InitializeFieldEffect(const CardStat& cardStats, Vector2Fixed origin) {
  Cast cast = CastOf(cardStats);
  cast.interval = 0, cast.spots = {{}};
  Begin(ToVector3(origin), cast);
  factory->After(cast.strike, [this] {
    Hear(" hit", false);
    TolvarkCameraControl::ShakeCameras(0.3f, 14, 0.25f);
  });
  if (audioPlaying) return;
  audioPlaying = plays = true;
  Hear("");
}

void FirestormSpellVisualization::RemoveFieldEffectNow() {
  Rest();
  RadiusSpellVisualization::RemoveFieldEffectNow();
}
void FirestormSpellVisualization::Rest() {
  if (std::exchange(plays, false)) audioPlaying = false;
}

// ---- Buildings

void BuildingRadiusSpellVisualization::InitializeFieldEffect(const CardStat&, Vector2Fixed) { Hear(""); }

void BuildingRadiusSpellVisualization::InitializeBuildingEffect(battle::Unit& building) {
  ISceneUnitVisualizer* scene = SceneOf(building.unitVisualizer);
  const Ref<Figure> body = scene ? scene->unitTeamRenderer() : Ref<Figure>();
  if (!body) return;
  Cast cast = art::effects::UsualCast(kind);
  cast.radius = body->model->radius * body->place.World().scale.x;
  Begin(body->place.WorldPosition(), cast);
}
