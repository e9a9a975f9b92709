// A clan's shield, name, description and rules for joining. Founders fill in this form, and leaders change it later.
#pragma once

#include "ui/clans/find/choices.h"
#include "ui/kit/emblems.h"
#include "ui/kit/popup.h"
#include "webapi/clan_requests.h"

class ClanForm final : public Widget {
 public:
  kit::ClanEmblem emblem;
  Ref<Image> shield;
  Ref<kit::TextField> name, description;
  Ref<kit::Stepper> recruitment, tier, region, daysAway;
  Regions regions;

  NewClan Filled() const;
  void ShowEmblem(const kit::ClanEmblem& chosen);
};
// `clan`: the one to change, or null to found a new one.
Ref<ClanForm> AddClanForm(Site flow, const Clan* clan);

Ref<kit::Popup> BuildClanOptions(Site at);  // changes the player's own clan
// The form for a new clan, and a button that founds it and shows the price.
void AddClanFounding(Site flow);
