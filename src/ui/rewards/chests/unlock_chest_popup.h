// What a chest holds, and how it is opened: after its time, or now for gems. Also for chests that are only to be looked
// at.
#pragma once

#include "app/parts/popup_handler.h"
#include "core/datetime.h"
#include "core/only_one.h"
#include "engine/time/routine.h"
#include "shared_data/forward.h"

class UnlockChestPopup final : public Component, public OnlyOne<UnlockChestPopup> {
 public:
  struct Chest {
    std::string name;
    int id = 0, tier = 0;
    int gemsToOpen = -1;  // -1: it is only shown
    bool somethingUnlocking = false, unlockable = false;
    std::function<void()> startOpen = {}, openNow = {};
    std::function<TimeSpan()> timeLeft = {};
    std::function<void(Site board, const Placement&)> addSale = {};  // its button, if it is for sale
  };
  void Show(Chest chest);
  void Hide() { disabler->Hide(); }

  static int GetPrestigeTierByChestId(int chestId, const MetaRuleset& rules);  // in which it is won

 private:
  void WhenCreated() override;
  Ref<kit::Popup> Build(Site at);
  Routine UnlockCountdown(Ref<Label> timeLeftToUnlockText);

  Chest shown;
  Ref<PopupHandler> disabler;
};
