#include "app/game_ui.h"
#include "engine/object/scenes.h"

// The main screens belong to the scene that is active when they are created, the menu's. They are created again after a
// restart.

IGameUI* UIFactory::FactoryMainMenuUI() {
  if (!menu) menu = engine.scenes.Active().Make(mainMenuUI);
  return menu.Get();
}

IGameplayUI* UIFactory::FactoryGameUI() {
  if (!battle && gameplayUI) battle = engine.scenes.Active().Make(gameplayUI);
  return battle.Get();
}

void UIFactory::FactoryTutorialUI() {
  if (!tutorial && tutorialUI) tutorial = engine.scenes.Active().Make(tutorialUI);
}
