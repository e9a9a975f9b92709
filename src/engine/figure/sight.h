// Finds the parts of a model that are invisible from every direction, by rendering small pictures from all around.
#pragma once

#include <span>
#include <vector>

#include "engine/draw/model.h"

namespace engine {

// Of each triangle of a body so high: whether it always lies behind or within others. What hangs on other joints hides
// nothing, since it moves, nor does what only the other side wears.
std::vector<bool> HiddenTriangles(const Mesh& mesh, float height);

// Of each shape, told by its corners: whether the body's outline is much the same without it.
using ShapeCorners = std::span<const uint32_t>;
std::vector<bool> InlaidShapes(const Mesh& mesh, const std::vector<ShapeCorners>& shapes, float height);

}  // namespace engine
