// Measures the operations that run in every frame of a battle. Use a release build.
#include <chrono>
#include <cstdio>

#include "tests/lockstep/crowd.h"

using namespace lockstep;

namespace {

// Prints the shortest of 10 rounds, as other work of the computer can only make a round slower. A
// round's time is divided by its number of calls, so the result is microseconds per call.
template <class Action>
void Measure(const char* what, int objects, int times, Action action) {
  double best = 1e9;
  for (int round = 0; round < 10; ++round) {
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) action(i);
    const std::chrono::duration<double, std::micro> taken = std::chrono::steady_clock::now() - begin;
    best = std::min(best, taken.count() / times);
  }
  std::printf("%-60s %4d objects %9.3f us\n", what, objects, best);
}

}  // namespace

int main() {
  for (const int count : {100, 400}) {
    Measure("20 seconds of moving, avoiding units", count, 1, [&](int) {
      // Each round builds new armies from the same seed, so all rounds do the same work, and
      // building them is part of the time. 400 frames of 50 ms are the 20 seconds.
      Crowd armies;
      armies.AddArmies(count, 7);
      for (int frame = 0; frame < 400; ++frame) armies.simulation.SimulateOneFrame();
    });
    Crowd crowd;
    crowd.AddArmies(count, 7);
    // Lets the armies move for 5 seconds, so that the searches do not run on the starting
    // formation.
    for (int frame = 0; frame < 100; ++frame) crowd.simulation.SimulateOneFrame();

    const auto enemies = [](int flags) { return (flags & 1) != 0; };
    const auto unitAt = [&](int i) { return crowd.units[i % crowd.units.size()].get(); };
    // Printing this sum keeps the compiler from dropping the searches.
    int64_t found = 0;
    Measure("the nearest enemy within 5 metres", count, 10000, [&](int i) {
      found += crowd.grid.GetNearestObjectInRadius(unitAt(i)->Position, 5000, enemies) != nullptr;
    });
    Measure("the nearest of all enemies", count, 10000,
            [&](int i) { found += crowd.grid.GetNearestObject(unitAt(i)->Position, enemies) != nullptr; });
    OverlapCircle circle;
    circle.shapeRadius = 3000;
    Measure("all enemies in a circle of 3 metres", count, 10000, [&](int i) {
      circle.centerPoint = unitAt(i)->Position;
      for ([[maybe_unused]] ISpatialObject* object : crowd.grid.ListOverlappedObjects(circle, enemies)) ++found;
    });
    std::printf("%60s found: %lld\n", "", static_cast<long long>(found));
  }
}
