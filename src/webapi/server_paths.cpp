#include "webapi/server_paths.h"

bool IsSafeServer(std::string_view url) {
  if (url.starts_with("https://")) return url.size() > 8;
  for (const std::string_view own : {"http://127.0.0.1", "http://localhost", "http://[::1]"})
    if (url.starts_with(own) && (url.size() == own.size() || url[own.size()] == ':' || url[own.size()] == '/'))
      return url.find('@') == url.npos;
  return false;
}
