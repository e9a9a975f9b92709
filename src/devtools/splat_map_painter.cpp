/*
 * Lets the user paint the map that blends the three soils of the ground. EnablePainting puts a
 * working copy in place of the original map, and DisablePainting puts the original back. EachFrame
 * turns keys and pointer into a cover, a brush size and calls of PaintAt, and repaints the ground
 * when a stroke ends.
 */
#include "devtools/splat_map_painter.h"

#include <algorithm>
#include <cmath>

#include "core/format.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "ui/kit/parts.h"

void SplatMapPainter::EnablePainting() {
  constexpr float PixelsPerUnit = 4;
  // A second call would take the working copy for the original, which would then be lost.
  if (ToolEnabled()) return;
  const Vec2 size = target->region.Size() * PixelsPerUnit;
  targetTexture = target->splat;
  tempTexture = std::make_shared<Bitmap>(Bitmap{int(size.x), int(size.y), {}});
  if (targetTexture) *tempTexture = *targetTexture;
  // Four bytes per pixel. Without an original the map starts out filled with zeros; with one, the
  // copy has already brought its own size and pixels.
  tempTexture->pixels.resize(size_t(tempTexture->width) * size_t(tempTexture->height) * 4);
  target->splat = tempTexture;
}

void SplatMapPainter::DisablePainting() {
  if (!ToolEnabled()) return;
  target->splat = std::exchange(targetTexture, nullptr);
  tempTexture = nullptr;
  target->Repaint();
}

void SplatMapPainter::PaintAt(Vec3 place) {
  if (!ToolEnabled()) return;
  Bitmap& map = *tempTexture;
  const Vec2 size = target->region.Size(), pixels{float(map.width) / size.x, float(map.height) / size.y};
  // Converts from the ground to map pixels, with z becoming y. On a region 40 wide and a map of
  // 160 pixels, a radius of 1.5 reaches 6 pixels.
  const Vec2 at = (Vec2{place.x, place.z} - target->region.min) * pixels, reach = pixels * radius;
  for (int y = std::max(int(at.y - reach.y), 0); y <= std::min(int(at.y + reach.y), map.height - 1); ++y)
    for (int x = std::max(int(at.x - reach.x), 0); x <= std::min(int(at.x + reach.x), map.width - 1); ++x) {
      // Distance from the pixel's centre, as a fraction of the brush: 1 is its edge. Strength is
      // full up to 0.6 and then fades out.
      const float away = ((Vec2{float(x) + 0.5f, float(y) + 0.5f} - at) / reach).Length();
      const float strength = 1 - Smooth(0.6f, 1, away);
      uint8_t* pixel = &map.pixels[(size_t(y) * size_t(map.width) + size_t(x)) * 4];
      // Pulls the channel of the chosen cover towards 255 and the other two towards 0; the fourth
      // byte stays. At strength 0.5, a value of 100 becomes 178 or 50.
      for (int i = 0; i < 3; ++i)
        pixel[i] = uint8_t(std::lround(Mix(float(pixel[i]), i == cover ? 255.0f : 0, strength)));
    }
  painted = true;
}

void SplatMapPainter::EachFrame() {
  constexpr const char* Names[] = {"ground", "path", "leaves"};
  const Keys& keys = engine.interface.keys;
  const Pointer& pointer = engine.interface.pointer;
  for (int i = 0; i < 3; ++i)
    if (keys.WentDown(Key::Place, char('1' + i))) cover = Cover(i);
  // The exponential makes equal turns of the wheel scale by equal factors, about 1.16 per unit, so
  // turning back restores the size within the limits.
  radius = std::clamp(radius * std::exp(0.15f * pointer.wheel), 0.4f, 6.0f);
  if (keys.WentDown(Key::Letter, 'X')) ToolEnabled() ? DisablePainting() : EnablePainting();
  if (pointer.down)
    if (const std::optional<Vec3> ground = camera->Through(pointer.position).AtHeight(0)) PaintAt(*ground);
  // The order matters: painted is cleared only once the pointer is up, so a whole stroke costs one
  // repaint.
  if (!pointer.down && std::exchange(painted, false)) target->Repaint();
  words->SetText(Format("Drag: paint {0}   1: ground   2: path   3: leaves   Wheel: brush size\nX: {1}", Names[cover],
                        ToolEnabled() ? "restore the original" : "paint again"));
}

void BuildSplatMapPainter(Site scene) {
  const Soil green{{0.46f, 0.55f, 0.30f, 1}, {0.80f, 0.74f, 0.62f, 1}, {0.36f, 0.50f, 0.22f, 1}, Colors::Clear};
  const Soil sand{{0.78f, 0.60f, 0.36f, 1}, {0.86f, 0.75f, 0.53f, 1}, {0.66f, 0.52f, 0.28f, 1}, Colors::Clear};
  World& world = scene->engine.Use<World>();
  world.light.pool = {0, 30}, world.light.poolRadius = 90, world.shadowMiddle = {0, 0, 30};
  const Ref<SplatMapPainter> painter = scene.AddComponent<SplatMapPainter>();
  painter->target = scene.AddPlace<Ground>("Board", {}, green, sand, 40.0f);
  const Vec3 eye{0, 52, -14};
  painter->camera = scene.AddPlace<Camera>("Camera", {eye, Rotation::Looking(Vec3{0, 0, 28} - eye)});
  painter->camera->narrowest = 720.0f / 1280;
  auto canvas = scene.Add<Canvas>("Words", {}, Vec2{720, 1280});
  painter->words = kit::AddText(canvas, kit::FromTop({0, 50}, {690, 60}), "", kit::Lines(kit::Words(18)));
  // Comes last because it reads the region and the map of the target.
  painter->EnablePainting();
}
