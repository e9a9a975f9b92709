/*
 * Colours a unit for its team, keeps a shadow below its body, and scales a whole visual.
 * SetTeamColor acts once for each call, BlobShadow works every frame, and UnitResizer runs one
 * scaling routine at a time.
 */
#include "battle/presentation/units/unit_visual_helpers.h"

#include <algorithm>

#include "battle/presentation/units/unit_visualizer.h"

// teamSide is an index into a table of two, so it must be 0 or 1.
void UnitTeamColor::SetTeamColor(UnitVisualizer& unitV, int teamSide) {
  constexpr Color DamageColors[2] = {{1, 0.86f, 0.66f, 1}, {1, 1, 1, 1}};
  unitV.teamRenderer->livery = ArtSide(teamSide);
  for (const Ref<Figure>& other : others) other->livery = ArtSide(teamSide);
  unitV.damageColor = DamageColors[teamSide];
  unitV.deathColor = {0.20f, 0.16f, 0.22f, 0.5f};
  const float strength = unitV.isTitan() ? 0.55f : 1;  // titans are easy enough to see
  for (const Ref<Decal>& ring : rings) {
    ring->shape = teamSide ? Decal::Shape::RoundRing : Decal::Shape::PointedRing;
    ring->color = teamSide ? Color{0.72f, 0.93f, 1, 0.62f * strength} : Color{0.42f, 0.03f, 0.08f, 0.80f * strength};
  }
}

void BlobShadow::BeforeFirstFrame() {
  spot = object.Find<Decal>();
  // Kept because EachFrameLate overwrites the decal's own value.
  strength = spot->color.a;
}

void BlobShadow::EachFrameLate() {
  if (!spot->shown) return;
  constexpr float HeightOfHalfStrength = 5;
  const Vec3 feet = body->JointPosition(Role::Trunk);
  place.SetWorldPosition({feet.x, 0, feet.z});
  // Five units above rest, 0.62 becomes 0.31. Below rest, the full strength stays.
  spot->color.a = strength / (1 + std::max(feet.y - restingHeight, 0.0f) / HeightOfHalfStrength);
}

void UnitResizer::StartEnlargeVisualizer(Place& target, float secondsToEnlarge, float growFactor) {
  // The first scale is kept, so enlarging twice by 1.5 gives 1.5, not 2.25.
  if (!resizingTarget) resizingTarget = Ref<Place>(target), initialScale = target.scale;
  Resize(initialScale * growFactor, secondsToEnlarge);
}
void UnitResizer::ShrinkVisualizer(float secondsToEnlarge) {
  if (resizingTarget) Resize(initialScale, secondsToEnlarge);
}
void UnitResizer::Resize(Vec3 toScale, float secondsToEnlarge) {
  // Two routines would otherwise both write the scale.
  resizeSequence.Stop();
  resizeSequence = Start(ResizeVisualizer(resizingTarget->scale, toScale, secondsToEnlarge));
}
Routine UnitResizer::ResizeVisualizer(Vec3 fromScale, Vec3 toScale, float secondsToEnlarge) {
  for (float elapsed = 0; elapsed < secondsToEnlarge; elapsed += Time().gameStep) {
    resizingTarget->scale = Mix(fromScale, toScale, elapsed / secondsToEnlarge);
    co_await NextFrame();
  }
  // The loop stops short of the goal, and a duration of 0 skips it entirely.
  resizingTarget->scale = toScale;
}
