// A player's land: castle, two towers and scenery. Each is in a scene of its own, loaded by the KingdomLoader and
// turned towards the enemy. To the simulation the buildings are units; their visuals (units/kingdom_unit_visualizers.h)
// forward everything to this.
#pragma once

#include <array>
#include <string>

#include "app/battles.h"
#include "app/sound/audio_manager.h"
#include "art/kingdoms.h"
#include "battle/simulation/context/hooks.h"
#include "engine/draw/decal.h"
#include "engine/draw/ground.h"
#include "engine/figure/animator.h"

// Shared by towers and castles: they stand, get damaged, and collapse, once.
class KingdomBuilding : public Prop {
 public:
  // ---- Set by the layout
  Ref<Figure> body;
  Ref<Speaker> audioSource;
  std::string model;  // "Woodlands tower": also "... damaged"
  std::string ruin;   // what is left of it: "Woodlands tower fallen"
  std::string name;   // of its moves and sounds: "KingdomTower"
  int kingdom = 0;
  int onMap = 0;          // KingdomMinimapVisualizer::Building
  Vec3 projectileTarget;  // within its place

  int playerIndex = 0, TeamSide = 0;
  bool hasDied = false;

  virtual void Initialize(int playerIndex);
  virtual void DisplayAttack(int attackIndex, IUnitVisualizer* otherUnit) = 0;
  virtual void DisplayDeath();          // again: nothing
  void ShowHealth(float lifeFraction);  // below half of it the walls show
  void FlashColor(float seconds);       // points it out: it lights up three times
  Vec3 GetProjectileTargetOffset() const { return place.World().rotation * projectileTarget; }  // in the world

 protected:
  Object& Lane() const { return object.Root(); }
  void Sound(const std::string& list);  // one of them, by chance
  void Wear();                          // the model for how it stands

 private:
  void ThrowRubble(int pieces);
  Ref<Figure> RaiseRuin(double seconds);
  bool damaged = false;
};

class KingdomCastleVisualizer final : public KingdomBuilding {
 public:
  std::array<Ref<Place>, 4> projectileLaunchTransforms;  // one for each archer on the walls
  std::array<Ref<Animator>, 4> archerAnimations;

  // Seen from behind the castle is low, so that attackers at its gate stay visible. Set by the layout, for this
  // orientation:
  struct Look {
    std::string model;
    std::array<Vec3, 4> archers;
  };
  std::array<Look, 2> looks;  // from the other end of the lane, and from its own
  void SeenFrom(int player);

  // Of the castle's rune, handed over by the castle's unit visual. The shake: duration, speed, magnitude.
  Vec3 shockwavePosition, shockwaveCameraShake;

  void Initialize(int player) override;
  void DisplayAttack(int attackIndex, IUnitVisualizer* otherUnit) override;  // beyond the archers: the rune strikes
  void DisplayDeath() override;
  Vec3 GetProjectileOffset(int damageIndex) const;
};

class KingdomTowerVisualizer final : public KingdomBuilding {
 public:
  Vec3 projectileLaunch;  // from its place, in the world
  Ref<Decal> teamEffect;  // around its base: shows its team

  void Initialize(int playerIndex) override;
  void DisplayAttack(int attackIndex, IUnitVisualizer* otherUnit) override;
  void DisplayDeath() override;
  Vec3 GetProjectileOffset(int /*damageIndex*/) const { return projectileLaunch; }
};

class KingdomAssetTracker final : public Prop, public IKingdomAssetTracker {
 public:
  Ref<KingdomCastleVisualizer> castle;
  Ref<KingdomTowerVisualizer> frontTower, backTower;
  Soil ground;  // for the land between

  static KingdomAssetTracker* Of(int playerIndex);  // null without a battle, or without a scene for this kingdom

  void Initialize(int playerIndex) override;
  void SetTeamColor(int playerIndex);
};

// The ground under both kingdoms.
class NoMansLandVisualizer final : public Prop, public OnlyOne<NoMansLandVisualizer> {
 public:
  Ref<Ground> board;
  void SetRedSideBlend(const Soil& soil);  // the end of player 0, in whichever colour
  void SetBlueSideBlend(const Soil& soil);
};

// 1 for the player who sits here or is being watched, 0 for the opponent. Outside a battle: the player's own number.
int TeamSideOf(int playerIndex);

// The scenes, for engine.scenes.
void BuildKingdom(Site scene, art::Kingdom kingdom);
void BuildMiddleGround(Site scene);
