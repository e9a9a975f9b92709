// The gates before a battle: closed at first, then a countdown while they open.
#pragma once

#include "engine/time/routine.h"
#include "engine/ui/motions.h"

class GameGates final : public Widget {
 public:
  void ResetGameGates();  // shows them closed
  void StartGameGates();
  void RemoveGameGates();  // immediately

  // Set by the layout.
  Ref<Rect> leftGate, rightGate, shaken;
  Ref<Label> getReadyText, countDownText;
  Ref<Image> getReadyGlow;

  Ref<Rect> dustEffects;

 private:
  Routine Open();
  Routine RaiseDust();
  void Count(const char* digit);
  RoutineHandle opening, dusting;
  Tween parting;
};

Ref<GameGates> BuildGates(Site screen);
