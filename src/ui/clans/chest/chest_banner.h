// The clan's chest in its hall: how full it is and how much time is left. Once ready, it is opened here. The banner is
// shown while there is something to do for the chest, and the player can hide or show it.
#pragma once

#include <optional>

#include "app/parts/animated.h"
#include "ui/kit/panels.h"
#include "ui/kit/values.h"

class ClanPage;

class ChestBanner final : public Widget {
 public:
  Ref<Label> level, time;
  Ref<kit::Meter> bar;
  Ref<kit::PushButton> open;
  Ref<UIScaler> hops;  // animates the chest while it is ready

  void Toggle() { wanted = !shown, Refresh(); }
  float Room() const;  // the height it takes now

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Refresh();
  std::optional<bool> wanted;  // the player's own choice to show or hide it
  bool shown = false;
  double nextSecond = 0, asksAgain = 0;
  Tween unfolding;
};
Ref<ChestBanner> BuildChestBanner(Site at, float down, const Ref<ClanPage>& root);
