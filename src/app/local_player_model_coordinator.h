// The session without a server: the player's record is saved on this device.
#pragma once

#include "app/player_model_coordinator.h"

// Records of players by their number, in the local store.
class DemoPlayerModelProvider {
 public:
  DemoPlayerModelProvider(Preferences& store, const MetaRuleset& rules) : store(store), rules(rules) {}

  // A new one at the first call. What cannot be read is set aside, and begins anew.
  Player GetPlayerModel(int playerId);
  bool SavePlayer(int playerId, const Player& player);  // false, and the last good one stays, if the disk refuses

 private:
  Player NewPlayer() const;
  Preferences& store;
  const MetaRuleset& rules;
};

class LocalPlayerModelCoordinator final : public PlayerModelCoordinator {
 public:
  int playerId = 0;

  void LoadPlayer();   // once the rules are there
  void AddAllCards();  // and copies enough for each of their levels

 private:
  void Keep();
  std::shared_ptr<const Player> kept;
};
