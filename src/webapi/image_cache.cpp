/*
 * Keeps downloaded pictures as files in folders and remembers in the preferences when each was
 * last used. A fetch first clears old and surplus files, then tries the cache, and only then asks
 * the network, unless the client is offline. The caller's function gets a picture or null, either
 * at once or when the reply comes. The use record is shared by all folders and goes by file name
 * alone. It decides what may be loaded: a file without an entry is not used and goes at the next
 * clearing.
 */
#include "webapi/image_cache.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "core/files.h"
#include "core/record.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/pictures.h"
#include "engine/web/http.h"
#include "session/session.h"
#include "webapi/web_api_request.h"

namespace {

namespace fs = std::filesystem;
constexpr const char* RecordKey = "ImageRecord";
// A file last used exactly this long ago already counts as old.
const TimeSpan Expiry = TimeSpan::Days(7);

// The file's name, or nothing if it cannot be cached.
std::string NameOf(std::string_view imageUrl) {
  // Takes what follows the last slash: "a/b/cat.png" gives "cat.png", while a text without a slash
  // or with one at its end gives nothing. The names "." and ".." are refused because they mean
  // folders.
  const size_t slash = imageUrl.rfind('/');
  const std::string_view name = slash == imageUrl.npos ? "" : imageUrl.substr(slash + 1);
  return name.size() < 2 || name == ".." ? "" : std::string(name);
}

// When each file of any folder was last used, by the server's clock.
class UseRecord {
 public:
  // Loads the whole record and fixes the time for all its tests. Changes stay in memory until
  // Save, which writes everything back, so of two records alive together the later Save wins. A
  // record that cannot be read starts empty.
  UseRecord() : now(Owner().ClientTimeUTC()) {
    Read<std::map<std::string, DateTime>> recorded{std::string_view(Owner().TheStore().GetText(RecordKey, "{}"))};
    if (recorded) uses = std::move(*recorded);
  }
  void Save() const { Owner().TheStore().Set(RecordKey, WriteJson(uses)); }

  bool Has(const std::string& name) const { return uses.count(name) > 0; }
  bool IsOld(const std::string& name) const { return Has(name) && uses.at(name) + Expiry <= now; }
  void Use(const std::string& name) { uses[name] = now; }
  void Forget(const std::string& name) { uses.erase(name); }
  void ForgetOld() {
    std::erase_if(uses, [this](const auto& use) { return use.second + Expiry <= now; });
  }

  static const Session& Owner() {
    if (const Session* session = Session::Now()) return *session;
    throw std::runtime_error("pictures are cached for the running client only");
  }

 private:
  DateTime now;
  std::map<std::string, DateTime> uses;
};

bool KeepsFiles() { return !UseRecord::Owner().DataFolder().empty(); }
fs::path FolderPath(std::string_view folder) { return fs::path(UseRecord::Owner().DataFolder()) / folder; }

// Creates the folder if it is missing.
std::vector<fs::directory_entry> FilesOf(std::string_view folder) {
  // The entries are collected before anything is deleted, so callers can remove files without
  // disturbing the iteration. Faults go into the error code and lead to fewer or no files, not to
  // an exception.
  std::vector<fs::directory_entry> files;
  if (!KeepsFiles()) return files;
  std::error_code fault;
  fs::create_directories(FolderPath(folder), fault);
  for (const auto& entry : fs::directory_iterator(FolderPath(folder), fault))
    if (entry.is_regular_file(fault)) files.push_back(entry);
  return files;
}

void Delete(const fs::directory_entry& file) {
  std::error_code fault;
  fs::remove(file.path(), fault);
}

PictureRef Decoded(std::string_view bytes, std::string name) {
  auto bitmap = ReadBitmap(bytes);
  return bitmap ? MakePhoto(std::move(*bitmap), std::move(name)) : nullptr;
}

}  // namespace

