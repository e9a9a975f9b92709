#pragma once

#include "ui/kit/panels.h"

// The season's number, how much of it has passed, and what is left. Not to be seen while no season has an end.
Built<kit::ListRow> AddSeasonStatus(Site at, const Placement& placement);
