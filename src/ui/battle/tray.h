// The wooden tray below the lane. Under the crystals lie the cards or, while one is dragged, the place to put it back.
#pragma once

#include "engine/ui/motions.h"
#include "ui/kit/parts.h"

class Tray final : public Widget {
 public:
  enum class Face { Cards, PutBack };
  static constexpr float Height = 256, Strip = 192;  // all of it; without the crystals

  void Show(Face face);
  Face Shown() const { return shown; }

  std::array<Ref<Fade>, 2> faces;  // each on a rectangle of its own
  Ref<Image> putBack;              // brighter while a card is over it
  void SetOver(bool over);
  Ref<Rect> shade;  // over the cards of a replay: they are only shown

 private:
  void WhenCreated() override;
  Face shown = Face::Cards;
  std::array<Tween, 2> moving;
};
