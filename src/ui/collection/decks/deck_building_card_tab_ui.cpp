/*
 * Runs the tab for one type of card: the deck's slots and, below them, the library, the cards not
 * found and those coming soon. RefreshUI and SortIntoLists bring the tiles in line with the
 * player's record and the rules, reusing tiles where they can. A card reaches a slot by a press or
 * by dragging; both ways end in FlyToSlot and then TrySwapCard. That order matters, because both
 * read `selectedCard` and the second clears it. `usePressed` means that a slot is being chosen,
 * and DeSelectEverything is the common way back from any such state.
 */
#include "ui/collection/decks/deck_building_card_tab_ui.h"

#include <algorithm>

#include "app/player_model_coordinator.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "webapi/card_requests.h"

using Location = DeckBuildingCardUI::DisplayLocation;

namespace {

constexpr double FlightTime = 0.26, ScrollTime = 0.25;
constexpr float BubbleRoom = 124;  // between the rows of the library

// Any type other than Spell is looked up among the troops.
const std::vector<int>& CardsOf(const Deck& deck, CardType type) {
  return type == CardType::Spell ? deck.SpellCards : deck.TroopCards;
}

// Titans are sorted between uncommon and rare cards.
int Rank(Rarity rarity) {
  // The position in this list is the rank, so Titan gets 2 and Rare 3. A rarity that is not listed
  // would get 5 and come last.
  constexpr Rarity order[] = {Rarity::Common, Rarity::Uncommon, Rarity::Titan, Rarity::Rare, Rarity::Heroic};
  return int(std::ranges::find(order, rarity) - order);
}

// Cards without the needed rule get 0 and so stand at the front.
int SortKey(int cardId, CardSorting sorting) {
  const Session& session = *Session::Now();
  const MetaCardRule* meta = session.metaRuleset->GetCardRule(cardId);
  const CardRule* rule = session.battleRuleset->GetCardRule(cardId);
  switch (sorting) {
    case CardSorting::Cost:
      return rule ? rule->ManaCost : 0;
    case CardSorting::Tier:
      return meta ? meta->AvailableTier : 0;
    case CardSorting::Rarity:
      return meta ? Rank(meta->Rarity) : 0;
  }
  return 0;
}

}  // namespace

const Deck& ChosenDeck() {
  static const Deck none;
  // A negative index turns into a huge number here, so the one comparison below catches it as
  // well. Then the empty deck is returned, which is static because callers get a reference.
  const size_t chosen = size_t(Mine().CurrentDeck);
  return chosen < Mine().Decks.size() ? Mine().Decks[chosen] : none;
}

int CardsThatCanGrow(CardType type) {
  const MetaRuleset& rules = Rules();
  return int(std::ranges::count_if(Mine().PlayerProgress.Cards, [&](const Card& card) {
    const MetaCardRule* rule = rules.GetCardRule(card.CardId);
    return rule && rule->CardType == type && card.CanUpgrade(rules);
  }));
}

// Returns an empty reference if there is no such card. Callers also pass a `selectedCard` of 0,
// meaning nothing is selected, and count on finding none.
Ref<DeckBuildingCardUI> DeckBuildingCardTabUI::CardIn(const Cards& cards, int cardId) {
  const auto found = std::ranges::find_if(cards, [&](const auto& card) { return card->cardId == cardId; });
  return found == cards.end() ? Ref<DeckBuildingCardUI>() : *found;
}

// ---- Setup

void DeckBuildingCardTabUI::WhenCreated() {
  // The buttons read `selectedCard` when they are pressed, not now, so one bubble and one prompt
  // serve all cards.
  cardSelectionUI.rect->SetActive(false), prompt.rect->SetActive(false);
  cardSelectionUI.use->Does([this] { OnUseButtonPress(selectedCard); });
  cardSelectionUI.info->Does([this] { OpenCardInfoWithId(selectedCard); });
  prompt.cancel->Does([this] { DeSelectEverything(); });
  for (const Ref<Rect>& open : {cardSelectionUI.rect, prompt.rect})
    Listen(open->AddComponent<kit::BackKey>()->pressed, [this] { DeSelectEverything(); });
}

