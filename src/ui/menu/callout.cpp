/*
 * Makes the bouncing paper signs and manages those above the footer. Callout::Show may be called
 * repeatedly: it builds or removes the sign when the wish changes, and otherwise just updates its
 * visibility.
 */
#include "ui/menu/callout.h"

#include "app/parts/animated.h"
#include "core/texts.h"
#include "session/session.h"

using namespace kit;

// Must measure in the style AddCallout writes in. The label's insets take 20 of the 28, which
// leaves 8 to spare.
float CalloutWidth(Engine& engine, std::string_view text) { return SizeOf(engine, text, Inked(20)).x + 28; }
Built<Image> AddCallout(Site at, Placement place, std::string_view text) {
  place.size = {CalloutWidth(at->engine, text), 42};
  auto paper = AddPlate(at, place, Paper());
  AddText(paper, All({10, 10, 0, 2}), text, Inked(20));
  paper.AddComponent<UIBouncer>()->bounceHeight = 6;
  return paper;
}

// The text appears on the home page only: elsewhere it would cover other things. A tutorial has priority.
void Callout::Show(Menu& menu, bool shown) {
  shown = shown && Session::Now()->guide.active == Tutorial::None;
  // Needs `sign` to test as unset after Make has destroyed it.
  if (shown != Shown()) Make(menu, shown);
  if (sign) sign->SetActive(menu.pager->PageIndex() == int(Tab::Battle));
}

void Callout::Make(Menu& menu, bool shown) {
  if (!shown) {
    sign->Destroy();
    if (gold) gold->Destroy();
    return;
  }
  sign = menu.rect.Make([this](Site at) {
    // The middle of one of five equal footer entries: index 2 gives 0.5. A shop sign 200 wide
    // moves 36 to the right, so its left edge stays 64 from that middle.
    const float place = (float(tab) + 0.5f) / 5, wide = CalloutWidth(at->engine, Localised(textKey));
    // The outermost callouts are kept within the screen.
    return Ref<Rect>(AddCallout(at,
                                {.anchor = {{place, 0}, {place, 0}},
                                 .position = {tab == Tab::Shop         ? wide / 2 - 64
                                              : tab == Tab::Challenges ? 64 - wide / 2
                                                                       : 0,
                                              FooterHeight + 6},
                                 .pivot = Pivot::Center},
                                Localised(textKey)));
  });
  if (!golden) return;
  gold = menu.footer->entries[size_t(tab)].place->Make([](Site at) {
    return Ref<Rect>(
        AddPlate(at, Middle({0, -2}, {134, 106}), Framed(Rgb(0xFFE27A), Rgb(0xDD8A2E), {18, 4, false, 6}, 4)));
  });
  gold->SetOrder(0);
}
