#include "app/parts/info_popup_ui.h"

#include <algorithm>

#include "core/texts.h"

void InfoPopupUI::WhenCreated() {
  instance = *this;
  disabler = object.AddComponent<PopupHandler>();
  disabler->board = [this](Site at) { return Build(at); };
}

void InfoPopupUI::ShowInfo(const std::string& text, const std::string& title) { ShowInfo({text, title}); }

void InfoPopupUI::ShowInfo(Info info) {
  ActuallyClose();
  shown = std::move(info);
  if (shown.primary.text.empty()) shown.primary.text = Localised("Ok");
  disabler->Show();
}

void InfoPopupUI::Close() {
  if (!shown.noClose) ActuallyClose();
}
void InfoPopupUI::ActuallyClose() { disabler->Hide(); }

// The first answer is the one most will want: orange, and at the right. A third lies across below.
Ref<kit::Popup> InfoPopupUI::Build(Site at) {
  using namespace kit;
  constexpr float Width = 632, TextWidth = 540;
  const bool two = shown.secondary.Wanted(), three = shown.tertiary.Wanted();
  const float picture = shown.token.empty() ? 0 : 150;
  TextStyle style = Lines(Words(26));
  style.align.y = 0.5f;
  const float lines = std::clamp(SizeOf(at->engine, shown.info, Words(26)).x / TextWidth + 1, 2.0f, 12.0f);
  const float text = 36 * float(int(lines));
  const float buttons = shown.noClose ? 0 : three ? 240 : 130;
  auto popup =
      AddPopup(at, {.title = shown.title, .size = {Width, 110 + picture + text + 40 + buttons}, .closable = false});
  if (picture > 0) AddPicture(popup, FromTop({0, 134}, {150, 150}), Token(shown.token));
  AddText(popup, FromTop({0, 80 + picture + text / 2}, {TextWidth, text}), shown.info, style);
  if (shown.noClose) return popup;
  // Where one answer changes nothing, the back key and a tap outside give it.
  popup->closable = !shown.primary.action || (two && !shown.secondary.action) || (three && !shown.tertiary.action);
  const auto add = [&](const Answer& answer, Vec2 place, float width, Press press) {
    AddButton(popup, FromBottom(place, {width, 100}), answer.text, press)
        ->Does([self = Ref<InfoPopupUI>(*this), action = answer.action] {
          self->ActuallyClose();  // first, so that the answer may ask something new
          if (action) action();
        });
  };
  const float up = three ? 194 : 84;
  add(shown.primary, {two ? 140.0f : 0, up}, two ? 260 : 360, Press::Call);
  if (two) add(shown.secondary, {-140, up}, 260, Press::Quiet);
  if (three) add(shown.tertiary, {0, 84}, 540, Press::Quiet);
  return popup;
}
