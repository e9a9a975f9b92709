// Draws attention to the clan page: the number of unread messages and, until the player has visited it once, a short
// text above the footer.
#pragma once

#include "ui/menu/callout.h"

class ClanNews final : public Component {
 public:
  explicit ClanNews(Ref<kit::Menu> menu) : menu(std::move(menu)) {}

 private:
  void WhenCreated() override;
  void Refresh();
  bool IsThere() const { return menu->pager->PageIndex() == int(kit::Tab::Clan); }
  Ref<kit::Menu> menu;
  Callout callout{kit::Tab::Clan, "ClanCallout", false};
};
