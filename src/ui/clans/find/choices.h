// A stepper whose value can also be typed or picked from a list, by tapping it.
#pragma once

#include "ui/kit/inputs.h"

void LetType(kit::Stepper& stepper, std::function<void(const std::string&)> typed);
void LetPick(kit::Stepper& stepper, const std::string& title);  // one of its words

// Where clans are at home: keys and names, in the order of the list. Anywhere is for searches only.
using Regions = std::vector<std::pair<std::string, std::string>>;
Regions RegionsOfClans(bool withAnywhere);
// Its value is a place in the list; that of a key it lacks is the first.
Built<kit::Stepper> AddRegion(Site at, const Placement& placement, const Regions& regions, const std::string& key);
