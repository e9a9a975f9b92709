// Locates the files that are installed with the program: rules and texts. A packaged client sets the folder at startup.
#pragma once

#include <string>
#include <string_view>

#include "core/names.h"

namespace core {

void SetAssetFolder(std::string folder);
const std::string& AssetFolder();
std::string AssetPath(std::string_view name);  // e.g. "rules/battle.json"

}  // namespace core
