/*
 * Covers the menu with a lit stage, holds a scroll lock meanwhile and can replace the music.
 * AddCelebration puts the sheet with the component into a root that carries the fade. Close()
 * releases the lock, fades the root out and destroys it.
 */
#include "app/parts/celebration.h"

#include "app/parts/scroll_locks.h"
#include "app/sound/audio_manager.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"

// Uses `fade`, `stage` and `back`, which AddCelebration fills in after adding the component, so
// this has to run later than that.
void Celebration::WhenCreated() {
  lock = ScrollLocks::NewHolder();
  engine.Use<ScrollLocks>().Set(true, lock);
  Listen(back->pressed, [this] {
    if (closable) Close();
  });
  Listen(stage->tapped, [this] { presentation.Finish(); });
  fade->alpha = 0;
  Play(FadeTo(fade, 1, 0.25).RealTime());
}
// Covers a screen that is destroyed without Close(); otherwise the lock has been released already.
void Celebration::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, lock); }

void Celebration::GoOn() {
  if (presentation.Playing()) return presentation.Finish();
  if (closable) Close();
}

void Celebration::Close() {
  // Further presses can arrive during the fade, and `closed` must be raised only once.
  if (std::exchange(closing, true)) return;
  fade->touchable = false;
  engine.interface.pointer.ForgetOn(object);
  engine.Use<ScrollLocks>().Set(false, lock);
  if (hasMusic) Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
  // Destroys the root that carries the fade, and with it the sheet this component is on.
  Play(FadeTo(fade, 0, 0.25).RealTime().WhenDone([this] { fade->object.Destroy(); }));
  closed.Raise();
}

using namespace kit;

Built<Celebration> AddCelebration(Site at, std::string_view music) {
  auto root = at.Add("Celebration", All());
  const Ref<Fade> fade = root.AddComponent<Fade>();
  auto sheet = AddSheet(root);
  const Ref<Stage> stage = AddStage(sheet);
  stage->lit->Make([](Site at) { return AddRays(at, {0, 160}, 1100); });
  auto celebration = sheet.Add<Celebration>("Celebration sheet", All());
  celebration->fade = fade, celebration->stage = stage, celebration->hasMusic = !music.empty();
  celebration->back = root.AddComponent<BackKey>();
  celebration->back->onceSeen = true;
  if (celebration->hasMusic && !HeldPopups(at->engine)) Tell(&AudioManager::PlayNewMusic, music);
  return celebration;
}

void MovePrizeAside(Stage& stage) {
  constexpr float Aside = -330, Higher = 64;
  // The lamp keeps its size and moves aside by the same 330 as the lit part, so the two stay in
  // line.
  Placement lit = All(), lamp{.anchor = Anchor::Top, .size = stage.lamp->size, .pivot = Pivot::Top};
  lit.position = {Aside, 0}, lamp.position = {Aside, stage.lamp->position.y + Higher};
  PlaceOnWide(*stage.lit, lit), PlaceOnWide(*stage.lamp, lamp);
}

Built<PushButton> AddContinueButton(Built<Celebration>& celebration, const std::string& text) {
  auto button = AddButton(celebration, FromBottom({0, 120}, {440, 108}), text, Press::Call);
  PlaceOnWide(button->rect, FromBottom({300, 90}, {440, 108}));
  // Holds a Ref, because the Built passed in need not exist any more when the button is pressed.
  button->Does([celebration = Ref<Celebration>(*celebration)] { celebration->GoOn(); });
  return button;
}
