/*
 * Builds the deck page from top to bottom and stores the parts that change later in DeckBuildingUI
 * or in the tab they belong to. BuildDeckPage makes the row of deck buttons and the tabs, then
 * calls BuildCardTab once for spells and once for troops. Each tab is a Flow, so its order on the
 * screen is the order of the calls: deck, prompt, library, universal cards, cards not found, cards
 * coming soon. DeckBuildingUI::Initialize has to run afterwards, since it listens to the tabs made
 * here.
 */
#include "app/parts/button_limiter.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/object/engine.h"
#include "ui/collection/decks/deck_building_ui.h"

using namespace kit;

namespace {

DeckBuildingCardTabUI::Section AddSection(Site tab, const std::string& title) {
  auto heading = AddHeading(tab, title);
  auto grid = AddCardGrid(tab);
  return {heading, grid};
}

// The bubble below the selected card, with its buttons.
void AddBubble(Site library, DeckBuildingCardTabUI& tab) {
  // A child of the library's grid, so that it scrolls along with the cards; Unplaced keeps it from
  // taking a cell among them.
  auto bubble = library.Add("Chosen card", {.anchor = Anchor::Top, .size = {396, 118}, .pivot = Pivot::Top});
  bubble.AddComponent<Unplaced>();
  // The tip of the bubble is a square of 30, turned by 45 degrees and thus about 42 from corner to
  // corner. Its middle is on the upper edge, so 21 stick out; the panel has to be added after it
  // to cover the lower half.
  auto point = AddPlate(bubble, {.anchor = Anchor::Top, .size = {30, 30}, .pivot = Pivot::Center}, Board(4));
  point->rect.angle = 45;
  auto board = AddPanel(bubble, All(), Board(24));
  auto info = AddButton(board, Middle({-98, 0}, {180, 88}), Localised("Info"), Press::Offer);
  auto use = AddButton(board, Middle({98, 0}, {180, 88}), Localised("Use"), Press::Call);
  tab.cardSelectionUI = {bubble, point, info, use};
}

// On all screens but a phone's everything is on one line, since little height is left below the deck.
void AddPrompt(Site at, DeckBuildingCardTabUI& tab) {
  constexpr float MoreThanAPhone = 750, Low = 150, Aside = 224;
  auto prompt = at.Add("Waits for a slot", Across(376));
  PlaceOnWide(*prompt, Across(Low), MoreThanAPhone);
  auto words = prompt.Add("Words", FromTop({0, 50}, {560, 100}));
  PlaceOnWide(*words, Middle({-Aside, 0}, {290, 100}), MoreThanAPhone);
  AddText(words, {.anchor = Anchor::AcrossTop, .size = {0, 44}, .position = {0, -32}, .pivot = Pivot::Center},
          Localised("TapCardToReplace"), Title(30));
  AddArrow(words, FromTop({0, 80}, {34, 34}), 90);
  // Positions from the top refer to the middle of a part, hence half the card's height: its upper
  // edge is at 112, which is 12 below the words.
  const Ref<DeckBuildingCardUI> card = BuildCollectionCard(prompt, FromTop({0, 112 + CardCell.y / 2}, CardCell), 0,
                                                           DeckBuildingCardUI::DisplayLocation::Library);
  Placement small = Middle({}, CardCell);
  // Shrinks the card to 142 of the 150 units of the low line, which leaves 4 above and below.
  // Words and button move 224 to either side of it.
  small.scale = (Low - 8) / CardCell.y;
  PlaceOnWide(card->rect, small, MoreThanAPhone);
  auto cancel = AddButton(prompt, FromTop({240, 270}, {170, 84}), Localised("Cancel"), Press::Quiet);
  PlaceOnWide(cancel->rect, Middle({Aside, 0}, {170, 84}), MoreThanAPhone);
  tab.prompt = {prompt, card, cancel};
}

void AddUniversalCards(Site at, DeckBuildingCardTabUI& tab) {
  auto heading = AddHeading(at, Localised("UniversalRarity"), Localised("UniversalHint"));
  auto row = at.Add("Universal cards", Across(120, 20));
  tab.universalHeading = heading, tab.universalRow = row;
  constexpr int Kinds = 5;
  // Pictures are added in order of rarity, so the index in universalCardUIs is also the number in
  // the token's name, from 0 to 4.
  for (int rarity = 0; rarity < Kinds; ++rarity) {
    auto well = AddPanel(row, Beside(rarity, Kinds, {124, 120}, 10), Well(Rgb(0x4E332C), 16));
    MakeTappable(well, [] { DeckBuildingUI::Now()->OpenUniversalInfoUI(); });
    auto picture = AddPicture(well, Middle({0, 20}, {84, 84}), Token("Wild card " + std::to_string(rarity)));
    tab.universalCardUIs.push_back({picture, AddText(well, FromBottom({0, 22}, {110, 32}), "", Title(22))});
  }
}

}  // namespace

