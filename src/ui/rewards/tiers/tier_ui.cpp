/*
 * Brings the finished road to life: it colours the entries, scrolls to a tier and plays a
 * promotion or demotion. WhenCreated needs the lists to be filled, then starts one of three
 * routines; each goes through StandAt, which waits for the layout and sets the position before the
 * page fades in. Meanwhile EachFrame looks after cards that are due for release and the reset
 * marker at the lower edge. The routines hold on to entries of `tierEntries` across their waits,
 * so that list must stay unchanged while the page is open.
 */
#include "ui/rewards/tiers/tier_ui.h"

#include <algorithm>

#include "app/parts/scroll_locks.h"
#include "app/parts/subject.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"

using namespace kit;

void TierUI::WhenCreated() {
  // The number is kept because WhenDestroyed has to release the lock under the same holder.
  lock = ScrollLocks::NewHolder();
  engine.Use<ScrollLocks>().Set(true, lock);
  const Ref<BackKey> back = object.AddComponent<BackKey>();
  back->onceSeen = formerTier.has_value();
  Listen(back->pressed, &TierUI::Close);
  Listen(Session::Now()->changed, [this, newRules = RulesChange()] {
    if (newRules()) Close();
  });
  // Gives each entry its final colours. The routines for a change of tier then turn back the
  // entries that they are about to animate, before the page becomes visible.
  for (const TierEntryUI& entry : tierEntries) Colour(entry, entry.tier <= playerTier, true);
  Start(!formerTier                ? StandAt(playerTier)
        : *formerTier < playerTier ? StartTierUpAnimation()
                                   : StartTierDownAnimation());
}
void TierUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, lock); }
void TierUI::Close() { object.Destroy(); }

const TierEntryUI& TierUI::EntryOf(int tier) const {
  // For a tier that is not on the road the last entry is used, which is the lowest one. The list
  // must not be empty.
  const auto found = std::ranges::find(tierEntries, tier, &TierEntryUI::tier);
  return found == tierEntries.end() ? tierEntries.back() : *found;
}

// ---- Colours

void TierUI::Colour(const TierEntryUI& entry, bool reached, bool withCards) {
  for (const Ref<Image>& picture : entry.pictures) picture->material = reached ? "" : "grey";
  if (entry.lock) entry.lock->object.SetActive(!reached);
  if (withCards)
    for (const Ref<DeckBuildingCardUI>& card : entry.cards) Colour(*card, reached);
}
void TierUI::Colour(DeckBuildingCardUI& card, bool reached) {
  // A card that is still to be released keeps its state, because UpdateComingSoon finds such cards
  // by it.
  Found& found = card.tile->state.found;
  if (found != Found::Soon) found = reached ? Found::Owned : Found::Missing;
}

// ---- Scrolling

float TierUI::GetTierScrollPos(int tier) const {
  // The result is 1 at the top and 0 at the bottom. It puts the middle of the entry into the
  // middle of the window: with a content of 3000, a window of 1000 and an entry 1500 above the
  // lower end, (1500 - 500) / 2000 = 0.5. Entries near an end are limited to 0 or 1, and content
  // that fits into the window gives 1.
  const float window = scroll->rect.Height(), room = scroll->content->Height() - window;
  if (room <= 0) return 1;
  const float up = scroll->content->FromScreen(EntryOf(tier).entry->ScreenMiddle()).y - scroll->content->Area().min.y;
  return std::clamp((up - window / 2) / room, 0.0f, 1.0f);
}

Tween TierUI::ScrollTo(int tier, double seconds) {
  // Starts from the present position, wherever the player has scrolled to; the target is worked
  // out once, at the start.
  return Play(Count(scroll->Position().y, GetTierScrollPos(tier), seconds,
                    [this](float up) {
                      scroll->SetPosition({0, up});
                    })
                  .Eased(Ease::InOutCubic)
                  .RealTime());
}

Routine TierUI::StandAt(int tier) {
  // Positions of entries mean nothing before the layout has given the content its height. The wait
  // ends once the content is higher than the window.
  const auto laidOut = [this] { return scroll->content->Height() > scroll->rect.Height(); };
  co_await Until(laidOut);
  scroll->SetPosition({0, GetTierScrollPos(tier)});
  Play(FadeTo(fade, 1, 0.15).RealTime());
  // Comes after the position is set, since Rise picks the entries that are inside the window. A
  // change of tier has its own animation instead.
  if (!formerTier) Rise();
}

// Tiers that are visible at the start rise into place: the shields first, then their cards one by one.
void TierUI::Rise() {
  constexpr float Far = 70;
  const auto appear = [this](const Ref<Rect>& thing, double after) {
    // The layout's position is the goal, so it is read before the thing is moved down.
    const float rest = thing->position.y;
    thing->position.y = rest - Far;
    Play(MoveYTo(thing, rest, 0.35).Eased(Ease::OutBack).After(after).RealTime());
  };
  const Box window = scroll->rect.Area();
  for (const TierEntryUI& entry : tierEntries) {
    const float middle = scroll->rect.FromScreen(entry.entry->ScreenMiddle()).y;
    // The middle decides: an entry of which only an edge can be seen stays still.
    if (middle < window.min.y || middle > window.max.y) continue;
    appear(entry.shield, 0);
    // The delay follows the column, 0 to 0.15 s, and starts again with each row of four.
    for (size_t i = 0; i < entry.cards.size(); ++i) appear(entry.cards[i]->tile->body, 0.05 * double(i % 4));
  }
}

