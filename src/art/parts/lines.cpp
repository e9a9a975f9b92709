/*
 * Computes the points or texture offset of beams frame by frame. LineRendererMover refreshes its
 * points from their anchors late in the frame and hands the result of Way to its beams; the
 * lightning overrides Way to add kinks. The trail runs as a routine that ends by hiding its line,
 * while the scroller passes from Play through a delay to StartScroll and then advances in
 * EachFrame.
 */
#include "art/parts/lines.h"

#include <algorithm>

namespace art {

// Call SetMaxPositions first, then add indices from 0 upward without gaps: the anchor is appended
// while the point is stored by index, and EachFrameLate pairs them by position.
void LineRendererMover::AddPosition(int positionIndex, Ref<Place> positionAnchor, Vec3 startingPosition) {
  positions.push_back(std::move(positionAnchor));
  points[size_t(positionIndex)] = startingPosition;
}

void LineRendererMover::EachFrameLate() {
  for (size_t i = 0; i < positions.size() && i < points.size(); ++i)
    if (positions[i]) points[i] = positions[i]->WorldPosition() + Vec3{0, verticleOffset, 0};
  for (const Ref<Beam>& line : lr)
    if (line) line->points = Way();
}

void LightningArcEffect::EachFrameLate() {
  if (Time().game > timeToReset) {
    timeToReset = Time().game + chance.Real(flickerSpeedRange.x, flickerSpeedRange.y);
    bend = chance.Real(0.3f, 0.75f);
    if (!chance.Chance(0.5f)) bend = -bend;
    // Copies just the Band part of the look, so what Beam adds to it is kept.
    if (!materials.empty() && !lr.empty() && lr.back())
      static_cast<Band&>(*lr.back()) = materials[size_t(chance.Whole(0, int(materials.size())))];
  }
  // Runs after the new bend is chosen, because it calls Way.
  LineRendererMover::EachFrameLate();
}

std::vector<Vec3> LightningArcEffect::Way() const {
  std::vector<Vec3> way;
  for (const Vec3 point : points) {
    if (!way.empty() && (point - way.back()).Length() > 0.1f) {
      const Vec3 last = way.back(), along = point - last;
      // The 0.01 keeps the cross product from vanishing on vertical segments. For a segment of
      // length 3 and a bend of 0.55, the kinks lie at 1.2 and 1.8 along it, 0.55 to opposite
      // sides.
      const Vec3 aside = Unit(Cross(along, {0, 1, 0.01f})) * (bend * std::min(along.Length() / 3, 1.0f));
      way.push_back(Mix(last, point, 0.4f) + aside), way.push_back(Mix(last, point, 0.6f) - aside);
    }
    way.push_back(point);
  }
  return way;
}

void CollapsingTrail::StartCollapse(Vec3 end) {
  if (lineRenderer) Start(Collapse(end));
}
Routine CollapsingTrail::Collapse(Vec3 endPoint) {
  lineRenderer->inWorld = true;
  for (float collapseProgress = 0; collapseProgress <= collapseDuration;) {
    collapseProgress += Time().gameStep;
    const float gone = collapseCurve.At(Portion(collapseProgress, collapseDuration));
    const Vec3 here = place.WorldPosition();
    // Reads the place anew every frame, so the near end follows it. With the default curve and
    // duration, the far end is halfway in after 0.25 seconds.
    lineRenderer->points = {here, Mix(endPoint, here, Clamp(gone, 0, 1))};
    co_await NextFrame();
  }
  lineRenderer->shown = false;
}

void ScrollTexture::BeforeFirstFrame() {
  if (!mesh || scrolling) return;
  mesh->shown = false;
  if (playOnStart) Play();
}

void ScrollTexture::Play() {
  After(startDelay, [this] { StartScroll(); });
}

void ScrollTexture::StartScroll() {
  if (!mesh) return;
  mesh->shown = scrolling = true;
  scrollProgress = 0;
}
void ScrollTexture::Stop() {
  if (mesh) mesh->shown = scrolling = false;
}

void ScrollTexture::EachFrame() {
  if (!scrolling || !mesh) return;
  scrollProgress += Time().gameStep;
  const float part = Portion(scrollProgress, scrollTime);
  mesh->material.offset.x = part;
  if (part < 1) return;
  Stop(), mesh->material.offset.x = 0;
  // Going through Play applies startDelay between runs too, with the line hidden meanwhile.
  if (loop) Play();
}

}  // namespace art
