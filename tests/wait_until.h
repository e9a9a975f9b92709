// Waits for something that other threads, processes or sockets do, up to a limit.
#pragma once

#include <chrono>
#include <ctime>
#include <functional>
#include <thread>

#include "core/log.h"

inline constexpr double LongEnough = 60;  // seconds, for what is bound to come

inline std::function<void()> afterEachWaitingStep;  // see SteppedTime

// The limit counts only the work and the pauses of this thread, so it does not pass sooner on a busy machine.
template <class Done, class Step>
bool WaitUntil(Done done, double seconds, const Step& step, double pause = 0.0002) {
  const auto worked = [] {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  for (double end = worked() + seconds; !done(); end -= pause) {
    if (worked() >= end) return false;
    step();
    if (afterEachWaitingStep) afterEachWaitingStep();
    std::this_thread::sleep_for(std::chrono::duration<double>(pause));
  }
  return true;
}
