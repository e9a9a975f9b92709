#include "ui/rewards/chests/chest_ui.h"

#include "app/sprite_manager.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/parts.h"
#include "webapi/image_cache.h"

PictureRef ChestPicture(int chestId, int prestigeTier, bool open) {
  const Session* session = Session::Now();
  if (const ChestContentsRarityRule* rule =
          session && session->metaRuleset ? session->metaRuleset->GetChestById(chestId) : nullptr)
    if (const std::string& own = open ? rule->OpenImageOverrideUrl : rule->CloseImageOverrideUrl; !own.empty())
      // It has been fetched ahead of time, or not at all.
      if (PictureRef picture = ImageCache::LoadImageFromCache(own, ImageCache::Chests)) return picture;
  return kit::Token(SpriteManager::ChestToken(chestId, open, prestigeTier));
}

void ChestUI::Show(int chestId, int prestigeTier) { picture->picture = ChestPicture(chestId, prestigeTier, false); }

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier) {
  auto chest = at.Add<ChestUI>("Chest", placement);
  chest->picture = kit::AddPicture(chest, kit::All(), {});
  chest->Show(chestId, prestigeTier);
  return chest;
}