Ref<DeckBuildingCardTabUI> BuildCardTab(Site page, CardType type) {
  auto flow = page.Add<Flow>(type == CardType::Spell ? "Spells" : "Warriors", Fitted(), 12.0f);
  const Ref<DeckBuildingCardTabUI> tab = flow.AddComponent<DeckBuildingCardTabUI>();
  tab->tabCardType = type;

  auto deck = AddCardGrid(flow);
  AddUnder(deck, Board(24));
  deck->padding = {0, 0, 24, 10};
  deck->step = 4;  // a row of troops, or one or two of spells
  deck->rect.name = "Deck";
  tab->deckContainer = deck;
  AddPrompt(flow, *tab);

  tab->library = AddSection(flow, Localised("Library"));
  tab->library.heading->Make([&](Site heading) {
    auto dust = AddAmount(heading, FromRight({196, 8}, {144, 42}), "Dust", "0");
    MakeTappable(dust, [] { DeckBuildingUI::Now()->OpenDustInfoUI(); });
    tab->dust = *dust->rect.ParentRect();
    tab->dustAmt = dust->rect.FindBelow<Label>();
    // The first label has to agree with CardSorting::Cost, the order in which the page starts.
    auto sort = AddButton(heading, FromRight({0, 8}, {180, 58}), Localised("SortByMana"), Press::Quiet);
    sort->rect.name = "Sort";
    AddArrow(sort, FromRight({12, 0}, {22, 22}), -90);
    sort->Does([] { DeckBuildingUI::Now()->ToggleSort(); });
    tab->sortingButton = sort;
  });
  tab->library.grid->rect.Make([&](Site library) { AddBubble(library, *tab); });
  AddUniversalCards(flow, *tab);
  tab->notFound = AddSection(flow, Localised("NotFoundYet"));
  tab->comingSoon = AddSection(flow, Localised("ComingSoon"));
  return tab;
}

Ref<DeckBuildingUI> BuildDeckPage(Site at) {
  auto page = at.Add<DeckBuildingUI>("Decks page", All());
  const Ref<DeckBuildingUI> self(*page);
  auto content = AddPage(page);
  // AddPage returns the content, not what scrolls it, so the scroll view is looked up from the
  // parent. ShowTab needs it to stop and rewind the page.
  page->scroll = content->rect.ParentRect()->Find<ScrollView>();

  auto decks = content.Add("Choice of deck", Across(84));
  decks.AddComponent<SharesLine>();
  AddText(decks, Middle({-282, 0}, {110, 40}), Localised("Deck"), Title(28));
  // HighlightDeck copies a button's x to this line, so both need the same parent and the same
  // anchor. It starts below the first button, at -172.
  page->deckSelectionHighlight = AddPlate(decks, Middle({-172, -47}, {40, 5}), Flat(tint::Gold, 2.5f));
  for (int i = 0; i < 3; ++i) {
    // The buttons are at -172, -76 and 20: 88 wide, with gaps of 8. The label counts from 1, but
    // SelectDeck gets the index from 0.
    auto button = AddButton(decks, Middle({-172 + 96 * float(i), 0}, {88, 80}), std::to_string(i + 1), Press::Quiet);
    button->rect.name = "Deck " + button->text;
    button.AddComponent<ButtonLimiter>();
    button->Does([self, i] { self->SelectDeck(i); });
    page->deckSelectionButton.push_back(button);
  }
  auto mana = AddDisc(decks, Middle({122, 6}, {62, 62}), "0.0", tint::Mana, tint::ManaDeep, true);
  page->averageMana = mana->rect.FindBelow<Label>();
  AddText(decks, Middle({122, -40}, {110, 24}), Localised("AverageMana"), Words(18, tint::Muted));
  AddButton(decks, Middle({252, 0}, {176, 80}), Localised("Trainer"), Press::Quiet, Token("Swords"))->Does([self] {
    self->FightTrainer();
  });

  auto tabs = AddTabs(content, Across(72, 24), {Localised("Spells"), Localised("Troops")});
  tabs.AddComponent<SharesLine>();
  page->tabs = tabs;
  page->spellTabUI = BuildCardTab(content, CardType::Spell);
  page->warriorTabUI = BuildCardTab(content, CardType::Troop);
  // Added last, to be in front of the lists, and to the page instead of its content, so that a
  // card in flight does not scroll away with them.
  page->flights = page.Add("Flights", All());
  return page;
}
