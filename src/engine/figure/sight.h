// Finds the parts of a model that are invisible from every direction, by rendering small pictures from all around.
#pragma once

#include <span>
#include <vector>

#include "engine/draw/model.h"

namespace engine {

// For each triangle, whether other shapes hide it from every direction. Parts on other joints do not count, as they
// move, nor do parts that only the other team wears.
std::vector<bool> HiddenTriangles(const Mesh& mesh, float height);

// For each shape, whether the outline of the body hardly changes without it.
using ShapeCorners = std::span<const uint32_t>;
std::vector<bool> InlaidShapes(const Mesh& mesh, const std::vector<ShapeCorners>& shapes, float height);

}  // namespace engine
