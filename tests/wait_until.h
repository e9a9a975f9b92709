// Waits for something that other threads, processes or sockets do in real time, up to a limit.
#pragma once

#include <chrono>
#include <thread>

#include "core/log.h"

inline constexpr double LongEnough = 60;  // seconds, for what is bound to come, also while others keep the machine busy

template <class Done, class Step>
bool WaitUntil(Done done, double seconds, const Step& step, double pause = 0.0002) {
  for (const double end = SecondsSinceStart() + seconds; !done();) {
    if (SecondsSinceStart() >= end) return false;
    step();
    std::this_thread::sleep_for(std::chrono::duration<double>(pause));
  }
  return true;
}
