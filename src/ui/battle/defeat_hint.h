// One word of advice for who has lost without bringing down a tower, by what stands on the field at the end.
#pragma once

#include <string>

#include "ui/battle/seat.h"

std::string DefeatHint(const Seat& seat);
