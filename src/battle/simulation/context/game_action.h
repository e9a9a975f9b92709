// A player's action, and the commands that carry actions. The field names are also the keys in battle logs.
#pragma once

#include <memory>
#include <vector>

#include "core/field.h"
#include "lockstep/simulation/simulation_context.h"
#include "shared_data/rules/enums.h"

namespace battle {

using namespace lockstep;

struct GameAction {
  int playerId = 0;
  int64_t actionPositionX = 0;  // position on the field, in thousandths
  int64_t actionPositionY = 0;
  int targetSimulationFrame = 0;  // the action runs at the end of this frame
  int actionId = 0;               // even for player 0, odd for player 1
  ActionType actionType = {};
  int actionNumber = 0;  // a card id, or the index of an emote

  static constexpr auto Fields = std::tuple{Field("playerId", &GameAction::playerId),
                                            Field("actionPositionX", &GameAction::actionPositionX),
                                            Field("actionPositionY", &GameAction::actionPositionY),
                                            Field("targetSimulationFrame", &GameAction::targetSimulationFrame),
                                            Field("actionId", &GameAction::actionId),
                                            Field("actionType", &GameAction::actionType),
                                            Field("actionNumber", &GameAction::actionNumber)};
};

// Everything that happens in one turn: the actions of both players.
class ComboCommand final : public LockstepCommand {
 public:
  std::vector<GameAction> gameActions;
  void Process(SimulationContext& simulationContext) override;
};

// These two are only sent, never processed: an action on its way to the relay, and the state hash of a turn.
class PlayerActionCommand final : public LockstepCommand {
 public:
  GameAction gameAction;
  void Process(SimulationContext&) override {}
};

class HashValueCommand final : public LockstepCommand {
 public:
  void Process(SimulationContext&) override {}
};

// How a battle ended.
struct CompletionInfo {
  BattleCompletedReason completedReason = {};
  WinningPlayer winner = {};
  std::vector<int> playerDestructionPoints;
  std::vector<bool> playerUsedRune;
};

}  // namespace battle
