// Cells of one size in rows, filled from the top left. The grid places the active children of its rectangle in every
// frame, before it is drawn.
#pragma once

#include "engine/ui/rect.h"

namespace engine {

// Stays where it was put on a rectangle whose other children are placed by a grid or something like it.
class Unplaced final : public Widget {};
std::vector<Rect*> PlacedChildren(const Rect& rect);

class Grid final : public Widget {
 public:
  explicit Grid(Vec2 cell, Vec2 spacing = {}) : cell(cell), spacing(spacing) {}
  Vec2 cell, spacing;
  Edges padding;
  int step = 1;          // as many side by side as fit; then in multiples of so many, if there is room for that
  bool spreads = false;  // room that is left over goes between them and to both sides
  int partsBelow = -1;   // below this row there is room for something else, so high
  float parting = 0;
  int Columns() const;  // side by side, now

 private:
  bool Measure(Vec2& preferred) const override;
  void Arrange() override;
};

}  // namespace engine
