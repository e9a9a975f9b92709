// Announces a goal that the player has reached, such as "10 victories", and its reward: a plate slides out from under
// the header, and gold and gems fly from there. They are not counted before that.
#pragma once

#include <vector>

#include "app/parts/scroll_locks.h"
#include "replies/reward_payloads.h"
#include "ui/menu/arrivals.h"
#include "ui/menu/header_stat_animation_ui.h"

class GoalsReached final : public Component {
 public:
  GoalsReached(Ref<HeaderStatAnimationUI> header, Ref<Arrivals> arrivals) : header(header), arrivals(arrivals) {}

 private:
  void WhenCreated() override;
  void EachFrameLate() override;  // late, since the rewards of a battle may have landed in this frame
  void Show(const AchievementReportPayload& goal);
  Ref<HeaderStatAnimationUI> header;
  Ref<Arrivals> arrivals;
  // `reached`: reported by the session. `waiting`: held back in the header, until the goal is shown.
  std::vector<AchievementReportPayload> reached, waiting;
  const int lock = ScrollLocks::NewHolder();  // no other greeting appears at the same time
};
