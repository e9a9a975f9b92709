#pragma once

#include "ui/kit/panels.h"

// The season's number, how much of it has passed, and the time left. Hidden if the season has no end.
Built<kit::ListRow> AddSeasonStatus(Site at, const Placement& placement);
