/*
 * Draws the lane map and decides when it is visible. BuildLaneMap makes two kingdoms of three dots
 * each, still unplaced; Show has to follow, as it places and colours the dots and registers both
 * kingdoms for Of. Health then reaches the dots through SetHealthFraction, and a loss in the near
 * kingdom goes on to BuildingHurt. EachFrameLate follows the camera, and both it and BuildingHurt
 * keep the map visible by setting shownUntil.
 */
#include "battle/presentation/kingdoms/lane_map.h"

#include <algorithm>
#include <cmath>

#include "art/skin/skin.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/context/game_constants.h"

using battle::GameConstants;

namespace {

constexpr float ToMap = 1.5f;                           // pixels per unit of length
constexpr Vec2 MapSize{34, 238};                        // as the lane: seven times as high as wide
constexpr float DotScales[] = {21, 9, 9};               // sizes in the lane; a castle is half as deep as it is wide
constexpr float SeenBehind = 12, SeenAhead = 46;        // range of the lane that the camera sees, relative to its rig
constexpr double AfterMoving = 0.9, AfterAttack = 2.5;  // seconds that the map stays visible
constexpr Color Sides[] = {{0.90f, 0.22f, 0.18f, 1}, {0.40f, 0.76f, 1, 1}}, Empty{0.16f, 0.09f, 0.12f, 0.9f};

}  // namespace

KingdomMinimapVisualizer* KingdomMinimapVisualizer::Of(int playerIndex) { return kingdoms[playerIndex == 1].Get(); }

void KingdomMinimapVisualizer::InitializeForKingdom(bool southKingdom, bool near) {
  const int player = southKingdom ? 0 : 1;
  kingdoms[size_t(player)] = Ref(*this);
  isNear = near;
  const Vector2Fixed places[] = {GameConstants::blueCastlePosition, GameConstants::blueBackTowerPosition,
                                 GameConstants::blueFrontTowerPosition};
  for (size_t i = 0; i < healthFractions.size(); ++i) {
    const Vec2 at{float(places[i].X) / 1000, float(places[i].Y) / 1000};
    Rect& dot = *healthFractions[i]->rect.ParentRect();
    // One kingdom's positions serve for both: the minus sign turns the near one half round, in x
    // as well as y. A tower at (4, 50) is drawn at (6, 75) for the far kingdom and at (-6, -75)
    // for the near one.
    dot.position = at * (near ? -ToMap : ToMap);
    healthFractions[i]->color = Sides[TeamSideOf(player)];
    healthFractions[i]->fillKind = near ? Image::Fill::FromBottom : Image::Fill::FromTop;
  }
}

void KingdomMinimapVisualizer::SetHealthFraction(int building, float lifeFraction) {
  Image& health = *healthFractions[size_t(building)];
  // A loss from 0.8 to 0.6 is reported; healing or an unchanged value is not. Dividing by ToMap
  // turns the dot's height back into a place in the lane.
  if (std::exchange(health.fill, lifeFraction) > lifeFraction && isNear)
    map->BuildingHurt(health.rect.ParentRect()->position.y / ToMap);
}

void LaneMap::Show(int playerIndex) {
  for (int i : {0, 1}) kingdoms[size_t(i)]->InitializeForKingdom(i == 0, i == playerIndex);
}

void LaneMap::EachFrameLate() {
  const TolvarkCameraControl* eye = TolvarkCameraControl::Seeing();
  if (!eye) return;
  const float z = eye->isMain ? eye->place.position.z : -eye->place.position.z;
  constexpr float Moved = 0.05f;
  // Compares neighbouring frames, since lastZ is renewed each time. BuildingHurt relies on it as
  // the camera's latest place.
  if (std::abs(std::exchange(lastZ, z) - z) > Moved) shownUntil = Time().unscaled + AfterMoving;
  constexpr float Roomy = 1600;  // at this width, the map covers nothing
  const bool shows = Time().unscaled < shownUntil || rect.ParentRect()->Width() > Roomy;
  // A full fade takes a sixth of a second, whatever the speed of the game.
  const float wanted = shows ? 1.0f : 0.0f, step = Time().unscaledStep * 6;
  fade->alpha += std::clamp(wanted - fade->alpha, -step, step);
  // The rig is not in the middle of what is seen: with z at 0, the range from -12 to 46 has its
  // middle at 17, which is 25.5 pixels up.
  window->rect.position.y = (z + (SeenAhead - SeenBehind) / 2) * ToMap;
}

void LaneMap::BuildingHurt(float laneZ) {
  constexpr float Deep = 10;  // half the depth of a castle
  if (laneZ < lastZ - SeenBehind - Deep || laneZ > lastZ + SeenAhead) shownUntil = Time().unscaled + AfterAttack;
}

Ref<LaneMap> BuildLaneMap(Site scene) {
  auto canvas = scene.Add<Canvas>("Lane map", {}, Vec2{720, 1280}, -10);
  auto map = canvas.Add<LaneMap>("Map", {.anchor = Anchor::Left, .size = MapSize, .position = {10, 90}});
  map->fade = map.AddComponent<Fade>(0.0f, false);
  map.Add<Image>("Board", {.fill = true, .inset = -4}, skin::Well(), Color{1, 1, 1, 0.85f});
  map->window = map.Add<Image>("Window", {.size = {MapSize.x, (SeenAhead + SeenBehind) * ToMap}}, nullptr,
                               Color{1, 0.95f, 0.8f, 0.22f});
  for (Ref<KingdomMinimapVisualizer>& kingdom : map->kingdoms) {
    auto made = map.Add<KingdomMinimapVisualizer>("Kingdom", {.fill = true});
    for (size_t i = 0; i < std::size(DotScales); ++i) {
      const Vec2 size{DotScales[i] * ToMap, DotScales[i] * ToMap * (i == 0 ? 0.5f : 1)};
      auto dot = made.Add<Image>("Building", {.size = size}, nullptr, Empty);
      // The index is that of Building, so DotScales and the places in InitializeForKingdom must
      // keep the same order.
      made->healthFractions[i] = dot.Add<Image>("Health", {.fill = true, .inset = 1.5f});
    }
    made->map = Ref<LaneMap>(*map);
    kingdom = made;
  }
  return map;
}
