// A castle as its own lord sees it: from behind, over its roofs. What happens before its gate decides battles, so it is
// low toward the lane, and rises toward him.
#include "art/bodies/bodies.h"
#include "art/buildings/masonry.h"

namespace art {

static ModelRef HomeCastle(Kingdom kd, bool damaged) {
  auto& m = MasonryOf(kd);
  Kit k(std::string(m.name) + (damaged ? " home damaged" : " home"));
  k.Box({0, 0.16f, 0}, {8.4f, 0.32f, 6.2f}, m.wallDark, 0.97f, 0.3f);
  k.Box({0, 0.33f, 0.9f}, {6.2f, 0.06f, 2.7f}, m.path, 1, 0);  // the court, with a path to the gate
  for (int i = 0; i < 7; ++i)
    k.Box({(i % 2 ? 0.34f : -0.34f) + 0.05f * float(i % 3), 0.34f, 0.1f + 0.36f * float(i)}, {0.62f, 0.08f, 0.32f},
          i % 3 ? m.path : m.wall, 0.94f, 0.1f);
  // The keep is a terrace with its roofs at the back.
  k.Box({-0.2f, 0.95f, -1.4f}, {3.6f, 1.3f, 1.8f}, m.wall, 0.95f, 0.08f)
      .Box({-0.2f, 1.64f, -1.4f}, {3.8f, 0.16f, 2.0f}, m.wallDark, 1, 0.2f);
  for (float x : {-1.75f, -0.95f, 0.55f, 1.35f})
    if (!damaged || x > -1) k.Box({x, 1.84f, -0.52f}, {0.42f, 0.26f, 0.22f}, m.wall, 0.9f);
  Breakable(k, {-0.6f, 2.0f, -1.7f});
  Shaft(k, m, {-0.6f, 1.6f, -1.7f}, 0.74f, 0.7f, 5);
  Breakable(k, {-0.6f, 2.8f, -1.7f});
  Cap(k, kd, {-0.6f, 2.2f, -1.7f}, 0.74f, damaged ? Vec3{8, 0, 15} : Vec3{});
  Breakable(k, {1.0f, 2.0f, -1.6f});
  damaged ? Stump(k, m, {1.0f, 1.6f, -1.6f}, 0.46f, 0.7f) : Cap(k, kd, {1.0f, 1.7f, -1.6f}, 0.56f);
  for (float x : {-3.3f, 3.3f}) {
    Breakable(k, {x, 0.9f, -2.2f});
    Shaft(k, m, {x, 0.2f, -2.2f}, 0.80f, 1.5f, 5);
    Breakable(k, {x, 2.4f, -2.2f});
    Cap(k, kd, {x, 1.7f, -2.2f}, 0.78f, damaged ? Vec3{-6, 0, x * 4} : Vec3{});
    Breakable(k, {x, 0.8f, 2.2f});  // the corners at the lane are platforms under a flat awning
    if (damaged && x > 0) {
      Stump(k, m, {x, 0.2f, 2.2f}, 0.84f, 0.9f), Rubble(k, m, {x - 0.4f, 0.3f, 1.0f}, 0.7f, 5, 0.42f);
      continue;
    }
    Shaft(k, m, {x, 0.2f, 2.2f}, 0.80f, 0.9f, 5);
    Merlons(k, {x, 1.1f, 2.2f}, 0.82f, 7, 0.22f, m.wall);
    k.Turned({x, 1.08f, 2.2f}, {{0.70f, 0}, {0.66f, 0.10f}, {0.01f, 0.34f}}, Team, 9)
        .Ball({x, 1.44f, 2.2f}, {0.15f, 0.15f, 0.15f}, Brass, 5);
  }
  k.On(0);
  for (float s : {-1.f, 1.f}) {
    k.Box({s * 3.3f, 0.66f, 0}, {0.56f, 0.9f, 3.6f}, m.wall, 1, 0.1f);
    for (float z : {-1.1f, -0.3f, 0.5f, 1.2f}) k.Box({s * 3.34f, 1.20f, z}, {0.42f, 0.24f, 0.36f}, m.wall, 0.9f);
    const bool breached = damaged && s > 0;
    k.Box({s * 2.62f, breached ? 0.5f : 0.66f, 2.25f}, {0.9f, breached ? 0.5f : 0.9f, 0.54f}, m.wall, 1, 0.1f);
    for (float x : {2.38f, 2.80f})
      if (!breached) k.Box({s * x, 1.20f, 2.28f}, {0.30f, 0.24f, 0.40f}, m.wall, 0.9f);
    // Between its posts the gate is low and as wide as a troop: one's own step out over it.
    k.Box({s * 2.02f, 0.80f, 2.34f}, {0.50f, 1.1f, 0.72f}, m.wall, 0.92f, 0.12f)
        .Turned({s * 2.02f, 1.34f, 2.34f}, {{0.40f, 0}, {0.44f, 0.04f}, {0.01f, 0.40f}}, Team, 4);
    for (int i = 0; i < 5; ++i)
      if (!breached || i != 2)
        k.Box({s * (0.18f + 0.36f * float(i)), 0.46f, 2.36f}, {0.32f, i % 2 ? 0.36f : 0.42f, 0.10f},
              damaged ? WoodDark : Wood, 1, 0.1f);
    k.Box({s * 0.90f, 0.50f, 2.43f}, {1.76f, 0.08f, 0.05f}, Iron, 1, 0);
  }
  for (int i = 0; i < 3; ++i)
    k.Box({0, 0.24f - float(i) * 0.09f, 3.2f + float(i) * 0.26f}, {3.4f + float(i) * 0.3f, 0.18f, 0.34f}, m.wall, 1,
          0.2f);
  if (damaged) Rubble(k, m, {1.9f, 0.2f, 2.9f}, 0.8f, 6, 0.40f);
  Hanging(k, {-0.2f, 1.2f, -2.36f}, 180, 1.2f);
  Flag(k, {-3.3f, 1.2f, 2.75f}, 1.1f);
  if (!damaged) Flag(k, {3.3f, 1.2f, 2.75f}, 1.1f);
  return k.Done();
}

void AddHomeCastles(Makers& all) {
  for (int i = 0; i < KingdomCount; ++i) {
    const Kingdom land = Kingdom(i);
    const std::string home = MasonryOf(land).name + std::string(" home");
    all[home] = [land] { return HomeCastle(land, false); };
    all[home + " damaged"] = [land] { return HomeCastle(land, true); };
  }
}

}  // namespace art
