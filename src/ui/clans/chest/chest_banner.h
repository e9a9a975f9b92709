// The clan's chest in its hall: how full it is, and how long it still fills. Ready, it is opened here. It stands there
// by itself while there is something to do for it, and the player puts it away or takes it out as he likes.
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
  Ref<UIScaler> hops;  // the chest, when it is ready

  void Toggle() { wanted = !shown, Refresh(); }
  float Room() const;  // that the hall leaves it now

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Refresh();
  std::optional<bool> wanted;  // by the player
  bool shown = false;
  double nextSecond = 0, asksAgain = 0;
  Tween unfolding;
};
Ref<ChestBanner> BuildChestBanner(Site at, float down, const Ref<ClanPage>& root);
