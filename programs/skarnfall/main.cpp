// skarnfall [--data FOLDER] [--size 720x1280] [--picture FILE [--seconds S]]
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "engine/sound/speaker.h"
#include "programs/skarnfall/client.h"

namespace {

std::string HomeFolder() {
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/skarnfall/";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/skarnfall/";
}

}  // namespace

int main(int count, char** words) {
  const auto after = [&](const char* word, const std::string& otherwise) {
    for (int i = 1; i + 1 < count; ++i)
      if (std::strcmp(words[i], word) == 0) return std::string(words[i + 1]);
    return otherwise;
  };
  const std::string picture = after("--picture", "");
  Vec2 size{720, 1280};
  std::sscanf(after("--size", "").c_str(), "%fx%f", &size.x, &size.y);
  std::string folder = after("--data", HomeFolder());
  if (!folder.empty() && folder.back() != '/') folder += '/';

  Client client({.title = "Tolvark: Skarnfall", .size = size, .offscreen = !picture.empty()});
  if (picture.empty()) client.engine.Use<Sounds>().Open();
  PrepareSkarnfall(client, folder);
  if (picture.empty()) return client.Run(), 0;
  for (double s = std::atof(after("--seconds", "2").c_str()); s > 0; s -= 1.0 / 60) client.engine.Frame(1.0 / 60);
  for (int i = 0; i < 8; ++i) client.Step(0);  // until what is still has smooth edges
  return client.drawer.SavePicture(picture) ? 0 : 1;
}
