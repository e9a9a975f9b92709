/*
 * Builds two celebrations from the session's cardOfTheDayInfo: one presents today's card, the
 * other lets the player vote for tomorrow's. The public functions at the end decide whether each
 * is due, and the builders read the info without testing it, so those tests must come first. While
 * open, each popup repeats its test and closes when the day's data no longer matches. The dates of
 * the last showing and the last vote are kept in the session's store, which limits both to once a
 * day.
 */
#include "ui/collection/cards/card_of_the_day_ui.h"

#include <algorithm>
#include <numeric>

#include "app/parts/subject.h"
#include "app/screens.h"
#include "app/sprite_manager.h"
#include "core/random.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "replies/player_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"
#include "webapi/daily_requests.h"

using namespace kit;

namespace {

constexpr const char *LastShown = "LastCOTDDate", *LastVoted = "lastVotedDate";

const Session& Now() { return *Session::Now(); }
int Boost() { return Now().battleRuleset->MatchRuleset.CardOfTheDayLevelBoost; }
// Midnight after the current day: at 15:00 on the 4th this is 00:00 on the 5th.
DateTime NextCard() { return Now().CardOfTheDayTime().Date() + TimeSpan::Days(1); }

// False from midnight until the server has named the new card.
bool IsOfToday(const CardOfTheDayPayload& info) { return Now().CardOfTheDayTime().Date() <= info.TimeStamp.Date(); }

bool LevelReached() {
  return Mine().DisplayLevel() >= Now().battleRuleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel;
}

// A deal already bought or still locked does not count, since the button built from this leads
// straight to the shop.
bool IsOnSale(int card) {
  return std::ranges::any_of(Mine().StoreContents.DailyDeals, [card](const DailyDeal& deal) {
    return deal.CardId == card && !deal.Purchased && !deal.Locked;
  });
}

// A card the player does not own is shown at level 1.
int LevelOf(int card) {
  const Card* own = Mine().GetCardById(card);
  return own ? own->DisplayLevel() : 1;
}

// `thing` appears with a bounce, and then its text fades in.
void Present(Celebration& celebration, Rect& thing, Rect& words) {
  // The text starts invisible and fades in last. With the delay the sequence takes 0.2 + 0.22 +
  // 0.14 + 0.25 = 0.81 seconds.
  const Ref<Fade> textFade = words.AddComponent<Fade>();
  textFade->alpha = 0;
  thing.scale = {0.5f, 0.5f};
  celebration.presentation =
      celebration.Play(ScaleTo(thing, 1.08f, 0.22)
                           .Eased(Ease::InSine)
                           .After(0.2)
                           .Call([&celebration] { PlaySound(celebration.engine, "cardDisplaySound"); })
                           .Then(ScaleTo(thing, 1, 0.14).Eased(Ease::OutSine))
                           .Then(FadeTo(textFade, 1, 0.25))
                           .RealTime());
}

void OpensItsSheet(Site card, int id) {
  const Ref<Button> press = card.AddComponent<Button>();
  press->Listen(press->clicked, [id] { InfoPanelUI::Open(id); });
}

Ref<Celebration> BuildCardOfTheDay(Site at) {
  // Needs the info to be present; CardOfTheDay::Show makes sure of that through Open.
  const int card = Now().cardOfTheDayInfo->CardOfTheDay;
  auto celebration = AddCelebration(at);
  // The id is captured by value, so the popup notices when the server names another card, as well
  // as when the day ends.
  CloseWhen(*celebration, [card] { return !CardOfTheDay::Open() || Now().cardOfTheDayInfo->CardOfTheDay != card; });
  MovePrizeAside(*celebration->stage);
  auto prize = celebration.Add("Prize", Middle({0, 130}, {372, 536}));
  PlaceOnWide(*prize, Middle({-300, -30}, {372, 536}));
  AddFullCard(prize, Middle({}, {372, 536}), SpriteManager::CardOf(card), LevelOf(card));
  OpensItsSheet(prize, card);
  auto disc = AddDisc(prize, OnCorner(Anchor::TopRight, {128, 128}, {0, -60}), "+" + std::to_string(Boost()),
                      Rgb(0x5FB4EC), Rgb(0x2C68B4));
  AddText(disc, Middle({0, -34}, {110, 26}), Localised("CardOfTheDayLevels", Boost()), Words(19));

  auto words = celebration.Add("Words", All());
  auto title = words.Add("Title", FromTop({0, 150}, {440, 74}));
  PlaceOnWide(*title, FromTop({300, 130}, {440, 74}));
  AddNamePlate(title, Middle({}, {440, 74}), Localised("CardOfTheDay"));
  auto below = words.Add("Below", Middle({0, -310}, {620, 210}));
  PlaceOnWide(*below, Middle({300, 20}, {620, 210}));
  // The rule can be dereferenced because Open has required the card to be playable.
  const bool inDeck = ChosenDeck().ContainsCard(card, Rules().GetCardRule(card)->CardType);
  // The deck is tested first, then ownership, so an owned card outside the deck gets the general
  // text and only an unowned one is called missing.
  const char* advice = inDeck                     ? "CardOfTheDayInDeck"
                       : Mine().GetCardById(card) ? "CardOfTheDayDesc"
                                                  : "CardOfTheDayMissing";
  AddText(below, FromTop({0, 0}, {560, 70}), Localised(advice, Boost()), Lines(Words(24)));
  // NextCard is on the clock of CardOfTheDayTime, so the difference in seconds is added before the
  // countdown gets its end.
  AddCountdown(below, FromTop({0, 76}, {270, 56}), NextCard() + TimeSpan::Seconds(double(Now().cardOfTheDayTimeDiff)));
  if (IsOnSale(card)) {
    auto sale =
        AddButton(below, FromTop({0, 156}, {520, 76}), Localised("CardOfTheDayOnSale"), Press::Quiet, Token("Stall"));
    // The handler keeps its own reference because the local `celebration` ends with this function.
    // The popup is closed before the shop is opened.
    sale->Does([celebration = Ref<Celebration>(*celebration)] {
      celebration->Close();
      Tell(&IMainMenu::DoAppNavigation, "SHOP:CARDS");
    });
  }
  AddContinueButton(celebration, Localised("Continue"));
  Present(*celebration, *prize, *words);
  return celebration;
}

// ---- The vote

std::string VotingDay() { return Now().ClientTimeUTC().Text("MM/dd/yyyy"); }

// A vote only names a place in the day's list, so it must reach the server before midnight.
bool VoteIsOpen() {
  // Voting stops five seconds before midnight: at 23:59:56 only 4 seconds are left and it is
  // closed. The list is tested for being empty because all_of is true for an empty list. A single
  // unplayable card closes the whole vote.
  const auto& info = Now().cardOfTheDayInfo;
  return info && IsOfToday(*info) && NextCard() - Now().CardOfTheDayTime() > TimeSpan::Seconds(5) &&
         !info->CardsToVoteForTomorrow.empty() &&
         std::ranges::all_of(info->CardsToVoteForTomorrow, [](int card) { return Rules().IsCardPlayable(card); });
}

struct Candidate {
  // The cards are shown shuffled, so the original place has to be carried along for the request.
  int index;  // in the server's list
  Ref<Rect> card;
  Ref<Image> tick;
  Ref<PushButton> vote;
};

// Hides every vote button and the refusal before sending, so that one popup casts one vote. The
// chosen card gets its tick and a punch, the others shrink to 0.85.
void Vote(const Ref<Celebration>& celebration, const std::vector<Candidate>& candidates, int chosen,
          const Ref<PushButton>& none) {
  none->object.SetActive(false);
  for (const Candidate& one : candidates) {
    one.vote->object.SetActive(false);
    one.tick->object.SetActive(one.index == chosen);
    one.index == chosen ? celebration->Play(PunchScale(one.card, 0.12f, 0.3).RealTime())
                        : celebration->Play(ScaleTo(one.card, 0.85f, 0.3).RealTime());
  }
  PlaySound(celebration->engine, "castVoteSound");
  // The day is taken at the tap, so a reply after midnight still marks the day of the vote. A
  // refused vote is not stored, which leaves the vote due, but the popup closes either way.
  const auto answered = [celebration, day = VotingDay()](bool granted) {
    if (granted) Now().TheStore().Set(LastVoted, day);
    if (celebration) celebration->After(0.8, [celebration] { celebration->Close(); });  // leaves time to see the tick
  };
  // Sends the place in the server's list, not the id of the card.
  VoteForCardOfDayWebRequest::Send(chosen, {.answered = answered});
}

Ref<Celebration> BuildCardVote(Site at) {
  const std::vector<int>& cards = Now().cardOfTheDayInfo->CardsToVoteForTomorrow;
  std::vector<int> order(cards.size());
  // Shuffles places instead of cards, so `cards` keeps the server's order. Working from the back,
  // each pass settles place n - 1. Since at most three are shown, the shuffle also picks which
  // ones a longer list offers.
  std::iota(order.begin(), order.end(), 0);
  core::Random random;
  for (size_t n = order.size(); n > 1; --n) std::swap(order[n - 1], order[size_t(random.Whole(0, int(n)))]);

  auto celebration = AddCelebration(at);
  celebration->closable = false;  // the player declines
  // Capturing `cards` copies the list, although it is a reference here. The comparison is
  // therefore with the list as it was at opening, and a new one from the server closes the popup.
  CloseWhen(*celebration, [cards] { return !VoteIsOpen() || Now().cardOfTheDayInfo->CardsToVoteForTomorrow != cards; });
  MovePrizeAside(*celebration->stage);
  auto title = AddText(celebration, FromTop({0, 266}, {660, 60}), Localised("CardVoteTitle"), Title(44));
  PlaceOnWide(title->rect, Middle({370, 130}, {620, 60}));
  auto info = AddText(celebration, FromTop({0, 328}, {660, 34}), Localised("CardVoteInfo", Boost()), Words(24));
  PlaceOnWide(info->rect, Middle({370, 66}, {620, 34}));
  auto hand = celebration.Add("Hand", Middle({}, {720, 700}));
  PlaceOnWide(*hand, Middle({-320, 0}, {720, 700}));
  // Shared by all the handlers, because the list is still growing while they are made. A copy in
  // the first handler would hold one candidate and leave the other cards untouched by a vote.
  const auto candidates = std::make_shared<std::vector<Candidate>>();
  auto none = AddButton(celebration, FromBottom({0, 120}, {300, 84}), Localised("CardVoteNone"), Press::Quiet);
  PlaceOnWide(none->rect, Middle({370, -60}, {300, 84}));
  none->object.SetActive(false);
  const Ref<Celebration> self(*celebration);
  const int count = int(std::min<size_t>(order.size(), 3));
  for (int i = 0; i < count; ++i) {
    const int index = order[size_t(i)], card = cards[size_t(index)];
    // `side` is the distance from the middle in places. Three cards get -1, 0 and 1, so x is -234,
    // 0 and 234 and the middle one is raised by 34. Two get -0.5 and 0.5, so x is -117 and 117 and
    // neither is raised.
    const float side = float(i) - float(count - 1) / 2, raised = side == 0 ? 34.0f : 0;
    auto place = hand.Add("Candidate", Middle({side * 234, 10 + raised}, {214, 309}));
    AddFullCard(place, Middle({}, {214, 309}), SpriteManager::CardOf(card), LevelOf(card));
    OpensItsSheet(place, card);
    auto tick = AddPicture(place, Middle({0, -20}, {120, 120}), Token("Sign Tick"));
    tick->object.SetActive(false);
    auto vote = AddButton(hand, Middle({side * 234, -230 + raised}, {208, 98}), Localised("CardVote"), Press::Call);
    candidates->push_back({index, place, tick, vote});
    vote->Does([self, candidates, index, none = Ref<PushButton>(*none)] { Vote(self, *candidates, index, none); });

    // Dealt from above, one after the other.
    const double start = 0.35 + 0.12 * i;
    // The resting position must be read before the card is moved 900 up, since the motion has to
    // end there. The starts are 0.35, 0.47 and 0.59 seconds.
    Rect& dealt = *place;
    const Vec2 rest = dealt.position;
    dealt.position = rest + Vec2{0, 900}, dealt.angle = 40;
    vote->rect.scale = {0, 0};
    celebration->Play(MoveTo(dealt, rest, 0.35)
                          .Eased(Ease::OutCubic)
                          .With(TurnTo(dealt, -side * 4, 0.35))
                          .After(start)
                          .Call([self] { PlaySound(self->engine, "cardFlipSound"); })
                          .Then(ScaleTo(vote->rect, 1, 0.2).Eased(Ease::OutBack))
                          .Call([self] { PlaySound(self->engine, "voteButtonMoveSound"); })
                          .RealTime());
  }
  // The third card lands at 0.59 + 0.35 = 0.94 seconds and its button has grown by 1.14, so
  // declining becomes possible only after all the choices are there.
  celebration->After(1.4, [none = Ref<PushButton>(*none)] { none->object.SetActive(true); });
  // Declining sends nothing to the server but stores the day like a vote, so the player is not
  // asked again today.
  none->Does([self] {
    PlaySound(self->engine, "castNoVoteSound");
    Now().TheStore().Set(LastVoted, VotingDay()), self->Close();
  });
  PlaySound(celebration->engine, "titleAppearSound");
  return celebration;
}

}  // namespace

