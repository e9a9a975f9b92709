// The gates before a battle: closed, then a count while they open.
#pragma once

#include "engine/time/routine.h"
#include "engine/ui/motions.h"

class GameGates final : public Widget {
 public:
  void ResetGameGates();  // closed
  void StartGameGates();
  void RemoveGameGates();  // at once

  // Made by the layout.
  Ref<Rect> leftGate, rightGate, shaken;
  Ref<Label> getReadyText, countDownText;
  Ref<Image> getReadyGlow;

 private:
  Routine Open();
  void Count(const char* digit);
  RoutineHandle opening;
};

Ref<GameGates> BuildGates(Site screen);