void TierUI::EachFrame() {
  ShowNextReset();
  if (Time().unscaled >= nextComingSoonUpdate) UpdateComingSoon();
}

// Reveals cards that are released while the page is open.
void TierUI::UpdateComingSoon() {
  // Checks once a minute, but again after a second as soon as one waiting card returns true from
  // DoComingSoonUpdate.
  nextComingSoonUpdate = Time().unscaled + 60;
  for (const TierEntryUI& entry : tierEntries)
    for (const Ref<DeckBuildingCardUI>& card : entry.cards) {
      if (card->tile->state.found != Found::Soon) continue;
      if (card->ComesSoon()) {
        if (card->DoComingSoonUpdate()) nextComingSoonUpdate = Time().unscaled + 1;
      } else {
        // The refresh has to come first, since Colour skips cards that are still marked as coming
        // soon.
        card->RefreshUI(card->cardId);
        Colour(*card, entry.tier <= playerTier);
      }
    }
}

// While no marker is visible, the next one below is shown at the lower edge. After a change of tier it would cover the
// new cards.
void TierUI::ShowNextReset() {
  // The markers are compared in screen coordinates, so half the height of the window is scaled by
  // `up.y` first.
  const float low = scroll->rect.ScreenMiddle().y - scroll->rect.Height() / 2 * scroll->rect.ToScreen().up.y;
  const float high = scroll->rect.ScreenMiddle().y + scroll->rect.Height() / 2 * scroll->rect.ToScreen().up.y;
  const SeasonResetMarkerUI* next = nullptr;
  bool seen = false;
  for (const SeasonResetMarkerUI& marker : seasonResetMarkers) {
    const float at = marker.marker->ScreenMiddle().y;
    seen |= at > low && at < high;
    // The markers run from top to bottom, so the first one at or below the lower edge is the
    // nearest.
    if (at <= low && !next) next = &marker;
  }
  // The alpha stays 0 until StandAt has set the position, which keeps the footer hidden while the
  // page is still at the wrong place.
  seasonResetFooter->SetActive(next && !seen && !formerTier && fade->alpha > 0);
  if (next) footerPoints->SetText(Grouped(next->victoryPointReset));
}

// ---- Promotion and demotion

namespace {
Motion Jump(Rect& rect, float by) { return PunchScale(rect, by, 0.4).RealTime(); }
}  // namespace

Routine TierUI::StartTierUpAnimation() {
  const TierEntryUI& reached = EntryOf(playerTier);
  // WhenCreated has already coloured this tier as reached. It goes back to grey while the page is
  // hidden, so that the player can watch it light up. After a rise by several tiers, those in
  // between are in colour from the start.
  Colour(reached, false, true);
  co_await StandAt(*formerTier);
  co_await RealSeconds(0.6);
  co_await ScrollTo(playerTier, 0.7);
  PlaySound(engine, "tierSectionLevelupSfx");
  // Leaves the cards grey, as the loop below lights them one at a time.
  Colour(reached, true, false);
  Play(Jump(*reached.shield, 0.3f));
  ShowSparks(*reached.shield, reached.shield->ScreenMiddle(), tint::Gold, 1.3f);
  co_await RealSeconds(0.4);
  for (const Ref<DeckBuildingCardUI>& card : reached.cards) {
    Colour(*card, true);
    PlaySound(engine, "tierCardLevelupSfx");
    Play(Jump(card->rect, 0.08f));
    co_await RealSeconds(0.16);
  }
}

Routine TierUI::StartTierDownAnimation() {
  std::vector<const TierEntryUI*> lost;
  // From tier 12 down to 10, tiers 12 and 11 are lost, in this order. They start in colour
  // although WhenCreated has made them grey. If both tiers are equal, the list stays empty.
  for (const TierEntryUI& entry : tierEntries)
    if (entry.tier > playerTier && entry.tier <= *formerTier) lost.push_back(&entry), Colour(entry, true, true);
  co_await StandAt(*formerTier);
  co_await RealSeconds(0.6);
  // The loss is played at the old tier and the scrolling follows, the other way round than after a
  // promotion.
  for (const TierEntryUI* entry : lost) {
    Colour(*entry, false, false);
    Play(Jump(*entry->shield, 0.05f));
    for (const Ref<DeckBuildingCardUI>& card : entry->cards) {
      Colour(*card, false);
      Play(Jump(card->rect, 0.05f));
      co_await RealSeconds(0.12);
    }
  }
  co_await RealSeconds(0.4);
  co_await ScrollTo(playerTier, 0.7);
  PlaySound(engine, "Thud");
  Play(Jump(*EntryOf(playerTier).shield, 0.1f));
}
