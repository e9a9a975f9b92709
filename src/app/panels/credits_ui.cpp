/*
 * Puts the credits into a scroll view and moves them up at a steady speed. The movement begins
 * after a short pause and gives way while the view is scrolling with a velocity of its own.
 */
#include "app/panels/credits_ui.h"

#include "core/texts.h"
#include "engine/time/clock.h"
#include "engine/ui/scroll_view.h"
#include "ui/kit/flow.h"

using namespace kit;

namespace {

class Crawl final : public Widget {
 public:
  Ref<ScrollView> window;

 private:
  void EachFrame() override {
    constexpr float Speed = 40, Pause = 1.2f;  // units a second; seconds before it begins
    since += Time().unscaledStep;
    // The distance the content can travel: 2000 units of text in a window of 800 stop at 1200,
    // after 30 seconds of movement.
    const float room = window->content->Height() - window->rect.Height();
    if (since > Pause && window->velocity.y == 0 && window->content->position.y < room)
      window->content->position.y += Speed * Time().unscaledStep;
  }
  float since = 0;
};

}  // namespace

Ref<Popup> BuildCredits(Site at) {
  auto popup = AddPopup(at, {.title = Localised("Credits"), .size = {632, 900}});
  auto page = AddScroll(popup, All({40, 40, 70, 40}), 16, {0, 0, 40, 60});
  AddLines(page, 0, "Tolvark: Skarnfall", Title(44, tint::Gold));
  AddLines(page, 0, Localised("CreditsText"), Words(24));
  page->rect.AddComponent<Crawl>()->window = page->rect.ParentRect()->Find<ScrollView>();
  return popup;
}
