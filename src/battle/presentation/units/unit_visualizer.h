// The picture of one unit. It follows the unit between the steps of the simulation, plays its attacks, shows when it is
// hurt, and falls when it dies. Units with moves of their own have derived classes.
//
// The simulation calls it; it never changes the simulation. It gets no calls after HandleDeath or HandleUnspawn, and
// removes itself.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/sound/audio_manager.h"
#include "art/effects/feats.h"
#include "battle/presentation/lines/effect_player.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/presentation/units/unit_visual_helpers.h"
#include "engine/figure/animator.h"
#include "engine/time/routine.h"

// How hard the camera shakes, and how long.
struct CameraShake {
  float duration = 0, speed = 0, magnitude = 0;
  float delay = 0;
};

// The sounds of a kind of unit.
struct UnitSounds {
  std::vector<SoundRef> spawn, attack, hit, death, wings;
};

class UnitVisualizer : public Prop, public IUnitVisualizer, public ISceneUnitVisualizer, public IAudibleUnit {
 public:
  // ---- The parts, handed over by its layout
  Ref<Figure> teamRenderer;
  Ref<Animator> modelAnimator;
  Ref<Place> sinkTransform;              // the body: sinks when dead, and is what shakes
  Ref<Place> projectileTargetTransform;  // the middle of the body
  std::vector<Ref<Decal>> shadowMeshes;  // what lies on the ground below it
  Ref<UnitTeamColor> teamColor;
  Ref<Speaker> audioSource;

  // ---- How its kind is
  std::string artName;  // its name among bodies, shots and sounds
  AnimationPlanRef moves;
  std::vector<Vec3> muzzles;  // in the model, by attack: where shots begin
  Part muzzlesOn = Role::Trunk;
  std::shared_ptr<const UnitSounds> sounds;
  enum class Arrival { Drops, Rises, IsThere } arrival = Arrival::Drops;
  bool useDamageColorFlash = true;
  bool ignoreAnimPausing = false;
  bool hideHealthBar = false;
  bool randomizeAttackAnimation = false;  // rather than by the attack's index
  bool randomizeAttackAudio = true, randomizeHitAudio = true;
  bool playAttackAudioInAudioGroup = true;   // a troop has one voice
  std::vector<CameraShake> attackCamShakes;  // by attack
  // By attack: what is seen when it begins, and when it strikes. Without one, a blow shows where it lands.
  std::vector<Ref<EffectPlayer>> attackWindupEffects, attackEffects;
  CameraShake entranceCamShake, deathCamShake;
  float sinkDelay = 1, sinkDuration = 1.5f, sinkSpeed = 2;  // seconds, and units a second

  // ---- Now
  battle::Unit* unit = nullptr;  // stays after its death
  int TeamSide = 0;
  Color damageColor, deathColor;
  bool playingIdle = false, playingRun = false, isAttacking = false;
  bool inKnockback = false;
  float deathAnimMultiplier = 1;  // people fall faster or slower than others
  float moveSpeedMultiplier = 0;

  virtual void Init(battle::Unit& unit);

  // ---- Called by the simulation
  void HandleDamage() override;
  void HandleDeath() override;
  void HandleUnspawn() override;
  void HandleTeamChange(int newTeamIndex) final;
  void HandleAttackSpeedChange(int64_t multiplier) override;
  void ApplyVisualizerKnockback(Vector2Fixed direction, int duration, int speed) final;
  void AttackStarted(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AttackHitTarget(int attackIndex, IUnitVisualizer* otherUnit) override;
  void AnimateIdle() override;
  void AnimateRun() override;
  void PlayCelebration(bool winner) override;
  Offset GetProjectileOffset(int damageIndex) const final;
  Offset GetProjectileTargetOffset() const override;

  // ---- What it then does; its kinds do it in their own way
  virtual void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit);
  virtual void FireAttack(int attackIndex, IUnitVisualizer* otherUnit);
  virtual void AnimateDeath();
  virtual void RunDeathSequence();
  // From the start of an attack until it strikes, in the simulation. The clip strikes with it; 0: at its own pace.
  virtual float SecondsUntilDamage(int attackIndex) const;
  static float FromNotice(int64_t milliseconds);  // of an attack; it comes with the first step, not before it
  virtual void PlayAttackAudio(int index);        // -1: any
  virtual void PlayHitAudio(int index);
  void PlayDeathAudio();
  void WingFlap();

