// A battlefield as a backdrop: light, camera, and the ground and buildings of two kingdoms.
#pragma once

#include "art/kingdoms.h"
#include "engine/draw/camera.h"

Ref<Camera> BuildField(Site scene, art::Kingdom near, art::Kingdom far);
