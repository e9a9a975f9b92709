// A unit as other parts of the picture see it: those that are attached to it, aim at it or hit it.
#pragma once

#include "battle/simulation/context/hooks.h"
#include "engine/draw/figure.h"

class ISceneUnitVisualizer {
 public:
  virtual ~ISceneUnitVisualizer() = default;
  virtual Place& transform() = 0;                        // where it stands, and which way it looks
  virtual Ref<Place> effectParentTransform() const = 0;  // the middle of its body: beams and shots end there
  virtual Ref<Place> shakeTransform() const = 0;     // its body apart from its place; none for a kingdom's buildings
  virtual Ref<Figure> unitTeamRenderer() const = 0;  // the body that shows states; may be null
  virtual float unitRadius() const = 0;              // in the lane
  virtual float unitMilliManaCost() const = 0;       // below 0: nothing that mana could buy
  virtual bool isTitan() const = 0;
  virtual int teamSide() const = 0;  // 0 red, 1 blue: the player who sits here
  virtual void HideUnit() {}
  virtual void UnhideUnit() {}
};

// None for a unit without a picture.
inline ISceneUnitVisualizer* SceneOf(IUnitVisualizer* visualizer) {
  return dynamic_cast<ISceneUnitVisualizer*>(visualizer);
}

// In art, side 0 is the player who sits here: round, light and blue.
inline int ArtSide(int teamSide) { return 1 - teamSide; }
