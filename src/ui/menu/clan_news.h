// What draws the player to his clan's page: how much was said there since he last looked, and, until he has been there
// once, a few words over the footer.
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
