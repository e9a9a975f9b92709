// The wooden tray below the lane. It holds the cards or, while one is dragged, the place to put it back. On a screen
// much wider than the lane, the tray is beside it, and everything on it is larger.
#pragma once

#include "engine/ui/motions.h"
#include "ui/kit/parts.h"

class Tray final : public Widget {
 public:
  enum class Face { Cards, PutBack };
  static constexpr float Height = 256, Strip = 192;  // all of it; without the crystals

  void PlaceBeside(Rect& thing, const Placement& place);  // where it is on a wide screen
  Event<> moved;
  float Top() const { return rect.Height() * rect.scale.y; }

  void Show(Face face);
  Face Shown() const { return shown; }

  std::array<Ref<Fade>, 2> faces;  // each on a rectangle of its own
  Ref<Image> putBack;              // brighter while a card is over it
  void SetOver(bool over);
  Ref<Rect> shade;  // over the cards of a replay: they are only shown

  bool IsUnder(Vec2 screen) const;  // well under: not on its rim

 private:
  struct Spot {
    Ref<Rect> rect;
    Placement below, beside;
  };
  std::vector<Spot> spots;
  void WhenCreated() override;
  void Arrange() override;
  float beside = 0;  // its scale in that position
  Face shown = Face::Cards;
  std::array<Tween, 2> moving;
};
