/*
 * Puts a stage with rays over the screen and keeps the pages locked until it closes. A tap on the
 * stage finishes the presentation, the button does that first and closes on the next press, and
 * the back key closes directly if `closable` allows it. `closed` is raised while the screen is
 * still fading.
 */
#include "app/parts/feast.h"

#include "app/parts/scroll_locks.h"
#include "app/sound/audio_manager.h"
#include "engine/ui/motions.h"

// AddFeast sets `look` and `stage` after adding the component, and both must be in place when this
// runs.
void Feast::WhenCreated() {
  lock = ScrollLocks::NewHolder();
  engine.Use<ScrollLocks>().Set(true, lock);
  Listen(object.AddComponent<kit::BackKey>()->pressed, [this] {
    if (closable) Close();
  });
  Listen(stage->tapped, [this] { presentation.Finish(); });
  look->alpha = 0;
  Play(FadeTo(look, 1, 0.25).RealTime());
}
// Releases the lock if the feast goes away without Close().
void Feast::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, lock); }

void Feast::GoOn() {
  if (presentation.Playing()) return presentation.Finish();
  if (closable) Close();
}

void Feast::Close() {
  // Only the first call counts, so the fade and the event happen once.
  if (std::exchange(closing, true)) return;
  look->touchable = false;
  // The pages can be moved again at once, not only after the fade of 0.25 s.
  engine.Use<ScrollLocks>().Set(false, lock);
  if (hasMusic) Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
  Play(FadeTo(look, 0, 0.25).RealTime().WhenDone([this] { look->object.Destroy(); }));
  closed.Raise();
}

using namespace kit;

Built<Feast> AddFeast(Site at, std::string_view music) {
  auto root = at.Add("Feast", All());
  const Ref<Fade> look = root.AddComponent<Fade>();
  auto sheet = AddSheet(root);
  const Ref<Stage> stage = AddStage(sheet);
  // The rays are made inside `lit`, so LightAside moves them along with it.
  stage->lit->Make([](Site at) { return AddRays(at, {0, 160}, 1100); });
  auto feast = sheet.Add<Feast>("Feast sheet", All());
  feast->look = look, feast->stage = stage, feast->hasMusic = !music.empty();
  if (feast->hasMusic) Tell(&AudioManager::PlayNewMusic, music);
  return feast;
}

void LightAside(Stage& stage) {
  constexpr float Aside = -330, Higher = 64;
  Placement lit = All(), lamp{.anchor = Anchor::Top, .size = stage.lamp->size, .pivot = Pivot::Top};
  lit.position = {Aside, 0}, lamp.position = {Aside, stage.lamp->position.y + Higher};
  PlaceOnWide(*stage.lit, lit), PlaceOnWide(*stage.lamp, lamp);
}

Built<PushButton> AddFeastEnd(Built<Feast>& feast, const std::string& text) {
  auto button = AddButton(feast, FromBottom({0, 120}, {440, 108}), text, Press::Call);
  PlaceOnWide(button->rect, FromBottom({300, 90}, {440, 108}));
  button->Does([feast = Ref<Feast>(*feast)] { feast->GoOn(); });
  return button;
}
