// What a picture shows, in words, for those who can't look at it: "10 Swordsman, 1 Board. Help: move with the arrows".
#pragma once

#include <map>
#include <string>

#include "engine/draw/camera.h"
#include "engine/draw/figure.h"
#include "engine/ui/interface.h"
#include "engine/ui/label.h"

namespace engine {

inline std::string InPicture(Engine& engine) {
  constexpr float Faint = 0.1f;
  const World& world = engine.Use<World>();
  std::map<std::string, int> models;
  for (const Figure* figure : world.figures)
    for (const Camera* camera : world.cameras) {
      if (!figure->shown || !figure->model || !(camera->layers >> figure->layer & 1)) continue;
      const Vec3 middle = Mix(figure->place.WorldPosition(), figure->Top(), 0.5f);
      const bool isAhead = Dot(middle - camera->place.WorldPosition(), camera->place.Ahead()) > 0;
      models[figure->model->name] += isAhead && camera->Area().Contains(camera->ToScreen(middle));
    }
  std::string words;
  for (const auto& [name, count] : models)
    if (count > 0) words += (words.empty() ? "" : ", ") + std::to_string(count) + " " + name;
  const Box screen{{}, engine.interface.screen.size};
  for (const Canvas* canvas : engine.interface.Canvases())
    for (const DrawItem& item : canvas->Drawn())
      if (item.label && item.alpha * (item.still ? item.still->alpha : 1) > Faint &&
          !item.clip.Overlap(screen).Overlap(item.place.Bounds(item.area)).Empty())
        words += (words.empty() ? "" : " | ") + item.label->Text();
  return words;
}

}  // namespace engine
