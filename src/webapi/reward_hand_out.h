// Hands out a reward: currencies fly into the menu's header, then cards and chests are revealed. Only for this room.
#pragma once

#include <memory>

#include "engine/object/ref.h"
#include "webapi/reward_payloads.h"

class ISpecialOfferUI;

struct HandOut {
  bool always = false;            // also when the reward is empty
  bool tutorialMayBlock = false;  // in a tutorial, clicks stay blocked at the end
  Ref<ISpecialOfferUI> offerSource = {};
};
void HandOutReward(std::shared_ptr<const GenericRewardPayload> reward, const HandOut& how = {});
