// A player's land: castle, two towers and scenery. Each is in a scene of its own, loaded by the KingdomLoader and
// turned towards the enemy. To the simulation the buildings are units; their visuals (units/kingdom_unit_visualizers.h)
// forward everything to this.
#pragma once

#include <array>
#include <string>

#include "app/battles.h"
#include "app/sound/audio_manager.h"
#include "art/kingdoms.h"
#include "engine/draw/decal.h"
#include "engine/draw/ground.h"
#include "engine/figure/animator.h"

// Common to towers and castles: standing, damaged, and finally collapsed.
class KingdomBuilding : public Prop {
 public:
  // ---- Set by the layout
  Ref<Figure> body;
  Ref<Speaker> audioSource;
  std::string model;  // "Woodlands tower"; " damaged" is appended when it is
  std::string ruin;   // "Woodlands tower fallen"
  std::string name;   // of its animations and sounds: "KingdomTower"
  int kingdom = 0;
  int onMap = 0;          // KingdomMinimapVisualizer::Building
  Vec3 projectileTarget;  // relative to the building

  int playerIndex = 0, TeamSide = 0;
  bool hasDied = false;

  virtual void Initialize(int playerIndex);
  void ShotLeaves() { Sound(name + " attack"); }
  virtual void DisplayDeath();          // repeated calls have no effect
  void ShowHealth(float lifeFraction);  // below one half, the damaged model is shown
  void FlashColor(float seconds);       // flashes three times, to draw attention to the building
  Vec3 GetProjectileTargetOffset() const { return place.World().rotation * projectileTarget; }  // in world axes

 protected:
  Object& Lane() const { return object.Root(); }
  void Sound(const std::string& list);  // plays a random one of them
  void UpdateModel();

 private:
  void ThrowRubble(int pieces);
  Ref<Figure> RaiseRuin(double seconds);
  bool damaged = false;
};

class KingdomCastleVisualizer final : public KingdomBuilding {
 public:
  std::array<Ref<Place>, 4> projectileLaunchTransforms;  // one for each archer
  std::array<Ref<Animator>, 4> archerAnimations;

  // The castle is lower when seen from behind, so that attackers at its gate stay visible.
  struct Look {
    std::string model;
    std::array<Vec3, 4> archers;
  };
  std::array<Look, 2> looks;  // seen from the opponent's end of the lane, and from its owner's
  void SeenFrom(int player);

  // For the castle's rune; set by the castle's unit visual. The shake is duration, speed, magnitude.
  Vec3 shockwavePosition, shockwaveCameraShake;
  float shockwaveRadius = 0, wallsRadius = 0;  // it rolls from the walls to there

  void Initialize(int player) override;
  void DisplayAttack(int attackIndex);  // an index beyond the archers is the rune
  void DisplayDeath() override;
  Vec3 GetProjectileOffset(int damageIndex) const;
};

class KingdomTowerVisualizer final : public KingdomBuilding {
 public:
  Vec3 projectileLaunch;  // relative to the tower, in world axes
  Ref<Decal> teamEffect;  // a ring in the team's colour around its base

  void Initialize(int playerIndex) override;
  void DisplayDeath() override;
  Vec3 GetProjectileOffset(int /*damageIndex*/) const { return projectileLaunch; }
};

class KingdomAssetTracker final : public Prop, public IKingdomAssetTracker {
 public:
  Ref<KingdomCastleVisualizer> castle;
  Ref<KingdomTowerVisualizer> frontTower, backTower;
  Soil ground;  // passed on to the middle ground

  static KingdomAssetTracker* Of(int playerIndex);  // null without a battle, or without a scene for this kingdom

  void Initialize(int playerIndex) override;
  void SetTeamColor(int playerIndex);
};

// The ground under both kingdoms.
class NoMansLandVisualizer final : public Prop, public OnlyOne<NoMansLandVisualizer> {
 public:
  Ref<Ground> board;
  void SetRedSideBlend(const Soil& soil);  // player 0's end, whichever colour that player has
  void SetBlueSideBlend(const Soil& soil);
};

// 1 for the player who sits here (in a replay, the one who was watched first), 0 for the opponent. Outside a battle it
// is the player index.
int TeamSideOf(int playerIndex);

// Scene layouts, to be registered with engine.scenes.
void BuildKingdom(Site scene, art::Kingdom kingdom);
void BuildMiddleGround(Site scene);