// Empties the lists. Returns a tile for each card of the rules, which may have changed since the tiles were made.
DeckBuildingCardTabUI::Cards DeckBuildingCardTabUI::TakeTiles() {
  // `former` holds the tiles not yet claimed by a rule. What is left of it after the loop belongs
  // to cards that the rules no longer have.
  Cards former, all;
  for (Cards* list : {&libraryCards, &notFoundCards, &comingSoonCards})
    former.insert(former.end(), list->begin(), list->end()), list->clear();
  for (const MetaCardRule& rule : Rules().Cards) {
    if (rule.CardType != tabCardType) continue;
    const Ref<DeckBuildingCardUI> known = CardIn(former, rule.CardId);
    std::erase(former, known);
    // New tiles start in the library's grid whatever their state; SortIntoLists moves them where
    // they belong.
    all.push_back(known ? known
                        : library.grid->rect.Make(BuildCollectionCard, kit::Middle({}, kit::CardCell), rule.CardId,
                                                  Location::Library, -1));
  }
  for (const Ref<DeckBuildingCardUI>& withdrawn : former) withdrawn->object.Destroy();
  return all;
}

// ---- Showing the player's record

void DeckBuildingCardTabUI::RefreshUI() {
  const std::vector<int>& slots = CardsOf(ChosenDeck(), tabCardType);
  // Adds tiles for slots that have none yet. A tile keeps its slot index for good; just the card
  // it shows is changed by the refresh below.
  for (size_t i = deckCards.size(); i < slots.size(); ++i)
    deckCards.push_back(deckContainer->rect.Make(BuildCollectionCard, kit::Middle({}, kit::CardCell), slots[i],
                                                 Location::Deck, int(i)));
  for (size_t i = 0; i < std::min(slots.size(), deckCards.size()); ++i) deckCards[i]->RefreshUI(slots[i]);
  // Must come before the sorting, which hides the lists again as long as `usePressed` is set.
  DeSelectEverything();
  SortIntoLists();
  // Lets the next frame check the upcoming cards at once instead of after the rest of a minute.
  nextComingSoonUpdate = 0;
  dust->SetActive(Rules().CraftingRules.CraftingEnabled);
  dustAmt->SetText(kit::Grouped(Mine().PlayerProgress.CraftingDust));
  for (size_t rarity = 0; rarity < universalCardUIs.size(); ++rarity) {
    // The place in `universalCardUIs` is the numeric value of the rarity, so the two must stay in
    // step. No record counts as 0, which turns the picture grey.
    const Card* card = Mine().GetUniversalCardProgress(Rarity(rarity));
    const int count = card ? card->Quantity : 0;
    universalCardUIs[rarity].picture->material = count ? "" : "grey";
    universalCardUIs[rarity].count->SetText(kit::Grouped(count));
  }
}

