/*
 * Shows one card, or an empty place, in the library, the deck and the lists of unfound cards and
 * tiers. RefreshUI picks the look from the card id, the location and the release date, and taps
 * are sent to the deck page or the card's info panel. A drag starts here, but the page supplies
 * the carried object, which receives the rest of the touch.
 */
#include "ui/collection/cards/deck_building_card_ui.h"

#include <algorithm>

#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"

namespace {

// How long a finger must rest on a library card before it lifts and can be dragged.
constexpr double HoldSeconds = 0.25;

// The card must have a rule; both paths to this have found one first.
TimeSpan TimeLeft(int cardId) { return Rules().GetCardRule(cardId)->ReleaseDate - Session::Now()->ClientTimeUTC(); }
std::string TimeToRelease(int cardId) { return UIStringUtils::TimeStringForSeconds(TimeLeft(cardId), false, true); }

}  // namespace

void DeckBuildingCardUI::WhenCreated() { Listen(tile->clicked, &DeckBuildingCardUI::OnCardPress); }

void DeckBuildingCardUI::RefreshUI(int newId) {
  // Compares the old id with the new one while replacing it, so a refresh with the same card does
  // not bounce.
  const bool changed = std::exchange(cardId, newId) != newId;
  const bool emptySlot = !cardId && displayLocation == DisplayLocation::Deck;
  ShowEmptySlot(emptySlot);
  // Id 0 means no card. In the deck the tile stays visible for its well; elsewhere it is made
  // transparent.
  if (!cardId) return void(fade->alpha = emptySlot ? 1 : 0);
  tile->Show(SpriteManager::CardOf(cardId));
  kit::CardState state = SpriteManager::StateOf(Mine(), cardId);
  if (displayLocation == DisplayLocation::TierUI) state.HideBar(), state.note.clear();
  tile->state = state;
  SetCardBackVisible(false);
  // Must follow the normal state and the hidden card back, as it replaces both for an unreleased
  // card.
  if (ComesSoon()) DoComingSoonUpdate();
  ShowCard();
  if (changed && displayLocation == DisplayLocation::Deck) Bounce();
}

void DeckBuildingCardUI::Bounce() {
  rect.scale = {0.8f, 0.8f};
  Play(ScaleTo(rect, 1, 0.3).Eased(Ease::OutBack).RealTime());
}

// A card the player already owns never counts as coming soon, whatever its release date.
bool DeckBuildingCardUI::ComesSoon() const {
  const MetaCardRule* rule = Rules().GetCardRule(cardId);
  return rule && !Mine().HasCard(cardId) &&
         SharedConstants::CardComingSoon(cardId, *rule, Session::Now()->ClientTimeUTC());
}

bool DeckBuildingCardUI::DoComingSoonUpdate() {
  const std::vector<int> coming = Card::GetUpcomingCards(Rules(), Session::Now()->ClientTimeUTC(), CardType::Any);
  // Only the next card to be released shows its face and the time left; later ones show their
  // back. The return value is true while that next card has less than an hour to go.
  const bool first = !coming.empty() && coming.front() == cardId;
  tile->state = {.found = kit::Found::Soon,
                 .note = first ? Localised("ReleasedIn") + " " + TimeToRelease(cardId) : Localised("ComingSoon")};
  SetCardBackVisible(!first);
  return first && TimeLeft(cardId).ticks < TimeSpan::Hour;
}

void DeckBuildingCardUI::ShowEmptySlot(bool shown) {
  // The well is made when first needed and then only switched on and off. A tile 200 wide gets a
  // well of 188 by 236.
  if (shown && !well) {
    const float width = rect.Width();
    well = rect.Make([width](Site tile) {
      return kit::AddWell(tile, kit::FromTop({0, width * 0.62f}, {width * 0.94f, width * 1.18f}));
    });
  }
  if (well) well->object.SetActive(shown);
  tile->body->SetActive(!shown);
}

void DeckBuildingCardUI::SetCardBackVisible(bool visible) {
  if (visible && !cardBack) {
    const float width = tile->rect.Width();
    cardBack = tile->body->Make([width](Site body) {
      return kit::AddCardBack(body, kit::FromTop({0, width * 0.62f}, {width * 0.9f, width * 1.22f}));
    });
  }
  if (cardBack) cardBack->object.SetActive(visible);
}

void DeckBuildingCardUI::OnCardPress() {
  // The order matters: a hidden tile ignores taps, a universal card has its own sheet, and an
  // unreleased card only tells its date, so none of these reach the page as ordinary cards.
  if (Hidden()) return;
  DeckBuildingUI* page = DeckBuildingUI::Now();
  if (tile->Card()->kind == kit::CardKind::Universal && page) return page->OpenUniversalInfoUI();
  if (ComesSoon()) return kit::Say(engine, Localised("CardReleasedIn", TimeToRelease(cardId)));
  switch (displayLocation) {
    case DisplayLocation::Library:
      if (page) page->OnLibraryPress(*this);
      return;
    case DisplayLocation::Deck:
      if (page) page->OnDeckPress(*this, slotIndex);
      return;
    case DisplayLocation::Unfound:
    case DisplayLocation::TierUI:
      return InfoPanelUI::Open({cardId, 0}, false);
  }
}

// ---- Dragging

void DeckBuildingCardUI::Pressed(const Touch&) {
  if (displayLocation != DisplayLocation::Library || Hidden()) return;
  // Stops the motion of an earlier press, which would otherwise scale the same body.
  lifting.Kill();
  lifting = Play(ScaleTo(tile->body, 1.06f, 0.1).After(HoldSeconds).RealTime());
}

bool DeckBuildingCardUI::WantsDrag(const Touch& touch) {
  const DeckBuildingUI* page = DeckBuildingUI::Now();
  if (displayLocation != DisplayLocation::Library || Hidden() || !page) return false;
  // The touch must have lasted 0.25 seconds, unless the page is already waiting for a slot; then a
  // drag may begin at once.
  return page->WaitsForSlot() || Time().unscaled - touch.since >= HoldSeconds;
}
void DeckBuildingCardUI::DragBegan(const Touch& touch) {
  // The page is there because WantsDrag refuses the drag without one.
  carried = DeckBuildingUI::Now()->PickUp(*this);
  carried->DragBegan(touch);
}
void DeckBuildingCardUI::Dragged(const Touch& touch) {
  if (carried) carried->Dragged(touch);  // gone if the player's record has changed meanwhile
}
void DeckBuildingCardUI::DragEnded(const Touch& touch) {
  if (carried) carried->DragEnded(touch);
}

Ref<DeckBuildingCardUI> BuildCollectionCard(Site at, const Placement& placement, int cardId,
                                            DeckBuildingCardUI::DisplayLocation location, int slotIndex) {
  const auto tile = kit::AddCardTile(at, placement, SpriteManager::CardOf(cardId));
  const Ref<Fade> fade = tile.AddComponent<Fade>();
  const Ref<DeckBuildingCardUI> card = tile.AddComponent<DeckBuildingCardUI>();
  card->tile = tile, card->fade = fade;
  // The id is set directly, so a first RefreshUI with the same id sees no change and the card does
  // not bounce on appearing.
  card->cardId = cardId, card->displayLocation = location, card->slotIndex = slotIndex;
  return card;
}
