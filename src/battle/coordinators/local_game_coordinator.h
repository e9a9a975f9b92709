// Two players on one device, each with their own screen and camera. No server is involved, not even for the rewards.
#pragma once

#include <optional>

#include "battle/coordinators/game_coordinator.h"
#include "battle/session/command_forwarders.h"

class IGameplayUI;

class LocalGameCoordinator final : public GameCoordinator {
 public:
  // Handed over by the layout of the scene.
  struct Side {
    PlayerProfile profile;
    Ref<IGameplayUI> screen;
    Ref<Camera> camera;
  };
  std::array<Side, 2> sides;  // player 0 is red, player 1 blue
  std::string sceneName;      // takes the place of all scenes when they leave

  void StartBattle() override;
  void KingdomsLoaded() override;
  void LeaveBattle() override;

 private:
  std::vector<IGameplayUI*> Screens() const override;
  void OnBattleCompleted() override;

  SideBySideNetworkMessenger sideBySideNetworkManager;
  MergedCommandQueue queue;
  std::array<std::optional<LocalCommandForwarder>, 2> forwarders;
};
