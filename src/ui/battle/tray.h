// The wooden tray below the lane. It holds the cards or, while one is dragged, the place to put it back. On a screen
// much wider than the lane, the tray is beside it, and everything on it is larger.
#pragma once

#include "engine/ui/motions.h"
#include "ui/kit/parts.h"

class Tray final : public Widget {
 public:
  enum class Face { Cards, PutBack };
  static constexpr float Height = 256, Strip = 192;  // with and without the crystals

  void PlaceBeside(Rect& thing, const Placement& place);  // sets the position of `thing` on a wide screen
  Event<> moved;
  float Top() const { return rect.Height() * rect.scale.y; }

  void Show(Face face);
  Face Shown() const { return shown; }

  std::array<Ref<Fade>, 2> faces;  // each has its own rectangle
  Ref<Image> putBack;              // highlighted while a card is over it
  void SetOver(bool over);
  Ref<Rect> shade;  // covers the cards in a replay, which can't be played

  bool IsBesideLane() const { return beside > 0; }
  bool IsUnder(Vec2 screen) const;  // excludes the edge of the tray, but not places beyond the screen's

 private:
  struct Spot {
    Ref<Rect> rect;
    Placement below, beside;
  };
  std::vector<Spot> spots;
  void WhenCreated() override;
  void Arrange() override;
  float beside = 0;  // scale of the tray when it is beside the lane; 0 if it is below
  Face shown = Face::Cards;
  std::array<Tween, 2> moving;
};
