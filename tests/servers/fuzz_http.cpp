// Feeds requests with any content to the HTTP server.
#include "servers/http_server.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  HttpServer::Request request;
  size_t length = 0;
  if (HttpServer::Parse(text, request, length) == HttpServer::Found::Whole && length > size) __builtin_trap();
  return 0;
}
