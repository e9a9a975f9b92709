#include <algorithm>
#include <cmath>

#include "app/game_master.h"
#include "app/panels/login_ui.h"
#include "app/parts/celebration.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "catalogue/cards.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "engine/ui/scroll_view.h"
#include "shared_data/player/player.h"
#include "shared_data/player/tutorial_provider.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tutorial/tutorial_ui.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/collection/cards/deck_building_card_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/popup.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/menu/header_stat_animation_ui.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/menu/shop/shop_ui.h"
#include "webapi/tutorial_requests.h"
#include "webapi/web_api_request.h"

using namespace kit;
using Step = TutorialUI::Step;

namespace {

constexpr double Patience = 20;  // seconds without a next step, after which the server is asked to repair the tutorial

// How far a session in the menu has come, as the player's record stores it.
constexpr int ChestFound = 1;
constexpr int OrcThrasherInDeck = 14, SpellUpgraded = 19;            // the first session
constexpr int GemsReceived = TolvarkTutorialProvider::GemsReceived;  // the second session
constexpr int PhantomOwned = 17, PhantomInDeck = 22;

Ref<LoginUI> Login() { return PlayerModelCoordinator::Now()->object.Find<LoginUI>(); }
MainMenuUI& Main() { return static_cast<MainMenuUI&>(*IMainMenu::Now()); }

// Points at the target if its page is open, and otherwise at the page's entry in the footer.
Step OnPage(Tab page, const Ref<Rect>& target, const char* text) {
  if (Main().currentTierPage == page) return {target, text};
  return {Main().menu->footer->entries[size_t(page)].place, text};
}

Step ToBattle(const char* text) { return OnPage(Tab::Battle, Main().battleScreen->parts.battleButton->rect, text); }

// Not while a request from it is under way: the player would only open it again, over the result.
Step ClosePopup(Popup& popup) {
  if (!popup.lasts && !GameMaster::Now()->WaitsForServer()) popup.Close();
  return {};
}

// The button that continues in the open popup. A popup without one is closed.
Step InPopup(Popup& popup, const char* text = "") {
  for (const Ref<PushButton>& button : popup.object.FindAllBelow<PushButton>())
    if (button->press == Press::Call && button->interactable) return {button->rect, text};
  return ClosePopup(popup);
}

Ref<Rect> TileOf(int card, DeckBuildingCardUI::DisplayLocation place) {
  if (!Main().deckBuilder) return {};
  for (const Ref<DeckBuildingCardUI>& tile : Main().deckBuilder->object.FindAllBelow<DeckBuildingCardUI>())
    if (tile->cardId == card && tile->displayLocation == place && tile->Active()) return tile->rect;
  return {};
}

// The tab with the cards of this type, if the deck page shows the other one.
std::optional<Ref<Rect>> OtherTab(CardType type) {
  const Tabs& tabs = *Main().deckBuilder->tabs;
  const int wanted = type == CardType::Spell ? 0 : 1;
  if (tabs.here == wanted) return std::nullopt;
  return Ref<Rect>(*tabs.names[size_t(wanted)]->rect.ParentRect());
}

}  // namespace

bool TutorialUI::RevealsSomething() const {
  const Ref<LoginUI> login = Login();
  const GameplayUI* battle = GameplayUI::Now();
  if (battle && (battle->parts.endGame->Shown() || battle->parts.timer->ribbon->object.Active())) return true;
  const ScrollLocks& locks = engine.Use<ScrollLocks>();
  return Celebration::Now() || locks.Has(ScrollLock::ChestReveal) || locks.Has(ScrollLock::VictoryReward) ||
         (login && login->Shown());
}

Step TutorialUI::NextInMenu() {
  const Tutorial active = Session::Now()->guide.active;
  const bool session = active == Tutorial::TutorialFirstMetagame || active == Tutorial::TutorialSecondMetagame;
  if (session && Mine().completedTutorialActions == 0) AskForChest();  // its picture is already flying to its slot
  const ScrollLocks& locks = engine.Use<ScrollLocks>();
  if (Main().menu->pager->Turning()) return {};
  const auto* header = HeaderStatAnimationUI::Now();
  const bool gains = header && (header->NumberFloats() || header->ExperienceArrives());  // they would cross the words
  const bool busy =
      RevealsSomething() || gains || locks.Has(ScrollLock::RewardOnItsWay) || locks.Has(ScrollLock::BattleTransition);
  Step next;
  if (!busy)
    next = active == Tutorial::TutorialFirstMetagame    ? FirstMetagame()
           : active == Tutorial::TutorialSecondMetagame ? SecondMetagame()
           : active == Tutorial::TutorialSecondMatch    ? ToBattle("TryNewTitan")
                                                        : Step{};
  const bool leads = next.target && next.gesture != Gesture::Look && IsInSight(*next.target);
  const bool hindered = busy || TopPopup(engine) || GameMaster::Now()->WaitsForServer() || WebAPIRequest::HasAlerted();
  stuckFor = session && !leads && !hindered ? stuckFor + LookInterval : 0;
  if (stuckFor > Patience) {
    stuckFor = 0;
    FixTutorialWebRequest::Send(active, Mine().completedTutorialActions);
  }
  return next;
}

