/*
 * Shows either the list of offered challenges or the progress in the joined one, and switches
 * between the two. Refresh runs on changes of the session and about once a second; it gathers what
 * the rows would show into one value, and the list is rebuilt only when that value differs from
 * the last. The progress view follows the joined challenge, but isn't replaced while it still
 * moves. One-time rewards wait in the session until OfferReward can hand them out, directly or
 * through a popup.
 */
#include "ui/runes_challenges/challenges/challenges_ui.h"

#include <algorithm>

#include "app/parts/scroll_locks.h"
#include "app/screens.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "replies/ruleset_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/runes_challenges/challenges/challenge_popups.h"
#include "ui/runes_challenges/challenges/challenge_progress_ui.h"

using namespace kit;

namespace {
constexpr float Spacing = 16;  // of the list
}

// ---- The current state

void ChallengesUI::WhenCreated() {
  Listen(Session::Now()->changed, &ChallengesUI::Refresh);
  Refresh();
}

// Refreshed each second, because challenges open and close over time.
void ChallengesUI::EachFrame() {
  if (Time().unscaled >= nextSecond) Refresh();
  // Rows slide in only on the frame in which the list comes into view, not at each rebuild while
  // the player looks at it.
  const bool seen = listPage->Active() && IsOnSeenPage(object);
  if (seen && !listIsSeen) SlideRowsIn();
  listIsSeen = seen;
}

void ChallengesUI::Refresh() {
  nextSecond = Time().unscaled + 1;
  const Session& session = *Session::Now();
  const Challenges::Rule joined = Challenges::Joined();
  // The wish for the list ends with the challenge, so that the next one joined opens on its
  // progress.
  if (!joined) prefersList = false;
  // A view that still moves stays, even if its challenge is over; a later refresh tries again. The
  // reference is emptied along with it, so that the next step can build the view of another
  // challenge in the same pass.
  if (progress && !Challenges::Same(progress->rule, joined) && !progress->Moves())
    std::exchange(progress, {})->object.Destroy();
  if (joined && !progress) progress = progressPage->Make(BuildChallengeProgress, joined);
  progressPage->SetActive(progress && !prefersList);
  listPage->SetActive(!progressPage->Active());

  const IMainMenu* menu = IMainMenu::Now();
  // Not updated during a visit, so the marks on new challenges stay until the player goes to
  // another tab.
  if (!menu || menu->currentTierPage != Tab::Challenges) unseen = Challenges::Unseen();
  Offers now{.language = Texts::Instance().Language()};
  // With a minimum of 4, a player at level 3 gets 5 here: the text names one more than the stored
  // minimum.
  if (session.currentChallenges && Mine().PlayerProgress.Level < session.currentChallenges->minPlayerLevel)
    now.opensAtLevel = session.currentChallenges->minPlayerLevel + 1;
  const ChallengeState& state = Mine().ChallengeState;
  for (const Challenges::Rule& rule : Challenges::Offered()) {
    Offer offer{.rule = rule, .begun = Challenges::HasBegun(*rule), .free = Challenges::IsFree(*rule)};
    offer.joined = joined == rule, offer.closed = joined && !offer.joined;
    if (offer.joined) offer.wins = state.Wins, offer.losses = state.Losses;
    offer.isNew = std::ranges::find(unseen, rule->Id) != unseen.end();
    now.all.push_back(offer);
  }
  // Without this, the rows would be destroyed and built again each second. The language is part of
  // the value, so changing it renews the texts too.
  if (now == shown) return;
  shown = now;
  ShowOffers(now);
}

// ---- The list

void ChallengesUI::ShowOffers(const Offers& offers) {
  list->rect.DestroyChildren();
  if (notice) notice->Destroy();
  if (offers.opensAtLevel > 0 || offers.all.empty()) {
    const std::string why =
        offers.opensAtLevel > 0 ? Localised("UnlockChallenges", offers.opensAtLevel) : Localised("NoChallenges");
    notice = listPage->Make(AddEmpty, Middle({}, {700, 400}), "Cup", Localised("Challenges"), why);
    return;
  }
  list->rect.Make([&](Site at) {
    // Standing challenges come first, then the special ones. A group without offers gets no
    // heading.
    for (const bool standing : {true, false}) {
      const auto belongs = [standing](const Offer& offer) { return offer.rule->isStandard == standing; };
      if (std::ranges::none_of(offers.all, belongs)) continue;
      AddHeading(at, Localised(standing ? "ChallengesStanding" : "ChallengesSpecial"));
      for (const Offer& offer : offers.all)
        if (belongs(offer)) AddOffer(at, offer);
    }
  });
}

namespace {

// Grey is tested first, so it overrides the colours that belong to certain ids. Ids not named here
// share the last frame.
PictureRef Enamel(const ChallengeRule& rule, bool grey) {
  constexpr Cut Edge{24, 5, false, 8};
  if (grey) return Framed(Rgb(0x8C8078), Rgb(0x4C4340), Edge, 5);
  if (rule.Id == "CHALLENGE_BASIC") return Framed(Rgb(0x64B0AA), Rgb(0x205A60), Edge, 5);
  if (rule.Id == "CHALLENGE_EXPERT") return Framed(Rgb(0x5FAEEE), Rgb(0x1F4E94), Edge, 5);
  return Framed(Rgb(0x6673B4), Rgb(0x2A2B58), Edge, 5);
}

}  // namespace

