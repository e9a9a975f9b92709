// One kingdom by itself, seen by a camera that circles it slowly: intact, damaged and in ruins.
#pragma once

#include "engine/object/object.h"

void BuildKingdomPreview(Site scene);
