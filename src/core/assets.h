// Where the files lie that come with the program: rules, texts. A packaged client says so once, at its start.
#pragma once

#include <string>
#include <string_view>

#include "core/names.h"

namespace core {

void SetAssetFolder(std::string folder);
const std::string& AssetFolder();
std::string AssetPath(std::string_view name);  // "rules/battle.json"

}  // namespace core
