// The picture of one chest: closed or open, grey as long as it is not won. The server may send its own pictures.
#pragma once

#include "engine/ui/image.h"

class ChestUI final : public Widget {
 public:
  void Show(int chestId, int prestigeTier = 0);  // closed
  void ShowChestOpen() { Draw(true); }
  void ShowChestClosed() { Draw(false); }
  void SetGrayscale(bool setGray);
  bool isGray = false;

  Ref<Image> picture;
  std::vector<Ref<Object>> disableWhenGray;  // what glows and sparkles round it

 private:
  void Draw(bool open);
  int chest = 0, tier = 0;
};

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier = 0);
