/*
 * Collects the health bars submitted during a frame and lays them out separately for the cameras
 * of the two players. AddHealthBar fills one shared list, which the first call in a new frame
 * empties. EachFrameLate then lets Show turn the list into gauges for a view, and MakeRoom shifts
 * those gauges apart as that camera sees them. The gauges are rebuilt from scratch; the
 * displacement in `aside` is what a view carries over to the next frame, so that bars can glide.
 */
#include "battle/presentation/health_bars/camera_health_bars.h"

#include <algorithm>

#include "app/game_master.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/units/unit.h"
#include "engine/object/engine.h"

namespace {

struct Size {
  Vec2 bar;
  float border, armor;  // heights

  constexpr Size operator*(float by) const { return {bar * by, border * by, armor * by}; }
};
// Indexed by HealthBarType. There is no entry for None, which AddHealthBar keeps out of the list.
constexpr Size Sizes[] = {{{1.25f, 0.22f}, 0.07f, 0.14f},
                          {{4.2f, 0.34f}, 0.09f, 0.20f},
                          {{3.4f, 0.34f}, 0.09f, 0.20f},
                          {{6.5f, 0.42f}, 0.11f, 0.24f}};
constexpr float BesideBanks = 7.9f;  // further out, the banks would hide part of the bar
constexpr Color PlateColor{0.12f, 0.06f, 0.10f, 1};
constexpr Color Fill[] = {{0.95f, 0.22f, 0.17f, 1}, {0.45f, 0.80f, 1.0f, 1}};
constexpr Color Armor[] = {{0.86f, 0.66f, 0.62f, 1}, {0.93f, 0.95f, 0.98f, 1}};

// Full bars are small, so that damaged units stand out in a crowd.
constexpr float SizeWhenFull = 0.55f;
constexpr float LossAtFullSize = 0.1f;

}  // namespace

void CameraHealthBars::AddHealthBar(Vec3 position, float health, int teamSide, HealthBarType type, float armor,
                                    const battle::Unit* unit, Span body) {
  if (!Now() || type == HealthBarType::None) return;
  CameraHealthBars& all = *Now();
  // The exchange returns the frame of the previous call. The first call in a frame finds an older
  // number and clears the list; later calls find the current one and append. This comes before the
  // health check, so the call for a dead unit also drops the old bars.
  if (std::exchange(all.lastFrameRateCount, all.Time().frame) != all.Time().frame) all.healthBars.clear();
  if (health <= 0) return;
  const float radius = unit ? float(unit->RadiusFixed) / 1000 : 0;
  const bool inLane = type == HealthBarType::Warrior || type == HealthBarType::Titan;
  const bool narrow = inLane && unit && IsBuilding(*unit);  // wall segments stand side by side
  all.healthBars.push_back({position, health, armor, teamSide, type, body, unit, radius, narrow});
}

// The result points into the gauges' vector, so it must not be kept beyond the next EachFrameLate,
// which rebuilds that vector. The last gauge of a range is the health bar; an armour bar would
// come before it.
const Gauges::Bar* CameraHealthBars::HealthShown(const battle::Unit& unit) const {
  for (const View& view : views)
    if (const auto own = std::ranges::find(view.shown, &unit, &Shown::unit); own != view.shown.end())
      return &view.gauges->bars[own->first + own->count - 1];
  return nullptr;
}

void CameraHealthBars::EachFrame() {
  GameMaster* root = GameMaster::Now();
  if (root && engine.Use<ClientSettings>().DeveloperPressed('B')) root->hideHealthBars = !root->hideHealthBars;
}

// The viewer of player 0 sits towards negative z, so `nearer` is the direction along z that leads
// to the viewer.
Vec3 CameraHealthBars::PlaceOf(const HealthBar& bar, bool seenFromPlayer0) const {
  const float nearer = seenFromPlayer0 ? -1.0f : 1.0f;
  switch (bar.type) {
    // Both castles' bars move 10 towards the middle of the lane; the height depends on the viewer.
    // With a castle at z = -60 the bar is at z = -50, raised by 1.3 for player 0, who owns it, and
    // by 8 for player 1.
    case HealthBarType::Castle: {  // where it does not hide attackers
      constexpr float BeforeTheGate = 10, OverTheGate = 8, OnTheWall = 1.3f;
      const bool isFirst = bar.pt.z < 0;
      return bar.pt +
             Vec3{0, isFirst == seenFromPlayer0 ? OnTheWall : OverTheGate, isFirst ? BeforeTheGate : -BeforeTheGate};
    }
    case HealthBarType::Tower:
      return {std::clamp(bar.pt.x, -BesideBanks, BesideBanks), bar.pt.y, bar.pt.z + 3.4f * nearer};
    default:
      // Side 0 has its bars above the head, side 1 in front of the feet: with a radius of 0.5, the
      // bar is 1.1 nearer to the viewer. Narrow bars are at the feet for both sides.
      if (!bar.side && !bar.narrow) return bar.pt + Vec3{0, bar.body.head * 0.94f + 0.3f, 0};
      return bar.pt + Vec3{0, bar.body.foot, (bar.radius * 1.6f + 0.3f) * nearer};
  }
}

void CameraHealthBars::EachFrameLate() {
  for (const int player : {0, 1}) {
    View& view = views[size_t(player)];
    // Cleared before the checks below, so that a view without a camera, or with hidden bars, shows
    // nothing left over.
    view.gauges->bars.clear(), view.shown.clear();
    const TolvarkCameraControl* eye = TolvarkCameraControl::Of(player);
    if (!eye || (GameMaster::Now() && GameMaster::Now()->hideHealthBars)) continue;
    Show(view, eye->isMain);
    MakeRoom(view, *eye->theCamera);
  }
}

