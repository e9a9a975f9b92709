// Prepares a battle of any kind before its scene is loaded.
#pragma once

#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "battle/coordinators/replay_game_coordinator.h"
#include "battle/coordinators/trainer_game_coordinator.h"

// engine.Use<BattleSetup>()
class BattleSetup final : public Room, public IBattleSetup {
 public:
  explicit BattleSetup(Engine&) {}
  void SetupTrainerFight(const PlayerProfile& player, int trainerIndex) override {
    TrainerGameCoordinator::SetupTrainerFight(player, trainerIndex);
  }
  void SetupTutorialFight(const PlayerProfile& player, int tutorialIndex) override {
    TrainerGameCoordinator::SetupTutorialFight(player, tutorialIndex);
  }
  void SetupReplay(const BattleLog& log, int viewpointPlayerIndex) override {
    ReplayGameCoordinator::SetupReplay(log, viewpointPlayerIndex);
  }
  void RelayTokenReceived(const BattleTokenPayload& token) override {
    BattleRelayGameCoordinator::RelayTokenReceived(token);
  }
  const std::array<PlayerProfile, 2>& PlayerProfiles() const override {
    return TrainerGameCoordinator::PlayerProfiles();
  }
};

// The layout of a battle's scene: the coordinator, and the loader of the kingdoms.
template <class Coordinator>
void BuildBattleScene(Site scene) {
  const Ref<Coordinator> battle = scene.AddComponent<Coordinator>();
  battle->kingdomLoader = scene.AddComponent<KingdomLoader>();
}
