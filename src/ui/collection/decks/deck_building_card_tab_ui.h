// One half of the deck page, spells or troops: the slots of the selected deck, and below them the library, universal
// cards, and cards that the player has not found yet.
//
// To change a card, tap one in the library, then "Use", then the one to replace; or hold it and drag it there. It flies
// into place while the request is sent; the next record then redraws everything.
#pragma once

#include "engine/ui/scroll_view.h"
#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"
#include "ui/collection/cards/deck_building_card_ui.h"
#include "ui/kit/popup.h"

enum class CardSorting { Cost, Rarity, Tier };

const Deck& ChosenDeck();  // of the player; an empty one if the record has none
int CardsThatCanGrow(CardType type);

class DeckBuildingCardTabUI final : public Widget {
 public:
  CardType tabCardType = CardType::Spell;

  void RefreshUI();
  void SortCards(CardSorting sorting);
  void AnimateDeckChange();
  void AnimateCardSortChange();
  std::string CardCountText() const;  // "found/all"

  void OnLibraryPress(DeckBuildingCardUI& card);
  void OnDeckPress(DeckBuildingCardUI& card, int slotIndex);
  void OnUseButtonPress(int cardId);
  Ref<UIDraggable> PickUp(DeckBuildingCardUI& card);  // returns the copy that follows the finger
  void OpenCardInfoWithId(int cardId);
  void DeSelectEverything();
  void AdjustScrollToComingSoon();

  int selectedCard = 0;     // in the library; 0: none
  bool usePressed = false;  // waiting for the player to choose a slot

  using Cards = std::vector<Ref<DeckBuildingCardUI>>;
  Cards deckCards, libraryCards, notFoundCards, comingSoonCards;
  static Ref<DeckBuildingCardUI> CardIn(const Cards& cards, int cardId);  // none if it is not there

  // Made by the layout.
  struct Section {
    Ref<Rect> heading;
    Ref<Grid> grid;
  };
  Ref<Grid> deckContainer;
  Section library, notFound, comingSoon;
  Ref<Rect> dust;
  Ref<Label> dustAmt;
  Ref<kit::PushButton> sortingButton;
  Ref<Rect> universalHeading, universalRow;
  struct UniversalCard {
    Ref<Image> picture;
    Ref<Label> count;
  };
  std::vector<UniversalCard> universalCardUIs;  // by rarity
  struct Bubble {                               // below the chosen card
    Ref<Rect> rect, point;
    Ref<kit::PushButton> info, use;
  } cardSelectionUI;
  struct Prompt {  // in place of the library, while the player chooses a slot
    Ref<Rect> rect;
    Ref<DeckBuildingCardUI> card;
    Ref<kit::PushButton> cancel;
  } prompt;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void SetSelectedCard(DeckBuildingCardUI& card);
  void ShowLists(bool shown);
  Cards TakeTiles();
  void SortIntoLists();
  void UpdateComingSoon();
  void TrySwapCard(int slotIndex);
  void FlyToSlot(DeckBuildingCardUI& slot, Vec2 fromScreen);
  void OfferSlots();
  void PointOut(Vec2 screen);
  void PutDown(Vec2 screen);
  Ref<kit::CardTile> LiftOut(int cardId);
  Ref<DeckBuildingCardUI> SlotAt(Vec2 screen) const;
  void AnimateCardChange(const Cards& cards, Tween& running);
  void ScrollTo(float top, double seconds);
  void BringIntoView(const Rect& part);

  Ref<UIDraggable> carried;
  double nextComingSoonUpdate = 0;
  Tween parting, scrolling, deckIntro, sortIntro;
};

Ref<DeckBuildingCardTabUI> BuildCardTab(Site page, CardType type);