void ChallengesUI::AddOffer(Site at, const Offer& offer) {
  const ChallengeRule& rule = *offer.rule;
  const bool grey = offer.closed || !offer.begun;
  // The offer is copied, because the one passed in belongs to a local value of Refresh, which is
  // gone by the time of a tap.
  const auto open = [this, offer] { Open(offer); };
  auto row = AddPanel(at, Across(172, 20), Enamel(rule, grey));
  row->rect.name = "Challenge " + Challenges::Name(rule);
  row.AddComponent<SharesLine>();
  row.AddComponent<Fade>();
  MakeTappable(row, open);

  AddPicture(row, FromLeft({14, 4}, {144, 144}), Token(SpriteManager::ChallengeToken(rule.Id)))->material =
      grey ? "grey" : "";
  // Width kept free for the clock, which standing challenges don't have. The right margin of the
  // name is 24 without it and 174 with it.
  const float clock = rule.isStandard ? 0 : 150;
  AddName(row, All({172, 24 + clock, 18, 104}), Challenges::Name(rule), Left(Title(34)));
  AddText(row, FromLeft({172, -2}, {240, 28}), Localised("ChallengeWinUpTo"), Left(Words(20, tint::Muted)));
  AddGoldAndCards(row, FromLeft({172, -42}, {300, 44}), rule.MaxGoldAward(), rule.MaxCardsAward(), 0);
  if (clock > 0)
    AddChallengeClock(
        row, {.anchor = Anchor::TopRight, .size = {clock - 8, 38}, .position = {-24, -18}, .pivot = Pivot::TopRight},
        rule, false);

  if (offer.isNew)
    AddText(AddPlate(row, {.anchor = Anchor::TopLeft, .size = {84, 36}, .position = {-8, 12}, .pivot = Pivot::TopLeft},
                     Framed(tint::Red, tint::RedDeep, {18, 3}, 3)),
            All({8, 8, 0, 2}), Localised("ChallengeCallout"), Title(20));

  const Placement right = FromRight({18, -28}, {176, 84});
  // A begun challenge that is closed by another one gets nothing on the right, but its row can
  // still be tapped and then tells why.
  if (offer.joined) {
    AddText(row, FromRight({24, -10}, {240, 34}), Localised("ChallengeProgress", offer.wins, rule.MaxWins),
            Right(Title(24)));
    AddLosses(row, FromRight({24, -50}, {240, 38}), 38, offer.losses, rule.MaxLosses);
  } else if (!offer.begun) {
    AddText(row, right, Localised("ChallengeSoon"), Title(28, tint::Muted));
  } else if (!offer.closed) {
    auto price = offer.free ? AddButton(row, right, Localised("Free"), Press::Call)
                            : AddPrice(row, right, "", {Currency::Gems, rule.GemEntryFee}, Press::Offer);
    price->Does(open);
    // A player with too few gems gets the same popup; nothing is paid by pressing here.
    price->whenUnaffordable = open;
  }
}

// The list's real spacing is animated, so it has to end at the value that BuildChallenges gave it.
void ChallengesUI::SlideRowsIn() {
  constexpr float Far = 70;
  list->spacing = Far;
  Play(Change(list, &Flow::spacing, Spacing, 0.4).Eased(Ease::OutCubic).RealTime());
  ShowOneByOne(*list, 0.05);
}

void ChallengesUI::Open(const Offer& offer) {
  if (offer.closed) return Say(engine, Localised("ChallengeInProgressErr"));
  if (offer.joined) return ShowProgress();
  OpenPopup(engine, BuildChallengeInfo, offer.rule);
}

void ChallengesUI::ShowList() {
  prefersList = true;
  Refresh();
}
void ChallengesUI::ShowProgress() {
  prefersList = false;
  Refresh();
  // Only after Refresh is the progress view sure to be the current one and its page active.
  if (progress) progress->Arrive();
}

// ---- Rewards

VictoryRewardUI::Landing ChallengesUI::Landing() const {
  return progress ? progress->Landing() : VictoryRewardUI::Landing{};
}

// Does nothing while a popup is open or the progress still moves. The reward then stays in the
// session, so a later call can offer it.
void ChallengesUI::OfferReward() {
  if (!Session::Now()->battle.oneTimeReward || reward || (progress && progress->Moves())) return;
  const auto collect = [&locks = engine.Use<ScrollLocks>()] {
    Session& session = *Session::Now();
    // Taken out of the session before the events are raised, so that their listeners don't find it
    // there a second time.
    Gain gain = *std::exchange(session.battle.oneTimeReward, {});
    locks.Set(true, ScrollLock::OneTimeReward);  // other greetings wait until the player has seen it
    gain.shown = [&locks] { locks.Set(false, ScrollLock::OneTimeReward); };
    session.changed.Raise();  // from now on, it is included in what is displayed
    session.gained.Raise(gain);
  };
  const Challenges::Step* step = progress ? progress->StepReached() : nullptr;
  // With no step to present, the reward is collected at once, without a popup.
  if (!step) return collect();
  reward = OpenPopup(engine, BuildChallengeStep, *step, collect);
}

void ChallengesUI::LookInto(const Challenges::Prize& prize) {
  if (prize.card) InfoPanelUI::Open({prize.card, 0}, false);
  ChallengesUI* page = Now();
  // A card can be shown without this page, but a chest preview goes through the page's event and
  // needs it.
  if (!prize.chest || !page) return;
  const int own = ChestContentsRarityRule::Capped(Mine().PlayerProgress.Tier);
  page->previewsChest.Raise(prize.chest->ChestId, prize.chest->UsePlayerTier ? own : prize.chest->ChestTier);
}

// ---- Layout

Ref<ChallengesUI> BuildChallenges(Site page) {
  auto all = page.Add<ChallengesUI>("Challenge page", All());
  auto listPage = all.Add("List", All());
  // These fields have to be set before WhenCreated runs, since its Refresh uses both pages and the
  // list.
  all->listPage = listPage;
  all->list = AddPage(listPage, Spacing);
  all->progressPage = all.Add("Progress", All());
  return all;
}
