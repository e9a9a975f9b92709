/*
 * Scrolls a column of text and pictures upwards through a masked window and closes the popup when
 * the column has left it at the top. EachFrame() moves the column unless a finger holds it, and
 * Dragged() moves it instead in the meantime. The cross and the end of the text both go through
 * ExitCredits(), which checks the time before closing.
 */
#include "app/panels/end_credits_crawl.h"

#include <algorithm>

#include "app/parts/animated.h"
#include "art/models.h"
#include "art/units.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "ui/kit/flow.h"

using namespace kit;

// Unscaled time, like the movement, so the speed of the game does not change the wait.
void EndCreditsCrawl::BeforeFirstFrame() { allowExitTime = Time().unscaled + disallowExitForSeconds; }

void EndCreditsCrawl::EachFrame() {
  const bool mayExit = Time().unscaled >= allowExitTime;
  popup->closable = mayExit;
  cross->SetActive(mayExit);
  if (!held) credits->position.y += Speed * Time().unscaledStep;
  // The position is the height of the column's top above the window's lower edge. With a column of
  // 3000 and a window of 900 the last line has left at 3900.
  if (credits->position.y > credits->Height() + rect.Height()) ExitCredits();
}

void EndCreditsCrawl::Dragged(const Touch& touch) {
  // Turns the finger's movement on the screen into units of this widget: at a scale of 2, a step
  // of 20 moves the text by 10.
  const float moved = touch.step.y / rect.ToScreen().up.y;
  // Pulled down, the top of the text stops a quarter of the way up the window. The upper limit
  // equals the end but does not exceed it, so the credits do not close under the finger.
  credits->position.y = std::clamp(credits->position.y + moved, rect.Height() / 4, credits->Height() + rect.Height());
}

void EndCreditsCrawl::ExitCredits() {
  if (Time().unscaled >= allowExitTime) popup->Close();
}

// ---- The layout

namespace {

constexpr int Abreast = 3;

void AddCast(Site page) {
  std::vector<std::string> cast;
  // Leaves out units that have no model to show or no name in the text tables.
  for (const art::Unit& unit : art::Units())
    if (art::HasModel(unit.name) && Texts::Instance().Has(std::string(unit.name) + "_Name")) cast.push_back(unit.name);
  for (size_t first = 0; first < cast.size(); first += Abreast) {
    const size_t count = std::min(cast.size() - first, size_t(Abreast));
    auto line = page.Add("Cast", Across(200, 0));
    for (size_t i = 0; i < count; ++i) {
      // Centres a line whatever its count: three stand at -180, 0 and 180, a last pair at -90 and
      // 90.
      const float x = (float(i) - float(count - 1) / 2) * 180;
      AddPicture(line, FromTop({x, 74}, {150, 150}), Token(cast[first + i]));
      AddText(line, FromTop({x, 168}, {172, 30}), Localised(cast[first + i] + "_Name"), Words(22));
    }
  }
}

}  // namespace

Ref<Popup> BuildCredits(Site at) {
  auto popup = AddPopup(at, {.title = Localised("Credits"), .size = {632, 1000}, .closable = false});
  auto window = popup.Add<EndCreditsCrawl>("Window", All({34, 34, 56, 34}));
  window.AddComponent<Mask>();
  window.AddComponent<TouchArea>();
  window->popup = popup;
  window->cross =
      AddCross(popup, {.anchor = Anchor::TopRight, .size = {66, 66}, .position = {-30, -6}, .pivot = Pivot::Center});
  popup->Listen(window->cross->Find<PushButton>()->clicked,
                [crawl = Ref<EndCreditsCrawl>(*window)] { crawl->ExitCredits(); });

  // Anchored at the bottom but held by its top edge, which is what the end test and the drag
  // limits count on.
  auto page = window.Add<Flow>("Credits", {.anchor = Anchor::AcrossBottom, .pivot = Pivot::Top, .fitsHeight = true},
                               28.0f, Edges{0, 0, 0, 0});
  window->credits = page;
  page->rect.position.y = 360;  // starts with the first lines in view
  const auto say = [&](float side, const std::string& text, const TextStyle& style) {
    auto lines = AddLines(page, side, text, style);
    lines->align.x = 0.5f;
    return lines;
  };
  AddPicture(page, FromTop({}, {190, 190}), Token("Makers mark"));
  say(0, "Tolvark: Skarnfall", Title(48, tint::Gold));
  say(20, Localised("CreditsText"), Words(25));
  say(0, Localised("CreditsCast"), Title(36, tint::Gold));
  AddCast(page);
  const Ref<UIPulser> thanks = say(0, Localised("CreditsEnd"), Title(36, tint::Gold)).AddComponent<UIPulser>();
  thanks->pulseSize = 1.1f, thanks->time = 0.35, thanks->delay = 0.6, thanks->ease = Ease::InOutSine;
  return popup;
}
