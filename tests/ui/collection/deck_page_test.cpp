// The deck page and a card's sheet, with the real rules and an offline player.
#include "app/parts/info_popup_ui.h"
#include "app/sprite_manager.h"
#include "catalogue/cards.h"
#include "core/texts.h"
#include "engine/draw/portraits.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/cards/level_celebrations.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/page.h"
#include "ui/kit/popup.h"

namespace {

constexpr int Phantom = CardId::Phantom, Fireball = CardId::Fireball, Swordsman = CardId::Swordsman;

// Adds the sheet to the menu's object and builds the page under the root. Menu() and Root() come
// from OfflineClient, so both are made in the constructor's body, once that base is ready. The run
// at the end lets the page settle before a test touches it.
struct DeckPage : OfflineClient {
  explicit DeckPage(const std::string& folder = "") : OfflineClient(folder) {
    Menu()->currentTierPage = kit::Tab::Decks;
    sheet = Menu()->object.AddComponent<InfoPanelUI>();
    page = Root().Make(BuildDeckPage);
    page->Initialize();
    Run(0.5);
  }
  void Refresh() { page->RefreshUI(), sheet->RefreshUI(), Run(0.5); }
  // Searches from the root that the menu's object belongs to, so the object may lie outside the
  // menu itself. ASSERT_TRUE leaves only this helper when nothing is found: the test is marked as
  // failed but goes on with its next line.
  void TapNamed(const std::string& name) {
    const Ref<Object> found = Menu()->object.Root().FindObject(name);
    ASSERT_TRUE(found) << name;
    Tap(*found->AsRect());
    Run(0.5);
  }
  // Looks the deck up on each call, so a check made after a tap reads the current record and not
  // an earlier one.
  const Deck& Cards() const { return Player().Decks[size_t(Player().CurrentDeck)]; }
  Ref<InfoPanelUI> sheet;
  Ref<DeckBuildingUI> page;
};

TEST(DeckPage, ACardReplacesAnotherInTheDeck) {
  DeckPage client;
  DeckBuildingCardTabUI& tab = *client.page->spellTabUI;
  // The id is noted before the swap, because the slot holds Phantom afterwards.
  const int replaced = client.Cards().SpellCards[2];
  client.Tap(tab.CardIn(tab.libraryCards, Phantom)->rect);
  client.Run(0.5);
  Session& session = *Session::Now();
  session.readyForNewMessages = true, session.ReceiveClanMessage({.id = "1"}), client.Run(0.1);
  EXPECT_EQ(tab.selectedCard, Phantom);  // clan messages do not change the selection
  client.TapNamed("Use");
  EXPECT_TRUE(tab.usePressed);
  // A single frame after the tap is enough to change the deck, but not for the flying card to
  // arrive. A longer run here would miss the moment in which the slot is still hidden.
  client.Tap(tab.deckCards[2]->rect), client.Frame();
  EXPECT_EQ(client.Cards().SpellCards[2], Phantom);
  EXPECT_TRUE(tab.deckCards[2]->Hidden());  // until it has landed
  client.Run(0.5), client.Refresh();
  EXPECT_FALSE(tab.deckCards[2]->Hidden());
  // The library offers only cards that are outside the deck, so the two cards trade places there
  // as well.
  EXPECT_FALSE(tab.CardIn(tab.libraryCards, Phantom)->object.Active());
  EXPECT_TRUE(tab.CardIn(tab.libraryCards, replaced)->object.Active());
  EXPECT_EQ(tab.selectedCard, 0);
  EXPECT_EQ(client.page->flights->ChildCount(), 0u);
}

TEST(DeckPage, ASelectedCardGoesIntoTheTappedSlot) {
  DeckPage client;
  DeckBuildingCardTabUI& tab = *client.page->spellTabUI;
  // Here the card goes in without the "Use" button: a selection followed by a tap on a slot is
  // enough.
  client.Tap(tab.CardIn(tab.libraryCards, Phantom)->rect), client.Run(0.5);
  client.Tap(tab.deckCards[2]->rect), client.Run(0.5);
  EXPECT_EQ(client.Cards().SpellCards[2], Phantom);
}

// After being held for a moment, a card follows the finger. An earlier drag scrolls the page.
TEST(DeckPage, ACardCanBeDraggedIntoTheDeck) {
  // A swap needs both a hold and a release over the slot. The first case lacks the hold, the
  // second ends 200 to the right of the card's start, and only the third meets both conditions.
  const struct {
    const char* what;
    double held;
    bool toDeck, swapped;
  } cases[] = {{"at once", 0, true, false}, {"beside the deck", 0.3, false, false}, {"into the deck", 0.3, true, true}};
  for (const auto& c : cases) {
    DeckPage client;
    DeckBuildingCardTabUI& tab = *client.page->spellTabUI;
    const DeckBuildingCardUI& card = *tab.CardIn(tab.libraryCards, Phantom);
    Pointer& finger = client.engine.interface.pointer;
    // Both positions are read before the press, since the drag may move the card or scroll the
    // page under it.
    const Vec2 from = card.rect.ScreenPosition(), slot = tab.deckCards[2]->rect.ScreenPosition();
    finger.Press(from), client.Frame(), client.Run(c.held);
    const Vec2 to = c.toDeck ? slot : from + Vec2{200, 0};
    // The finger goes half way first and then all the way, with a frame after each move, so that
    // the page sees a movement and not one jump.
    for (const float part : {0.5f, 1.0f}) finger.Move(Mix(from, to, part)), client.Frame();
    finger.Release(to), client.Run(0.5), client.Refresh();
    EXPECT_EQ(client.Cards().SpellCards[2] == Phantom, c.swapped) << c.what;
    // Without a swap the card must be back in the library and visible. After one, its tile there
    // must be inactive or hidden.
    EXPECT_EQ(card.object.Active() && !card.Hidden(), !c.swapped) << c.what;
    EXPECT_EQ(client.page->flights->ChildCount(), 0u) << c.what;
  }
}

TEST(DeckPage, SortsByManaRarityAndTier) {
  DeckPage client;
  const auto& missing = client.page->warriorTabUI->notFoundCards;
  // Collects the key of each missing card in the order of the page and checks that it never falls.
  // Equal keys may follow each other.
  const auto order = [&](auto key) {
    std::vector<int> keys;
    for (const auto& card : missing) keys.push_back(key(SpriteManager::CardOf(card->cardId)));
    return std::ranges::is_sorted(keys);
  };
  const auto mana = [](const kit::CardLook& card) { return card.mana; };
  EXPECT_TRUE(order(mana));
  // The button goes round in a circle: from mana to rarity, to tier, and back to mana with the
  // third tap.
  client.TapNamed("Sort");
  EXPECT_EQ(client.page->currentSort, CardSorting::Rarity);
  client.TapNamed("Sort");
  EXPECT_TRUE(order([](const kit::CardLook& card) { return card.tier; }));
  client.TapNamed("Sort");
  EXPECT_TRUE(order(mana));
}

TEST(DeckPage, UpcomingCardsShowTheirRelease) {
  DeckPage client;
  constexpr int Soon = CardId::Wisp, Later = CardId::Grow;
  // The rules are copied so that the session's former ones stay as they are. `rules` remains the
  // very object that the session uses afterwards, which is why the later change of the release
  // date reaches the page without another assignment.
  auto rules = std::make_shared<MetaRuleset>(*Session::Now()->metaRuleset);
  for (MetaCardRule& card : rules->Cards) {
    if (card.CardId == Soon) card.ReleaseDate = Session::Now()->ClientTimeUTC() + TimeSpan::Minutes(5);
    if (card.CardId == Later) card.ReleaseDate = Session::Now()->ClientTimeUTC() + TimeSpan::Days(5);
  }
  Session::Now()->metaRuleset = rules;
  client.Refresh();
  DeckBuildingCardTabUI& tab = *client.page->spellTabUI;
  ASSERT_EQ(tab.comingSoonCards.size(), 2u);
  const DeckBuildingCardUI& first = *tab.comingSoonCards[0];
  EXPECT_EQ(first.cardId, Soon);
  // The release was set five minutes ahead and some time has passed, so four minutes and some
  // seconds are left. Only the first ten characters are compared, as the seconds may vary.
  EXPECT_EQ(first.tile->state.note.substr(0, 10), "Comes in 4");
  EXPECT_EQ(tab.comingSoonCards[1]->tile->state.note, "Coming soon");
  for (MetaCardRule& card : rules->Cards)
    if (card.CardId == Soon) card.ReleaseDate = Session::Now()->ClientTimeUTC();
  // There is no Refresh here: the run is just longer than a second, so the page must notice by
  // itself that the card is out and move it to the cards not yet found.
  client.Run(1.1);  // in the last hour, the page checks each second
  EXPECT_EQ(tab.comingSoonCards.size(), 1u);
  EXPECT_TRUE(tab.CardIn(tab.notFoundCards, Soon));
}

TEST(CardSheet, AnUpgradeCostsGoldAndShowsTheNextLevel) {
  DeckPage client;
  InfoPanelUI::Open({Swordsman, 0}, true);
  client.Run(0.5);
  const int gold = client.Player().PlayerProgress.Gold;
  client.TapNamed("Upgrade");
  // Levels are stored from zero and shown from one: the card was opened at level 0, is now at 1,
  // and shows 2.
  EXPECT_EQ(client.Player().GetCardById(Swordsman)->DisplayLevel(), 2);
  EXPECT_LT(client.Player().PlayerProgress.Gold, gold);
  EXPECT_FALSE(client.Session().cardLevelUpPending);

  InfoPanelUI::Open({Fireball, 0}, true);  // too few copies: the button only says so
  client.Run(0.5);
  // Starts the upgrade directly and not through the button. The refusal must have arrived after
  // one frame.
  client.sheet->UpgradeCard(false);
  client.Frame();
  EXPECT_EQ(client.Player().GetCardById(Fireball)->DisplayLevel(), 1);
  EXPECT_FALSE(client.Session().cardLevelUpPending);  // a refusal ends it, too
}

TEST(CardSheet, CraftingLooksClosedBelowItsLevel) {
  // Tries the last level at which crafting is closed, and then the exact level that opens it.
  for (const int below : {1, 0}) {
    DeckPage client;
    client.Session().player->PlayerProgress.Level = Rules().CraftingRules.UnlockLevel - below;
    InfoPanelUI::Open({Swordsman, 0}, true), client.Run(0.5);
    const Ref<Object> button = client.Menu()->object.Root().FindObject("Make cards");
    EXPECT_EQ(button->Find<kit::PushButton>()->interactable, below == 0);
    // A closed button still takes the tap, but answers with a notice in place of the crafting
    // popup. "Craft" can only be found once that popup is open.
    client.TapNamed("Make cards");
    EXPECT_EQ(bool(client.Menu()->object.Root().FindObject("Craft")), below == 0);
    if (below == 0) continue;
    // The player is exactly one level short here, so the shown level plus one is the level that
    // the message has to name.
    const std::string why = Localised("CantCraft", client.Player().DisplayLevel() + 1);
    EXPECT_EQ(client.engine.scenes.Lasting().FindObject("Notices")->FindBelow<Label>()->Text(), why);
    client.page->OpenDustInfoUI(), client.Run(0.5);
    const std::vector<Ref<Label>> words = kit::TopPopup(client.engine)->object.FindAllBelow<Label>();
    // The dust popup puts the same reason at the end of a longer text, hence the comparison of
    // endings.
    EXPECT_TRUE(std::ranges::any_of(words, [&](const Ref<Label>& text) { return text->Text().ends_with(why); }));
  }
}

TEST(CardSheet, CraftingOpensOnUniversalCardsOnlyForHeroicOnes) {
  DeckPage client;
  client.Session().player->PlayerProgress.Level = Rules().CraftingRules.UnlockLevel;
  const struct {
    Rarity rarity;
    int level;
    CraftingType tab;
  } cases[] = {{Rarity::Rare, 0, CraftingType::Dust},
               {Rarity::Heroic, 0, CraftingType::UniversalCard},
               {Rarity::Titan, 0, CraftingType::Dust},
               {Rarity::Common, SharedConstants::MaxCardLevel - 1, CraftingType::Dust}};
  for (const auto& c : cases) {
    // Takes the first playable card of the rarity. The result is used without a check, so the
    // rules must contain such a card for each case.
    const int id = std::ranges::find_if(Rules().Cards, [&](const MetaCardRule& rule) {
                     return rule.Rarity == c.rarity && Rules().IsCardPlayable(rule.CardId);
                   })->CardId;
    // The card has to be in the collection before its level can be set.
    if (!client.Player().HasCard(id)) client.Session().player->PlayerProgress.AddCard(id);
    client.Session().player->GetCardById(id, false)->Level = c.level;
    InfoPanelUI::Open({id, c.level}, true), client.Run(0.5);
    client.TapNamed("Make cards");
    // The index of the open tab is compared with the number of the enumerator, so the tabs must
    // stand in the order of CraftingType.
    EXPECT_EQ(kit::TopPopup(client.engine)->object.FindBelow<kit::Tabs>()->here, int(c.tab)) << id;
    while (const Ref<kit::Popup> open = kit::TopPopup(client.engine)) open->Close(), client.Run(0.5);
  }
}

TEST(CardSheet, CopiesOfACompleteCardBecomeDust) {
  DeckPage client;
  // Works on a copy and keeps the pointer. Salvaging must put a new record into the session, so
  // that `player` still holds the former dust for the last check.
  auto player = std::make_shared<Player>(client.Player());
  player->PlayerProgress.Level = client.Session().metaRuleset->CraftingRules.UnlockLevel;
  // Stored levels start at zero, so MaxCardLevel - 1 is the highest one. The three copies have no
  // further use as upgrades.
  for (Card& card : player->PlayerProgress.Cards)
    if (card.CardId == Swordsman) card.Level = SharedConstants::MaxCardLevel - 1, card.Quantity = 3;
  client.Session().player = player;
  InfoPanelUI::Open({Swordsman, 0}, true);
  client.Run(0.5);
  // Opens crafting, changes to the salvage tab, raises the amount once and confirms. One press of
  // "+" stands for one copy, so three become two.
  for (const char* button : {"Make cards", "Salvage", "+", "Craft"}) client.TapNamed(button);
  client.Run(1);
  EXPECT_EQ(client.Player().GetCardById(Swordsman)->Quantity, 2);
  EXPECT_GT(client.Player().PlayerProgress.CraftingDust, player->PlayerProgress.CraftingDust);
}

// A ball has its origin in its middle, a staff and a front foot reach below theirs.
TEST(CardLevelUp, ShowsTheWholeFigureAboveItsName) {
  OfflineClient client;
  for (const int card : {CardId::Boulder, CardId::Mortar, CardId::MonkeyKing, CardId::Swordsman}) {
    client.Session().player->GetCardById(card, true)->Level = 2;
    const Ref<Celebration> shown = kit::OpenPopup(client.engine, BuildCardLevelUp, card, 5).celebration;
    client.Run(1);
    const Image& figure = *shown->stage->thing;
    const Box part = OutlineOf(static_cast<const Portrait&>(*figure.picture));
    // The outline is given in fractions of the picture. Cutting it to the unit square must change
    // nothing: an outline that reached 1.05 would be cut to 1 and differ.
    EXPECT_EQ(part.Overlap({{0, 0}, {1, 1}}), part) << card;
    // Brings both boxes to screen coordinates, as the figure and the words have different parents
    // and scales.
    const auto seen = [](const Rect& rect) { return rect.ToScreen().Bounds(rect.Area()); };
    // Heights grow upwards. The lowest drawn point of the figure, not the edge of its picture,
    // must be at or above the top of the words.
    EXPECT_GE(seen(figure.rect).At(part.min).y, seen(*shown->object.FindObject("Words")->AsRect()).max.y) << card;
    shown->Close(), client.Run(1);
  }
}

}  // namespace
