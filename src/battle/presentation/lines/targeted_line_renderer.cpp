/*
 * Stretches a beam between its own place and an end point that is worked out anew in each frame.
 * Play waits for startDelay, then StartLine shows the beam and, if it has a lifetime, starts Fade,
 * which recolours it frame by frame and finally calls Stop. The points are updated late in the
 * frame, while the beam is visible.
 */
#include "battle/presentation/lines/targeted_line_renderer.h"

#include <algorithm>

#include "core/random.h"

void TargetedLineRenderer::BeforeFirstFrame() {
  // Kept from before the first fade, because Fade overwrites the tint and needs the beam's own
  // colour to mix from.
  startColor = lineRenderer->material.tint;
  if (randomScrollTimeFirstStart) RandomiseScroll();
  if (!isVisible) lineRenderer->shown = false;
  if (playOnStart) Play();
}

void TargetedLineRenderer::RandomiseScroll() { lineRenderer->material.offset.x = core::Random().Real(0, 3); }

void TargetedLineRenderer::Play() {
  After(startDelay, [this] { StartLine(); });
}

Vec3 TargetedLineRenderer::GetEndPointPosition() const {
  const Vec3 source = place.WorldPosition();
  if (useFixedEndPoint) return fixedEndPoint;
  if (!target) return source + place.Ahead() * 0.1f;
  const Vec3 end = target->WorldPosition(), back = source - end;
  const float distance = back.Length();
  // Goes back from the target towards the source: at a distance of 10 with an offset of 2, the
  // beam ends a fifth of the way back. At distance 0 there is no direction to go back in.
  return distance > 0 ? end + back * (endPointOffset / distance) : end;
}

void TargetedLineRenderer::StartLine() {
  if (everFaded) Stop(true);
  isVisible = true;
  if (randomScrollTimeEveryStart) RandomiseScroll();
  if (overrideLineWidth) lineRenderer->widthFactor = lineWidth;
  lineRenderer->shown = true;
  UpdatePoints();
  if (endPointParticles) endPointParticles->Restart(0.01);
  if (lineLifeTime <= 0) return;
  everFaded = true;
  lineSequence = Start(Fade());
}

void TargetedLineRenderer::UpdatePoints() {
  const Vec3 source = place.WorldPosition(), end = GetEndPointPosition();
  lineRenderer->points = {source, Mix(source, end, 0.5f), end};
  if (!endPointEffect) return;
  endPointEffect->SetWorldPosition(end);
  if (source != end) endPointEffect->LookAt(source);
}

void TargetedLineRenderer::EachFrameLate() {
  if (!isVisible) return;
  lineRenderer->material.offset.x -= scrollSpeed * Time().gameStep;
  UpdatePoints();
}

void TargetedLineRenderer::Stop(bool stopSequence) {
  if (stopSequence) lineSequence.Stop();
  isVisible = useFixedEndPoint = false;
  lineRenderer->shown = false;
  if (endPointParticles) endPointParticles->Stop();
}

Routine TargetedLineRenderer::Fade() {
  const Color end = lineFadeToBlack ? Color{0, 0, 0, 0} : startColor.WithAlpha(0);
  const float burst = endPointParticles ? endPointParticles->emission.duration : 0;
  const float burstOver = std::clamp((1 - burst) / lineLifeTime, 0.0f, 1.0f);
  for (float progress = 0; progress <= lineLifeTime;) {
    // Advancing before drawing makes sure that the end of the curve is shown: with a lifetime of 1
    // and steps of 0.4, the parts are 0.4, 0.8 and 1.
    progress += Time().gameStep;
    const float part = std::min(progress / lineLifeTime, 1.0f);
    if (endPointParticles && part >= burstOver) endPointParticles->Stop();
    lineRenderer->material.tint = Mix(end, startColor, std::clamp(lineFadeCurve.At(part), 0.0f, 1.0f));
    co_await NextFrame();
  }
  Stop();
}

// The beam comes back idle; the caller sets a target and calls Play. Unless lineLifeTime is
// changed, it vanishes after about a second.
Ref<TargetedLineRenderer> BuildTargetedLine(Site at, Vec3 from, Color color, float width) {
  auto line = at.AddPlace<TargetedLineRenderer>("Beam", {from});
  line->lineRenderer = line.AddComponent<Beam>();
  line->lineRenderer->colors = Gradient(color);
  line->lineRenderer->startWidth = line->lineRenderer->endWidth = width;
  line->lineRenderer->material.glow = 0.8f;
  return line;
}
