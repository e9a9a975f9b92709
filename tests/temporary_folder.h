// A temporary folder for one test, since many run at once. It is deleted afterwards.
#pragma once

#include <filesystem>
#include <string>

#include "core/random.h"

struct TemporaryFolder {
  const std::string path = (std::filesystem::temp_directory_path() / ("skarnfall-" + SecretGuid())).string() + "/";
  TemporaryFolder() = default;
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
};
