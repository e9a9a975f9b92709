/*
 * Shows one message at a time. ShowInfo stores it in `shown`, and the handler's board builds the
 * popup from there. Messages from the session queue up in `unread` while popups are held back, and
 * EachFrame then shows them in order, each after the previous box has closed.
 */
#include "app/parts/info_popup_ui.h"

#include <algorithm>

#include "app/parts/open_hyperlinks.h"
#include "core/texts.h"
#include "session/session.h"

void InfoPopupUI::WhenCreated() {
  handler = object.AddComponent<PopupHandler>();
  // Reads `shown` whenever a box is built, so ShowInfo must fill it before it calls Show().
  handler->board = [this](Site at) { return BuildInfoPopup(at, shown); };
  Listen(Session::Now()->messages, [this](const std::string& text, const std::string& title) {
    const Info message{.info = text, .title = title, .lasts = true};
    kit::HeldPopups(engine) ? unread.push_back(message) : ShowInfo(message);
  });
}

void InfoPopupUI::EachFrame() {
  if (unread.empty() || IsDisplayed() || kit::HeldPopups(engine)) return;
  ShowInfo(unread.front());
  unread.pop_front();
}

void InfoPopupUI::ShowInfo(Info info) {
  // ActuallyClose ignores `noClose`, so a box without answers can be replaced, too.
  ActuallyClose();
  shown = std::move(info);
  if (shown.primary.text.empty()) shown.primary.text = Localised("Ok");
  handler->Show();
}

void InfoPopupUI::Close() {
  if (!shown.noClose) ActuallyClose();
}
void InfoPopupUI::ActuallyClose() { handler->Hide(); }

// The primary answer is on the right, in orange. A third one is below, across the full width.
Ref<kit::Popup> BuildInfoPopup(Site at, const InfoPopupUI::Info& info) {
  using namespace kit;
  constexpr float Width = 632, TextWidth = 540, Line = 34;
  const bool two = info.secondary.Wanted(), three = info.tertiary.Wanted();
  TextStyle style = Lines(Words(26));
  style.align.y = 0.5f;
  const float picture = info.token.empty() ? 0 : 150;
  // The text gets at least 2 and at most 14 lines of height, 68 to 476.
  const float text = std::clamp(SizeOf(at->engine, info.info, style, TextWidth).y, 2 * Line, 14 * Line);
  const float buttons = info.noClose ? 0 : three ? 240 : 130;
  // Without a picture, a text 100 high and two answers give a height of 110 + 0 + 100 + 40 + 130 =
  // 380.
  auto popup =
      AddPopup(at, {.title = info.title, .size = {Width, 110 + picture + text + 40 + buttons}, .closable = false});
  popup->lasts = info.lasts;
  if (picture > 0) AddPicture(popup, FromTop({0, 134}, {150, 150}), Token(info.token));
  AddLinkedText(popup, FromTop({0, 80 + picture + text / 2}, {TextWidth, text}), info.info, style);
  if (info.noClose) return popup;
  // If an answer has no action, the back key and a tap outside close the popup, too.
  popup->closable = !info.primary.action || (two && !info.secondary.action) || (three && !info.tertiary.action);
  const auto add = [&](const InfoPopupUI::Answer& answer, Vec2 place, float width, Press press) {
    AddButton(popup, FromBottom(place, {width, 100}), answer.text, press)
        ->Does([self = Ref<Popup>(*popup), action = answer.action] {
          self->Close();
          if (action) action();
        });
  };
  // A third answer takes the lower place at 84 and moves the others up to 194.
  const float up = three ? 194 : 84;
  // Two answers of 260 at -140 and 140 reach from -270 to 270, with a gap of 20; that is the 540
  // of the third. A single one is centred.
  add(info.primary, {two ? 140.0f : 0, up}, two ? 260 : 360, Press::Call);
  if (two) add(info.secondary, {-140, up}, 260, Press::Quiet);
  if (three) add(info.tertiary, {0, 84}, 540, Press::Quiet);
  return popup;
}