  // Pauses are counted: the body moves again when the last one is over.
  virtual void PauseAnimation();
  void UnpauseAnimation();
  void PauseAnimationForSeconds(float seconds);
  bool AnimationPaused() const;  // also by a state that halts the body

  // ---- As other pictures see it
  Place& transform() final { return place; }
  Ref<Place> effectParentTransform() const final { return projectileTargetTransform; }
  Ref<Place> shakeTransform() const final { return sinkTransform; }
  Ref<Figure> unitTeamRenderer() const final { return teamRenderer; }
  float unitRadius() const final;
  float unitMilliManaCost() const final;
  bool isTitan() const final;
  int teamSide() const final { return TeamSide; }
  void HideUnit() override;
  void UnhideUnit() override;

  // ---- As it is heard
  int UnitId() const final;
  Vec3 Position() const final { return place.position; }
  bool IsAttacking() const final { return isAttacking; }
  Ref<Speaker> AudioSource() const final { return audioSource; }
  SoundRef GetSpawnAudio() final;
  void PlaySpawnAudio(const SoundRef& clip) final;

 protected:
  // At first, and whenever it changes sides or is watched from the other one.
  virtual void WearTeamColor();
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void WhenDestroyed() override;

  Object& Lane() const { return *object.Parent(); }
  int Side() const { return ArtSide(TeamSide); }
  Vec3 LaunchPoint(int damageIndex) const;
  Vec3 Middle() const { return projectileTargetTransform->WorldPosition(); }
  float Height() const { return teamRenderer->model->height * sinkTransform->scale.y; }
  // Effects attached to it, and effects it leaves in the lane.
  Ref<art::effects::Effect> Carry(art::effects::Feat feat, Vec3 at, const art::effects::FeatSettings& settings = {});
  void Leave(art::effects::Feat feat, Vec3 where, float radius);
  static void End(Ref<art::effects::Effect>& effect);
  void ShowBlow(IUnitVisualizer* otherUnit);  // where a blow lands on the other one
  void Shake(const CameraShake& shake);
  void ShakeForAttack(int attackIndex);
  // A beam to the target of the next attack.
  Ref<TargetedLineRenderer> AddBeam(std::vector<Ref<EffectPlayer>>& effects, Vec3 from, Color color, float width);
  // Keeps it at a point of the model that hangs on that part.
  void HoldBeam(TargetedLineRenderer& beam, Part part, Vec3 inModel) const;
  void Play3D(const SoundRef& clip);
  void Play3D(std::string_view clips, int index = -1);            // that only this kind has: "fuseAudioClip"; -1: any
  void TriggerAttack(std::string_view trigger, int attackIndex);  // and its clip strikes when the simulation does
  static core::Random chance;

  Routine SinkUnit();
  Routine FadeWhereItFell(float seconds);  // in place of sinking
  Routine UnspawnUnit();
  Routine FadeAway(float seconds);  // grain by grain
  void Dispose();                   // the body is gone; what is left is its last sound

 private:
  void FollowUnit();
  void FeedHealthBar();
  void ShowDamage();
  void FitToSimulation();
  Routine Arrive();
  void TellOfLanding();  // heard, felt and seen at once
  Routine DoKnockback(Vec3 direction, float duration, float speed);
  Routine DeathColorTransition();
  SoundRef AnyOf(const std::vector<SoundRef>& clips);

  int animPauseStack = 0;
  float pace = 0;                    // at which it gets on, in units a second
  std::optional<float> landsAt;      // the body's height then; while it arrives, who aims at it aims there
  const Clip* attackClip = nullptr;  // that is under way
  int attackUnderWay = 0;
  double flashEnds = -1;
  bool flashing = false;
  std::shared_ptr<AudioSourceGroup> audioGroup;
};
