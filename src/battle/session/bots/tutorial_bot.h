// The opponent in the two tutorial battles. It does what the tutorial asks for, and later follows a plan that a
// beginner can beat. Its buildings are weak from the start.
#pragma once

#include <deque>
#include <vector>

#include "battle/session/bots/bot.h"
#include "core/event.h"

namespace battle {

class TutorialBot final : public BotBase {
 public:
  using NextActionType = BotBase::NextActionType;
  static constexpr int delayUntilFirstAction = 180;  // frames

  // Gives both players the hands that the lessons require.
  TutorialBot(GameSimulationContext& context, ICommandForwarder& commandForwarder, int tutorialIndex,
              core::Random rng = core::Random());

  // Comes before the plan, also while that is paused; each after the one before it.
  void AddOneShotAction(NextActionType type, int index, Vector2Fixed position, int milliseconds);
  bool pauseTutorialAI = true;

 private:
  struct PlannedAction {
    int milliseconds;  // after the one before it
    NextActionType type;
    int index = 0;  // of a troop or card
    Vector2Fixed position = {};
  };
  void ThinkFrame() override;
  void AdjustDecksAndRules();
  void ApplyDamage();
  void Run(const PlannedAction& action);
  void Halve(Unit& unit);

  const int tutorialIndex;
  std::vector<PlannedAction> plan;  // over and over
  size_t planned = 0;
  std::deque<PlannedAction> oneShots;
  int64_t nextActionMilliseconds = 0;
  bool appliedDamage = false;
  core::Subscription spawning;
};

}  // namespace battle
