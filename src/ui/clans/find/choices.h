// A stepper whose value can also be typed or picked from a list, by tapping it.
#pragma once

#include "ui/kit/inputs.h"

void LetType(kit::Stepper& stepper, std::function<void(const std::string&)> typed);
void LetPick(kit::Stepper& stepper, const std::string& title);  // from a list of its words

// The regions that clans can belong to: keys and names, in display order. "Anywhere" is only for searches.
using Regions = std::vector<std::pair<std::string, std::string>>;
Regions RegionsOfClans(bool withAnywhere);
// The stepper's value is an index into `regions`. It starts at `key`, or at the first region if `key` is unknown.
Built<kit::Stepper> AddRegion(Site at, const Placement& placement, const Regions& regions, const std::string& key);
