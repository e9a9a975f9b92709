// The menu: five pages side by side, the header and the footer over them, and the popups that all of them open. Its
// screens reach one another through the interfaces in app/screens.h.
#pragma once

#include "app/game_ui.h"
#include "ui/kit/page.h"

class BattleScreenUI;
class DeckBuildingUI;
class HeaderStatAnimationUI;
class InfoPanelUI;

class MainMenuUI final : public Widget, public IGameUI, public IMainMenu {
 public:
  Ref<kit::Menu> menu;
  Ref<HeaderStatAnimationUI> headerUI;
  Ref<BattleScreenUI> battleScreen;
  Ref<DeckBuildingUI> deckBuilder;
  Ref<InfoPanelUI> infoPanel;

  void InitializeGameUI(battle::ICommandForwarder&, Ref<Camera>, battle::GameSimulationContext&) override {}
  Routine InitializeMenuUI(Ref<PlayerModelCoordinator> coordinator) override;

  void ScrollToPage(kit::Tab page) override;
  void OnMenuSceneActivated(bool isFirstActivation) override;
  void SetShown(bool shown) override;
  void RefreshUIs() override;
  void RefreshHeaderStats() override;
  void RefreshPillState() override;
  void RefreshCalloutState() override {}  // nothing calls the player to pages that are still to come
  void RefreshSpecialChallengeCallout() override {}
  void ShowLevelUpUI() override;
  void AddHeaderStats(const HeaderStats& added, std::function<void()> ended) override;
  void SetScrollLock(bool isLocked, int handlerId) override;
  void ShowFloatingText(const std::string& text, Color color) override;

 private:
  void EachFrame() override;
  void BuildPage(kit::Tab page);
  void AllIsBuilt();
  Routine PrepareCards();
  void OnCanvasScrollComplete(int page);
  bool RefusedForFriendlyBattle();
  void AskWhetherToClose();
  std::array<bool, 5> built{};
  bool complete = false;
  kit::Tab lastPage = kit::Tab::Battle;  // that came to rest
};

Ref<IGameUI> BuildMainMenu(Site scene);
