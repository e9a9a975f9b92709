/*
 * Takes an arrow through waiting, flight, landing and rest. Initialize hides it at the start of
 * its path and schedules takeoff. From then on EachFrame runs the step for the current state, and
 * both steps count time in the shared progress, which is reset when flight turns into landing.
 */
#include "art/parts/arrow_storm_arrow.h"

#include "engine/draw/figure.h"

namespace art {

Vec3 ArrowStormArrow::OnArc(float t) const {
  return GetQuadraticCoordinates(t, startPosition, arcPosition, endPosition);
}
void ArrowStormArrow::Face(Vec3 point) {
  // Points closer than 0.0001 give no usable direction, so the last rotation stays.
  if (const Vec3 way = point - place.position; way.Length() > 1e-4f) place.rotation = Rotation::Looking(way);
}

void ArrowStormArrow::Initialize() {
  state = State::Waiting, progress = 0;
  place.position = startPosition;
  Face(OnArc(0.1f));
  const Ref<Figure> figure = object.Find<Figure>();
  if (figure) figure->shown = false;
  After(takeoffDelay, [this, figure] {
    state = State::InFlight;
    if (figure) figure->shown = true;
  });
}

void ArrowStormArrow::EachFrame() {
  if (state == State::InFlight) return Fly();
  if (state == State::Landing) Land();
}

void ArrowStormArrow::Fly() {
  progress += Time().gameStep;
  const Vec3 next = OnArc(Portion(progress, flightDuration));
  Face(next);
  place.position = next;
  if (progress <= flightDuration) return;
  state = State::Landing, progress = 0;
  const auto aside = [&] { return chance.Real(-landedRotationOffset, landedRotationOffset); };
  landedTarget = place.position + place.rotation * Vec3{0, 0, halfLength};
  // The tip's position, halfLength ahead, becomes the pivot; resting halfLength above it with
  // random x and z offsets leaves the arrow steep but slanted.
  landedPosition = landedTarget + Vec3{aside(), halfLength, aside()};
}

void ArrowStormArrow::Land() {
  progress += Time().gameStep;
  place.position = Mix(endPosition, landedPosition, Portion(progress, landingDuration));
  // Comes after the move because Face measures from the current position.
  Face(landedTarget);
  if (progress >= landingDuration) state = State::Resting;
}

}  // namespace art
