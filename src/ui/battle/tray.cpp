/*
 * Switches the tray between two layouts and two faces. Arrange chooses the layout from the
 * parent's width, moves the registered spots along and raises `moved` only when the result
 * changes. Show cross-fades the faces independently of that.
 */
#include "ui/battle/tray.h"

void Tray::WhenCreated() {
  for (size_t i = 0; i < faces.size(); ++i) faces[i]->alpha = i == 0, faces[i]->touchable = i == 0;
}

// Takes the current placement as the one for the tray below the lane, so call this before the
// thing has been moved elsewhere. The new placement is applied only when Arrange next changes the
// layout.
void Tray::PlaceBeside(Rect& thing, const Placement& place) {
  const Placement below{.anchor = {thing.anchorMin, thing.anchorMax},
                        .size = thing.size,
                        .position = thing.position,
                        .pivot = thing.pivot};
  spots.push_back({thing, below, place});
}

void Tray::Arrange() {
  constexpr float LaneWidth = 810, Least = 0.6f;
  constexpr Vec2 Size{728, 576};
  const float room = (rect.ParentRect()->Width() - LaneWidth) / 2 / Size.x;
  // A parent 1700 wide leaves 445 on each side, a scale of 0.61, so the tray goes beside the lane;
  // 1600 gives 0.54, too little, and it stays below. From 2266 on, the scale is 1.
  const float now = room < Least ? 0 : std::min(room, 1.0f);
  if (std::exchange(beside, now) == now) return;
  rect.Set(now > 0 ? Placement{.anchor = Anchor::BottomRight, .size = Size, .scale = now}
                   : Placement{.anchor = Anchor::AcrossBottom, .size = {0, Height}});
  for (const Spot& spot : spots) spot.rect->Set(now > 0 ? spot.beside : spot.below);
  moved.Raise();
}

bool Tray::IsUnder(Vec2 screen) const {
  constexpr float Rim = 26;
  const Vec2 at = rect.FromScreen(screen);
  const Box area = rect.Area();
  return at.x > area.min.x && at.y < area.max.y - Rim;
}

void Tray::Show(Face face) {
  if (face == shown) return;
  constexpr double Seconds = 0.16;
  constexpr float Sunk = -40;
  // Handles the old and the new face alike. Touches switch at once, so the face fading out can't
  // be pressed, and killing its last tween lets a quick change back start from wherever it is.
  for (const Face one : {shown, face}) {
    const Ref<Fade>& fade = faces[size_t(one)];
    const bool appears = one == face;
    fade->touchable = appears;
    moving[size_t(one)].Kill();
    moving[size_t(one)] = Play(FadeTo(fade, appears, Seconds)
                                   .With(MoveYTo(fade->rect, appears ? 0 : Sunk, Seconds).Eased(Ease::OutCubic))
                                   .RealTime());
  }
  shown = face;
}

void Tray::SetOver(bool over) { putBack->color = over ? Color{1.5f, 1.3f, 1.2f, 1} : Colors::White; }
