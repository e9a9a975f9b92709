/*
 * Accepts https addresses longer than the bare eight-character scheme; others must pass
 * IsThisMachine.
 */
#include "webapi/server_paths.h"

#include "engine/web/http.h"

bool IsSafeServer(std::string_view url) {
  return url.starts_with("https://") ? url.size() > 8 : IsThisMachine(url);
}
