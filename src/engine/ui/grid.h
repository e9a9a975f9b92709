// Cells of one size in rows, filled from the top left. The grid places the active children of its rectangle in every
// frame, before it is drawn.
#pragma once

#include "engine/ui/rect.h"

namespace engine {

// Keeps the position it was given, on a rectangle whose siblings are arranged by a grid or the like.
class Unplaced final : public Widget {};
std::vector<Rect*> PlacedChildren(const Rect& rect);

class Grid final : public Widget {
 public:
  explicit Grid(Vec2 cell, Vec2 spacing = {}) : cell(cell), spacing(spacing) {}
  Vec2 cell, spacing;
  Edges padding;
  int step = 1;          // the number of columns is a multiple of this, if there is room for that many
  bool spreads = false;  // distributes spare width between the cells and on both sides
  int partsBelow = -1;   // below this row there is a gap, `parting` high, for something else; -1: none
  float parting = 0;
  int Columns() const;  // side by side, now

 private:
  bool Measure(Vec2& preferred) const override;
  void Arrange() override;
};

}  // namespace engine
