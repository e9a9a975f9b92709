#include "battle/presentation/health_bars/camera_health_bars.h"

#include <algorithm>

#include "app/game_master.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/units/unit.h"
#include "engine/object/engine.h"
#include "engine/ui/interface.h"

namespace {

struct Size {
  Vec2 bar;
  float border, armor;  // heights
};
constexpr Size Sizes[] = {{{1.25f, 0.22f}, 0.07f, 0.14f},
                          {{4.2f, 0.34f}, 0.09f, 0.20f},
                          {{3.4f, 0.34f}, 0.09f, 0.20f},
                          {{6.5f, 0.42f}, 0.11f, 0.24f}};
constexpr float BesideBanks = 7.9f;  // which would hide a part of it
constexpr Color PlateColor{0.12f, 0.06f, 0.10f, 1};
constexpr Color Fill[] = {{0.95f, 0.22f, 0.17f, 1}, {0.45f, 0.80f, 1.0f, 1}};
constexpr Color Armor[] = {{0.86f, 0.66f, 0.62f, 1}, {0.93f, 0.95f, 0.98f, 1}};

}  // namespace

void CameraHealthBars::AddHealthBar(Vec3 position, float health, int teamSide, HealthBarType type, float armor,
                                    const battle::Unit* unit) {
  if (!instance || type == HealthBarType::None) return;
  CameraHealthBars& all = *instance;
  if (std::exchange(all.lastFrameRateCount, all.Time().frame) != all.Time().frame) all.healthBars.clear();
  if (health <= 0) return;
  const float radius = unit ? float(unit->RadiusFixed) / 1000 : 0;
  const bool narrow = unit && IsBuilding(*unit);  // walls stand side by side
  all.healthBars.push_back({position, health, armor, teamSide, type, radius, narrow});
}

void CameraHealthBars::EachFrame() {
  GameMaster* root = GameMaster::Now();
  if (root && engine.interface.keys.WentDown(Key::Letter, 'B') && !engine.interface.focus)
    root->hideHealthBars = !root->hideHealthBars;
}

void CameraHealthBars::EachFrameLate() {
  gauges->bars.clear();
  if (GameMaster::Now() && GameMaster::Now()->hideHealthBars) return;
  const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing();
  const float nearer = eye && !eye->isMain ? 1.0f : -1.0f;
  for (const HealthBar& bar : healthBars) {
    const bool unhurt = bar.health >= 1 && (bar.armor <= 0 || bar.armor >= 1);
    if (unhurt) continue;
    const Size& size = Sizes[int(bar.type)];
    const int side = bar.side != 0;
    const float feet = bar.type == HealthBarType::Castle  ? 0
                       : bar.type == HealthBarType::Tower ? 3.4f
                                                          : bar.radius * 1.6f + 0.3f;
    Vec3 foot = bar.pt + Vec3{0, 0, feet * nearer};
    if (bar.type == HealthBarType::Tower) foot.x = std::clamp(foot.x, -BesideBanks, BesideBanks);
    const auto add = [&](Vec3 at, float height, float part, Color fill) {
      const float width = bar.narrow ? std::min(size.bar.x, bar.radius * 1.7f) : size.bar.x;
      gauges->bars.push_back({at, {width, height}, std::min(part, 1.0f), fill, PlateColor, size.border, side == 0});
    };
    if (bar.armor > 0)
      add(foot + Vec3{0, (size.bar.y + size.armor) / 2 + size.border, 0}, size.armor, bar.armor, Armor[side]);
    add(foot, size.bar.y, bar.health, Fill[side]);
  }
}

Ref<CameraHealthBars> BuildHealthBars(Site scene) {
  auto bars = scene.AddPlace<CameraHealthBars>("Health bars", {});
  bars->gauges = bars.AddComponent<Gauges>();
  return bars;
}
