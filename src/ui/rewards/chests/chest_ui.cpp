#include "ui/rewards/chests/chest_ui.h"

#include "app/sprite_manager.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/parts.h"
#include "webapi/image_cache.h"

void ChestUI::Show(int chestId, int prestigeTier) {
  chest = chestId, tier = prestigeTier;
  ShowChestClosed();
}

void ChestUI::Draw(bool open) {
  picture->picture = kit::Token(SpriteManager::ChestToken(chest, open, tier));
  const Session* session = Session::Now();
  const ChestContentsRarityRule* rule =
      session && session->metaRuleset ? session->metaRuleset->GetChestById(chest) : nullptr;
  if (!rule) return;
  const std::string& own = open ? rule->OpenImageOverrideUrl : rule->CloseImageOverrideUrl;
  if (own.empty()) return;  // the others have been fetched ahead of time, or not at all
  if (PictureRef cached = ImageCache::LoadImageFromCache(own, ImageCache::Chests)) picture->picture = std::move(cached);
}

void ChestUI::SetGrayscale(bool setGray) {
  isGray = setGray;
  picture->material = setGray ? "grey" : "";
  for (const Ref<Object>& glow : disableWhenGray) glow->SetActive(!setGray);
}

Built<ChestUI> AddChest(Site at, const Placement& placement, int chestId, int prestigeTier) {
  auto chest = at.Add<ChestUI>("Chest", placement);
  chest->picture = kit::AddPicture(chest, kit::All(), {});
  chest->Show(chestId, prestigeTier);
  return chest;
}
