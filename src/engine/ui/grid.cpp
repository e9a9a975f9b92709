/*
 * Derives the number of columns from the current width, then reports the preferred size or places
 * the children row by row. Both use PlacedChildren, so they agree on which children count.
 */
#include "engine/ui/grid.h"

#include <algorithm>

namespace engine {

std::vector<Rect*> PlacedChildren(const Rect& rect) {
  std::vector<Rect*> placed;
  for (size_t i = 0; i < rect.ChildCount(); ++i)
    if (Rect* child = rect.Child(i)->AsRect(); child && child->Active() && !child->Find<Unplaced>())
      placed.push_back(child);
  return placed;
}

int Grid::Columns() const {
  const float room = rect.Width() - padding.left - padding.right;
  // One extra spacing makes each cell take the same width: with cells of 100, spacing 10 and room
  // 320, 330 / 110 gives 3. The 0.01 absorbs rounding errors.
  const int fit = std::max(1, int((room + spacing.x + 0.01f) / (cell.x + spacing.x)));
  // With a step of 3, 7 becomes 6, but 2 stays 2.
  return fit < step ? fit : fit - fit % step;
}

bool Grid::Measure(Vec2& preferred) const {
  const int count = int(PlacedChildren(rect).size()), columns = Columns(),
            across = std::min(columns, std::max(count, 1));
  // Rounds up: 7 children in 3 columns need 3 rows.
  const int rows = (count + columns - 1) / columns;
  preferred = (cell + spacing) * Vec2{float(across), float(rows)} - Vec2{spacing.x, rows ? spacing.y : 0} +
              Vec2{0, partsBelow >= 0 ? parting : 0} + padding.Sum();
  return true;
}

void Grid::Arrange() {
  const Box area = rect.Area();
  const int across = Columns();
  const float room = area.Size().x - padding.left - padding.right, cells = float(across) * cell.x;
  // Three cells of 100 in a room of 340 leave 40, or 10 for each of the four gaps.
  const Vec2 gap{spreads ? std::max(spacing.x, (room - cells) / float(across + 1)) : spacing.x, spacing.y};
  const float used = cells + gap.x * float(across - 1);
  const Vec2 corner{area.min.x + padding.left + (room - used) / 2, area.max.y - padding.top};
  int index = 0;
  for (Rect* child : PlacedChildren(rect)) {
    const int row = index / across;
    const Vec2 at = corner + (cell + gap) * Vec2{float(index % across), -float(row)} -
                    Vec2{0, partsBelow >= 0 && row > partsBelow ? parting : 0};
    child->Cover({{at.x, at.y - cell.y}, {at.x + cell.x, at.y}});
    ++index;
  }
}

}  // namespace engine
