// The picture of a chest. The server may supply pictures of its own.
#pragma once

#include "engine/ui/image.h"

class ChestUI final : public Widget {
 public:
  void Show(int chestId, int prestigeTier = 0);
  Ref<Image> picture;
};

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier = 0);
