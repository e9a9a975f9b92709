// What is offered when something is too dear:
//
//   kit::OpenPopup(engine, BuildGoldForGems, missing, gems, WhileAlive([this] { Buy(true); }));
#pragma once

#include "ui/kit/popup.h"

// The missing gold for gems. If there are not enough of these either, the next one opens over it.
Ref<kit::Popup> BuildGoldForGems(Site at, int missingGold, int gems, std::function<void()> confirmed);
Ref<kit::Popup> BuildNoGems(Site at);  // and where they are won