void CameraHealthBars::Show(View& view, bool seenFromPlayer0) const {
  std::vector<Gauges::Bar>& bars = view.gauges->bars;
  for (const HealthBar& bar : healthBars) {
    // The lower of health and armour counts, but armour of 0 means that there is none, not that it
    // is lost. At health 0.95 without armour, half of LossAtFullSize is gone, so the bar is drawn
    // at 0.775 of its size.
    const float lost = 1 - std::min(bar.health, bar.armor > 0 ? bar.armor : 1);
    const Size size = Sizes[int(bar.type)] * Mix(SizeWhenFull, 1.0f, std::min(lost / LossAtFullSize, 1.0f));
    const int side = bar.side != 0;
    const Vec3 place = PlaceOf(bar, seenFromPlayer0);
    const size_t first = bars.size();
    const auto add = [&](Vec3 at, float height, float part, Color fill) {
      const float width = bar.narrow ? std::min(size.bar.x, bar.radius * 1.7f) : size.bar.x;
      bars.push_back({at, {width, height}, std::min(part, 1.0f), fill, PlateColor, size.border, side == 0});
    };
    // The armour bar goes in first, because HealthShown and MakeRoom take the last gauge of a
    // range for the health bar. For a warrior's bar at full size its centre is 0.25 higher, which
    // leaves one border's width between the two.
    if (bar.armor > 0)
      add(place + Vec3{0, (size.bar.y + size.armor) / 2 + size.border, 0}, size.armor, bar.armor, Armor[side]);
    add(place, size.bar.y, bar.health, Fill[side]);
    const bool stays = bar.narrow || bar.type == HealthBarType::Tower || bar.type == HealthBarType::Castle;
    view.shown.push_back({bar.unit, first, bars.size() - first, stays ? 0.0f : side ? -1.0f : 1.0f});
  }
  // Bars that stay come first, so that their boxes are already taken when the others look for
  // room. The ranges in `shown` refer to the gauges, whose order does not change here.
  std::ranges::stable_partition(view.shown, [](const Shown& one) { return one.way == 0; });
}

// Moves each bar clear of those placed before it, by a few steps at most. Bars glide to their places, since their order
// changes constantly.
void CameraHealthBars::MakeRoom(View& view, const Camera& eye) const {
  constexpr int MostSteps = 4;
  constexpr float Quickness = 9;
  std::vector<Box> taken;
  // Replaces `aside` at the end, which drops the units that no longer have a moving bar.
  std::map<const battle::Unit*, float> now;
  // The share of the remaining way covered in this frame: 0.15 at 60 frames per second. The cap
  // keeps a long frame from overshooting.
  const float glide = std::min(Quickness * Time().unscaledStep, 1.0f);
  for (const Shown& one : view.shown) {
    const Gauges::Bar& health = view.gauges->bars[one.first + one.count - 1];
    const Vec2 middle = eye.ToScreen(health.at);
    const float unit = (eye.ToScreen(health.at + Vec3{1, 0, 0}) - middle).Length();  // pixels per unit of length
    // Armour makes the box taller by a fixed factor: a warrior's bar at full size takes 0.36, or
    // 0.61 with armour.
    const float high = (health.size.y + 2 * health.border) * (one.count > 1 ? 1.7f : 1);
    const Vec2 half = Vec2{health.size.x / 2 + health.border, high / 2} * unit;
    int steps = 0;
    // Reads `steps` by reference, so each increment in the loop below moves the box that `meets`
    // tests.
    const auto at = [&] { return middle + Vec2{0, one.way * high * unit * float(steps)}; };
    const auto meets = [&](const Box& other) {
      const Vec2 p = at();
      return p.x - half.x < other.max.x && p.x + half.x > other.min.x && p.y - half.y < other.max.y &&
             p.y + half.y > other.min.y;
    };
    while (one.way != 0 && steps < MostSteps && std::any_of(taken.begin(), taken.end(), meets)) ++steps;
    // The box at the destination is reserved, not the one where the gliding bar is now. After
    // MostSteps it is reserved even if it still overlaps another.
    taken.push_back({at() - half, at() + half});
    if (one.way == 0) continue;
    const auto before = view.aside.find(one.unit);
    const float from = before == view.aside.end() ? 0 : before->second;
    const float moved = now[one.unit] = Mix(from, one.way * high * float(steps), glide);
    // Armour and health bar move together, along the camera's own up axis, so the shift is
    // vertical on the screen.
    for (size_t i = one.first; i < one.first + one.count; ++i)
      view.gauges->bars[i].at += eye.place.World().rotation * Vec3{0, moved, 0};
  }
  view.aside = std::move(now);
}

// Both views must get their gauges here, since EachFrameLate clears them even for a player without
// a camera.
Ref<CameraHealthBars> BuildHealthBars(Site scene) {
  auto bars = scene.AddPlace<CameraHealthBars>("Health bars", {});
  for (const int player : {0, 1}) {
    const Ref<Gauges> gauges = bars.AddComponent<Gauges>();
    gauges->layer = scene->engine.Use<World>().LayerNamed(TolvarkCameraControl::OwnLayer(player));
    bars->views[size_t(player)].gauges = gauges;
  }
  return bars;
}
