#include "art/parts/arrow_storm_arrow.h"

#include <algorithm>

#include "engine/draw/figure.h"

namespace art {
namespace {

float Part(float progress, float duration) { return duration > 0 ? std::min(progress / duration, 1.0f) : 1; }

}  // namespace

Vec3 ArrowStormArrow::OnArc(float t) const {
  return startPosition * ((1 - t) * (1 - t)) + arcPosition * (2 * t * (1 - t)) + endPosition * (t * t);
}
void ArrowStormArrow::Face(Vec3 point) {
  if (const Vec3 way = point - place.position; way.Length() > 1e-4f) place.rotation = Rotation::Looking(way);
}

void ArrowStormArrow::Initialize() {
  state = State::Waiting, progress = 0;
  place.position = startPosition;
  Face(OnArc(0.1f));
  if (takeoffDelay <= 0)
    state = State::InFlight;
  else
    Start(TakeOff());
  if (const Ref<Figure> figure = object.Find<Figure>()) figure->shown = state == State::InFlight;
}
Routine ArrowStormArrow::TakeOff() {
  co_await Seconds(takeoffDelay);
  state = State::InFlight;
  if (const Ref<Figure> figure = object.Find<Figure>()) figure->shown = true;
}

void ArrowStormArrow::EachFrame() {
  if (state == State::InFlight) return Fly();
  if (state == State::Landing) Land();
}

void ArrowStormArrow::Fly() {
  progress += Time().gameStep;
  const Vec3 next = OnArc(Part(progress, flightDuration));
  Face(next);
  place.position = next;
  if (progress <= flightDuration) return;
  state = State::Landing, progress = 0;
  const auto aside = [&] { return chance.Real(-landedRotationOffset, landedRotationOffset); };
  landedTarget = place.position + place.rotation * Vec3{0, 0, halfLength};
  landedPosition = landedTarget + Vec3{aside(), halfLength, aside()};
}

void ArrowStormArrow::Land() {
  progress += Time().gameStep;
  place.position = Mix(endPosition, landedPosition, Part(progress, landingDuration));
  Face(landedTarget);
  if (progress >= landingDuration) state = State::Resting;
}

}  // namespace art
