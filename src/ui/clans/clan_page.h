// The clan page of the menu: members see their clan's hall, others the list of clans. What a member opens from there -
// other clans, the chest - covers the hall until it is closed.
#pragma once

#include "core/event.h"
#include "engine/ui/rect.h"

class ClanPage final : public Widget {
 public:
  Event<int> previewsChest;  // the clan's chest, at this level; another room shows its contents

  void BrowseClans();
  void ShowChest();
  void PreviewChest();  // shows what it will contain
  void GoBack();

 private:
  enum class View { None, Offline, Locked, Browser, Hall };
  void WhenCreated() override;
  void Refresh();
  View Wanted() const;
  void Open(std::function<void(Site)> layout);

  View view = View::None;
  std::string clanId;
  Ref<Rect> home, over;
};
Ref<ClanPage> BuildClanPage(Site page);
