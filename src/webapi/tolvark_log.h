// The battle's diagnostic log: a component of the battle scene that hands every line on to the log of the client.
#pragma once

#include "core/log.h"
#include "engine/object/component.h"
#include "lockstep/simulation/simulation_context.h"

class TolvarkLog : public Component, public lockstep::ILog {
 public:
  void Log(std::string_view message) override { LogInfo(message); }
  void LogWarning(std::string_view warningMessage) override { core::LogWarning(warningMessage); }
  void LogError(std::string_view errorMessage) override { core::LogError(errorMessage); }
};
