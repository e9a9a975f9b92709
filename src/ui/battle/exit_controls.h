// Controls of battles that do not count: leaving a trainer battle; and pausing, speeding up, leaving or changing sides
// in a replay.
#pragma once

#include "app/parts/expanding_menu_ui.h"
#include "ui/kit/buttons.h"

class TrainerControlUI final : public Widget {
 public:
  void ShowControls(bool shown);
  void ExitTrainer();

  Ref<ExpandingMenuUI> exitMenuExpander;

 private:
  void WhenCreated() override;
  void EachFrame() override;
};

// They unfold at a tap, and fold again by themselves. Beside the lane, where they cover nothing, they stay open.
class ReplayControlUI final : public Widget {
 public:
  void ShowControls(bool shown);
  void MoveBesideLane(bool beside);
  void SetSpeed(int speed);                                // 0 pauses, 1 is normal, 3 is fast
  void ShowViewpoint(const std::string& name, bool blue);  // the player from whose side the replay is shown
  void ChangeViewpointPlayer();
  void ExitReplay();  // fades to black first; later calls have no effect
  bool Leaves() const { return leaving.Playing(); }

  Ref<kit::PushButton> toggle;
  Ref<ExpandingMenuUI> menu;
  Ref<Image> viewpointPlate;
  Ref<Label> viewpoint;
  std::array<Ref<kit::PushButton>, 3> speeds;

 private:
  void WhenCreated() override;
  Tween leaving;
};

Ref<TrainerControlUI> BuildTrainerControls(Site screen);
Ref<ReplayControlUI> BuildReplayControls(Site screen);
