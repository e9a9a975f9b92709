// The clan's page of the menu. Who has a clan sees its hall, who has none the list of all clans. What a member opens
// from there - other clans, the chest - lies over the hall until he goes back.
#pragma once

#include "core/event.h"
#include "engine/ui/rect.h"

class ClanPage final : public Widget {
 public:
  Event<int> looksIntoChest;  // the clan's, of this tier: it lies in another room

  void LookRound();  // among other clans
  void ShowChest();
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
