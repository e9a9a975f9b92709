// The session without a server: the record is kept on this device, and changed here by its own rules.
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

  void SetPlayerName(const std::string& newName, NameAnswered answered) override;
  void SwapCardForCard(int newCardId, int cardIndex) override;
  void SwapTroop(int troopCardId, int troopIndex) override;
  void SwitchDeck(int newDeckIndex) override;
  void AddAllCards() override;
  void LevelUpCard(int cardId, bool useGems) override;
  void SetPlayerKingdom(int kingdomId) override;

  void LoadPlayer();  // once the rules are there

 private:
  // Changes a copy: the former record stays as it was.
  template <class Change>
  void ChangePlayer(Change change, double refreshAfter = 0);
  void Keep(const Player& changedPlayer);
};
