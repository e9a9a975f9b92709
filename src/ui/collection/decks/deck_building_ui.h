// The deck page: three decks, each with eight spells and four troops, and all cards that can go into them.
#pragma once

#include "app/parts/popup_handler.h"
#include "core/only_one.h"
#include "ui/collection/decks/deck_building_card_tab_ui.h"
#include "ui/kit/page.h"

class DeckBuildingUI final : public Widget, public OnlyOne<DeckBuildingUI> {
 public:
  void Initialize();
  void RefreshUI();
  void ResetUI();  // also returns to the first tab

  void ShowCardScreen();
  void ShowUnitScreen();
  void SelectDeck(int deckIndex);
  CardSorting currentSort = CardSorting::Cost;
  void ToggleSort();
  void SortCards();
  void FightTrainer();
  void OpenDustInfoUI();
  void OpenUniversalInfoUI();

  void OnLibraryPress(DeckBuildingCardUI& card);
  void OnDeckPress(DeckBuildingCardUI& card, int slotIndex);
  void OnUseButtonPress(int cardId);  // from the card's sheet: the player then chooses a slot
  bool WaitsForSlot() const { return Shown().usePressed; }
  Ref<UIDraggable> PickUp(DeckBuildingCardUI& card) { return Shown().PickUp(card); }
  void AdjustScrollToComingSoon() { Shown().AdjustScrollToComingSoon(); }

  // Made by the layout.
  Ref<ScrollView> scroll;
  Ref<kit::Tabs> tabs;
  Ref<DeckBuildingCardTabUI> spellTabUI, warriorTabUI;
  std::vector<Ref<kit::PushButton>> deckSelectionButton;
  Ref<Image> deckSelectionHighlight;
  Ref<Label> averageMana;
  Ref<Rect> flights;  // covers the page, for cards that fly or are dragged

 private:
  DeckBuildingCardTabUI& Shown() const { return tabs->here ? *warriorTabUI : *spellTabUI; }
  DeckBuildingCardTabUI& TabOf(int cardId) const;
  void ShowTab(int tab);
  void HighlightDeck(int deckIndex, bool animate);
  void ExplainCrafting(const std::string& title, const std::string& token, const std::string& text);
  int shownDeck = -1;
  Tween highlighting;
};

Ref<DeckBuildingUI> BuildDeckPage(Site page);