// Each card is in the library, or among those not found or not released yet.
void DeckBuildingCardTabUI::SortIntoLists() {
  const Session& session = *Session::Now();
  Cards all = TakeTiles();
  const CardSorting sorting = DeckBuildingUI::Now()->currentSort;
  // The id settles ties, so the order is the same each time: with equal costs of 3, card 7 comes
  // before card 12.
  std::ranges::sort(all, {}, [&](const Ref<DeckBuildingCardUI>& card) {
    return std::pair(SortKey(card->cardId, sorting), card->cardId);
  });
  const std::vector<int> upcoming = Card::GetUpcomingCards(*session.metaRuleset, session.ClientTimeUTC(), tabCardType);
  const auto release = [&](int cardId) { return std::ranges::find(upcoming, cardId); };

  for (const Ref<DeckBuildingCardUI>& card : all) {
    // Owning a card outweighs its release date: an owned card goes to the library even if it is
    // still listed as upcoming.
    const bool owned = Mine().HasCard(card->cardId), coming = !owned && release(card->cardId) != upcoming.end();
    card->displayLocation = owned ? Location::Library : Location::Unfound;
    (owned ? libraryCards : coming ? comingSoonCards : notFoundCards).push_back(card);
    // Cards in the deck are hidden here but stay in `libraryCards`, so they still count as owned
    // and can be found by id.
    card->object.SetActive(!owned || !ChosenDeck().ContainsCard(card->cardId, tabCardType));
    if (card->object.Active()) card->RefreshUI(card->cardId);
  }
  // Replaces the chosen sorting for this list: its cards follow the order of `upcoming`.
  std::ranges::sort(comingSoonCards, {}, [&](const auto& card) { return release(card->cardId); });
  const std::pair<Cards*, Section*> lists[] = {
      {&libraryCards, &library}, {&notFoundCards, &notFound}, {&comingSoonCards, &comingSoon}};
  for (const auto& [cards, section] : lists)
    for (const Ref<DeckBuildingCardUI>& card : *cards) {
      // Moving each tile to the end in turn leaves the grid's children in the order of the list,
      // including tiles that already had the right parent.
      Rect& ground = section->grid->rect;
      if (card->object.Parent() != &ground) card->object.SetParent(ground, Object::Keep::LocalPlacement);
      card->object.SetLast();
    }
  // A refresh can happen while a slot is being chosen; then the lists must stay hidden.
  ShowLists(!usePressed);
}

void DeckBuildingCardTabUI::ShowLists(bool shown) {
  // A section without cards loses its heading too. The library is the exception and stays visible
  // even when empty.
  const auto show = [&](const Section& section, bool any) {
    section.heading->SetActive(shown && any), section.grid->object.SetActive(shown && any);
  };
  show(library, true);
  show(notFound, !notFoundCards.empty());
  show(comingSoon, !comingSoonCards.empty());
  universalHeading->SetActive(shown), universalRow->SetActive(shown);
}

// Owned cards out of all cards of this type: 40 owned, 5 not found and 3 coming soon give "40/48".
std::string DeckBuildingCardTabUI::CardCountText() const {
  const size_t all = libraryCards.size() + notFoundCards.size() + comingSoonCards.size();
  return std::to_string(libraryCards.size()) + "/" + std::to_string(all);
}

// Reveals cards that are released while the page is open.
void DeckBuildingCardTabUI::EachFrame() {
  if (Time().unscaled >= nextComingSoonUpdate) UpdateComingSoon();
}
void DeckBuildingCardTabUI::UpdateComingSoon() {
  // The usual wait is a minute. It is set first so that a tile below can shorten it to a second.
  nextComingSoonUpdate = Time().unscaled + 60;
  // One card that has been released is enough to sort everything anew. This also refills
  // `comingSoonCards`, so the loop below sees the new list.
  if (!std::ranges::all_of(comingSoonCards, [](const auto& card) { return card->ComesSoon(); })) SortIntoLists();
  for (const Ref<DeckBuildingCardUI>& card : comingSoonCards)
    if (card->DoComingSoonUpdate()) nextComingSoonUpdate = Time().unscaled + 1;
  Session::Now()->CheckForNewCards();
}

// ---- Order

void DeckBuildingCardTabUI::SortCards(CardSorting sorting) {
  // The argument just picks the button's text. SortIntoLists reads the order from DeckBuildingUI's
  // `currentSort`, which must be set before this call.
  DeSelectEverything();
  sortingButton->text = sorting == CardSorting::Tier     ? Localised("SortByTier")
                        : sorting == CardSorting::Rarity ? Localised("SortByRarity")
                                                         : Localised("SortByMana");
  SortIntoLists();
}

