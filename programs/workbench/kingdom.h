// One kingdom by itself, seen on a slow way around it, as its makers want to see it: whole, battered and fallen.
#pragma once

#include "engine/object/object.h"

void BuildKingdomPreview(Site scene);
