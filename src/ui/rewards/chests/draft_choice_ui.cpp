/*
 * Deals a row of full cards out of one point below it and lets the player keep one of them.
 * BuildDraftChoice fills the widget's list of choices first and starts Deal last, because Deal
 * sets the start state and the tween for the cards in that list. A button under a card leads to
 * Keep, which clears the row, passes the index and place to the callback and destroys the widget
 * half a second later.
 */
#include "ui/rewards/chests/draft_choice_ui.h"

#include "core/texts.h"
#include "engine/ui/motions.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

class DraftChoiceUI final : public Widget {
 public:
  struct Choice {
    Ref<Rect> card, below;  // `below`: the copies that the player has, and the button
    Vec2 place;
  };
  std::vector<Choice> choices;
  Ref<Label> title;
  std::function<void(int, Vec2)> keep;

  // Deals the cards from the pile.
  void Deal() {
    for (size_t i = 0; i < choices.size(); ++i) {
      const Choice& choice = choices[i];
      // The start state is set before the tween is played. The part below a card opens only after
      // its card has arrived. Cards follow each other by 0.1 s, so the third one leaves 0.2 s
      // after the first.
      choice.card->position = {0, -390}, choice.card->scale = {0.4f, 0.4f}, choice.below->scale = {0, 0};
      Play(MoveTo(choice.card, choice.place, 0.35)
               .Eased(Ease::OutCubic)
               .With(ScaleTo(choice.card, 1, 0.35))
               .After(0.1 * double(i))
               .Call([this] { PlaySound(engine, "Card"); })
               .Then(ScaleTo(choice.below, 1, 0.2).Eased(Ease::OutBack))
               .RealTime());
    }
  }

  // The other cards shrink and fade.
  void Keep(size_t kept) {
    // The buttons belong to a widget that lives on for 0.5 s, so the flag makes sure that `keep`
    // is called at most once.
    if (std::exchange(done, true)) return;
    title->object.SetActive(false);
    for (size_t i = 0; i < choices.size(); ++i) {
      choices[i].below->SetActive(false);
      // The kept card vanishes at once, while the others need 0.25 s to shrink, which fits into
      // the half second before the widget is destroyed.
      if (i == kept)
        choices[i].card->SetActive(false);
      else
        Play(ScaleTo(choices[i].card, 0.3f, 0.25).With(FadeTo(choices[i].card->Find<Fade>(), 0, 0.25)).RealTime());
    }
    keep(int(kept), choices[kept].place);
    object.DestroyAfter(0.5);
  }

 private:
  bool done = false;
};

void AddOwnedCopies(Site below, const Reward& reward, float wide) {
  const Placement line = FromTop({0, 18}, {wide, 36});
  // A universal card shows a plain number, since it has no goal to fill a meter. For the others
  // the goal is at least 1, so that the meter never gets an upper end of 0.
  if (reward.before.found != Found::Owned)
    AddText(below, line, Localised("NotInLibrary"), Words(20, tint::Muted));
  else if (reward.card->kind == CardKind::Universal)
    AddText(below, line, Grouped(reward.before.copies), Title(24));
  else
    AddMeter(below, line, float(reward.before.copies), float(std::max(reward.before.needed, 1)))->text =
        reward.before.complete;
}

}  // namespace

Ref<Widget> BuildDraftChoice(Site at, const std::vector<Reward>& cards, std::function<void(int, Vec2)> keep) {
  auto ui = at.Add<DraftChoiceUI>("Choice", All());
  const Ref<DraftChoiceUI> self(*ui);
  ui->keep = std::move(keep);
  // Up to three cards stand 234 apart. More of them share 702: four cards get a step of 175.5 and
  // a width of 157.5.
  const float count = float(cards.size()), step = std::min(234.0f, 702 / count), wide = step - 18;
  ui->title = AddText(ui, Middle({0, 290}, {640, 70}), Localised("KeepOne"), Lines(Title(50)));
  PlaceOnWide(ui->title->rect, Middle({-count * step / 2 - 90, 40}, {160, 140}));
  for (size_t i = 0; i < cards.size(); ++i) {
    // Centres the row around 0: three cards stand at -234, 0 and 234, two at -117 and 117.
    const Vec2 place{(float(i) - (count - 1) / 2) * step, 40};
    auto card = ui.Add("Card", Middle(place, {wide, wide * 1.44f}));
    card.AddComponent<Fade>();
    AddFullCard(card, Middle({}, {wide, wide * 1.44f}), *cards[i].card, cards[i].before.level);
    if (cards[i].amount > 1 || cards[i].before.isNew) AddCount(card, cards[i], {88, 52}, {-30, -8});
    auto below = ui.Add("Below", Middle({place.x, -206}, {wide, 150}));
    AddOwnedCopies(below, cards[i], wide - 10);
    AddButton(below, FromBottom({0, 48}, {wide - 4, 96}), Localised("Keep"), Press::Call)->Does([self, i] {
      self->Keep(i);
    });
    ui->choices.push_back({card, below, place});
  }
  ui->Deal();
  return ui;
}
