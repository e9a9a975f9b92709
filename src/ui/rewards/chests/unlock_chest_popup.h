// What a chest holds, and how it is opened: after its time, or now for gems. Opened by IChestInfo (app/screens.h), also
// for chests that are only to be looked at.
#pragma once

#include "app/parts/popup_handler.h"
#include "app/screens.h"
#include "engine/time/routine.h"

class UnlockChestPopup final : public Component, public IChestInfo {
 public:
  void Show(Chest chest) override;
  void Hide() override { disabler->Hide(); }

  // Those that are won in the tiers of prestige, and by which of these they are known.
  static bool IsPrestigeChest(int chestId, const MetaRuleset& rules);
  static int GetPrestigeTierByChestId(int chestId, const MetaRuleset& rules);

 private:
  void WhenCreated() override;
  Ref<kit::Popup> Build(Site at);
  Routine UnlockCountdown(Ref<Label> timeLeftToUnlockText);

  Chest shown;
  Ref<PopupHandler> disabler;
};
