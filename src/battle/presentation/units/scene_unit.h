// A unit as other parts of the picture see it: those that are attached to it, aim at it or hit it.
#pragma once

#include "battle/simulation/context/hooks.h"
#include "engine/draw/figure.h"

class ISceneUnitVisualizer {
 public:
  virtual ~ISceneUnitVisualizer() = default;
  virtual Place& transform() = 0;                        // its position and orientation
  virtual Ref<Place> effectParentTransform() const = 0;  // the middle of its body, where beams and shots end
  virtual Ref<Place> shakeTransform() const = 0;  // moves the body relative to the unit; null for a kingdom's buildings
  virtual Ref<Figure> unitTeamRenderer() const = 0;  // the body on which states are shown; may be null
  virtual float unitRadius() const = 0;              // in the lane
  virtual float unitMilliManaCost() const = 0;       // negative if it cannot be bought with mana
  virtual bool isTitan() const = 0;
  virtual int teamSide() const = 0;  // 0: the opponent, red; 1: the player who sits here, blue
  virtual void ShotLeaves() {}
  virtual void HideUnit() {}
  virtual void UnhideUnit() {}
};

// Null for a unit without a picture.
inline ISceneUnitVisualizer* SceneOf(IUnitVisualizer* visualizer) {
  return dynamic_cast<ISceneUnitVisualizer*>(visualizer);
}

// Art counts the other way round: its side 0 is the player who sits here (round, light and blue).
inline int ArtSide(int teamSide) { return 1 - teamSide; }
