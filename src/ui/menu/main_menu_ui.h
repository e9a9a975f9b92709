// The menu: five pages side by side, the header and footer over them, and the popups that any of them can open.
#pragma once

#include "app/game_ui.h"
#include "app/screens.h"
#include "ui/kit/page.h"
#include "ui/menu/arrivals.h"

class BattleScreenUI;
class ChallengesUI;
class ChestPopupUI;
class ClanPage;
class DeckBuildingUI;
class HeaderStatAnimationUI;
class InfoPanelUI;
class ShopUI;
class SpecialOffers;

class MainMenuUI final : public Widget, public IGameUI, public IMainMenu {
 public:
  Ref<kit::Menu> menu;
  Ref<HeaderStatAnimationUI> headerUI;
  Ref<BattleScreenUI> battleScreen;
  Ref<DeckBuildingUI> deckBuilder;
  Ref<SpecialOffers> offers;  // none without a server
  Ref<ShopUI> shop;           // none without a server
  Ref<ChallengesUI> challenges;
  Ref<InfoPanelUI> infoPanel;
  Ref<ChestPopupUI> chestPopup;
  Ref<Arrivals> arrivals;
  Ref<ClanPage> clanPage;

  Routine InitializeMenuUI() override;

  void ScrollToPage(kit::Tab page) override;
  void DoAppNavigation(std::string_view location) override;
  void OnMenuSceneActivated(bool isFirstActivation) override;
  void SetShown(bool shown) override;
  void HandOut(const Gain& gain);

 private:
  void EachFrame() override;
  void BuildPage(kit::Tab page);
  void AllIsBuilt();
  Routine PrepareCards();
  void OnCanvasScrollComplete(int page);
  bool RefusedForFriendlyBattle();
  void AskWhetherToClose();
  void HoldMenu(bool held);
  void ShowWhatWaits();
  void AnnounceNewestCard();
  void BringHome();
  Routine CelebrateFirstCardOfTheDay();
  std::vector<Arrivals::Greeting> Greetings();  // greetings.cpp
  bool OffersGreet() const;
  bool TierIsNew() const;
  void ShowNewTier();
  int seenTier = 0;                     // the player knows of this one
  bool cardOfTheDayWaits = false;       // it has changed since the start
  Ref<Widget> tierRoad;                 // while it shows a change
  std::vector<Gain> gainsDuringBattle;  // during a battle
  std::array<bool, 5> built{};
  double startTime = 0;  // of this menu
  bool complete = false;
  bool arrivedEarly = false;             // before all pages were built
  kit::Tab lastPage = kit::Tab::Battle;  // the last one that a swipe has ended on
};

Ref<IGameUI> BuildMainMenu(Site scene);
