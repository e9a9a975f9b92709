// Recent battles: the player's own, and notable ones of others. They can be watched, and shared with the clan.
#pragma once

#include <functional>

#include "ui/kit/popup.h"

struct ReplayPlace {
  enum Tab { Featured, Mine };
  std::optional<Tab> tab = {};  // none: one that has battles
  int row = 0;
};

// `watches`: the scroll position when a replay was started, to return there.
Ref<kit::Popup> BuildReplayBrowser(Site at, const ReplayPlace& place, std::function<void(const ReplayPlace&)> watches);
