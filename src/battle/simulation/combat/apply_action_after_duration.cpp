/*
 * Runs an action once after a delay in battle time. ScheduleAction registers a frame handler that
 * counts down at the beginning of its frames, and runs the action and removes itself at the end of
 * the frame in which the time is up.
 */
#include "battle/simulation/combat/apply_action_after_duration.h"

#include "battle/simulation/context/game_simulation_context.h"

namespace battle::ApplyActionAfterDuration {
namespace {

class DelayedAction final : public ILockstepFrameHandler {
 public:
  DelayedAction(ILockstepSimulation& simulation, int milliseconds, std::function<void()> action)
      : simulation(simulation), millisecondsTillAction(milliseconds), action(std::move(action)) {}
  void FrameBegin() override { millisecondsTillAction -= GameConstants::GameFrameTurnLength; }
  void FrameEnd() override {
    // A delay of 0 or less runs out at the first frame end that the handler sees.
    if (millisecondsTillAction >= 1) return;
    action();
    simulation.RemoveFrameHandler(this);
  }

 private:
  ILockstepSimulation& simulation;
  int millisecondsTillAction;
  std::function<void()> action;
};

}  // namespace

// Whatever the action refers to has to live until it runs, as there is no way here to cancel it.
void ScheduleAction(GameSimulationContext& context, int applyInMilliseconds, std::function<void()> action) {
  ILockstepSimulation& simulation = *context.lockstepSimulation;
  simulation.AddFrameHandler(context.Make<DelayedAction>(simulation, applyInMilliseconds, std::move(action)));
}

}  // namespace battle::ApplyActionAfterDuration
