// What a picture shows, in words, for those who can't look at it: "10 Swordsman, 1 Board. Help: move with the arrows".
#pragma once

#include <algorithm>
#include <map>
#include <ranges>
#include <string>
#include <vector>

#include "engine/draw/camera.h"
#include "engine/draw/figure.h"
#include "engine/ui/image.h"
#include "engine/ui/interface.h"
#include "engine/ui/label.h"

namespace engine {

inline std::string InPicture(Engine& engine) {
  constexpr float Faint = 0.1f;
  const Box screen{{}, engine.interface.screen.size};
  // From front to back: the texts in the picture, and the opaque pages that hide what is behind them.
  std::vector<Box> pages;
  const auto isSeen = [&](Vec2 at) {
    return screen.Contains(at) && std::ranges::none_of(pages, [&](const Box& page) { return page.Contains(at); });
  };
  std::string texts;
  const std::vector<Canvas*> canvases = engine.interface.Canvases();
  for (const Canvas* canvas : canvases | std::views::reverse)
    for (const DrawItem& item : canvas->Drawn() | std::views::reverse) {
      const float alpha = item.alpha * (item.still ? item.still->alpha : 1);
      const Box box = item.clip.Overlap(screen).Overlap(item.place.Bounds(item.area));
      if (item.image && item.image->covers && alpha >= 1) pages.push_back(box);
      if (item.label && alpha > Faint && !box.Empty() && isSeen(box.Center()))
        texts = item.label->Text() + (texts.empty() ? "" : " | ") + texts;
    }

  const World& world = engine.Use<World>();
  std::map<std::string, int> models;
  for (const Figure* figure : world.figures)
    for (const Camera* camera : world.cameras) {
      if (!figure->shown || !figure->model || !(camera->layers >> figure->layer & 1)) continue;
      const Vec3 middle = Mix(figure->place.WorldPosition(), figure->Top(), 0.5f);
      const bool isAhead = Dot(middle - camera->place.WorldPosition(), camera->place.Ahead()) > 0;
      const Vec2 at = camera->ToScreen(middle);
      models[figure->model->name] += isAhead && camera->Area().Contains(at) && isSeen(at);
    }
  std::string words;
  for (const auto& [name, count] : models)
    if (count > 0) words += (words.empty() ? "" : ", ") + std::to_string(count) + " " + name;
  return words + (words.empty() || texts.empty() ? "" : " | ") + texts;
}

}  // namespace engine
