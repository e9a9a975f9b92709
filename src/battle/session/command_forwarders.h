// How players act in a battle, whether through the battle screen or as a bot. A forwarder turns each call into an
// action that is scheduled a few frames ahead, and sends it. The caller must check whether the player can afford it;
// the simulation decides the outcome.
#pragma once

#include <memory>
#include <utility>

#include "battle/simulation/context/game_action.h"
#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

namespace battle {

class ICommandForwarder {
 public:
  virtual ~ICommandForwarder() = default;
  virtual int commandPlayerId() const = 0;
  virtual void PlayerActionSpawnUnit(int unitIndex) = 0;
  virtual void PlayerActionPlayCard(int cardIndex, Vector2Fixed position) = 0;
  virtual void PlayerActionPlayRune() = 0;
};

// Collects the actions of both players in an offline battle until the turn ends.
class MergedCommandQueue final : public ICommandQueue {
 public:
  void AddPlayerCommand(const GameAction& action) { currentCommand->gameActions.push_back(action); }
  std::shared_ptr<ComboCommand> TakeCommand() {
    return std::exchange(currentCommand, std::make_shared<ComboCommand>());
  }
  std::shared_ptr<LockstepCommand> GetCommandForFrame(ILockstepSimulation&) override { return TakeCommand(); }

 private:
  std::shared_ptr<ComboCommand> currentCommand = std::make_shared<ComboCommand>();
};

// Creates the actions; subclasses send them. Does nothing while no battle is running.
class CommandForwarder : public ICommandForwarder {
 public:
  CommandForwarder(GameSimulationContext& context, int playerIndex)
      : gameSimulationContext(context), playerIndex(playerIndex), actionId(playerIndex) {}

  int commandPlayerId() const override { return playerIndex; }
  void PlayerActionSpawnUnit(int unitIndex) override;
  void PlayerActionPlayCard(int cardIndex, Vector2Fixed position) override;
  void PlayerActionPlayRune() override;

 protected:
  virtual void HandOver(const GameAction& action) = 0;
  GameSimulationContext& gameSimulationContext;

 private:
  void PlayCard(int cardId, Vector2Fixed position);
  void Send(ActionType type, int number, Vector2Fixed position, int manaCost);

  int playerIndex;
  int actionId;  // incremented by two, so that its parity identifies the player
};

class LocalCommandForwarder final : public CommandForwarder {
 public:
  LocalCommandForwarder(GameSimulationContext& context, int playerIndex, MergedCommandQueue& mergedQueue)
      : CommandForwarder(context, playerIndex), mergedQueue(mergedQueue) {}

 private:
  void HandOver(const GameAction& action) override { mergedQueue.AddPlayerCommand(action); }
  MergedCommandQueue& mergedQueue;
};

// Sends actions to the relay through the context's messenger. The relay sends them back to both players.
class RelayCommandForwarder final : public CommandForwarder {
 public:
  using CommandForwarder::CommandForwarder;

 private:
  void HandOver(const GameAction& action) override;
};

// Removes all cards that the player does not own from a command of the relay or a log. Playing such a card would raise
// an error and end the battle in a draw, which a losing player could exploit. Every client that runs the same commands
// does this.
void DropForeignCards(ComboCommand& command, const GameSimulationContext& context);

// For spectators.
class NullCommandForwarder final : public ICommandForwarder {
 public:
  explicit NullCommandForwarder(int playerIndex) : playerIndex(playerIndex) {}
  void ChangePlayerIndex(int newIndex) { playerIndex = newIndex; }

  int commandPlayerId() const override { return playerIndex; }
  void PlayerActionSpawnUnit(int) override {}
  void PlayerActionPlayCard(int, Vector2Fixed) override {}
  void PlayerActionPlayRune() override {}

 private:
  int playerIndex;
};

// For offline battles.
class SideBySideNetworkMessenger : public INetworkMessenger {
 public:
  int localPlayerIndex() const override { return 0; }
  void AskPlayersToConfirmCommand(int, const std::shared_ptr<LockstepCommand>&) override {}
  void NotifyPlayersOfConfirmation(int) override {}
  void SendEmoteMessage(int, int) override {}
};

}  // namespace battle
