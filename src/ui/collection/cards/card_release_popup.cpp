/*
 * Queues card ids as the session reports releases and opens one celebration at a time when the
 * screen is free. The queue lives in the component, so an announcement that has to wait is kept
 * and tried again each frame.
 */
#include "ui/collection/cards/card_release_popup.h"

#include "app/parts/scroll_locks.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

Ref<Celebration> BuildCardRelease(Site at, int cardId) {
  const kit::CardLook& card = SpriteManager::CardOf(cardId);
  auto celebration = AddCelebration(at);
  // Closes the announcement if the rules withdraw the card while it is shown.
  CloseWhen(*celebration, [cardId] { return !Rules().IsCardPlayable(cardId); });
  MovePrizeAside(*celebration->stage);
  auto title = celebration.Add("Title", FromTop({0, 150}, {440, 74}));
  PlaceOnWide(*title, FromTop({300, 130}, {440, 74}));
  AddNamePlate(title, Middle({}, {440, 74}), Localised("CardReleaseTitle"));
  auto place = celebration.Add("Place", Middle({0, 60}, {400, 576}));
  PlaceOnWide(*place, Middle({-300, -30}, {400, 576}));
  auto newCard = place.Add("New card", All());
  // Shown at level 1, whatever the player owns.
  AddFullCard(newCard, Middle({}, {400, 576}), card, 1);
  const Ref<Button> press = newCard.AddComponent<Button>();
  press->Listen(press->clicked, [cardId] { InfoPanelUI::Open({cardId, 0}, false); });
  auto info = celebration.Add("Info", Middle({0, -290}, {620, 100}));
  PlaceOnWide(*info, Middle({300, 40}, {620, 100}));
  AddText(info, All(), card.description + "\n" + Localised("CardReleaseInfo", card.tier), Lines(Words(24)));
  AddContinueButton(celebration, Localised("Continue"));

  // The start pose is set on the inner "New card", so the motion can end at {0, 0} while `Place`
  // keeps the position for either layout.
  Rect& flies = *newCard;
  const Ref<Fade> textFade = info.AddComponent<Fade>();
  textFade->alpha = 0;
  flies.position = {420, 800}, flies.angle = -50, flies.scale = {1.5f, 1.5f};
  // Flight, turn and shrinking share the first 0.5 seconds; the punch takes 0.3 more and the text
  // fades in over the last 0.25.
  celebration->presentation =
      celebration->Play(MoveTo(flies, {0, 0}, 0.5)
                            .Eased(Ease::OutCubic)
                            .With(TurnTo(flies, 0, 0.5))
                            .With(ScaleTo(flies, 1, 0.5).Eased(Ease::InQuad))
                            .Call([self = Ref<Celebration>(*celebration)] { PlaySound(self->engine, "Thud"); })
                            .Then(PunchScale(flies, 0.1f, 0.3))
                            .Then(FadeTo(textFade, 1, 0.25))
                            .RealTime());
  return celebration;
}

}  // namespace

void CardReleasePopup::WhenCreated() {
  Listen(Session::Now()->cardReleased, [this](int card) {
    // Tested when the release arrives, so cards released during a tutorial are dropped and not
    // postponed.
    if (Session::Now()->guide.active == Tutorial::None) cardQueue.push_back(card);
  });
}

void CardReleasePopup::EachFrame() {
  // An announcement is itself a popup, so TopPopup holds back the next card until this one has
  // gone.
  if (cardQueue.empty() || engine.Use<ScrollLocks>().Any() || TopPopup(engine)) return;
  const int card = cardQueue.front();
  // Removed before the test below, so a card withdrawn while waiting is skipped and cannot block
  // the queue.
  cardQueue.erase(cardQueue.begin());
  if (Rules().IsCardPlayable(card)) OpenPopup(engine, BuildCardRelease, card);
}
