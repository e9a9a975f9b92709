// Pictures from the server, cached on the device: one folder for each kind, with a record of when each file was last
// used.
//
//   ImageCache::Fetch(rule.OpenImageOverrideUrl, ImageCache::Chests, WhileAlive([this](PictureRef picture) { ... }));
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/ui/image.h"

struct ImageCache {
  static constexpr const char *Chests = "chests", *Offers = "offers", *News = "news", *InfoBanner = "infobanner";
  static constexpr int64_t LargestFolder = 5'242'880;

  static PictureRef LoadImageFromCache(std::string_view imageUrl, std::string_view folder);  // null if it is not cached
  static void SaveImageToCache(std::string_view imageUrl, std::string_view bytes, std::string_view folder);
  static void ClearOldImageRecords(std::string_view folder);  // deletes pictures that were not used for seven days
  static void ClearOversizedImageRecords(std::string_view folder);  // deletes the oldest pictures until the rest fits

  // From the cache, or else from the web, after which it is kept in the cache. Null if it cannot be loaded.
  static void Fetch(const std::string& imageUrl, const std::string& folder, std::function<void(PictureRef)> got);
  // The same for the preview picture of a video that a card, a rune or the news link to.
  static void FetchOfVideo(const std::string& videoLink, std::function<void(PictureRef)> got);
};
