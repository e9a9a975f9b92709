// One of the player's cards in the decks and lists of the menu: a tile of the kit, filled from the player's record.
// What a tap does depends on where it is.
#pragma once

#include "app/parts/ui_draggable.h"
#include "engine/ui/canvas.h"
#include "ui/kit/cards.h"

class DeckBuildingCardUI final : public Widget, public IPressable, public IDraggable {
 public:
  enum class DisplayLocation { Library, Deck, Unfound, TierUI };

  int cardId = 0;  // 0: an empty slot
  int slotIndex = -1;
  DisplayLocation displayLocation = DisplayLocation::Library;

  void RefreshUI(int newId);
  bool awaited = false;  // flying to this place, and hidden until it arrives
  void ShowCard() { fade->alpha = cardId && !awaited ? 1 : 0; }
  void HideCard() { fade->alpha = 0; }  // keeps its place in the layout
  void Bounce();
  bool Hidden() const { return fade->alpha == 0; }
  // For cards that have not been released yet. Only the next one shows its face and the time left. In its last hour
  // this returns true, and should be called each second.
  bool DoComingSoonUpdate();
  bool ComesSoon() const;
  void OnCardPress();

  Ref<kit::CardTile> tile;
  Ref<Fade> fade;

 private:
  void WhenCreated() override;
  // After being held for a moment, the card can be dragged into the deck. An earlier drag scrolls the page.
  void Pressed(const Touch& touch) override;
  void Released(const Touch&) override { lifting.Kill(); }
  bool WantsDrag(const Touch& touch) override;
  void DragBegan(const Touch& touch) override;
  void Dragged(const Touch& touch) override;
  void DragEnded(const Touch& touch) override;
  Tween lifting;
  Ref<UIDraggable> carried;  // the copy under the finger

  void SetCardBackVisible(bool visible);
  void ShowEmptySlot(bool shown);
  Ref<Image> cardBack, well;  // made when they are first needed
};

// Call RefreshUI to draw it.
Ref<DeckBuildingCardUI> BuildCollectionCard(Site at, const Placement& placement, int cardId,
                                            DeckBuildingCardUI::DisplayLocation location, int slotIndex = -1);
