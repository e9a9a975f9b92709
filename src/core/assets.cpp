/*
 * Keeps one folder for the whole process; setting it adds a missing final slash, as paths are made
 * by plain joining.
 */
#include "core/assets.h"

namespace core {

namespace {
std::string assetFolder = ASSETS;
}

void SetAssetFolder(std::string folder) {
  if (!folder.empty() && folder.back() != '/') folder += '/';
  assetFolder = std::move(folder);
}

const std::string& AssetFolder() { return assetFolder; }
std::string AssetPath(std::string_view name) { return assetFolder + std::string(name); }

}  // namespace core
