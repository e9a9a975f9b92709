/*
 * Measures, draws and folds the letters of a list. PlanOf computes where each part of a letter
 * goes; LetterRow draws by that plan, and LetterList keeps the total height in the letter, so that
 * rows can be placed without being drawn. Rows ask for their letter through the callbacks set in
 * AddLetters, which also note letters whose picture is still to be fetched. EachFrame then
 * fetches, redraws and folds. Letters are shared objects: their state survives when a row is
 * reused for another one.
 */
#include "ui/menu/news/letter.h"

#include <algorithm>

#include "app/parts/open_hyperlinks.h"
#include "core/texts.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "webapi/image_cache.h"

using namespace kit;

namespace {

constexpr float Wide = 632, Edge = 24, Small = 84, HighestPicture = 420;
constexpr double FoldingTime = 0.3;

TextStyle Ink() { return Left(Lines(Inked(23))); }

Placement At(float left, float top, float wide, float high) {
  return {.anchor = Anchor::TopLeft, .size = {wide, high}, .position = {left, -top}, .pivot = Pivot::TopLeft};
}

// Side by side, wrapped where there is no more room.
std::vector<Placement> PlacesOf(Engine& engine, const std::vector<Gift>& gifts, float left, float down) {
  constexpr float High = 44, Apart = 10;
  std::vector<Placement> places;
  float next = left;
  for (const Gift& gift : gifts) {
    const float wide = std::max(110.0f, SizeOf(engine, Grouped(gift.amount), Title(22)).x + 76);
    if (next > left && next + wide > Wide - 12) next = left, down += High + Apart;
    places.push_back(At(next, down, wide, High));
    next += wide + Apart;
  }
  return places;
}

// The distance of each part from the top.
struct Plan {
  float left, headline, text, underText, answers, high;
  std::vector<Placement> gifts;
};
Plan PlanOf(Engine& engine, const Letter& letter) {
  Plan plan{.left = letter.token.empty() ? Edge : Small + 28};
  // A picture is scaled to a width of 600 and cut off at a height of 420. One of 1200 by 600
  // becomes 300 high, which puts the headline at 16 + 300 + 10 = 326.
  float down = 16;
  if (letter.picture)
    down += std::min(letter.picture->size.y / letter.picture->size.x * (Wide - 32), HighestPicture) + 10;
  plan.headline = down, down += 44;
  plan.text = down;
  if (!letter.text.empty()) down += SizeOf(engine, letter.text, Ink(), Wide - plan.left - Edge).y + 12;
  plan.underText = down;
  plan.gifts = PlacesOf(engine, letter.gifts, plan.left, down);
  // Positions are negative downwards, so this adds 58 to the top of the last line of gifts: its
  // height of 44 and a gap of 14.
  if (!plan.gifts.empty()) down = 58 - plan.gifts.back().position.y;
  plan.answers = down, down += letter.answers.empty() ? 0 : 100;
  // A letter with a token is at least 116 high, so that the token fits even beside a lone
  // headline.
  plan.high = std::max(down + 8, letter.token.empty() ? 0 : Small + 32);
  return plan;
}

class LetterRow final : public Widget {
 public:
  LetterRef shown;
  void Show(const LetterRef& letter);

 private:
  void AddPaper(Site row, const Plan& plan);
  void AddAnswers(Site row, const Plan& plan);
};

void LetterRow::Show(const LetterRef& letter) {
  // Set before the early return, because a folding letter is shown again and again while its
  // content stays the same.
  rect.scale.y = 1 - letter->folded;
  // The content is rebuilt only for a different letter. To redraw the same one, EachFrame first
  // sets shown to null.
  if (std::exchange(shown, letter) == letter) return;
  rect.DestroyChildren();
  rect.Make([&](Site row) {
    auto sheet = row.Add("Letter", {.anchor = Anchor::Top, .size = {Wide, 0}, .pivot = Pivot::Top});
    const Plan plan = PlanOf(engine, *shown);
    sheet->SetHeight(plan.high);
    AddPaper(sheet, plan);
    AddAnswers(sheet, plan);
  });
}

void LetterRow::AddPaper(Site row, const Plan& plan) {
  const Letter& letter = *shown;
  auto paper = AddPanel(row, All(),
                        MakePlate(Glow(Rgb(0x1A0C0A, 0.5f), 14, 12, {0, 0, 6, -6}) +
                                  Piece(Stuff::Paper, Rgb(0xFBEBCB), Rgb(0xEBD3A2), {12, 2})));
  if (letter.picture) {
    // Gets the height back from the plan: the headline lies 16 + 10 below what the picture takes
    // up.
    const Placement place = At(16, 16, Wide - 32, plan.headline - 26);
    auto picture = AddPicture(paper, place, letter.picture);
    if (letter.plays) AddPicture(picture, Middle({}, {120, 120}), Token("Sign Play"));
    if (!letter.answers.empty()) {  // does the same as the button below
      auto button = row.Add<Button>("Large picture", place);
      button->Listen(button->clicked, [does = letter.answers[0].does, from = Ref<Rect>(rect)] { does(from); });
    }
  }
  if (letter.opens)
    AddKnob(row, At(12, 14, Small, Small), letter.token)->Does(letter.opens);
  else if (!letter.token.empty())
    AddPicture(paper, At(12, 14, Small, Small), Token(letter.token));
  AddName(paper, At(plan.left, plan.headline, Wide - plan.left - 170, 36), letter.headline, Left(Inked(27)))->font =
      "Title";
  AddText(paper, At(Wide - Edge - 140, plan.headline, 140, 34),
          letter.date == DateTime() ? "" : letter.date.Text(Localised("DatePattern")), Right(Inked(18, Rgb(0x8A6A58))));
  const Placement words = At(plan.left, plan.text, Wide - plan.left - Edge, plan.underText - plan.text);
  letter.linked ? AddLinkedText(row, words, letter.text, Ink()) : AddText(paper, words, letter.text, Ink());
  for (size_t i = 0; i < letter.gifts.size(); ++i)
    AddAmount(paper, plan.gifts[i], letter.gifts[i].token, Grouped(letter.gifts[i].amount));
}

void LetterRow::AddAnswers(Site row, const Plan& plan) {
  const Letter& letter = *shown;
  // The answers share the width equally. Beside a token there is room for 496, so two buttons are
  // 240 wide each, with 16 between them.
  const float room = Wide - plan.left - Edge, count = float(letter.answers.size()),
              wide = (room - 16 * (count - 1)) / count;
  for (size_t i = 0; i < letter.answers.size(); ++i) {
    const Letter::Answer& answer = letter.answers[i];
    auto button =
        AddButton(row, At(plan.left + float(i) * (wide + 16), plan.answers, wide, 84), answer.text, answer.press);
    button->busy = letter.busy;
    button->Does([does = answer.does, from = Ref<Rect>(rect)] { does(from); });
  }
}

}  // namespace

