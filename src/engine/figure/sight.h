// Finds the parts of a model that are invisible from every direction, by rendering small pictures from all around.
#pragma once

#include <span>
#include <vector>

#include "engine/draw/model.h"

namespace engine {

// For each triangle of a body of this height: whether it is always hidden behind or inside others. Pieces on other
// joints hide nothing, since they move, nor do pieces that only the other team wears.
std::vector<bool> HiddenTriangles(const Mesh& mesh, float height);

// For each shape, identified by its corners: whether the body's outline is much the same without it.
using ShapeCorners = std::span<const uint32_t>;
std::vector<bool> InlaidShapes(const Mesh& mesh, const std::vector<ShapeCorners>& shapes, float height);

}  // namespace engine