// The player cannot scroll while everything but the target is dark. All of the target must be in sight, as its frame
// would also light what covers a part of it. Low in the window, it leaves room for the words above it.
bool TutorialUI::BringIntoView(const Rect& target) {
  constexpr double Seconds = 0.35;
  constexpr float Edge = 24;
  const Ref<ScrollView> page = target.FindAbove<ScrollView>();
  if (!page || !page->down) return true;
  const Box window = page->rect.Area(), place = target.ToScreen().Bounds(target.Area());
  const float low = page->rect.FromScreen(place.min).y - Edge, high = page->rect.FromScreen(place.max).y + Edge;
  if (low >= window.min.y && high <= window.max.y) return true;
  page->Stop();  // a swipe on the target may have sent it away
  const float scrolled = page->content->position.y;
  if (std::exchange(lastScrolled, scrolled) != scrolled) return false;  // the page may be about to show it by itself
  const float room = std::max(0.0f, page->content->Height() - page->rect.Height());
  const float to = std::clamp(scrolled + window.min.y - low, 0.0f, room);
  if (std::abs(to - scrolled) < 1) return true;  // the page scrolls no further
  Play(MoveYTo(page->content, to, Seconds).Eased(Ease::InOutCubic).RealTime());
  looksAgain = Time().unscaled + Seconds;
  return false;
}

void TutorialUI::Store(Tutorial tutorial, int step) {
  if (Mine().currentActiveTutorial != tutorial || Mine().completedTutorialActions >= step) return;
  Session::Now()->player->completedTutorialActions = step;  // until the server's record arrives
  UpdateTutorialWebRequest::Send(tutorial, step);
}

// ---- The lessons

void TutorialUI::AskForChest() {
  const bool first = Session::Now()->guide.active == Tutorial::TutorialFirstMetagame;
  if (!std::exchange(chestAsked, true)) AwardTutorialChestWebRequest::Send(first ? 1 : 2);
}

std::optional<Step> TutorialUI::ChestLesson(int chestId) {
  const auto& slots = Mine().PlayerProgress.CurrentChests;
  const auto slot = std::ranges::find_if(slots, [&](const auto& chest) { return chest && chest->Rarity == chestId; });
  const bool first = chestId == SharedConstants::TutorialOneChest;
  if (slot == slots.end()) {
    if (chestReceived) return std::nullopt;
    AskForChest();
    return Step{};
  }
  const DateTime now = Session::Now()->ClientTimeUTC();
  const bool open = (*slot)->IsUnlocked(Rules(), Mine(), now), unlocking = (*slot)->IsUnlocking && !open;
  const Ref<Rect> place = Main().battleScreen->parts.chests[size_t(slot - slots.begin())]->rect;
  if (first && unlocking) return Step{place, "OpensSoon", Gesture::Look};
  if (unlocking && !gemsReceived && Mine().completedTutorialActions < GemsReceived) return GemLesson();
  if (unlocking && (*slot)->GemsToOpen(Rules(), Mine(), now) > Mine().PlayerProgress.Gems) return std::nullopt;
  if (const Ref<Popup> popup = TopPopup(engine)) return InPopup(*popup, unlocking ? "OpenNowWithGems" : "");
  return OnPage(Tab::Battle, place, open ? "OpenYourChest" : unlocking ? "OpenNowWithGems" : "TapYourChest");
}

// Shows where gems come from. The first ones are a gift.
Step TutorialUI::GemLesson() {
  const auto shop = Main().object.FindBelow<ShopUI>();
  if (Mine().StoreContents.RezoroRad && !std::exchange(gemsAsked, true)) AwardTutorialGemsWebRequest::Send({});
  if (!shop || gemsAsked) return {};
  if (const Ref<Popup> popup = TopPopup(engine)) return ClosePopup(*popup);  // it would cover the target
  if (Main().currentTierPage != Tab::Shop) return OnPage(Tab::Shop, {}, "GetGems");
  const Ref<Rect>& gift = shop->parts.firstGems;
  if (!gift->Active()) return gift->SetActive(true), Step{};  // it is laid out in the next frame
  return {gift, "FirstOneOnUs"};
}

std::optional<Step> TutorialUI::ShopLesson(int titan) {
  const auto& deals = Mine().StoreContents.DailyDeals;
  const auto deal = std::ranges::find(deals, titan, &DailyDeal::CardId);
  if (deal == deals.end() || deal->Purchased || deal->Price > Mine().PlayerProgress.Gold) return std::nullopt;
  if (const Ref<Popup> popup = TopPopup(engine)) return InPopup(*popup);
  const auto shop = Main().object.FindBelow<ShopUI>();
  const size_t place = size_t(deal - deals.begin());
  const bool shown = shop && place < shop->parts.deals.size();
  return OnPage(Tab::Shop, shown ? Ref<Rect>(shop->parts.deals[place]->rect) : Ref<Rect>(), "NewTitan");
}

