// Shows one kingdom with a slowly circling camera: intact, damaged and in ruins.
#pragma once

#include "engine/object/object.h"

void BuildKingdomPreview(Site scene);
