// The addresses of the servers in use, and which addresses are allowed.
#pragma once

#include <string>
#include <string_view>

#include "replies/server_settings.h"

struct ServerPaths {
  std::string APIUrl, statusUrl, newsUrl;
};

// True for https, and for http to this machine, where the servers for tests and local play run.
bool IsSafeServer(std::string_view url);
