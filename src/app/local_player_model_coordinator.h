// The session without a server: the player's record is saved on this device.
#pragma once

#include "app/player_model_coordinator.h"

// Player records by number, in the local store.
class DemoPlayerModelProvider {
 public:
  DemoPlayerModelProvider(Preferences& store, const MetaRuleset& rules) : store(store), rules(rules) {}

  // Creates one at the first call. An unreadable record is set aside, and a new one created.
  Player GetPlayerModel(int playerId);
  bool SavePlayer(int playerId, const Player& player);  // if it fails, the last good record remains

 private:
  Player NewPlayer() const;
  Preferences& store;
  const MetaRuleset& rules;
};

class LocalPlayerModelCoordinator final : public PlayerModelCoordinator {
 public:
  int playerId = 0;

  void LoadPlayer();   // when the rules are loaded
  void AddAllCards();  // with enough copies for all their levels

 private:
  void Keep();
  std::shared_ptr<const Player> kept;
};