std::optional<Step> TutorialUI::DeckLesson(int titan) {
  using Place = DeckBuildingCardUI::DisplayLocation;
  const Deck& deck = Mine().Decks[size_t(Mine().CurrentDeck)];
  const bool fits = std::ranges::find(deck.SpellCards, 0) != deck.SpellCards.end();
  if (!fits || !Mine().HasCard(titan) || deck.ContainsCard(titan, CardType::Spell)) return std::nullopt;
  if (Main().currentTierPage != Tab::Decks) return OnPage(Tab::Decks, {}, "AddToHand");
  if (const Ref<Popup> popup = TopPopup(engine)) return InPopup(*popup);
  if (const auto tab = OtherTab(CardType::Spell)) return Step{*tab};
  const DeckBuildingCardTabUI& spells = *Main().deckBuilder->spellTabUI;
  if (spells.usePressed) return Step{TileOf(CardId::None, Place::Deck)};
  if (spells.selectedCard == titan) return Step{spells.cardSelectionUI.use->rect};
  if (TileOf(titan, Place::Deck)) return Step{};  // already in the deck, and the request is on its way
  return Step{TileOf(titan, Place::Library), "AddToHand"};
}

std::optional<Step> TutorialUI::UpgradeLesson(int cardId, bool troop, const char* text) {
  const Card* card = Mine().GetCardById(cardId);
  if (!card || card->Level > 0 || !card->CanUpgrade(Rules()) ||
      Mine().PlayerProgress.Gold < Rules().GetNextCardUpgradeCost(cardId, card->DisplayLevel() + 1))
    return std::nullopt;
  if (Main().currentTierPage != Tab::Decks) return OnPage(Tab::Decks, {}, text);
  if (const Ref<Popup> popup = TopPopup(engine)) return InPopup(*popup);
  if (const auto tab = OtherTab(troop ? CardType::Troop : CardType::Spell)) return Step{*tab, "ViewWarriors"};
  return Step{TileOf(cardId, DeckBuildingCardUI::DisplayLocation::Deck), text};
}

Step TutorialUI::FirstMetagame() {
  constexpr Tutorial Here = Tutorial::TutorialFirstMetagame;
  if (!Mine().HasCard(CardId::OrcThrasher)) {
    const std::optional<Step> chest = ChestLesson(SharedConstants::TutorialOneChest);
    if (chest && chest->target) Store(Here, ChestFound);
    return chest.value_or(Step{});
  }
  if (const auto step = DeckLesson(CardId::OrcThrasher)) return *step;
  Store(Here, OrcThrasherInDeck);
  if (const auto step = UpgradeLesson(CardId::Fireball, false, "FireballUpgradable")) return *step;
  Store(Here, SpellUpgraded);
  if (const auto step = UpgradeLesson(CardId::Swordsman, true, "SwordsmanUpgradable")) return *step;
  ClosePopups(engine);
  if (Main().currentTierPage != Tab::Battle) return ToBattle("TryNewTitan");
  if (Mine().currentActiveTutorial == Here) UpdateTutorialWebRequest::Send(Tutorial::TutorialSecondMatch, 0);
  Session::Now()->guide.active = Tutorial::TutorialSecondMatch;
  return ToBattle("TryNewTitan");
}

Step TutorialUI::SecondMetagame() {
  constexpr Tutorial Here = Tutorial::TutorialSecondMetagame;
  if (Mine().completedTutorialActions < PhantomOwned && !Mine().HasCard(CardId::Phantom)) {
    if (const auto chest = ChestLesson(SharedConstants::TutorialTwoChest)) {
      if (chest->target) Store(Here, gemsReceived ? GemsReceived : ChestFound);
      return *chest;
    }
    if (const auto step = ShopLesson(CardId::Phantom)) return *step;
  }
  Store(Here, PhantomOwned);
  if (const auto step = DeckLesson(CardId::Phantom)) return *step;
  Store(Here, PhantomInDeck);
  ClosePopups(engine);
  if (Mine().DisplayName == UnchosenName) {
    if (const Ref<LoginUI> login = Login()) login->Show();
    return {};
  }
  return ToBattle("BattleRealOpponent");
}

// The tutorial ends when the player sets out for the first real battle. Until then nothing else may greet them.
void TutorialUI::FinishAtBattle() {
  TutorialGuide& now = Session::Now()->guide;
  if (now.active != Tutorial::TutorialSecondMetagame || !engine.Use<ScrollLocks>().Has(ScrollLock::BattleTransition))
    return;
  now = {};
  Show({});
  UpdateTutorialWebRequest::Send(Tutorial::None, TolvarkTutorialProvider::TutorialOver);
}
