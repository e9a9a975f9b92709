// The wooden frame of a popup, and how a popup that was drawn up for a phone fits on any other screen. Where it is too
// high it does the first of these that helps:
//   - a list or page that scrolls in it becomes lower;
//   - if it is only a little too high, all of it is shown smaller;
//   - the list stands beside the rest, as high as the screen, and the board is twice as wide;
//   - so does what lies below some line: the board is folded there;
//   - all of it is shown smaller after all.
// Who lays a popup out has nothing to do but to leave a free line somewhere near its middle.
#pragma once

#include <functional>
#include <optional>

#include "ui/kit/parts.h"

namespace kit {

class PopupFrame final : public Widget {
 public:
  Ref<Rect> place;    // stands on the screen, and makes all smaller
  Ref<Rect> board;    // as it was drawn up: things are put on it as if it were never folded
  Ref<Rect> wood;     // what is seen of the board: under all things
  Ref<Rect> head;     // of the same size, over them: title and cross
  Ref<Rect> parts;    // what may be folded, if it does not lie on the board itself
  float shift = 0;    // upward, from the middle of the screen
  float topRim = 44;  // free above the lower half, when it stands beside the upper one

 private:
  struct Span {  // from the upper edge of the board
    float from, to;
    float High() const { return to - from; }
  };
  struct Halves {
    float line = 0;  // where the lower one begins, from the upper edge; 0: it cannot be folded
    float high = 0;
  };
  void Arrange() override;
  void Unfold();
  void Fold(const Halves& halves);
  void FoldList(const Span& list);
  void PutBeside(Placement half, float high, const std::function<bool(const Span&)>& goesThere);
  Halves Foldable(float room) const;
  std::optional<Span> ListIn() const;  // or page that scrolls, and may be lower
  static Span SpanOf(const Rect& part, Vec2 board);
  std::vector<Rect*> Parts() const;
  size_t Count() const;

  Ref<Rect> beside;  // holds what has been folded over, as if it were the board
  Vec2 screen, drawn, given;
  size_t count = 0;
};

}  // namespace kit
