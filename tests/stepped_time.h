// While it exists, SecondsSinceStart advances only with the steps of WaitUntil, so no timeout passes while the machine
// is busy with other work. With several processes, it advances once each of them has taken a step.
#pragma once

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <limits>

#include "engine/time/standing_seconds.h"
#include "tests/wait_until.h"

class SteppedTime {
 public:
  explicit SteppedTime(double step)
      : allowed(*new (mmap(nullptr, sizeof(Times), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Times) {
    for (std::atomic<double>& time : allowed) time = Always;
    engine::standingSeconds = 1;
    afterEachWaitingStep = [this, step] {
      double now = allowed[own] = engine::standingSeconds + step;
      for (const double time : allowed) now = std::min(now, time);
      engine::standingSeconds = now;
    };
  }
  ~SteppedTime() { afterEachWaitingStep = nullptr, engine::standingSeconds = 0, munmap(&allowed, sizeof(Times)); }
  SteppedTime(const SteppedTime&) = delete;

  // Runs two copies of `life`, each in a new process, and `serve` in this one. Returns whether both have succeeded.
  bool RunTwo(const std::function<bool()>& life, const std::function<void()>& serve) {
    std::array<pid_t, std::tuple_size_v<Times>> running{};
    for (std::atomic<double>& time : allowed) time = engine::standingSeconds.load();
    for (size_t i = 1; i < running.size(); ++i)
      if ((running[i] = fork()) == 0) own = i, _exit(life() ? 0 : 1);
    bool good = true;
    const auto ended = [&] {
      for (size_t i = 1; i < running.size(); ++i)
        if (int status = 0; running[i] && waitpid(running[i], &status, WNOHANG) > 0)
          running[i] = 0, allowed[i] = Always, good &= status == 0;
      return running == decltype(running){};
    };
    if (WaitUntil(ended, 10 * LongEnough, serve, 0.0005)) return good;
    for (const pid_t process : running)
      if (process) kill(process, SIGKILL);
    return false;
  }

 private:
  static constexpr double Always = std::numeric_limits<double>::infinity();
  using Times = std::array<std::atomic<double>, 3>;
  Times& allowed;  // how far each process lets the time advance; shared by all of them
  size_t own = 0;
};
