// The timing log of the web client. It keeps nothing: entries get their identifier, and texts are dropped.
#pragma once

#include <string>
#include <string_view>

#include "core/random.h"

class FileLog {
 public:
  explicit FileLog(std::string_view /*filename*/) {}
  void Log(std::string_view /*text*/) {}
  std::string LogStart(std::string_view /*text*/) { return random.Guid(); }
  void LogEnd(const std::string& /*start*/, std::string_view /*text*/) {}

 private:
  Random random;
};
