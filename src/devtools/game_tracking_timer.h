// Records when a battle last took a step, sent a turn, and confirmed one. It wraps the battle's frame loop and its
// connection to the other player, and forwards everything unchanged.
#pragma once

#include "engine/time/clock.h"
#include "lockstep/simulation/simulation_context.h"
#include "lockstep/simulation/wrapped_simulation.h"

class GameTrackingTimer final : public lockstep::WrappedSimulation, public lockstep::INetworkMessenger {
 public:
  explicit GameTrackingTimer(lockstep::SimulationContext& context)
      : WrappedSimulation(*context.lockstepSimulation), wrappedMessenger(*context.networkMessenger) {
    context.lockstepSimulation = this;
    context.networkMessenger = this;
  }

  // Seconds since the start of the program; 0 if it has not happened yet.
  double lastSimulateTimestamp = 0, lastLockstepTimestamp = 0, lastConfirmTimestamp = 0;

  void SimulateOneFrame() override {
    lastSimulateTimestamp = SecondsSinceStart();
    WrappedSimulation::SimulateOneFrame();
  }

  int localPlayerIndex() const override { return wrappedMessenger.localPlayerIndex(); }
  void SendGamePreparedMessage() override { wrappedMessenger.SendGamePreparedMessage(); }
  void AskPlayersToConfirmCommand(int turn, const std::shared_ptr<lockstep::LockstepCommand>& command) override {
    lastLockstepTimestamp = SecondsSinceStart();
    wrappedMessenger.AskPlayersToConfirmCommand(turn, command);
  }
  void NotifyPlayersOfConfirmation(int turn) override {
    lastConfirmTimestamp = SecondsSinceStart();
    wrappedMessenger.NotifyPlayersOfConfirmation(turn);
  }
  void SendEmoteMessage(int turn, int emoteID) override { wrappedMessenger.SendEmoteMessage(turn, emoteID); }

 private:
  lockstep::INetworkMessenger& wrappedMessenger;
};