PictureRef ImageCache::LoadImageFromCache(std::string_view imageUrl, std::string_view folder) {
  const std::string name = NameOf(imageUrl);
  if (name.empty() || !KeepsFiles()) return nullptr;
  UseRecord record;
  if (!record.Has(name)) return nullptr;
  const auto bytes = ReadFile((FolderPath(folder) / name).string());
  if (!bytes) return nullptr;
  // Loading counts as use, so a picture shown at least once a week stays.
  record.Use(name);
  record.Save();
  return Decoded(*bytes, name);
}

void ImageCache::SaveImageToCache(std::string_view imageUrl, std::string_view bytes, std::string_view folder) {
  const std::string name = NameOf(imageUrl);
  if (name.empty() || bytes.empty() || !KeepsFiles()) return;
  // The file comes first and its entry second. If writing fails, no entry claims a new use.
  if (!WriteFile((FolderPath(folder) / name).string(), bytes)) return;
  UseRecord record;
  record.Use(name);
  record.Save();
}

void ImageCache::ClearOldImageRecords(std::string_view folder) {
  UseRecord record;
  for (const auto& file : FilesOf(folder)) {
    const std::string name = file.path().filename().string();
    if (!record.Has(name) || record.IsOld(name)) Delete(file);
  }
  // This also drops old entries of other folders. Their files then have no entry and are deleted
  // when their own folder is cleared.
  record.ForgetOld();
  record.Save();
}

void ImageCache::ClearOversizedImageRecords(std::string_view folder) {
  UseRecord record;
  auto files = FilesOf(folder);
  std::error_code fault;
  // Newest first, so the older files are the ones that find no room.
  std::stable_sort(files.begin(), files.end(),
                   [&](const auto& a, const auto& b) { return a.last_write_time(fault) > b.last_write_time(fault); });
  int64_t total = 0;
  for (const auto& file : files) {
    const auto size = int64_t(file.file_size(fault));
    // A file that does not fit is skipped, and a smaller, older one may still be kept. With a
    // limit of 100, sizes of 60, 50 and 30 keep 60 and 30. Reaching the limit exactly is already
    // too much.
    if (total + size >= LargestFolder) {
      Delete(file);
      record.Forget(file.path().filename().string());
    } else {
      total += size;
    }
  }
  record.ForgetOld();
  record.Save();
}

namespace {

void FetchAs(const std::string& cacheUrl, const std::string& imageUrl, const std::string& folder,
             std::function<void(PictureRef)> got) {
  // Clearing must come before loading: a load renews the time of use, and an expired picture would
  // live on.
  ImageCache::ClearOldImageRecords(folder);
  ImageCache::ClearOversizedImageRecords(folder);
  if (const PictureRef cached = ImageCache::LoadImageFromCache(cacheUrl, folder)) return got(cached);
  if (UseRecord::Owner().offlineMode) return got(nullptr);
  UseRecord::Owner().TheEngine().Use<Http>().Send({.address = imageUrl}, [=](const HttpReply& reply) {
    // The session may have ended while the picture was on its way, and UseRecord throws without
    // one.
    if (!reply.Good() || !Session::Now()) return got(nullptr);
    ImageCache::SaveImageToCache(cacheUrl, reply.body, folder);
    got(Decoded(reply.body, NameOf(cacheUrl)));
  });
}

}  // namespace

void ImageCache::Fetch(const std::string& imageUrl, const std::string& folder, std::function<void(PictureRef)> got) {
  FetchAs(imageUrl, imageUrl, folder, std::move(got));
}

// All preview pictures have the same file name, so they are cached under the video's id.
void ImageCache::FetchOfVideo(const std::string& videoLink, std::function<void(PictureRef)> got) {
  const ServerSettings& servers = WebAPIRequest::settings;
  // The empty page is tested separately because each text starts with the empty text, so any link
  // would pass.
  if (servers.videoPage.empty() || !videoLink.starts_with(servers.videoPage)) return got(nullptr);
  const std::string id = WebAddress::Escape(videoLink.substr(servers.videoPage.size()));
  // The slash in front is there for NameOf, which needs one: "/abc.jpg" is stored as "abc.jpg".
  FetchAs("/" + id + ".jpg", servers.videoPictures + id + "/maxresdefault.jpg", InfoBanner, std::move(got));
}
