// A temporary folder for one test, since many run at once. It is deleted afterwards. Where chance is repeatable, only the
// process tells two runs apart.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

#include "core/format.h"
#include "core/random.h"

struct TemporaryFolder {
  const std::string path =
      (std::filesystem::temp_directory_path() / Format("skarnfall-{0}-{1}", getpid(), SecretGuid())).string() + "/";
  TemporaryFolder() = default;
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
};
