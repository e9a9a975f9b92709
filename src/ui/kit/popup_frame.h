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
  Ref<Rect> place;    // is placed on the screen, and scales everything
  Ref<Rect> board;    // the board in its full size: things are placed on it as if it were never folded
  Ref<Rect> wood;     // the visible wood, behind everything
  Ref<Rect> head;     // as large as the wood, in front of everything: title and cross
  Ref<Rect> parts;    // what may be folded, if that is not directly on the board
  float shift = 0;    // upward, from the middle of the screen
  float topRim = 44;  // room above the lower half when it stands beside the upper one

 private:
  struct Span {  // measured from the upper edge of the board
    float from, to;
    float High() const { return to - from; }
  };
  struct Halves {
    float line = 0;  // where the lower half begins, from the upper edge; 0: it cannot be folded
    float high = 0;
  };
  void Arrange() override;
  void Unfold();
  void Fold(const Halves& halves);
  void FoldList(const Span& list);
  void PutBeside(Placement half, float high, const std::function<bool(const Span&)>& goesThere);
  Halves Foldable(float room) const;
  std::optional<Span> ListIn() const;  // a list or page that scrolls, and may be made lower
  static Span SpanOf(const Rect& part, Vec2 board);
  std::vector<Rect*> Parts() const;
  size_t Count() const;

  Ref<Rect> beside;  // holds the folded half, as if it were the board
  Vec2 screen, drawn, given;
  size_t count = 0;
};

}  // namespace kit
