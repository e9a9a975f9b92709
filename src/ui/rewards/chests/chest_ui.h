// The picture of one chest. The server may send its own pictures.
#pragma once

#include "engine/ui/image.h"

PictureRef ChestPicture(int chestId, int prestigeTier, bool open);

// Closed.
class ChestUI final : public Widget {
 public:
  void Show(int chestId, int prestigeTier = 0);
  Ref<Image> picture;
};

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier = 0);
