// The wooden frame of a popup, which also makes a popup designed for a phone fit any other screen. If it is too high,
// the first of these that helps is applied:
//   - a list or page that scrolls in it becomes shorter;
//   - if it is only a little too high, everything is scaled down;
//   - the list moves beside the rest and fills the height, on a board twice as wide;
//   - the board is folded at a free line, and the lower half moves beside the upper one;
//   - everything is scaled down after all.
// The layout of a popup only has to leave a free horizontal line near its middle.
#pragma once

#include <functional>
#include <optional>

#include "ui/kit/parts.h"

namespace kit {

class PopupFrame final : public Widget {
 public:
  Ref<Rect> place;    // positions the popup on the screen, and scales it
  Ref<Rect> board;    // the board at its full size; parts are laid out on it as if it were never folded
  Ref<Rect> wood;     // the visible wood, behind everything else
  Ref<Rect> head;     // same size as the wood, but in front of everything; contains the title and the cross
  Ref<Rect> parts;    // parent of the parts that can be moved, if that is not the board itself
  float shift = 0;    // upward from the middle of the screen
  float topRim = 44;  // space above the lower half when it is next to the upper one

 private:
  struct Span {  // distances from the upper edge of the board
    float from, to;
    float High() const { return to - from; }
  };
  struct Halves {
    float line = 0;  // where the lower half begins, from the upper edge; 0 if the board cannot be folded
    float high = 0;
  };
  void Arrange() override;
  void Unfold();
  void Fold(const Halves& halves);
  void FoldList(const Span& list);
  void PutBeside(Placement half, float high, const std::function<bool(const Span&)>& moves);
  Halves Foldable(float room) const;
  std::optional<Span> ListIn() const;  // a scrolling list or page, which can be made shorter
  static Span SpanOf(const Rect& part, Vec2 board);
  std::vector<Rect*> Parts() const;
  std::vector<Ref<Object>> Contents() const;  // the moved parts, too

  Ref<Rect> beside;  // parent of the moved parts, with the same coordinates as the board
  Vec2 screen, drawn, given;
  std::vector<Ref<Object>> arranged;
};

}  // namespace kit