// The cards appear one after the other, from the upper left.
void DeckBuildingCardTabUI::AnimateCardChange(const Cards& cards, Tween& running) {
  // Finishes the former intro first; cards it had left half faded would otherwise stay so if they
  // are not part of the new one.
  running.Finish();
  Motion intro;
  int i = 0;
  for (const Ref<DeckBuildingCardUI>& card : cards) {
    if (!card->object.Active()) continue;
    // Four cards to a row: card 5 starts at 0.05 * 1 + 0.024 * 1 = 0.074 seconds. Hidden cards are
    // not counted. Card 23 would start at 0.322, so it and those after it simply stay visible.
    const double start = 0.05 * (i / 4) + 0.024 * (i % 4);
    if (start > 0.3) break;  // below the window
    // Set at once and not in the motion, or the later cards would be seen before their turn.
    card->fade->alpha = 0, card->rect.scale = {1.1f, 1.1f};
    intro.At(start, FadeTo(card->fade, 1, 0.1));
    intro.At(start, ScaleTo(card->rect, 1, 0.2).Eased(Ease::OutCubic));
    ++i;
  }
  running = Play(std::move(intro).RealTime());
}
void DeckBuildingCardTabUI::AnimateDeckChange() { AnimateCardChange(deckCards, deckIntro); }
void DeckBuildingCardTabUI::AnimateCardSortChange() { AnimateCardChange(libraryCards, sortIntro); }

// ---- Selecting a card

void DeckBuildingCardTabUI::OnLibraryPress(DeckBuildingCardUI& card) {
  // While a slot is being chosen, a press in the library must not replace the card that waits for
  // it.
  if (usePressed) return;
  DeSelectEverything();
  SetSelectedCard(card);
}

void DeckBuildingCardTabUI::SetSelectedCard(DeckBuildingCardUI& card) {
  selectedCard = card.cardId;
  card.tile->state.picked = true;

  const Card* owned = Mine().GetCardById(selectedCard);
  const bool grows = owned && owned->CanUpgrade(Rules());
  cardSelectionUI.info->text = Localised(grows ? "Upgrade" : "Info");
  Grid& grid = *library.grid;
  // Counts the visible tiles ahead of the card, since the hidden ones take no cell. With 4
  // columns, 6 tiles ahead put the card in row 1, and the gap opens below that row.
  int index = 0;
  for (const Ref<DeckBuildingCardUI>& other : libraryCards) {
    if (other.Get() == &card) break;
    index += other->object.Active();
  }
  parting.Kill();
  if (std::exchange(grid.partsBelow, index / grid.Columns()) != grid.partsBelow) grid.parting = 0;
  parting = Play(Change(grid, &Grid::parting, BubbleRoom, 0.14).RealTime());

  Rect& bubble = *cardSelectionUI.rect;
  const Box room = grid.rect.Area();
  const Vec2 below = card.rect.InParent() - Vec2{0, kit::CardCell.y / 2 + 10};
  // Keeps the bubble inside the grid while its point stays below the card. With a width of 200
  // `half` is 108: if the grid begins at -300 and the card is at -250, the bubble goes to -192 and
  // the point to -58.
  const float half = bubble.Width() / 2 + 8;
  const float x = Clamp(below.x, room.min.x + half, room.max.x - half);
  bubble.SetActive(true);
  bubble.SetLast();
  bubble.SetInParent({x, below.y});
  cardSelectionUI.point->position.x = below.x - x;
  // Measured at full size, before the bubble is shrunk for its opening.
  BringIntoView(bubble);
  bubble.scale = {0.6f, 0.6f};
  Play(ScaleTo(bubble, 1, 0.24).Eased(Ease::OutBack).RealTime());
}

void DeckBuildingCardTabUI::OnUseButtonPress(int cardId) {
  // This clears `selectedCard`, so the id is set again afterwards. The argument is a copy and
  // survives.
  DeSelectEverything();
  selectedCard = cardId;
  OfferSlots();
  ShowLists(false);
  prompt.rect->SetActive(true);
  prompt.card->RefreshUI(cardId);
  // It appears below the deck. If the window is too low for both, the page scrolls past what is above the deck.
  const ScrollView& view = *DeckBuildingUI::Now()->scroll;
  const Rect& deck = deckContainer->rect;
  constexpr float Below = 16;
  // How far the deck's lower edge is from the top of the content, as a negative number. At -700,
  // with a prompt of 300 and a window of 900, the page scrolls by 16 + 300 + 700 - 900 = 116. In a
  // window of 1100 the result is negative and becomes 0.
  const float deckEnds = view.content->FromScreen(deck.ToScreen() * deck.Area().min).y - view.content->Area().max.y;
  ScrollTo(std::max(0.0f, Below + prompt.rect->Height() - deckEnds - view.rect.Height()), ScrollTime);
}

