// Paints the ground with the pointer. It works on a copy, and restores the original at the end.
#pragma once

#include "engine/draw/bitmap.h"
#include "engine/draw/camera.h"
#include "engine/draw/ground.h"
#include "engine/ui/label.h"

class SplatMapPainter final : public Component {
 public:
  enum Cover { Earth, Path, Leaves };

  // ---- Set by the layout
  Ref<Ground> target;
  Ref<Camera> camera;
  Ref<Label> words;

  Cover cover = Path;
  float radius = 1.5f;

  void EnablePainting();
  void DisablePainting();
  bool ToolEnabled() const { return tempTexture != nullptr; }
  void PaintAt(Vec3 place);  // visible once the pointer is released

 private:
  void EachFrame() override;

  std::shared_ptr<const Bitmap> targetTexture;  // the ground's original map
  std::shared_ptr<Bitmap> tempTexture;
  bool painted = false;
};

void BuildSplatMapPainter(Site scene);
