/*
 * Refills both players' mana at the start of each frame and books what they spend or gain in
 * between. Whole mana is multiplied by 1000 on entry, so the balance can hold the small gains of a
 * single frame. Pending costs are a separate ledger, keyed by action id, that never changes the
 * balance.
 */
#include "battle/simulation/context/mana_manager.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

bool Exists(int playerIndex) { return playerIndex >= 0 && playerIndex < GameConstants::playerCount; }

// Multiplies before dividing to keep precision: 350 per second with 50 ms frames gives 17, while
// dividing first would give 0.
int64_t PerFrame(int64_t perSecond) { return perSecond * GameConstants::GameFrameTurnLength / 1000; }

int64_t Capped(int64_t milliMana) { return Min(GameConstants::maximumMilliMana, milliMana); }

}  // namespace

ManaManager::ManaManager(GameSimulationContext& context)
    : milliManaPerFrame(PerFrame(context.ruleset->MatchRuleset.MilliManaPerSecond)),
      manaTowerMilliManaPerFrame(PerFrame(context.ruleset->MatchRuleset.ManaTowerMillimanaPerSecond)) {
  for (PlayerMana& player : players) player.milliMana = context.ruleset->MatchRuleset.StartingMillimana;
  context.lockstepSimulation->AddFrameHandler(this);
  context.lockstepSimulation->AddHashContributor(this);
}

float ManaManager::GetPlayerManaFloat(int playerIndex) const {
  return static_cast<float>(currentPlayerMilliMana(playerIndex)) / 1000;
}

// An exact balance is enough: a cost of 4 needs 4000 and may leave 0, while 3999 is refused.
bool ManaManager::SpendMana(int playerIndex, int manaAmount) {
  const int64_t cost = int64_t{manaAmount} * 1000;
  if (!Exists(playerIndex) || players[playerIndex].milliMana < cost) return false;
  players[playerIndex].milliMana -= cost;
  return true;
}

bool ManaManager::AddMana(int playerIndex, int manaAmount) {
  return AddMilliMana(playerIndex, int64_t{manaAmount} * 1000);
}

// Returns true even if the cap cuts off part of the amount.
bool ManaManager::AddMilliMana(int playerIndex, int64_t milliManaAmount) {
  if (!Exists(playerIndex)) return false;
  players[playerIndex].milliMana = Capped(players[playerIndex].milliMana + milliManaAmount);
  return true;
}

void ManaManager::RecordPendingSpentMana(int playerIndex, int manaAmount, int actionId) {
  if (!Exists(playerIndex)) return;
  PlayerMana& player = players[playerIndex];
  // A repeated action id is not inserted again, so its cost counts once and the total stays equal
  // to the sum of the map.
  if (player.pendingActions.emplace(actionId, manaAmount).second) player.pendingMilliMana += int64_t{manaAmount} * 1000;
}

void ManaManager::ActionExecuted(int playerIndex, int actionId) {
  PlayerMana& player = players.at(playerIndex);
  const auto action = player.pendingActions.find(actionId);
  // An id that was never recorded, or was cleared meanwhile, is ignored.
  if (action == player.pendingActions.end()) return;
  player.pendingMilliMana -= int64_t{action->second} * 1000;
  player.pendingActions.erase(action);
}

void ManaManager::ClearPendingSpentMana() {
  for (PlayerMana& player : players) {
    player.pendingMilliMana = 0;
    player.pendingActions.clear();
  }
}

float ManaManager::GetPlayerSpentManaFloat(int playerIndex) const {
  return static_cast<float>(players.at(playerIndex).pendingMilliMana) / 1000;
}

bool ManaManager::ManaBoostsArePending() const { return !players[0].boosts.empty() || !players[1].boosts.empty(); }

void ManaManager::FrameBegin() {
  for (PlayerMana& player : players) {
    player.milliMana = Capped(player.milliMana + milliManaPerFrame);
    // Further towers add nothing: three give the same bonus as one.
    if (player.activeManaTowers >= 1) player.milliMana = Capped(player.milliMana + manaTowerMilliManaPerFrame);
    if (clearPendingManaBoosts) player.boosts.clear();
  }
  // Reset after the loop, so that the boosts of both players are cleared.
  clearPendingManaBoosts = false;
}

uint64_t ManaManager::ContributeToHash(uint64_t hashValue) {
  for (const PlayerMana& player : players)
    hashValue = FNVIncrementalHash::CalculateIncrementalHash(player.milliMana, hashValue);
  return hashValue;
}

}  // namespace battle