// Shared by the use button and by dragging. It leaves the lists alone; the button's handler hides
// them itself.
void DeckBuildingCardTabUI::OfferSlots() {
  usePressed = true;
  for (const Ref<DeckBuildingCardUI>& slot : deckCards) slot->tile->state.HideBar(), slot->tile->Sway(true);
  ScrollTo(0, ScrollTime);
}

void DeckBuildingCardTabUI::DeSelectEverything() {
  // The tile is looked up by id, so this has to happen before `selectedCard` is cleared.
  if (selectedCard)
    if (const Ref<DeckBuildingCardUI> card = CardIn(libraryCards, selectedCard)) card->tile->state.picked = false;
  selectedCard = 0;
  if (carried) carried->object.Destroy();
  if (cardSelectionUI.rect->Active()) {
    cardSelectionUI.rect->SetActive(false);
    parting.Kill();
    parting = Play(Change(library.grid, &Grid::parting, 0, 0.1).RealTime());
  }
  // The rest undoes OfferSlots and the prompt, and is skipped if no slot was being chosen. The
  // flag is cleared in the same step.
  if (!std::exchange(usePressed, false)) return;
  prompt.rect->SetActive(false);
  for (const Ref<DeckBuildingCardUI>& slot : deckCards) slot->tile->Sway(false), slot->RefreshUI(slot->cardId);
  ShowLists(true);
}

// A card the player does not own is opened at level 0.
void DeckBuildingCardTabUI::OpenCardInfoWithId(int cardId) {
  const Card* card = Mine().GetCardById(cardId);
  InfoPanelUI::Open({cardId, card ? card->Level : 0}, true);
}

// ---- Putting it into the deck

void DeckBuildingCardTabUI::OnDeckPress(DeckBuildingCardUI& card, int slotIndex) {
  // The flight starts from the prompt if it was opened, else from the selected tile in the
  // library. With nothing chosen, a filled slot opens its card's information and an empty one
  // gives a hint.
  const Ref<DeckBuildingCardUI> chosen = usePressed ? prompt.card : CardIn(libraryCards, selectedCard);
  if (!chosen) {
    if (!card.cardId) return kit::Say(engine, Localised("ChooseFromLibrary"));
    return OpenCardInfoWithId(card.cardId);
  }
  FlyToSlot(card, chosen->rect.ScreenPosition());
  TrySwapCard(slotIndex);
}

// ---- Dragging it there

Ref<UIDraggable> DeckBuildingCardTabUI::PickUp(DeckBuildingCardUI& card) {
  // A card dragged out of the library becomes the selected one first. If a slot was already being
  // chosen, the selection stands and that card is carried.
  if (!usePressed) {
    DeSelectEverything();
    selectedCard = card.cardId;
    OfferSlots();
  }
  kit::PlaySound(engine, "Card");
  // What follows the pointer is a copy in the layer for flights. The tile itself stays in its
  // place and is hidden.
  carried = LiftOut(selectedCard)->object.AddComponent<UIDraggable>();
  carried->Listen(carried->moved, [this](Vec2 screen) { PointOut(screen); });
  carried->Listen(carried->dropped, [this](Vec2 screen) { PutDown(screen); });
  card.HideCard();
  return carried;
}

void DeckBuildingCardTabUI::PointOut(Vec2 screen) {
  // Empty when the pointer is over no slot; then the mark is taken from every slot.
  const Ref<DeckBuildingCardUI> under = SlotAt(screen);
  for (const Ref<DeckBuildingCardUI>& slot : deckCards) slot->tile->state.picked = slot == under;
}

