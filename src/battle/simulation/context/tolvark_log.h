// The diagnostic log of a battle. Forwards every line to the program's log.
#pragma once

#include "core/log.h"
#include "lockstep/simulation/simulation_context.h"

namespace battle {

class TolvarkLog : public lockstep::ILog {
 public:
  void Log(std::string_view message) override { core::LogInfo(message); }
  void LogWarning(std::string_view warningMessage) override { core::LogWarning(warningMessage); }
  void LogError(std::string_view errorMessage) override { core::LogError(errorMessage); }
};

}  // namespace battle
