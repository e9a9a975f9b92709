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
  void EachFrameLate() override;  // a battle may have been seen to its end in this very frame
  void Show(const AchievementReportPayload& goal);
  Ref<HeaderStatAnimationUI> header;
  Ref<Arrivals> arrivals;
  std::vector<AchievementReportPayload> reached, waiting;  // as they were announced, and once they are held back
  const int lock = ScrollLocks::NewHolder();               // no other greeting appears at the same time
};
