// The cache of downloaded pictures.
#include "webapi/image_cache.h"

#include "core/files.h"
#include "engine/draw/bitmap.h"
#include "tests/webapi/web_stage.h"

namespace {

namespace fs = std::filesystem;
// One opaque red pixel, the smallest picture that can really be decoded.
const std::string Png = WritePng({1, 1, {255, 0, 0, 255}});

// Adds shortcuts that turn a bare name into an address and use the news folder, so tests can
// compare the cache's answers with the files on disk.
struct CacheStage : WebStage {
  bool Has(const std::string& name) const { return fs::exists(folder.path + "news/" + name); }
  void Save(const std::string& name, const std::string& bytes = Png) {
    ImageCache::SaveImageToCache("https://example.org/" + name, bytes, ImageCache::News);
  }
  PictureRef Load(const std::string& name) {
    return ImageCache::LoadImageFromCache("https://example.org/" + name, ImageCache::News);
  }
};

TEST(ImageCache, KeepsPicturesInUse) {
  CacheStage s;
  s.Save("old.png"), s.Save("used.png");
  // Written past the cache, so the cache has no record of this file.
  WriteFile(s.folder.path + "news/stray.png", Png);
  const DateTime now = s.session->ClientTimeUTC();
  // Loading on the sixth day counts as use: on the seventh, this picture has been idle for one day
  // and the other for seven.
  s.session->SetServerTime(now + TimeSpan::Days(6));
  EXPECT_TRUE(s.Load("used.png"));
  s.session->SetServerTime(now + TimeSpan::Days(7));
  ImageCache::ClearOldImageRecords(ImageCache::News);
  EXPECT_FALSE(s.Has("old.png"));  // exactly seven days old
  EXPECT_FALSE(s.Has("stray.png"));
  EXPECT_TRUE(s.Load("used.png"));
}

TEST(ImageCache, DeletesTheOldestPicturesWhenFull) {
  CacheStage s;
  // 3 << 20 is 3 MiB, so two of these make 6 MiB. They need not be real pictures, as they are only
  // saved and never decoded here.
  const std::string large(3 << 20, 'x');
  s.Save("yesterday.png", large), s.Save("today.png", large), s.Save("small.png");
  // Sets the file's time back by a day, which makes it the older of the two large ones whatever
  // the order of saving.
  fs::last_write_time(s.folder.path + "news/yesterday.png", fs::file_time_type::clock::now() - std::chrono::hours(24));
  ImageCache::ClearOversizedImageRecords(ImageCache::News);
  EXPECT_FALSE(s.Has("yesterday.png"));
  EXPECT_TRUE(s.Has("today.png"));
  EXPECT_TRUE(s.Has("small.png"));
}

TEST(ImageCache, StaysInItsFolder) {
  CacheStage s;
  for (const char* name : {"", "a", "..", "x/.."}) s.Save(name);
  // Checks that the folder itself is absent, so none of these names may leave even an empty
  // directory behind.
  EXPECT_FALSE(fs::exists(s.folder.path + "news"));
  // Seen from the news folder, this name would lead to the settings file one level up.
  EXPECT_FALSE(s.Load("../settings.json"));
}

TEST(ImageCache, FetchesMissingPictures) {
  CacheStage s;
  std::vector<bool> got;
  const auto fetch = [&](const std::string& name) {
    ImageCache::Fetch(s.server.Address() + "api/" + name, ImageCache::Offers,
                      [&](const PictureRef& picture) { got.push_back(picture != nullptr); });
    ASSERT_TRUE(s.Settle());
  };
  // The body is a valid picture, so only the status can make this fetch fail.
  s.answer = [](const auto&) { return HttpServer::Reply{.status = 404, .body = Png}; };
  fetch("a.png");
  s.answer = [](const auto&) { return HttpServer::Reply{.body = Png}; };
  fetch("a.png"), fetch("a.png");
  EXPECT_EQ(got, (std::vector<bool>{false, true, true}));
  // Three fetches but two requests: the failure was not cached, while the second fetch's picture
  // served the third.
  EXPECT_EQ(s.requests.size(), 2u);
}

}  // namespace
