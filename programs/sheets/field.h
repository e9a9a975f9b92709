// A battlefield to show things on: light, camera, the ground of two kingdoms and their buildings.
#pragma once

#include "art/kingdoms.h"
#include "engine/draw/camera.h"

Ref<Camera> BuildField(Site scene, art::Kingdom near, art::Kingdom far);
