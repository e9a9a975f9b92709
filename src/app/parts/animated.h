// Small movements that a layout puts on a rectangle, and that then run by themselves: bobbing, pulsing, flashing.
//
//   arrow.AddComponent<UIBouncer>()->bounceHeight = 12;
//
// Those with a loop wait for Play() if `scriptEnabled` is set.
#pragma once

#include "engine/time/clock.h"
#include "engine/ui/motions.h"

// To and fro, for ever.
class AnimatedLoop : public Widget {
 public:
  double time = 1, delay = 0;  // seconds; the pause is part of the loop
  double initializationDelay = 0;
  Easing ease = Ease::Linear;
  ::Loop loop = ::Loop::BackAndForth;
  bool scriptEnabled = false, timeScaleIndependant = true;

  using Component::Play;
  void Play();
  void Reset();  // back to where it began, and rests
  bool playing = false;

 protected:
  virtual Motion Step() = 0;  // one way of it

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

class UIScaler final : public AnimatedLoop {
 public:
  UIScaler() { delay = 1; }
  Vec2 scaleSize{1, 1};

 private:
  Motion Step() override { return ScaleTo(rect, scaleSize, time); }
};

class UIAlphaTweener final : public AnimatedLoop {
 public:
  float fadeTarget = -1;  // added to what the picture has

 private:
  Motion Step() override;
};

class UIPulser final : public AnimatedLoop {
 public:
  UIPulser() { delay = 3, timeScaleIndependant = false; }
  float pulseSize = 1.5f;
  Color pulseColor = Colors::White;

 private:
  Motion Step() override;
};

// Flashes its picture and its text once, or again and again.
class UIFlasher final : public Widget {
 public:
  double flashDuration = 0.125;
  bool scriptEnabled = true, loop = false;
  float beginningAlpha = 0, targetAlpha = 1;

  void Flash();  // nothing while it flashes
  void Reset();

 private:
  void WhenActivated() override;
  void SetAlpha(float alpha);
  Tween flashing;
};

class UIRotator final : public Widget {
 public:
  float rotationSpeed = 90;  // degrees a second

 private:
  void EachFrame() override { rect.angle += rotationSpeed * Time().gameStep; }
};

// Follows the switch that hides the interface for pictures (key U).
class UIHider final : public Widget {
 private:
  void WhenCreated() override;
  void EachFrame() override;
  Ref<Fade> fade;
};
