// Small animations that a layout adds to a rectangle, and that then run by themselves: bobbing, pulsing, flashing.
//
//   arrow.AddComponent<UIBouncer>()->bounceHeight = 12;
//
// Looping ones wait for Play() if `scriptEnabled` is set.
#pragma once

#include <array>

#include "engine/time/clock.h"
#include "engine/ui/motions.h"

// Repeats a motion for as long as the object exists.
class AnimatedLoop : public Widget {
 public:
  double time = 1, delay = 0;  // seconds; the pause is part of the loop
  double initializationDelay = 0;
  Easing ease = Ease::Linear;
  ::Loop loop = ::Loop::BackAndForth;
  bool scriptEnabled = false, inRealTime = true;

  using Component::Play;
  void Play();
  void Reset();  // returns to the start and stops
  bool playing = false;

 protected:
  virtual Motion Step() = 0;  // one pass of the loop

 private:
  void BeforeFirstFrame() override;
  Tween sequence;
  bool made = false;
};

class UIBouncer final : public AnimatedLoop {
 public:
  float bounceHeight = 20;

 private:
  Motion Step() override { return MoveBy(rect, {0, bounceHeight}, time); }
};

class UISlider final : public AnimatedLoop {
 public:
  float bounceHeight = 20;  // sideways

 private:
  Motion Step() override { return MoveBy(rect, {bounceHeight, 0}, time); }
};

// A band of light passes over something of this size, repeatedly.
Ref<Rect> AddSweep(Site over, Vec2 size, Color light, double seconds, double pause = 0);

class UIScaler final : public AnimatedLoop {
 public:
  UIScaler() { delay = 1; }
  Vec2 scaleSize{1, 1};

 private:
  Motion Step() override { return ScaleTo(rect, scaleSize, time); }
};

class UIAlphaTweener final : public AnimatedLoop {
 public:
  float fadeTarget = -1;  // added to the picture's alpha

 private:
  Motion Step() override;
};

class UIPulser final : public AnimatedLoop {
 public:
  UIPulser() { delay = 3, inRealTime = false; }
  float pulseSize = 1.5f;
  Color pulseColor = Colors::White;

 private:
  Motion Step() override;
};

// Flashes its picture and its text, once or repeatedly.
class UIFlasher final : public Widget {
 public:
  double flashDuration = 0.125;
  bool scriptEnabled = true, loop = false;
  float beginningAlpha = 0, targetAlpha = 1;

  void Flash();  // ignored while it is flashing
  void Reset();

 private:
  void WhenActivated() override;
  Tween flashing;
};

// Its picture and its text pulse for as long as they exist.
class UIFadeInOut final : public Widget {
 public:
  float speed = 10;

 private:
  void EachFrame() override;
};

// A wax seal that breaks into pieces, once.
class UISealBreaker final : public Widget {
 public:
  float explosionRadius = 100;
  double explosionDuration = 0.25;
  std::array<Ref<Rect>, 4> pieces;

  void BreakSeal();

 private:
  bool broken = false;
};
Ref<UISealBreaker> AddSeal(Site at, Vec2 middle, float size);

// Disappears during a battle, like the menu's scene.
class HideDuringBattle final : public Component {
  void WhenCreated() override;
};

// Follows the switch that hides the interface for pictures (key U).
class UIHider final : public Widget {
 private:
  void WhenCreated() override;
  void EachFrame() override;
  Ref<Fade> fade;
};
