// Replaces the battle screen: it gives access to the player's commands, and records how the battle ends.
#pragma once

#include "app/game_ui.h"
#include "battle/session/command_forwarders.h"

class TestScreen final : public Component, public IGameplayUI {
 public:
  battle::ICommandForwarder* forwarder = nullptr;  // null while no battle is shown
  bool gatesOpened = false, ended = false, won = false;
  std::string emotes;

  void InitializeGameUI(battle::ICommandForwarder& commands, Ref<Camera>, battle::GameSimulationContext&) override {
    forwarder = &commands, gatesOpened = ended = false;
  }
  void OnContextRemoved() override { forwarder = nullptr; }
  void RemoveGameGates() override { gatesOpened = true; }
  void ShowEmote(bool own, int emote) override { emotes += (own ? "own" : "their") + std::to_string(emote) + " "; }
  void EndGame(battle::GameSimulationContext&, bool hasWon, double, const PlayerBattleRewardPayload&) override {
    ended = true, won = hasWon;
  }
};

inline Ref<IGameplayUI> BuildTestScreen(Site at) { return at.AddComponent<TestScreen>(); }
