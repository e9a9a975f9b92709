/*
 * Draws a closed chest as one picture; AddChest makes the image before calling Show, which writes
 * to it and can later swap the chest.
 */
#include "ui/rewards/chests/chest_ui.h"

#include "app/sprite_manager.h"
#include "ui/kit/parts.h"

void ChestUI::Show(int chestId, int prestigeTier) {
  picture->picture = SpriteManager::ChestPicture(chestId, false, prestigeTier);
}

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier) {
  auto chest = at.Add<ChestUI>("Chest", placement);
  chest->picture = kit::AddPicture(chest, kit::All(), {});
  chest->Show(chestId, prestigeTier);
  return chest;
}
