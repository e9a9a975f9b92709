// The home page: the player's kingdom, his chests, and the button that leads into battle.
#pragma once

#include "app/screens.h"
#include "ui/menu/home_table.h"

class BattleScreenUI final : public Widget, public IBattleScreenUI {
 public:
  void Initialize() override;
  void RefreshUI() override;
  void OpenLeaderboard() override {}
  void OpenProfile(const PlayerProfile& profile) override { Tell(&IPlayerProfileUI::Show, profile); }
  void ViewProfile(const std::string&) override {}
  void SetSupportNotification(bool) override {}

  void TryStartBattle();
  void ChangeKingdom(bool changeForward);
  void SetTableShown(bool shown);

  // Made by the layout.
  Ref<HomeTable> table;
  Ref<Label> kingdomName;
  Ref<kit::PushButton> battleButton;

 private:
  Routine DoStartBattle();
};

Ref<BattleScreenUI> BuildBattleScreen(Site page);
