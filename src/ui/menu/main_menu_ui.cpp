#include "ui/menu/main_menu_ui.h"

#include <set>
#include <utility>

#include "app/game_master.h"
#include "app/parts/animated.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/sound/audio_manager.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/menu/battle_transition_ui.h"
#include "ui/menu/header_stat_animation_ui.h"
#include "ui/menu/later_pages.h"
#include "ui/menu/purchase_popups.h"
#include "ui/rewards/chests/champion_chest_ui.h"
#include "ui/rewards/chests/chest_popup_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "webapi/daily_requests.h"
#include "webapi/reward_payloads.h"

using kit::Tab;

namespace {
constexpr int PageCount = 5;
}

// ---- The build

// The page that is seen comes first; the others follow, one in each frame, while the player looks at it.
Routine MainMenuUI::InitializeMenuUI(Ref<PlayerModelCoordinator> coordinator) {
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.56f, "Main menu");
  lastPage = currentTierPage = startingPage < 0 ? Tab::Battle : Tab(std::exchange(startingPage, -1));
  const PlayerProgress& has = coordinator->player->PlayerProgress;
  menu = rect.Make(kit::BuildMenu, kit::PlayerCard{.name = "", .level = has.Level + 1, .points = has.VictoryPoints},
                   currentTierPage, std::vector<std::function<void(Site)>>(PageCount, [](Site) {}));
  menu->mayGo = [this](Tab) { return !RefusedForFriendlyBattle(); };
  Listen(menu->pager->turned, &MainMenuUI::OnCanvasScrollComplete);
  headerUI = menu->header->object.AddComponent<HeaderStatAnimationUI>();
  headerUI->header = menu->header;
  Listen(menu->header->opensProfile, [this] { battleScreen->OpenMyProfile(); });
  for (const auto& [purse, part] : {std::pair{menu->header->gold, "GOLD"}, {menu->header->gems, "GEMS"}})
    Listen(purse->wantsMore, [this, part = part] { scrollTo = part, ScrollToPage(Tab::Shop); });
  Listen(engine.Use<kit::Purse>().lacks, [this](kit::Price missing) {
    if (missing.currency == kit::Currency::Gems) return Tell(&INotEnoughGemsPopup::ShowPopup);
    kit::Say(engine, Localised("MoreNeeded", kit::NameOf(missing.currency)));
  });
  for (auto* event : {&coordinator->OnCardOfTheDayChanged, &coordinator->OnCardOfTheDayRefreshed})
    Listen(*event, [this](const CardOfTheDayPayload&) { RefreshUIs(); });  // it is marked wherever it is shown
  infoPanel = object.AddComponent<InfoPanelUI>();
  object.AddComponent<PurchaseCoinsForGemsPopup>();
  object.AddComponent<NotEnoughGemsPopup>();
  object.AddComponent<UnlockChestPopup>();
  object.AddComponent<ChampionChestUI>();
  object.AddComponent<ChestPopupUI>();
  Listen(object.AddComponent<kit::BackKey>()->pressed, [this] { AskWhetherToClose(); });
  RefreshHeaderStats();
  RefreshPillState();
  BuildPage(Tab::Battle);
  BuildPage(currentTierPage);
  if (AudioManager::instance) AudioManager::instance->PlayNewMusic(AudioManager::instance->mainMenuMusic);
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.99f, "Main menu");
  co_return;
}

void MainMenuUI::BuildPage(Tab page) {
  if (std::exchange(built[size_t(page)], true)) return;
  Rect& at = *menu->pager->pages[size_t(page)];
  switch (page) {
    case Tab::Battle:
      battleScreen = at.Make(BuildBattleScreen);
      return battleScreen->Initialize();
    case Tab::Shop:
      return void(at.Make(BuildShopLater));
    case Tab::Decks:
      deckBuilder = at.Make(BuildDeckPage);
      return deckBuilder->Initialize();
    case Tab::Clan:
      return void(at.Make(BuildClanLater));
    case Tab::Challenges:
      return void(at.Make(BuildChallengesLater));
  }
}

void MainMenuUI::AllIsBuilt() {
  PlayerModelCoordinator& session = *PlayerModelCoordinator::Now();
  Start(PrepareCards());
  Tell(&IVictoryRewardUI::Initialize, session.player);
  Tell(&ITutorialDirector::RegisterMainMenuUI);
  if (!GameMaster::Now()->offlineMode) GetCardOfTheDayWebRequest::Send(true);

  // Chests that were opened, but whose cards were not chosen before the client ended.
  const auto& drafts = session.player->PendingDraftRewards;
  if (drafts.empty() || drafts[0].CardRewardChoices.empty()) return;
  std::vector<ChestOpenPayload> chests;
  for (const ChestReward& reward : drafts) {
    ChestOpenPayload chest;
    chest.Succeeded = true, chest.Player = session.player;
    chest.ChestId = reward.ChestId, chest.Tier = reward.ChestTier, chest.Reward = reward;
    chests.push_back(std::move(chest));
  }
  Tell(&IChestPopupUI::QueueRewards, std::vector<CardRewardObject>(), chests, session.player, Ref<ISpecialOfferUI>());
}

