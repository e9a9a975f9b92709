// The folder of the files that ship with the program: rules and texts. A packaged client sets it once at startup.
#pragma once

#include <string>
#include <string_view>

#include "core/names.h"

namespace core {

void SetAssetFolder(std::string folder);
const std::string& AssetFolder();
std::string AssetPath(std::string_view name);  // "rules/battle.json"

}  // namespace core
