// One of the player's cards in the decks and lists of the menu: a tile of the kit, filled from the player's record.
// What a tap does depends on where it is.
#pragma once

#include "app/parts/ui_draggable.h"
#include "engine/ui/canvas.h"
#include "ui/kit/cards.h"

class DeckBuildingCardUI final : public Widget, public IPressable, public IDraggable {
 public:
  enum class DisplayLocation { Library, Deck, Unfound, TierUI };

  int cardId = 0;  // 0: none. An empty slot of a deck can be seen, and filled
  int slotIndex = -1;
  DisplayLocation displayLocation = DisplayLocation::Library;

  void RefreshUI(int newId);
  bool awaited = false;  // on its way here: not to be seen yet
  void ShowCard() { look->alpha = cardId && !awaited ? 1 : 0; }
  void HideCard() { look->alpha = 0; }  // it keeps its place
  void Bounce();
  bool Hidden() const { return look->alpha == 0; }
  // The first of those that are not there yet shows its face and the time left. True in its last hour, when it wants to
  // be asked each second.
  bool DoComingSoonUpdate();
  bool ComesSoon() const;
  void OnCardPress();

  Ref<kit::CardTile> tile;
  Ref<Fade> look;

 private:
  void WhenCreated() override;
  // Held for a moment it can be carried into the deck; before that a drag moves the page.
  void Pressed(const Touch& touch) override;
  void Released(const Touch&) override { lifting.Kill(); }
  bool WantsDrag(const Touch& touch) override;
  void DragBegan(const Touch& touch) override;
  void Dragged(const Touch& touch) override;
  void DragEnded(const Touch& touch) override;
  Tween lifting;
  Ref<UIDraggable> carried;  // its copy

  void SetCardBackVisible(bool visible);
  void ShowEmptySlot(bool shown);
  Ref<Image> cardBack, well;  // once they are needed
};

// Still to be drawn: RefreshUI.
Ref<DeckBuildingCardUI> BuildCollectionCard(Site at, const Placement& placement, int cardId,
                                            DeckBuildingCardUI::DisplayLocation location, int slotIndex = -1);