// What stands on the cards is modelled and photographed before it is first seen: the player's own at once, the others
// now and then, and none while he is touching something. Left to the first turn to the decks, it would stutter.
Routine MainMenuUI::PrepareCards() {
  std::vector<int> cards;
  const Player& player = *PlayerModelCoordinator::Now()->player;
  for (const Deck& deck : player.Decks)
    for (const std::vector<int>* part : {&deck.SpellCards, &deck.TroopCards})
      cards.insert(cards.end(), part->begin(), part->end());
  for (const Card& card : player.PlayerProgress.Cards) cards.push_back(card.CardId);
  const size_t own = cards.size();
  for (const MetaCardRule& rule : GameMaster::Now()->metaRuleset->Cards) cards.push_back(rule.CardId);
  const Ref<Image> film = menu->rect.Make([](Site at) {
    return kit::AddPicture(at, {.anchor = Anchor::BottomLeft, .size = {1, 1}}, {});  // under the footer
  });
  film->object.SetOrder(0);
  std::set<int> taken;
  for (size_t i = 0; i < cards.size(); ++i) {
    if (!taken.insert(cards[i]).second) continue;
    film->picture = kit::CardPicture(cards[i]);
    co_await RealSeconds(i < own ? 0.03 : 0.13);
    co_await Until([this] { return !engine.interface.pointer.down; });
  }
  film->object.Destroy();
}

void MainMenuUI::EachFrame() {
  if (!menu) return;
  menu->pager->locked = engine.Use<ScrollLocks>().Any() || PlayerModelCoordinator::Now()->IsGuided();
  currentTierPage = Tab(menu->pager->PageIndex());
  for (int i = 0; i < PageCount; ++i)
    if (!built[size_t(i)]) return BuildPage(Tab(i));
  if (!std::exchange(complete, true)) AllIsBuilt();
}

// ---- Moving about

bool MainMenuUI::RefusedForFriendlyBattle() {
  const IClanHub* hub = IClanHub::Now();
  if (!hub || !hub->waitingForFriendlyBattle) return false;
  kit::Say(engine, Localised("FriendlyBattleWaitingError"));
  return true;
}

void MainMenuUI::ScrollToPage(Tab page) {
  if (RefusedForFriendlyBattle()) return;
  Tell(&ICardInfo::OnClosePress);
  menu->pager->TurnTo(int(page));
}

// The pages that were left are as new when the player comes back.
void MainMenuUI::OnCanvasScrollComplete(int page) {
  if (Tab(page) == lastPage) return;
  const Tab left = std::exchange(lastPage, Tab(page));
  if (deckBuilder && left == Tab::Decks) deckBuilder->ResetUI();
  if (battleScreen && left == Tab::Battle) battleScreen->ResetUI();
  infoPanel->OnClosePress();
  RefreshPillState();
  RefreshCalloutState();
}

void MainMenuUI::SetScrollLock(bool isLocked, int handlerId) { engine.Use<ScrollLocks>().Set(isLocked, handlerId); }
void MainMenuUI::ShowFloatingText(const std::string& text, Color) { kit::Say(engine, text); }

void MainMenuUI::OnMenuSceneActivated(bool) {
  GameMaster::Now()->playingTrainer = GameMaster::Now()->playingReplay = false;
}

void MainMenuUI::SetShown(bool shown) {
  if (!shown)
    while (const Ref<kit::Popup> open = kit::TopPopup(engine)) open->Close();
  rect.SetActive(shown);
  if (shown && AudioManager::instance) AudioManager::instance->PlayNewMusic(AudioManager::instance->mainMenuMusic);
}

void MainMenuUI::AskWhetherToClose() {
  // Who has just left a battle wants no more than that.
  if (PlayerModelCoordinator::Now()->IsGuided() || BattleTransitionUI::Now()->Shown()) return;
  InfoPopupUI::instance->ShowInfo({.info = Localised("Close_Application_Message"),
                                   .title = Localised("Close_Application_Title"),
                                   .primary = {Localised("Yes"), [] { GameMaster::Now()->CloseApp(); }},
                                   .secondary = {Localised("No")}});
}

// ---- What it shows

void MainMenuUI::RefreshUIs() {
  RefreshHeaderStats();
  RefreshPillState();
  if (deckBuilder) deckBuilder->RefreshUI(true);
  infoPanel->RefreshUI();
  if (battleScreen) battleScreen->RefreshUI();
  if (IClanPage* clan = IClanPage::Now()) clan->RefreshUI();
  if (IChallenges* challenges = IChallenges::Now()) challenges->RefreshUI();
  if (IRuneSelectionUI* runes = IRuneSelectionUI::Now(); runes && runes->IsDisplayed()) runes->RefreshRunes();
}

void MainMenuUI::RefreshHeaderStats() { headerUI->RefreshHeaderStats(); }
void MainMenuUI::AddHeaderStats(const HeaderStats& added, std::function<void()> ended) {
  headerUI->AnimateRewards(added, std::move(ended));
}

void MainMenuUI::RefreshPillState() {
  menu->footer->News(Tab::Decks).count = CardsThatCanGrow(CardType::Spell) + CardsThatCanGrow(CardType::Troop);
}

void MainMenuUI::ShowLevelUpUI() {
  levelUpPending = false;
  kit::PlaySound(engine, "Gain");
  kit::Say(engine, Localised("LevelUp") + " " +
                       Localised("LevelDisplay", PlayerModelCoordinator::Now()->player->DisplayLevel()));
  if (battleScreen) battleScreen->RefreshUI();
}

Ref<IGameUI> BuildMainMenu(Site scene) {
  scene->Make(BuildBattleTransition);
  auto canvas = scene.Add<Canvas>("Main menu", {}, Vec2{720, 1280});
  canvas.AddComponent<UIHider>();
  return canvas.AddComponent<MainMenuUI>();
}
