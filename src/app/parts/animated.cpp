#include "app/parts/animated.h"

#include "app/game_master.h"
#include "engine/ui/interface.h"

// ---- Loops

void AnimatedLoop::BeforeFirstFrame() {
  Motion run = Motion().Pause(delay).Then(Step().Eased(ease)).Loops(Forever, loop).Paused();
  sequence = Play(timeScaleIndependant ? std::move(run).RealTime() : std::move(run));
  made = true;
  if (playing || !scriptEnabled) Play();
}

void AnimatedLoop::Play() {
  playing = true;
  if (!made) return;
  if (initializationDelay > 0)
    Play(Motion().Pause(initializationDelay).WhenDone([this] {
      if (playing) sequence.Resume();
    }));
  else
    sequence.Resume();
}

void AnimatedLoop::Reset() {
  playing = false;
  if (made) sequence.Rewind();
}

Motion UIAlphaTweener::Step() {
  const Ref<Image> image = object.Find<Image>();
  return ChangeBy(image, &Image::color, {0, 0, 0, fadeTarget}, time, AlphaOnly);
}

Motion UIPulser::Step() {
  Motion pulse = ScaleTo(rect, pulseSize, time);
  if (const Ref<Image> image = object.Find<Image>()) pulse.With(ColorTo(image, pulseColor, time));
  if (const Ref<Label> label = object.Find<Label>()) pulse.With(ColorTo(label, pulseColor, time));
  return pulse;
}

// ---- Flashes

void UIFlasher::SetAlpha(float alpha) {
  if (const Ref<Image> image = object.Find<Image>()) image->color.a = alpha;
  if (const Ref<Label> label = object.Find<Label>()) label->color.a = alpha;
}

void UIFlasher::WhenActivated() {
  Reset();
  if (!scriptEnabled) Flash();
}

void UIFlasher::Flash() {
  if (flashing.Playing()) return;
  const auto show = [this](float part) { SetAlpha(beginningAlpha + (targetAlpha - beginningAlpha) * part); };
  flashing = Play(Count(0.0f, 1, flashDuration / 2, show)
                      .Eased(Ease::OutSine)
                      .Then(Count(1.0f, 0, flashDuration / 2, show).Eased(Ease::InSine))
                      .Loops(loop ? Forever : 1));
}

void UIFlasher::Reset() {
  flashing.Kill();
  SetAlpha(beginningAlpha);
}

// ---- Hiding all of it

void UIHider::WhenCreated() {
  fade = object.Find<Fade>();
  if (!fade) fade = object.AddComponent<Fade>();
}

void UIHider::EachFrame() {
  GameMaster* root = GameMaster::Now();
  if (!root) return;
  if (engine.interface.keys.WentDown(Key::Letter, 'U') && !engine.interface.focus) root->hideGameUI = !root->hideGameUI;
  fade->alpha = root->hideGameUI ? 0 : 1;
}
