// A chest slot on the home page: empty, waiting, being unlocked, or ready to be opened.
#pragma once

#include <optional>

#include "engine/time/routine.h"
#include "engine/time/tween.h"
#include "engine/ui/controls.h"
#include "shared_data/player/chest_slot.h"
#include "ui/rewards/chests/chest_ui.h"

class ChestUnlockUI final : public Widget {
 public:
  Event<> clicked;

  void Initialize(const std::optional<ChestSlot>& chest, int slotIndex);
  int index = 0;
  bool isUnlocking = false, isUnlocked = false;
  bool suggested = false;  // hops to suggest that it is unlocked next

  // Made by the layout.
  struct Parts {
    Ref<Image> plate;
    Ref<Rect> chestParent;  // hops when it is ready
    Ref<ChestUI> chest;
    Ref<Label> text;          // the time it takes, the time left, or what to do
    Ref<Rect> price;          // of opening it now
    Ref<Label> gemsToUnlock;  // on it
    Ref<Rect> sweep;          // shown while the chest is being unlocked
  } parts;

 private:
  enum class Look { None, Empty, Waiting, Suggested, Unlocking, Ready };
  void WhenCreated() override { chestStartPos = parts.chestParent->position; }
  void WhenActivated() override;
  Routine DoChestUpdate();
  void UpdateChest();
  void Wear(Look look);
  void ShowTime();

  std::optional<ChestSlot> chestSlot;
  Look worn = Look::None;
  Vec2 chestStartPos;
  RoutineHandle updating;
  Tween moving;
};

Built<ChestUnlockUI> AddChestSlot(Site at, const Placement& placement);
