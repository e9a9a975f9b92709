// A battlefield to show things on: light, camera, the two kingdoms' boards and what stands on them.
#pragma once

#include "art/kingdoms.h"
#include "engine/draw/camera.h"

Ref<Camera> BuildField(Site scene, art::Kingdom near, art::Kingdom far);
