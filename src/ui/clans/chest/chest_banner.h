// The clan chest as a banner in the hall: its progress, the time left, and a button that opens it once it is ready. It
// is shown while there is something to do for it, unless the player has shown or hidden it themselves.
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
  float Room() const;  // the height that it takes up at the moment

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Refresh();
  std::optional<bool> wanted;  // what the player chose; empty: shown when useful
  bool shown = false;
  double nextSecond = 0, asksAgain = 0;
  Tween unfolding;
};
Ref<ChestBanner> BuildChestBanner(Site at, float down, const Ref<ClanPage>& root);
