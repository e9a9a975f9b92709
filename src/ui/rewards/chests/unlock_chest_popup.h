// The contents of a chest, and how to open it: after a waiting time, or at once for gems. Also for chests that can only
// be looked at.
#pragma once

#include "app/parts/popup_handler.h"
#include "core/datetime.h"
#include "core/only_one.h"
#include "engine/time/routine.h"
#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"

class UnlockChestPopup final : public Component, public OnlyOne<UnlockChestPopup> {
 public:
  struct Chest {
    std::string name;
    int id = 0, tier = 0;
    int gemsToOpen = -1;   // -1: it is only shown
    int opensInTier = -1;  // in which the player will be when it is opened; -1: in the present one
    bool somethingUnlocking = false, unlockable = false;
    std::function<void()> startOpen = {}, openNow = {};
    std::function<TimeSpan()> timeLeft = {};
    std::function<void(Site board, const Placement&)> addSale = {};  // adds a button that buys it; unset: not for sale
    int fullPrice = 0;                                               // if the price is reduced
    std::function<bool()> outdated = {};  // closes the popup, since its button no longer fits
  };
  void Show(Chest chest);

  struct RareCards {
    ::Rarity rarity;
    int least, most;
  };
  static std::vector<RareCards> RareCardsIn(const Chest& chest, const MetaRuleset& rules, const Player& player);
  void Hide() { handler->Hide(); }

  static int GetPrestigeTierByChestId(int chestId, const MetaRuleset& rules);  // the tier in which it is won

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Ref<kit::Popup> Build(Site at);
  Routine UnlockCountdown(Ref<Label> timeLeftToUnlockText);

  Chest shown;
  Ref<PopupHandler> handler;
};
