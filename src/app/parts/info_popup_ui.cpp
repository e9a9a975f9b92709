#include "app/parts/info_popup_ui.h"

#include <algorithm>

#include "app/parts/open_hyperlinks.h"
#include "core/texts.h"

void InfoPopupUI::WhenCreated() {
  instance = *this;
  disabler = object.AddComponent<PopupHandler>();
  disabler->board = [this](Site at) { return BuildInfoPopup(at, shown); };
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

// How high the text becomes in lines of this width.
static float HeightOf(Engine& engine, std::string_view text, const TextStyle& style, float width) {
  int lines = 0;
  while (!text.empty()) {
    const std::string_view paragraph = text.substr(0, text.find('\n'));
    lines += 1 + int(kit::SizeOf(engine, paragraph, style).x / (width - 40));  // words leave some of it free
    text.remove_prefix(std::min(paragraph.size() + 1, text.size()));
  }
  return style.size * 1.3f * float(std::clamp(lines, 2, 14));
}

// The first answer is the one most will want: orange, and at the right. A third lies across below.
Ref<kit::Popup> BuildInfoPopup(Site at, const InfoPopupUI::Info& info) {
  using namespace kit;
  constexpr float Width = 632, TextWidth = 540;
  const bool two = info.secondary.Wanted(), three = info.tertiary.Wanted();
  const float picture = info.token.empty() ? 0 : 150, text = HeightOf(at->engine, info.info, Words(26), TextWidth);
  TextStyle style = Lines(Words(26));
  style.align.y = 0.5f;
  const float buttons = info.noClose ? 0 : three ? 240 : 130;
  auto popup =
      AddPopup(at, {.title = info.title, .size = {Width, 110 + picture + text + 40 + buttons}, .closable = false});
  if (picture > 0) AddPicture(popup, FromTop({0, 134}, {150, 150}), Token(info.token));
  AddLinkedText(popup, FromTop({0, 80 + picture + text / 2}, {TextWidth, text}), info.info, style);
  if (info.noClose) return popup;
  // Where one answer changes nothing, the back key and a tap outside give it.
  popup->closable = !info.primary.action || (two && !info.secondary.action) || (three && !info.tertiary.action);
  const auto add = [&](const InfoPopupUI::Answer& answer, Vec2 place, float width, Press press) {
    AddButton(popup, FromBottom(place, {width, 100}), answer.text, press)
        ->Does([self = Ref<Popup>(*popup), action = answer.action] {
          self->Close();
          if (action) action();
        });
  };
  const float up = three ? 194 : 84;
  add(info.primary, {two ? 140.0f : 0, up}, two ? 260 : 360, Press::Call);
  if (two) add(info.secondary, {-140, up}, 260, Press::Quiet);
  if (three) add(info.tertiary, {0, 84}, 540, Press::Quiet);
  return popup;
}
