// A minimal battle screen: cards are buttons, mana is a number, and a tap on the lane plays the selected card. It does
// not need a session, and covers almost nothing.
#pragma once

#include <array>

#include "app/game_ui.h"
#include "battle/simulation/context/game_constants.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"

class MockGameplayUI final : public Widget, public IGameplayUI {
 public:
  void InitializeGameUI(battle::ICommandForwarder& forwarder, Ref<Camera> camera,
                        battle::GameSimulationContext& context) override;
  void UpdateManaUI() override;

  void UnitClicked(int unitIndex);
  void CardClicked(int cardIndex);  // a second click deselects it
  void PlayfieldClicked(Vec2 screen);
  void RestartGameClick();

  // Set by the layout.
  struct CardButton {
    Ref<Button> button;
    Ref<Image> picture;
    Ref<Label> cost;
  };
  std::array<CardButton, battle::GameConstants::unitsInDeck> units;
  std::array<CardButton, battle::GameConstants::cardsInHand> cards;
  Ref<Label> manaText;
  Ref<Image> manaBar;
  Ref<Button> errorPanel;  // shows why the battle was aborted, or who has won; a tap continues
  Ref<Label> errorText;

 private:
  void EachFrame() override;
  void ShowCards();
  float Mana() const;  // minus the cost of cards that are played but not yet executed
  void ShowEnd(const std::string& text);

  battle::GameSimulationContext* context = nullptr;
  battle::ICommandForwarder* commandForwarder = nullptr;
  Ref<Camera> gameCamera;
  int currentSelectedCard = -1;
};

Ref<IGameplayUI> BuildMockGameplayUI(Site scene);
