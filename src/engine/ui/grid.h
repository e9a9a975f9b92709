// Arranges the active children of its rectangle in rows of equal cells, from the top left. Updated each frame before
// drawing.
#pragma once

#include "engine/ui/rect.h"

namespace engine {

// Excludes a rectangle from the layout that its parent applies to its children, such as a grid.
class Unplaced final : public Widget {};
std::vector<Rect*> PlacedChildren(const Rect& rect);

class Grid final : public Widget {
 public:
  explicit Grid(Vec2 cell, Vec2 spacing = {}) : cell(cell), spacing(spacing) {}
  Vec2 cell, spacing;
  Edges padding;
  int step = 1;          // the number of columns is a multiple of this, if there is room
  bool spreads = false;  // distributes spare width between the cells and at both sides
  int partsBelow = -1;   // leaves a gap of height `parting` below this row; -1: none
  float parting = 0;
  int Columns() const;  // the current number of columns

 private:
  bool Measure(Vec2& preferred) const override;
  void Arrange() override;
};

}  // namespace engine
