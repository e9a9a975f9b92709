// Paints the ground with the pointer. It works on a copy: when painting ends, the original is restored.
#pragma once

#include "engine/draw/bitmap.h"
#include "engine/draw/camera.h"
#include "engine/draw/ground.h"
#include "engine/ui/label.h"

class SplatMapPainter final : public Component {
 public:
  enum Stuff { Earth, Path, Leaves };

  // ---- Set by the layout
  Ref<Ground> target;
  Ref<Camera> camera;
  Ref<Label> words;

  Stuff stuff = Path;
  float radius = 1.5f;

  void EnablePainting();
  void DisablePainting();
  bool ToolEnabled() const { return tempTexture != nullptr; }
  void PaintAt(Vec3 place);  // seen as soon as the pointer is released

 private:
  void EachFrame() override;

  std::shared_ptr<const Bitmap> targetTexture;  // that of the ground, before
  std::shared_ptr<Bitmap> tempTexture;
  bool wet = false;
};

void BuildSplatMapPainter(Site scene);
