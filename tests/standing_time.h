// While it exists, all clocks of the process stand still until the test moves them, and chance is repeatable.
#pragma once

#include "core/fixed_seed.h"
#include "core/standing_clock.h"
#include "engine/time/standing_seconds.h"

struct StandingTime {
  explicit StandingTime(core::DateTime now, uint64_t seed = 1) {
    core::standingClock = now, engine::standingSeconds = 1, core::fixedSeeds.emplace(seed);
  }
  ~StandingTime() { core::standingClock.reset(), engine::standingSeconds = 0, core::fixedSeeds.reset(); }
  StandingTime(const StandingTime&) = delete;

  void Pass(double seconds) {
    core::standingClock = *core::standingClock + core::TimeSpan::Seconds(seconds);
    engine::standingSeconds += seconds;
  }
  // The computer sleeps, or its clock is set.
  void MoveClock(core::TimeSpan by) { core::standingClock = *core::standingClock + by; }
};