void DeckBuildingCardTabUI::PutDown(Vec2 screen) {
  if (const Ref<DeckBuildingCardUI> slot = SlotAt(screen)) {
    FlyToSlot(*slot, screen);
    return TrySwapCard(slot->slotIndex);
  }
  // Dropped beside the slots with the prompt open, the card appears in the prompt again and the
  // choice goes on. Without the prompt, the choice ends.
  if (prompt.rect->Active()) return prompt.card->ShowCard();
  // Looked up before the selection is cleared, since the id is gone afterwards.
  const Ref<DeckBuildingCardUI> home = CardIn(libraryCards, selectedCard);
  DeSelectEverything();
  if (home) home->ShowCard();
}

Ref<DeckBuildingCardUI> DeckBuildingCardTabUI::SlotAt(Vec2 screen) const {
  // The point is converted into the slot's own coordinates, so scrolling and scaling do not
  // matter.
  for (const Ref<DeckBuildingCardUI>& slot : deckCards)
    if (slot->rect.Area().Contains(slot->rect.FromScreen(screen))) return slot;
  return {};
}

Ref<kit::CardTile> DeckBuildingCardTabUI::LiftOut(int cardId) {
  return DeckBuildingUI::Now()->flights->Make([&](Site ground) {
    return kit::AddCardTile(ground, kit::Middle({}, kit::CardCell), SpriteManager::CardOf(cardId),
                            SpriteManager::StateOf(Mine(), cardId));
  });
}

void DeckBuildingCardTabUI::TrySwapCard(int slotIndex) {
  // Kept in a local, because DeSelectEverything sets `selectedCard` to 0 and the request still
  // needs it.
  const int card = selectedCard;
  DeSelectEverything();
  if (const Ref<DeckBuildingCardUI> gone = CardIn(libraryCards, card)) gone->HideCard();
  SwapCardWebRequest::Send(Mine().CurrentDeck, tabCardType, card, slotIndex, {});
}

void DeckBuildingCardTabUI::FlyToSlot(DeckBuildingCardUI& slot, Vec2 fromScreen) {
  // The slot takes on the new card at once but counts as awaited until the flight ends 0.26
  // seconds later. Then the flying copy is destroyed and the slot shows its own card.
  slot.awaited = true;
  slot.RefreshUI(selectedCard);
  const Ref<kit::CardTile> flying = LiftOut(selectedCard);
  flying->rect.SetScreenPosition(fromScreen);
  Play(MoveToScreen(flying->rect, slot.rect.ScreenPosition(), FlightTime)
           .Eased(Ease::InOutCubic)
           .RealTime()
           .WhenDone([flying, slot = Ref<DeckBuildingCardUI>(slot)] {
             flying->object.Destroy();
             slot->awaited = false;
             slot->ShowCard();
             slot->Bounce();
           }));
}

// ---- Scrolling

void DeckBuildingCardTabUI::ScrollTo(float top, double seconds) {
  ScrollView& view = *DeckBuildingUI::Now()->scroll;
  // Two scrolls must not pull at the content together, so the newer one wins. Setting the velocity
  // to zero at each step keeps leftover momentum from adding to the movement.
  scrolling.Kill();
  scrolling = Play(
      MoveYTo(view.content, top, seconds).Eased(Ease::OutCubic).RealTime().EachStep([&view] { view.velocity = {}; }));
}

// Scrolls just far enough to show the lower edge of `part`.
void DeckBuildingCardTabUI::BringIntoView(const Rect& part) {
  const ScrollView& view = *DeckBuildingUI::Now()->scroll;
  const Box window = view.rect.Area();
  // The lower edge in the window's coordinates, with a margin of 24. If the window ends at -400
  // and this is -460, the content moves up by 60. A part whose edge is already inside causes no
  // scrolling.
  const float lower = view.rect.FromScreen(part.ToScreen() * part.Area().min).y - 24;
  if (lower < window.min.y) ScrollTo(view.content->position.y + window.min.y - lower, ScrollTime);
}
void DeckBuildingCardTabUI::AdjustScrollToComingSoon() {
  if (!comingSoonCards.empty()) BringIntoView(comingSoon.grid->rect);
}
