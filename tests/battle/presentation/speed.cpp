// Measures the CPU time that the units of a crowded battle take per frame, without drawing. Use a release build.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "tests/battle/presentation/unit_stage.h"

int main() {
  Engine engine;
  UnitStage stage(engine);
  constexpr const char* kinds[] = {"Swordsman", "Archer", "Boar",   "Minotaur", "Healer",     "Sorcerer", "Corrupted",
                                   "Hydra",     "Ninja",  "Sniper", "Huntress", "MonkeyKing", "ManaTroll"};
  int born = 0;
  const auto fill = [&] {
    const auto& count = stage.context.unitTracker->activePlayerUnitCount;
    // Refills both armies in turn, as born keeps counting across calls. For born = 3, player 1
    // gets a Minotaur at x = 8100 - 7500 = 600 and z = 4000 + 5100 = 9100, on its own half.
    for (; count[0] + count[1] < 86; ++born)  // including the kingdoms' buildings
      stage.Spawn(born % 2, kinds[size_t(born) % std::size(kinds)],
                  {(born * 2700) % 15000 - 7500, (born % 2 ? 1 : -1) * (4000 + (born * 1700) % 9000)});
  };
  double pictures = 0, steps = 0, worst = 0;
  constexpr int Frames = 1800;
  const auto now = [] { return std::chrono::steady_clock::now(); };
  const auto since = [&](auto begin) { return std::chrono::duration<double, std::milli>(now() - begin).count(); };
  for (int frame = 0; frame < Frames; ++frame) {
    auto begin = now();
    // One step for three pictures matches 20 steps a second at 60 frames. Calling Step here and
    // engine.Frame below, instead of stage.Frame, keeps the two times apart. Refilling counts
    // towards the step.
    if (frame % 3 == 0) fill(), stage.Step();
    steps += since(begin);
    begin = now();
    engine.Frame(1.0 / 60);
    const double took = since(begin);
    pictures += took, worst = std::max(worst, took);
  }
  // Frames 0, 3, ... 1797 make a step, so 1800 / 3 = 600 is the divisor.
  std::printf("80 units: %.2f ms a picture, at most %.2f; the simulation beside it %.2f ms a step\n", pictures / Frames,
              worst, steps / (Frames / 3));
}
