/*
 * Fills a log during a battle, with AddActions for the turns and Complete at the end, and plays it
 * back through ActionsOf with a position that the caller keeps.
 */
#include "battle/session/battle_log.h"

#include <algorithm>

#include "battle/simulation/context/game_constants.h"
#include "shared_data/json.h"

namespace battle {

std::string BattleHeader::ToString() const { return WriteJson(*this); }
std::string BattleLog::ToString() const { return WriteJson(*this); }

bool BattleLog::IsPlayable() const {
  return std::all_of(header.players.begin(), header.players.end(), [](const PlayerProfile& player) {
    return player.ActiveDeck.SpellCards.size() >= GameConstants::cardsInHand;
  });
}

// Each call returns at most one entry: with entries for turns 3, 7 and 5, turn 7 returns the
// second and turn 8 the third, because 5 <= 8.
std::vector<GameAction> BattleLog::ActionsOf(int turn, size_t& next) const {
  const bool acts = next < lockstepFrameActions.size() && lockstepFrameActions[next].lockstepFrameNumber <= turn;
  return acts ? lockstepFrameActions[next++].frameActions : std::vector<GameAction>();
}

void BattleLog::AddActions(int turn, const std::vector<GameAction>& actions) {
  if (!actions.empty()) lockstepFrameActions.push_back({turn, actions});
}

void BattleLog::Complete(int64_t simulationFrame, const CompletionInfo& result) {
  lastSimulationFrame = simulationFrame;
  header.completionReason = result.completedReason;
  header.winningPlayer = result.winner;
  header.playerDestructionPoints = Empty;
  header.playerUsedRune = Empty;
  for (size_t player = 0; player < 2; ++player) {
    header.playerDestructionPoints[player] = result.playerDestructionPoints.at(player);
    header.playerUsedRune[player] = result.playerUsedRune.at(player);
  }
}

uint64_t MatchIdentity::ContributeToHash(uint64_t hashValue) {
  // The cast matters where char is signed: byte 0xE9 would be -23 there, not 233, and the hash
  // could differ between platforms.
  for (const char c : text)
    hashValue = FNVIncrementalHash::CalculateIncrementalHash(static_cast<uint8_t>(c), hashValue);
  return hashValue;
}

}  // namespace battle
