// How a player acts in a battle, whether from the battle screen or as a bot. A forwarder turns the call into an action
// that is due some frames later, and sends it off. The caller must check whether the player can afford it; the battle
// decides the outcome.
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

// Collects what both players of an offline battle do, until the turn ends.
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

// Builds the actions; its children know the way. Does nothing while no battle runs.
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
  int actionId;  // goes up by two, so its parity names the player
};

class LocalCommandForwarder final : public CommandForwarder {
 public:
  LocalCommandForwarder(GameSimulationContext& context, int playerIndex, MergedCommandQueue& mergedQueue)
      : CommandForwarder(context, playerIndex), mergedQueue(mergedQueue) {}

 private:
  void HandOver(const GameAction& action) override { mergedQueue.AddPlayerCommand(action); }
  MergedCommandQueue& mergedQueue;
};

// By the context's messenger to the relay, from which the action comes back to both players.
class RelayCommandForwarder final : public CommandForwarder {
 public:
  using CommandForwarder::CommandForwarder;

 private:
  void HandOver(const GameAction& action) override;
};

// Removes from a command, whether from the relay or a log, any cards that its player does not have. Playing one is an
// error that would end the battle in a draw: a way out for a peer who is losing. All who run the same commands do this.
void DropForeignCards(ComboCommand& command, const GameSimulationContext& context);

// For viewers, who only watch.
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

// For battles without a network.
class SideBySideNetworkMessenger : public INetworkMessenger {
 public:
  int localPlayerIndex() const override { return 0; }
  void AskPlayersToConfirmCommand(int, const std::shared_ptr<LockstepCommand>&) override {}
  void NotifyPlayersOfConfirmation(int) override {}
  void SendEmoteMessage(int, int) override {}
};

}  // namespace battle
