// How portraits see their models.
#pragma once

#include "engine/draw/camera.h"
#include "engine/draw/pictures.h"

namespace engine {

Projection LookOf(const Portrait& portrait);
// As fractions of the picture, from its lower left. What lies beyond 0..1 is cut off.
Vec2 PlaceIn(const Portrait& portrait, Vec3 point);
Box OutlineOf(const Portrait& portrait);  // the smallest box around the models

}  // namespace engine
