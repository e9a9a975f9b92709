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

// The sounds of one kind of unit.
struct UnitSounds {
  std::vector<SoundRef> spawn, attack, hit, death, wings;
};

class UnitVisualizer : public Prop, public IUnitVisualizer, public ISceneUnitVisualizer, public IAudibleUnit {
 public:
  // ---- Parts, set by the layout
  Ref<Figure> teamRenderer;
  Ref<Animator> modelAnimator;
  Ref<Place> sinkTransform;              // the body; moved when it shakes or sinks
  Ref<Place> projectileTargetTransform;  // the middle of the body
  std::vector<Ref<Decal>> shadowMeshes;  // on the ground below it
  Ref<UnitTeamColor> teamColor;
  Ref<Speaker> audioSource;

  // ---- Properties of its kind
  std::string artName;  // name of its model, projectiles and sounds
  AnimationPlanRef moves;
  std::vector<Vec3> muzzles;  // where projectiles start, by attack, in the model's space
  Part muzzlesOn = Role::Trunk;
  std::shared_ptr<const UnitSounds> sounds;
  enum class Arrival { Drops, Rises, IsThere } arrival = Arrival::Drops;
  bool useDamageColorFlash = true;
  bool ignoreAnimPausing = false;
  bool hideHealthBar = false;
  bool randomizeAttackAnimation = false;  // instead of choosing by attack index
  bool randomizeAttackAudio = true, randomizeHitAudio = true;
  bool playAttackAudioInAudioGroup = true;   // shares one voice with the rest of its troop
  std::vector<CameraShake> attackCamShakes;  // by attack
  // Effects at the start of an attack and at its hit, by attack. Without the latter, a simple impact is shown.
  std::vector<Ref<EffectPlayer>> attackWindupEffects, attackEffects;
  CameraShake entranceCamShake, deathCamShake;
  float sinkDelay = 1, sinkDuration = 1.5f, sinkSpeed = 2;  // seconds, and units per second

  // ---- Current state
  battle::Unit* unit = nullptr;  // remains valid after its death
  int TeamSide = 0;
  Color damageColor, deathColor;
  bool playingIdle = false, playingRun = false, isAttacking = false;
  bool inKnockback = false;
  float deathAnimMultiplier = 1;  // varies the speed at which warriors fall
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

  // ---- Reactions that derived classes can change
  virtual void AnimateAttack(int attackIndex, IUnitVisualizer* otherUnit);
  virtual void FireAttack(int attackIndex, IUnitVisualizer* otherUnit);
  virtual void AnimateDeath();
  virtual void RunDeathSequence();
  // Time from the start of an attack to its hit in the simulation. The clip is sped up or slowed down to match, unless
  // it is 0.
  virtual float SecondsUntilDamage(int attackIndex) const;
  // Seconds left when an attack is reported, which is after its first simulation step, until the step in which it hits.
  static float SecondsFromReport(int64_t milliseconds);
  // Whether this attack releases a shot. The bow or arm is heard as the shot leaves, and the hit where it lands.
  virtual bool Shoots(int attackIndex) const;
  virtual void PlayAttackAudio(int index);  // -1 plays a random one
  virtual void PlayHitAudio(int index);
  void PlayDeathAudio();
  void WingFlap();

  // Pauses are counted: the animation resumes when the last one has ended.
  virtual void PauseAnimation();
  void UnpauseAnimation();
  void PauseAnimationForSeconds(float seconds);
  bool AnimationPaused() const;  // true also while a state freezes the body
  // The only answer to this question: from the start of an attack until it has ended in the simulation. A beam or a
  // healing lasts as long as that.
  bool IsStriking(int attackIndex = 0) const;

  // ---- For other visuals
  Place& transform() final { return place; }
  Ref<Place> effectParentTransform() const final { return projectileTargetTransform; }
  Ref<Place> shakeTransform() const final { return sinkTransform; }
  Ref<Figure> unitTeamRenderer() const final { return teamRenderer; }
  float unitRadius() const final;
  float unitMilliManaCost() const final;
  bool isTitan() const final;
  int teamSide() const final { return TeamSide; }
  void ShotLeaves() final { PlayAttackAudio(-1); }
  void HideUnit() override;
  void UnhideUnit() override;

  // ---- For sounds
  int UnitId() const final;
  Vec3 Position() const final { return place.position; }
  bool IsAttacking() const final { return isAttacking; }
  Ref<Speaker> AudioSource() const final { return audioSource; }
  SoundRef GetSpawnAudio() final;
  void PlaySpawnAudio(const SoundRef& clip) final;

 protected:
  // Called at the start, and whenever the unit changes sides.
  virtual void ApplyTeamColor();
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void WhenDestroyed() override;

  Object& Lane() const { return *object.Parent(); }
  int Side() const { return ArtSide(TeamSide); }
  Vec3 LaunchPoint(int damageIndex) const;
  Vec3 Middle() const { return projectileTargetTransform->WorldPosition(); }
  float Height() const { return teamRenderer->model->height * sinkTransform->scale.y; }
  // `Carry` attaches an effect to the unit, `Leave` places one in the lane.
  Ref<art::effects::Effect> Carry(art::effects::Feat feat, Vec3 at, const art::effects::FeatSettings& settings = {});
  void Leave(art::effects::Feat feat, Vec3 where, float radius);
  // A length from the rules of its kind, so that an effect reaches as far as what it shows.
  float ReachOf(std::string_view key) const;
  static void End(Ref<art::effects::Effect>& effect);
  void ShowBlow(IUnitVisualizer* otherUnit);               // shows an impact on the other unit
  Vec3 NearEdge(const ISceneUnitVisualizer& other) const;  // the side of the other unit that faces this one
  void Shake(const CameraShake& shake);
  void ShakeForAttack(int attackIndex);
  // Adds a beam to the target of the next attack.
  Ref<TargetedLineRenderer> AddBeam(std::vector<Ref<EffectPlayer>>& effects, Vec3 from, Color color, float width);
  // Keeps the start of the beam at a point of the model that moves with `part`.
  void HoldBeam(TargetedLineRenderer& beam, Part part, Vec3 inModel) const;
  void Play3D(const SoundRef& clip);
  // A sound that only this kind has, such as "fuseAudioClip"; -1 plays a random one.
  void Play3D(std::string_view clips, int index = -1);
  void TriggerAttack(std::string_view trigger, int attackIndex);  // also fits the clip to the simulation
  static core::Random chance;

  Routine SinkUnit();
  Routine FadeWhereItFell(float seconds);  // instead of sinking
  Routine UnspawnUnit();
  Routine FadeAway(float seconds);  // dissolves the body

 private:
  void FollowUnit();
  void FeedHealthBar();
  void ShowDamage();
  void FitToSimulation();
  Routine Arrive();
  void ShowLanding();  // sound, camera shake and effect
  Routine DoKnockback(Vec3 direction, float duration, float speed);
  Routine DeathColorTransition();
  SoundRef AnyOf(const std::vector<SoundRef>& clips);

  int animPauseStack = 0;
  float pace = 0;                    // measured speed, in units per second
  std::optional<float> landsAt;      // height of the body after landing; used as the target height during the arrival
  const Clip* attackClip = nullptr;  // the clip of the current attack
  int attackUnderWay = 0;
  double attackBegan = 0;
  double strikeEnds = 0;  // when that clip does, if the attack itself hasn't ended before
  double flashEnds = -1;
  bool flashing = false;
  std::shared_ptr<AudioSourceGroup> audioGroup;
};
