#include "ui/kit/popup_frame.h"

#include <algorithm>

#include "engine/ui/scroll_view.h"
#include "engine/ui/still.h"

namespace kit {
namespace {

constexpr float Side = 16, Above = 48, Below = 22;  // margins on the screen; the title sticks out at the top
constexpr float Overlap = 24;                       // of the empty edges, where the two halves meet
constexpr float LowRim = 26;                        // edge below a half that has been cut
constexpr float LittleSmaller = 0.86f;
constexpr float LeastList = 300;

constexpr float MayTouch = 6;            // overlap up to which parts still count as separate
constexpr Edges Beyond{50, 50, 60, 60};  // room for what sticks out: title, cross and shadow

}  // namespace

PopupFrame::Span PopupFrame::SpanOf(const Rect& part, Vec2 board) {
  const float high = part.fitsHeight ? part.PreferredSize().y : part.SizeIn(board).y;
  const float hold = part.anchorMin.y + (part.anchorMax.y - part.anchorMin.y) * part.pivot.y;
  const float from = board.y - hold * board.y - part.position.y - (1 - part.pivot.y) * high;
  return {from, from + high};
}

void PopupFrame::Arrange() {
  if (board->size != given) drawn = board->size;  // its owner has changed the size
  // Others of the same number may have taken their places.
  if (rect.Size() == screen && board->size == given && std::ranges::is_permutation(Contents(), arranged)) return;
  screen = rect.Size();
  Unfold();
  board->size = drawn;
  const Vec2 room = screen - Vec2{2 * Side, Above + Below};
  float scale = std::min({1.0f, room.x / drawn.x, room.y / drawn.y});
  const std::optional<Span> list = ListIn();
  // The scale at which two halves fit side by side.
  const float apart = std::min(1.0f, room.x / (2 * drawn.x - Overlap));
  if (drawn.y > room.y && list && drawn.y - std::max(0.0f, list->High() - LeastList) <= room.y) {
    scale = std::min(1.0f, room.x / drawn.x);
    board->size.y = room.y / scale;
  } else if (scale < LittleSmaller && list && apart > scale && drawn.y - list->High() <= room.y / apart) {
    constexpr float Between = 120;  // height for what was above and below the list
    board->size.y = std::min(room.y / apart, drawn.y - list->High() + Between), scale = apart;
    FoldList(*list);
  } else if (const Halves halves = scale < LittleSmaller ? Foldable(room.y) : Halves{}; halves.line > 0) {
    const float folded = std::min(apart, room.y / halves.high);
    if (folded > scale) Fold(halves), scale = folded;
  }
  given = board->size, arranged = Contents();
  head->SetLast();
  place->scale = {scale, scale};
  const float free = (screen.y - wood->Height() * scale) / 2, wanted = shift * scale;
  place->position.y = std::clamp(wanted, Below - free, std::max(free - Above, Below - free)) - wanted;
}

std::vector<Rect*> PopupFrame::Parts() const {
  std::vector<Rect*> all;
  for (Object* child : (parts ? parts : board)->Children())
    if (Rect* part = child->AsRect(); part && part != wood.Get() && part != head.Get() && part != beside.Get())
      all.push_back(part);
  return all;
}
std::vector<Ref<Object>> PopupFrame::Contents() const {
  std::vector<Ref<Object>> all;
  for (const Ref<Rect>& parent : {parts ? parts : board, beside})
    if (parent)
      for (Object* child : parent->Children()) all.emplace_back(*child);
  return all;
}

void PopupFrame::Unfold() {
  if (beside) {
    for (Object* part : beside->Children()) part->SetParent(parts ? *parts : *board, Object::Keep::LocalPlacement);
    beside->Destroy();
    beside = {};
  }
  board->pivot = Pivot::Center;
  wood->Set(All()), head->Set(All());
  board->Find<Still>()->beyond = Beyond;
}

void PopupFrame::Fold(const Halves& halves) {
  const float free = halves.high - (topRim + drawn.y - halves.line);
  Placement half = All();
  half.position.y = halves.line - topRim - free / 2;
  PutBeside(half, halves.high, [&](const Span& part) { return part.from > halves.line - MayTouch; });
}

// The list fills the second half. Parts above it stay at the top of the first half, those below it at the bottom.
void PopupFrame::FoldList(const Span& list) {
  const float below = drawn.y - list.to;
  PutBeside(All({0, 0, topRim - list.from, LowRim - below}), board->size.y,
            [&](const Span& part) { return part.from < list.to - MayTouch && part.to > list.from + MayTouch; });
}

void PopupFrame::PutBeside(Placement half, float high, const std::function<bool(const Span&)>& moves) {
  const std::vector<Rect*> all = Parts();
  half.position.x = drawn.x - Overlap;
  beside = (parts ? parts : board)->Make([&](Site at) { return Ref<Rect>(at.Add("Beside", half)); });
  for (Rect* part : all)
    if (moves(SpanOf(*part, drawn))) part->SetParent(*beside, Object::Keep::LocalPlacement);
  const Placement seen{.anchor = Anchor::TopLeft, .size = {2 * drawn.x - Overlap, high}, .pivot = Pivot::TopLeft};
  wood->Set(seen), head->Set(seen);
  board->Find<Still>()->beyond.right += seen.size.x - drawn.x;
  // The popup grows and shrinks around the middle of its visible area.
  board->pivot = {seen.size.x / 2 / drawn.x, 1 - seen.size.y / 2 / board->size.y};
}

std::optional<PopupFrame::Span> PopupFrame::ListIn() const {
  for (const Rect* part : Parts())
    if (part->anchorMin.y != part->anchorMax.y && part->Find<ScrollView>()) return SpanOf(*part, drawn);
  return {};
}

// Finds the free line that gives the lowest folded board. If several are low enough, a line between separate parts is
// preferred to one between the rows of a list.
PopupFrame::Halves PopupFrame::Foldable(float room) const {
  constexpr float Apart = 12;
  std::vector<Span> spans;
  for (const Rect* part : Parts())
    if (part->Active()) spans.push_back(SpanOf(*part, drawn));
  std::ranges::sort(spans, {}, &Span::from);
  Halves best;
  bool bestIsGood = false;
  float end = 0;
  for (const Span& span : spans) {
    if (const float gap = span.from - end; end > 0 && gap > -MayTouch) {
      const float high = std::max(end + LowRim, drawn.y - span.from + topRim);
      const bool good = gap >= Apart && high <= room;
      if (best.line == 0 || (good == bestIsGood ? high < best.high : good)) best = {span.from, high}, bestIsGood = good;
    }
    end = std::max(end, span.to);
  }
  return best;
}

}  // namespace kit
