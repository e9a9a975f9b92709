// What is new on the pages, told in the footer: cards that can grow, deals and offers that the player has not seen,
// special challenges. It is seen when he has been on the page, also after a restart.
#pragma once

#include "ui/menu/callout.h"

class PageNews final : public Component {
 public:
  explicit PageNews(Ref<kit::Menu> menu) : menu(std::move(menu)) {}

 private:
  void WhenCreated() override;
  void Refresh();
  void RefreshShop();
  void RefreshChallenges();
  bool IsAt(kit::Tab tab) const { return menu->pager->PageIndex() == int(tab) && !menu->pager->Turning(); }

  Ref<kit::Menu> menu;
  Callout specialShopOffer{kit::Tab::Shop, "OfferCallout", true};
  Callout specialChallenge{kit::Tab::Challenges, "ChallengeCallout", true};
};
