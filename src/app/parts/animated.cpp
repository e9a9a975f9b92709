/*
 * Runs small animations on single rectangles. A loop builds its sequence once, paused, from the
 * Step() of its class before the first frame, so a layout must set the motion's fields before
 * then; Play() and Reset() afterwards resume or rewind that sequence. Flashes write the alpha of
 * the picture and the text directly, a seal destroys itself after its burst, and the hiders follow
 * the state of the game master.
 */
#include "app/parts/animated.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "app/game_master.h"
#include "ui/kit/parts.h"

// ---- Loops

void AnimatedLoop::BeforeFirstFrame() {
  // The pause belongs to the repeated part: a delay of 1 and a time of 1 make each pass last 2
  // seconds.
  Motion run = Motion().Pause(delay).Then(Step().Eased(ease)).Loops(Forever, loop).Paused();
  sequence = Play(inRealTime ? std::move(run).RealTime() : std::move(run));
  made = true;
  // A Play() from before this frame could only set `playing`, and takes effect here.
  if (playing || !scriptEnabled) Play();
}

void AnimatedLoop::Play() {
  playing = true;
  if (!made) return;
  if (initializationDelay > 0)
    Play(Motion().Pause(initializationDelay).WhenDone([this] {
      // Reset() may have been called during the delay, and then the loop must stay still.
      if (playing) sequence.Resume();
    }));
  else
    sequence.Resume();
}

void AnimatedLoop::Reset() {
  playing = false;
  if (made) sequence.Rewind();
}

Ref<Rect> AddSweep(Site over, Vec2 size, Color light, double seconds, double pause) {
  auto window = over.Add("Window", kit::All(3));
  window.AddComponent<Mask>();
  constexpr float Wide = 44;
  // Half of the way the band travels. For a size of 300 x 90 it is (300 + 44 + 30) / 2 = 187, so
  // the band starts at -187 and moves 374 to the right.
  const float beyond = (size.x + Wide + size.y / 3) / 2;  // the band is slanted
  auto band = kit::AddPlate(window, kit::Middle({-beyond, 0}, {Wide, size.y * 1.4f}), kit::Flat(light));
  band->rect.angle = -18;
  const Ref<UISlider> passing = band.AddComponent<UISlider>();
  // Restart brings the band back to the left edge at once, so the light passes in one direction
  // only.
  passing->bounceHeight = 2 * beyond, passing->time = seconds, passing->delay = pause, passing->loop = Loop::Restart;
  return band;
}

Motion UIAlphaTweener::Step() {
  const Ref<Image> image = object.Find<Image>();
  return ChangeBy(image, &Image::color, {0, 0, 0, fadeTarget}, time, AlphaOnly);
}

// The loop eases the whole step, so its parts are linear.
Motion UIPulser::Step() {
  Motion pulse = ScaleTo(rect, pulseSize, time).Eased(Ease::Linear);
  if (const Ref<Image> image = object.Find<Image>()) pulse.With(ColorTo(image, pulseColor, time).Eased(Ease::Linear));
  if (const Ref<Label> label = object.Find<Label>()) pulse.With(ColorTo(label, pulseColor, time).Eased(Ease::Linear));
  return pulse;
}

// ---- Flashes

namespace {

void SetAlphaOf(const Object& object, float alpha) {
  if (const Ref<Image> image = object.Find<Image>()) image->color.a = alpha;
  if (const Ref<Label> label = object.Find<Label>()) label->color.a = alpha;
}

}  // namespace

void UIFlasher::WhenActivated() {
  // Every activation begins at beginningAlpha again, even if the object was switched off in the
  // middle of a flash.
  Reset();
  if (!scriptEnabled) Flash();
}

void UIFlasher::Flash() {
  if (flashing.Playing()) return;
  // `part` runs from 0 to 1 and back: with alphas of 0.2 and 1, a part of 0.5 gives 0.6.
  const auto show = [this](float part) { SetAlphaOf(object, beginningAlpha + (targetAlpha - beginningAlpha) * part); };
  flashing = Play(Count(0.0f, 1, flashDuration / 2, show)
                      .Eased(Ease::OutSine)
                      .Then(Count(1.0f, 0, flashDuration / 2, show).Eased(Ease::InSine))
                      .Loops(loop ? Forever : 1)
                      .RealTime());  // the tutorial may stop the battle at this moment
}

void UIFlasher::Reset() {
  flashing.Kill();
  SetAlphaOf(object, beginningAlpha);
}

void UIFadeInOut::EachFrame() {
  constexpr double Pi = std::numbers::pi;
  // The alpha swings between 0 and 1. One full pulse takes 2 * Pi * Pi / speed of game time, about
  // 1.97 at a speed of 10.
  SetAlphaOf(object, float(0.5 + 0.5 * std::sin(Time().game / Pi * speed)));
}

// ---- Seals

void UISealBreaker::BreakSeal() {
  // The object lives on until the burst is over, so a second call in that time must not start
  // another one.
  if (std::exchange(broken, true)) return;
  Motion burst;
  for (const Ref<Rect>& piece : pieces) {
    burst.At(0, MoveBy(piece, {0, explosionRadius}, explosionDuration));
    burst.At(0, FadeTo(piece->Find<Fade>(), 0, explosionDuration));
  }
  Play(std::move(burst).WhenDone([this] { object.Destroy(); }));
}

Ref<UISealBreaker> AddSeal(Site at, Vec2 middle, float size) {
  const PictureRef wax = kit::Disc(size, kit::Rgb(0xD8434A), kit::Rgb(0x8A1626), true);
  auto seal = at.Add<UISealBreaker>("Seal", kit::Middle(middle, {size, size}));
  constexpr Vec2 quarters[] = {{-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
  for (size_t i = 0; i < 4; ++i) {
    // Each piece is a masked quarter that holds the whole seal, shifted back to the common middle.
    // With a size of 100, the upper left piece lies at {-25, 25} and its picture at {25, -25}
    // within it.
    const Vec2 toMiddle = quarters[i] * (-size / 4);
    auto piece = seal.Add("Piece", kit::Middle(toMiddle * -1, {size / 2, size / 2}));
    piece.AddComponent<Mask>();
    piece.AddComponent<Fade>(1.0f, false);
    kit::AddPlate(piece, kit::Middle(toMiddle, {size, size}), wax);
    kit::AddPicture(piece, kit::Middle(toMiddle, {size * 0.66f, size * 0.66f}), kit::Token("Makers mark"));
    seal->pieces[i] = piece;
  }
  return seal;
}

// ---- Hiding

void HideDuringBattle::WhenCreated() {
  GameMaster* root = GameMaster::Now();
  if (!root) return;
  Listen(root->menuSceneActivated, [this] { object.SetActive(true); });
  Listen(root->menuSceneDeactivated, [this] { object.SetActive(false); });
}

void UIHider::WhenCreated() {
  fade = object.Find<Fade>();
  if (!fade) fade = object.AddComponent<Fade>();
}

void UIHider::EachFrame() {
  GameMaster* root = GameMaster::Now();
  if (!root) return;
  if (engine.Use<ClientSettings>().DeveloperPressed('U')) root->hideGameUI = !root->hideGameUI;
  // Written each frame, so an alpha that other code sets on this Fade does not last.
  fade->alpha = root->hideGameUI ? 0 : 1;
}
