// Marks pages with news in the footer: cards that can be upgraded, new deals and offers, special challenges. A visit to
// the page clears the mark, even after a restart.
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