namespace {
auto Find(const std::vector<LetterRef>& letters, const std::string& id) {
  return std::ranges::find_if(letters, [&](const LetterRef& letter) { return letter->id == id; });
}
}  // namespace

// Existing letters keep their state; those that are gone fold up in place.
void LetterList::Show(std::vector<LetterRef> now) {
  // The old object replaces the new one, and with it stay its picture, height and busy state.
  for (LetterRef& letter : now)
    if (const auto old = Find(letters, letter->id); old != letters.end()) letter = *old;
  for (size_t i = 0; i < letters.size(); ++i) {
    if (Find(now, letters[i]->id) != now.end()) continue;
    // Anything above 0 makes EachFrame go on folding. A letter that is already further along keeps
    // its progress.
    letters[i]->folded = std::max(letters[i]->folded, 0.01f);
    // If A, B, C becomes A, C, then B goes back in at index 1 and folds between its neighbours.
    // The index is limited, as the new list can be shorter.
    now.insert(now.begin() + ptrdiff_t(std::min(i, now.size())), letters[i]);
  }
  letters = std::move(now);
  Count();
}

void LetterList::SetBusy(const std::string& id, bool busy) {
  if (const auto letter = Find(letters, id); letter != letters.end()) (*letter)->busy = busy, Redraw();
}

void LetterList::Count() {
  // A height of 0 means not measured yet. FetchPicture sets it back to 0, because a picture makes
  // the letter higher.
  for (const LetterRef& letter : letters)
    if (letter->high == 0) letter->high = PlanOf(engine, *letter).high;
  rows->SetCount(int(letters.size()));
  empty->SetActive(letters.empty());
}

void LetterList::EachFrame() {
  // Only letters that a row has shown get here, so pictures further down are not fetched before
  // they are needed.
  for (const LetterRef& letter : std::exchange(withoutPicture, {})) FetchPicture(letter);
  if (std::exchange(stale, false)) {
    for (const Ref<LetterRow>& row : rows->object.FindAllBelow<LetterRow>()) row->shown = nullptr;
    Count();
  }
  bool folds = false;
  for (const LetterRef& letter : letters)
    if (letter->folded > 0) folds = true, letter->folded += float(Time().unscaledStep / FoldingTime);
  if (!folds) return;
  std::erase_if(letters, [](const LetterRef& letter) { return letter->folded >= 1; });
  Count();
}

void LetterList::FetchPicture(const LetterRef& letter) {
  // isFilm must be determined here, before the exchange below empties the image's address.
  const auto got = WhileAlive([this, letter, isFilm = letter->image.empty()](PictureRef picture) {
    // Without a usable picture the letter stays as it is. A width of 0 would also be a division by
    // zero in PlanOf.
    if (!picture || picture->size.x <= 0) return;
    letter->picture = std::move(picture), letter->high = 0;
    letter->plays = isFilm;
    Redraw();
  });
  // Both are emptied at once, so that showing the row again does not start a second fetch.
  const std::string image = std::exchange(letter->image, {}), film = std::exchange(letter->film, {});
  image.empty() ? ImageCache::FetchOfVideo(film, got) : ImageCache::Fetch(image, ImageCache::News, got);
}

Ref<LetterList> AddLetters(Site at, const Placement& placement, const std::string& none, const std::string& hint) {
  auto rows = AddRowList(at, placement, 0);
  Rect& window = *rows->rect.ParentRect();
  const Ref<LetterList> self = window.AddComponent<LetterList>();
  self->rows = rows;
  self->empty = window.Make(AddEmpty, Middle({}, {600, 400}), "Letter", none, hint);
  rows->spacing = 14;
  rows->kinds = {{[](Site row) { return row.Add<LetterRow>("Row", {.anchor = Anchor::AcrossTop}); },
                  [self](Widget& row, int index) {
                    const LetterRef& letter = self->letters[size_t(index)];
                    static_cast<LetterRow&>(row).Show(letter);
                    if (!letter->image.empty() || !letter->film.empty()) self->withoutPicture.push_back(letter);
                  }}};
  rows->keyOf = [self](int index) { return self->letters[size_t(index)]->id; };
  // The row's height shrinks together with its scale, so the letters below move up: 200 high and
  // folded by 0.25 takes up 150.
  rows->heightOf = [self](int index) {
    const Letter& letter = *self->letters[size_t(index)];
    return letter.high * (1 - letter.folded);
  };
  return self;
}
