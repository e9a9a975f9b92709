// The opponent in the two tutorial battles. First it does what the tutorial requests, then it follows a plan that
// beginners can beat. Its buildings start with reduced health.
#pragma once

#include <deque>
#include <vector>

#include "battle/session/bots/bot.h"
#include "core/event.h"

namespace battle {

class TutorialBot final : public BotBase {
 public:
  using NextActionType = BotBase::NextActionType;
  static constexpr int delayUntilFirstAction = 180;  // in frames

  // Also gives both players the hands that the lessons require.
  TutorialBot(GameSimulationContext& context, ICommandForwarder& commandForwarder, int tutorialIndex,
              core::Random rng = core::Random());

  // One-shot actions run one after the other, before the plan continues. They also run while the plan is paused.
  void AddOneShotAction(NextActionType type, int index, Vector2Fixed position, int milliseconds);
  bool pauseTutorialAI = true;

 private:
  struct PlannedAction {
    int milliseconds;  // delay after the previous action
    NextActionType type;
    int index = 0;  // index of a troop or card
    Vector2Fixed position = {};
  };
  void ThinkFrame() override;
  void AdjustDecksAndRules();
  void ApplyDamage();
  void Run(const PlannedAction& action);
  void Halve(Unit& unit);

  const int tutorialIndex;
  std::vector<PlannedAction> plan;  // repeated endlessly
  size_t planned = 0;
  std::deque<PlannedAction> oneShots;
  int64_t nextActionMilliseconds = 0;
  bool appliedDamage = false;
  core::Subscription spawning;
};

}  // namespace battle