namespace CardOfTheDay {

bool Open() {
  const auto& info = Now().cardOfTheDayInfo;
  return info && IsOfToday(*info) && LevelReached() && Rules().IsCardPlayable(info->CardOfTheDay);
}
bool IsNew() {
  // A missing or unreadable date falls back to the default DateTime, so a player with no record
  // counts as not having seen the card.
  const std::optional<DateTime> last = DateTime::Read(Now().TheStore().GetText(LastShown));
  return Open() && last.value_or(DateTime()) < Now().CardOfTheDayTime().Date();
}
// From 23:50 on, less than ten minutes are left.
bool ChangesSoon() { return NextCard() - Now().CardOfTheDayTime() < TimeSpan::Minutes(10); }

void Show(Engine& engine) {
  if (!Open()) return;
  OpenPopup(engine, BuildCardOfTheDay);
  // Stored at every showing, including one the player asked for, so IsNew is false for the rest of
  // the day.
  Now().TheStore().Set(LastShown, Now().CardOfTheDayTime().Date().Write());
}

}  // namespace CardOfTheDay

namespace CardOfDayVoting {

// The stored text is only compared for equality, so any other day, or none, makes the vote due.
bool Due() { return VoteIsOpen() && LevelReached() && Now().TheStore().GetText(LastVoted) != VotingDay(); }

// Makes no test of its own: Due must have been true just before, since the builder dereferences
// the info.
void Show(Engine& engine) { OpenPopup(engine, BuildCardVote); }

}  // namespace CardOfDayVoting
