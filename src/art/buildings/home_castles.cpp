// A player's own castle, seen from behind and over its roofs. It is low toward the lane, so that it never hides the
// fight in front of the gate. Units enter from behind it: their road runs straight through, with halls on both sides
// and nothing above it.
#include "art/bodies/bodies.h"
#include "art/buildings/masonry.h"

namespace art {
namespace {

constexpr float Road = 1.78f;  // half the width of the widest unit

// An open gate: two posts, and a lowered drawbridge between them.
void Gate(Kit& k, const Masonry& m, bool damaged) {
  constexpr float Near = 2.62f, Far = 4.30f;
  for (const float s : {-1.0f, 1.0f}) {
    k.Box({s * 2.06f, 0.84f, 2.34f}, {0.54f, 1.4f, 0.74f}, m.wall, 0.92f, 0.12f)
        .Turned({s * 2.06f, 1.52f, 2.34f}, {{0.44f, 0}, {0.48f, 0.05f}, {0.01f, 0.46f}}, Team, 4)
        .Ball({s * 2.06f, 1.98f, 2.34f}, All(0.14f), Brass, 5);
    if (damaged && s > 0) continue;
    for (int i = 0; i < 4; ++i)
      k.Box({s * (Road - 0.06f), 0.52f, 1.86f - 0.36f * float(i)}, {0.12f, i % 2 ? 0.92f : 1.0f, 0.33f}, Wood, 1, 0.1f);
    for (const float y : {0.28f, 0.76f}) k.Box({s * (Road - 0.13f), y, 1.32f}, {0.06f, 0.10f, 1.42f}, Iron, 1, 0);
    k.Limb({s * 1.92f, 1.20f, 2.70f}, {s * 1.50f, 0.16f, Far - 0.34f}, 0.06f, 0.06f, Steel, 5);
    k.Ball({s * 1.50f, 0.16f, Far - 0.34f}, All(0.24f), Steel, 6);
  }
  constexpr int Planks = 9;  // rounded at the end, to match the arch of the gate
  for (int i = 0; i < Planks; ++i) {
    if (damaged && (i == 5 || i == 6)) continue;
    const float x = 0.38f * float(i - Planks / 2), end = Far - 0.09f * x * x - (damaged ? 0.2f * float(i % 3) : 0);
    k.Box({x, 0.06f, (Near + end) / 2}, {0.35f, 0.10f, end - Near}, i % 2 ? Wood : WoodPale, 1, 0.06f);
  }
  for (const float z : {2.94f, 3.72f})
    k.Box({damaged ? -0.72f : 0, 0.12f, z}, {damaged ? 1.9f : 3.3f, 0.06f, 0.20f}, Iron, 1, 0);
}

ModelRef HomeCastle(Kingdom kd, bool damaged) {
  auto& m = MasonryOf(kd);
  Kit k(std::string(m.name) + (damaged ? " home damaged" : " home"));
  // Large, uneven paving stones.
  k.Box({0, 0.03f, -0.2f}, {2 * Road + 0.2f, 0.06f, 5.8f}, Shaded(m.path, 0.9f), 1, 0);
  for (int row = 0; row < 7; ++row)
    for (int i = 0; i < 3; ++i) {
      const float odd = std::fmod(float(row * 3 + i) * 0.618f, 1.0f);
      k.At({1.12f * float(i - 1) + (row % 2 ? 0.14f : -0.14f), 0.05f, 2.2f - 0.80f * float(row)}, {0, odd * 24 - 12, 0})
          .Box({}, {0.92f + 0.16f * odd, 0.08f, 0.66f}, Shaded(m.path, 0.98f + 0.14f * odd), 0.92f, 0.1f)
          .Home();
    }

  for (const float s : {-1.0f, 1.0f}) {
    const bool ruined = damaged && s > 0;
    k.Box({s * (Road + 1.21f), 0.16f, 0}, {2.42f, 0.32f, 6.2f}, m.wallDark, 0.97f, 0.2f);
    // A roofed hall, and a terrace for archers behind it.
    k.Box({s * 2.72f, 0.95f, -0.55f}, {1.56f, 1.3f, 2.1f}, m.wall, 0.95f, 0.08f)
        .Box({s * 2.72f, 1.64f, -0.55f}, {1.76f, 0.16f, 2.3f}, m.wallDark, 1, 0.1f);
    for (const float x : {2.05f, 2.72f, 3.39f})
      if (!ruined || x < 3) k.Box({s * x, 1.84f, 0.48f}, {0.40f, 0.26f, 0.22f}, m.wall, 0.9f);
    const float wide = s < 0 ? 0.66f : 0.54f, foot = s < 0 ? 2.10f : 1.70f;
    Breakable(k, {s * 2.86f, 2.0f, -0.30f});
    if (s < 0) Shaft(k, m, {s * 2.86f, 1.68f, -0.30f}, wide * 0.92f, 0.5f, 4);
    ruined ? Stump(k, m, {s * 2.86f, 1.68f, -0.30f}, 0.46f, 0.6f)
           : Cap(k, kd, {s * 2.86f, foot, -0.30f}, wide, damaged ? Vec3{8, 0, 15} : Vec3{});

    Breakable(k, {s * 3.3f, 0.9f, -2.2f});
    Shaft(k, m, {s * 3.3f, 0.2f, -2.2f}, 0.80f, 1.5f, 5);
    Breakable(k, {s * 3.3f, 2.4f, -2.2f});
    Cap(k, kd, {s * 3.3f, 1.7f, -2.2f}, 0.78f, damaged ? Vec3{-6, 0, s * 13} : Vec3{});
    Breakable(k, {s * 3.3f, 0.8f, 2.2f});  // the corners toward the lane are platforms under a flat awning
    if (ruined) {
      Stump(k, m, {s * 3.3f, 0.2f, 2.2f}, 0.84f, 0.9f), Rubble(k, m, {s * 3.0f, 0.3f, 1.2f}, 0.5f, 5, 0.42f);
    } else {
      Shaft(k, m, {s * 3.3f, 0.2f, 2.2f}, 0.80f, 0.9f, 5);
      Merlons(k, {s * 3.3f, 1.1f, 2.2f}, 0.82f, 7, 0.22f, m.wall);
      k.Turned({s * 3.3f, 1.08f, 2.2f}, {{0.70f, 0}, {0.66f, 0.10f}, {0.01f, 0.34f}}, Team, 9)
          .Ball({s * 3.3f, 1.44f, 2.2f}, All(0.15f), Brass, 5);
    }
    k.On(0);
    k.Box({s * 3.5f, 0.66f, 0.8f}, {0.50f, 0.9f, 2.2f}, m.wall, 1, 0.1f);
    k.Box({s * 2.62f, ruined ? 0.5f : 0.66f, 2.25f}, {0.9f, ruined ? 0.5f : 0.9f, 0.54f}, m.wall, 1, 0.1f);
    // At the back, a low wall with the player's banner.
    k.Box({s * 2.30f, 0.74f, -2.50f}, {0.96f, 1.1f, 0.5f}, m.wall, 1, 0.1f)
        .Box({s * 2.30f, 1.34f, -2.50f}, {1.06f, 0.12f, 0.62f}, m.wallDark, 1, 0.1f);
    Hanging(k, {s * 2.24f, 0.84f, -2.80f}, 180, 0.86f);
  }
  Gate(k, m, damaged);
  if (damaged) Rubble(k, m, {2.5f, 0.2f, 3.1f}, 0.7f, 6, 0.40f);
  Flag(k, {-3.3f, 1.2f, 2.75f}, 1.1f);
  if (!damaged) Flag(k, {3.3f, 1.2f, 2.75f}, 1.1f);
  return k.Done();
}

// The road is blocked, and only corners of the halls still stand.
ModelRef HomeRuin(Kingdom kd) {
  auto& m = MasonryOf(kd);
  Kit k(std::string(m.name) + " home fallen");
  k.Box({0, 0.03f, -0.2f}, {2 * Road + 0.2f, 0.06f, 5.8f}, m.path, 0.9f, 0);
  const float towers[4] = {0.9f, 1.2f, 0.7f, 0.5f};
  int n = 0;
  for (const float s : {-1.0f, 1.0f}) {
    k.Box({s * (Road + 1.21f), 0.16f, 0}, {2.42f, 0.32f, 6.2f}, m.wallDark, 0.97f, 0.2f);
    for (const float z : {2.2f, -2.2f}) Stump(k, m, {s * 3.3f, 0.2f, z}, 0.84f, towers[n++]);
    k.Box({s * 3.30f, 0.74f, -0.7f}, {0.40f, s < 0 ? 1.0f : 0.7f, 1.5f}, m.wall, 0.90f, 0.1f)
        .Box({s * 2.62f, 0.62f, -1.3f}, {1.2f, s < 0 ? 0.9f : 0.5f, 0.40f}, m.wall, 0.94f, 0.1f)
        .Box({s * 2.62f, 0.48f, 2.25f}, {0.9f, 0.44f, 0.54f}, m.wall, 0.96f, 0.1f)
        .Box({s * 2.06f, s < 0 ? 0.70f : 0.50f, 2.34f}, {0.54f, s < 0 ? 1.1f : 0.7f, 0.74f}, m.wall, 0.92f, 0.12f);
    Rubble(k, m, {s * 2.5f, 0.25f, 0.4f}, 0.9f, 7, 0.52f);
    Tatter(k, {s * 2.3f, 0.80f, -1.56f}, {0, 180, s * 8}, 0.9f);
  }
  Rubble(k, m, {0.2f, 0.02f, -0.6f}, 1.3f, 9, 0.58f), Rubble(k, m, {0.5f, 0, 2.9f}, 1.2f, 6, 0.44f);
  Cap(k, kd, {-0.7f, 0.36f, 0.5f}, 0.62f, {30, 0, -62});
  Cap(k, kd, {2.6f, 0.72f, -0.5f}, 0.56f, {-40, 0, -66});
  for (int i = 0; i < 3; ++i)
    k.At({-0.8f + 0.9f * float(i), 0.12f, 3.3f + 0.24f * float(i % 2)}, {0, 20.0f * float(i) - 14, 4})
        .Box({}, {1.5f, 0.10f, 0.28f}, i % 2 ? Wood : WoodDark, 1, 0.06f)
        .Home();
  return k.Done(0, false);  // too low for a shadow
}

}  // namespace

void AddHomeCastles(Makers& all) {
  for (int i = 0; i < KingdomCount; ++i) {
    const Kingdom land = Kingdom(i);
    const std::string home = MasonryOf(land).name + std::string(" home");
    all[home] = [land] { return HomeCastle(land, false); };
    all[home + " damaged"] = [land] { return HomeCastle(land, true); };
    all[home + " fallen"] = [land] { return HomeRuin(land); };
  }
}

}  // namespace art
