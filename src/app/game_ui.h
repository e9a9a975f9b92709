// The three main screens, each created once per run: the menu, the battle screen and the tutorial. The program supplies
// their layouts (UIFactory); the rest of the client only knows these interfaces.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/only_one.h"
#include "engine/geometry/geometry.h"
#include "engine/object/engine.h"
#include "engine/time/routine.h"

struct PlayerBattleRewardPayload;
namespace battle {
class GameSimulationContext;
class ICommandForwarder;
}  // namespace battle

// Every main screen implements the functions it needs.
class IGameUI {
 public:
  virtual ~IGameUI() = default;
  virtual void InitializeGameUI(battle::ICommandForwarder&, Ref<Camera>, battle::GameSimulationContext&) {}
  virtual Routine InitializeMenuUI() { return Nothing(); }

 private:
  static Routine Nothing() { co_return; }
};

// The battle screen, as the shell and the coordinators use it.
class IGameplayUI : public IGameUI, public OnlyOne<IGameplayUI> {
 public:
  // Where a finger was put down on the lane, not on a card or a button. While it is there, the camera follows it.
  std::optional<Vec2> playfieldClick;

  virtual void ResetUI() {}           // after a battle
  virtual void OnContextRemoved() {}  // the displayed battle is gone, or the other player's side is shown
  virtual void StartGameGates() {}    // shows closed gates and a countdown, and then opens them
  virtual void RemoveGameGates() {}
  virtual void UpdateManaUI() {}
  virtual void ShowEmote(bool /*own*/, int /*emote*/) {}
  virtual void CastleDamaged(int /*playerId*/) {}
  virtual void ShowTrainerControls(bool /*shown*/) {}  // the exit button in battles against bots
  virtual void EndGame(battle::GameSimulationContext&, bool /*won*/, double /*seconds*/,
                       const PlayerBattleRewardPayload&) {}
};

// engine.Use<UIFactory>(): filled by the program before the client starts.
class UIFactory final : public Room {
 public:
  explicit UIFactory(Engine& engine) : engine(engine) {}

  Template<IGameUI> mainMenuUI;      // also an IMainMenu
  Template<IGameplayUI> gameplayUI;  // unset: this client shows no battles
  Template<Component> tutorialUI;    // unset: there is no tutorial

  IGameUI* FactoryMainMenuUI();  // its InitializeMenuUI must still be run
  IGameplayUI* FactoryGameUI();
  void FactoryTutorialUI();

 private:
  Engine& engine;
  Ref<IGameUI> menu;  // null until created
  Ref<IGameplayUI> battle;
  Ref<Component> tutorial;
};
