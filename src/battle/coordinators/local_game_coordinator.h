// Two players on one device, each with their own screen and camera. No server is involved, not even for the rewards.
#pragma once

#include <optional>

#include "battle/coordinators/game_coordinator.h"
#include "battle/session/command_forwarders.h"

class IGameplayUI;

class LocalGameCoordinator final : public GameCoordinator {
 public:
  // Set by the scene's layout.
  struct Side {
    PlayerProfile profile;
    Ref<IGameplayUI> screen;
    Ref<Camera> camera;
  };
  std::array<Side, 2> sides;  // player 0 is red, player 1 blue
  std::string sceneName;      // the scene that replaces all others when the players leave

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
