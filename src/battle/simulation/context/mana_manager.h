// Both players' mana, in thousandths. It grows every frame up to a limit, faster while the player has a mana tower, and
// is part of the state hash. Pending costs and mana boosts are only for display.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class ManaManager final : public ILockstepFrameHandler, public IHashContributor {
 public:
  explicit ManaManager(GameSimulationContext& context);

  int64_t currentPlayerMilliMana(int playerIndex) const { return players.at(playerIndex).milliMana; }
  int64_t playerMana(int playerIndex) const { return currentPlayerMilliMana(playerIndex) / 1000; }  // whole mana
  float GetPlayerManaFloat(int playerIndex) const;

  // These return false and change nothing if the player does not exist or cannot afford the cost.
  bool SpendMana(int playerIndex, int manaAmount);
  bool AddMana(int playerIndex, int manaAmount);
  bool AddMilliMana(int playerIndex, int64_t milliManaAmount);

  void ManaTowerAdded(int playerIndex) { ++players.at(playerIndex).activeManaTowers; }
  void ManaTowerRemoved(int playerIndex) { --players.at(playerIndex).activeManaTowers; }
  int GetActiveManaTowerCount(int playerIndex) const { return players.at(playerIndex).activeManaTowers; }

  // Mana for actions that have been sent but not executed yet.
  void RecordPendingSpentMana(int playerIndex, int manaAmount, int actionId);
  void ActionExecuted(int playerIndex, int actionId);
  void ClearPendingSpentMana();
  int64_t playerSpentMana(int playerIndex) const { return players.at(playerIndex).pendingMilliMana / 1000; }
  float GetPlayerSpentManaFloat(int playerIndex) const;

  // The positions where a player gained mana. They are cleared in the next frame after ClearPendingManaBoosts.
  void AddManaBoost(int playerIndex, Vector2Fixed position) { players.at(playerIndex).boosts.push_back(position); }
  bool ManaBoostsArePending() const;
  const std::vector<Vector2Fixed>& GetPendingManaBoosts(int playerIndex) const {
    return players.at(playerIndex).boosts;
  }
  void ClearPendingManaBoosts() { clearPendingManaBoosts = true; }

  void FrameBegin() override;
  void FrameEnd() override {}
  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  struct PlayerMana {
    int64_t milliMana = 0;
    int activeManaTowers = 0;
    int64_t pendingMilliMana = 0;
    std::map<int, int> pendingActions;  // action id -> mana
    std::vector<Vector2Fixed> boosts;
  };

  int64_t milliManaPerFrame;
  int64_t manaTowerMilliManaPerFrame;
  std::array<PlayerMana, 2> players;
  bool clearPendingManaBoosts = false;
};

}  // namespace battle
