#include "ui/rewards/chests/chest_ui.h"

#include "app/sprite_manager.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/parts.h"
#include "webapi/image_cache.h"

void ChestUI::Show(int chestId, int prestigeTier) {
  picture->picture = kit::Token(SpriteManager::ChestToken(chestId, false, prestigeTier));
  const Session* session = Session::Now();
  const ChestContentsRarityRule* rule =
      session && session->metaRuleset ? session->metaRuleset->GetChestById(chestId) : nullptr;
  if (!rule || rule->CloseImageOverrideUrl.empty()) return;
  // The others have been fetched ahead of time, or not at all.
  if (PictureRef own = ImageCache::LoadImageFromCache(rule->CloseImageOverrideUrl, ImageCache::Chests))
    picture->picture = std::move(own);
}

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier) {
  auto chest = at.Add<ChestUI>("Chest", placement);
  chest->picture = kit::AddPicture(chest, kit::All(), {});
  chest->Show(chestId, prestigeTier);
  return chest;
}
