#include "ui/menu/main_menu_ui.h"

#include "app/game_master.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/sound/audio_manager.h"
#include "core/texts.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/menu/later_pages.h"

using kit::Tab;

namespace {

constexpr int PageCount = 5;

kit::PlayerCard CardOf(const Player& player) {
  const std::string name = player.DisplayName;
  return {.name = name.empty() || name == "NewPlayer" ? Localised("YOU") : name,
          .level = player.DisplayLevel(),
          .points = player.PlayerProgress.VictoryPoints};
}

}  // namespace

// ---- The build

// The page that is seen comes first; the others follow, one in each frame, while the player looks at it.
Routine MainMenuUI::InitializeMenuUI(Ref<PlayerModelCoordinator> coordinator) {
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.56f, "Main menu");
  currentTierPage = startingPage < 0 ? Tab::Battle : Tab(std::exchange(startingPage, -1));
  RefreshHeaderStats();
  menu = rect.Make(kit::BuildMenu, CardOf(*coordinator->player), currentTierPage,
                   std::vector<std::function<void(Site)>>(PageCount, [](Site) {}));
  Listen(menu->pager->turned, [this](int page) { currentTierPage = Tab(page); });
  for (const Ref<kit::PurseView>& purse : {menu->header->gold, menu->header->gems})
    Listen(purse->wantsMore, [this] { ScrollToPage(Tab::Shop); });
  RefreshPillState();
  infoPanel = object.AddComponent<InfoPanelUI>();
  const Ref<kit::BackKey> back = object.AddComponent<kit::BackKey>();
  Listen(back->pressed, [this] { AskWhetherToClose(); });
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

void MainMenuUI::EachFrame() {
  if (!menu) return;
  menu->pager->locked = engine.Use<ScrollLocks>().Any();
  for (int i = 0; i < PageCount; ++i)
    if (!built[size_t(i)]) return BuildPage(Tab(i));
}

// ---- Moving about

void MainMenuUI::ScrollToPage(Tab page) {
  if (const IClanHub* hub = IClanHub::Now(); hub && hub->waitingForFriendlyBattle)
    return kit::Say(engine, Localised("FriendlyBattleWaitingError"));
  menu->GoTo(page);
}

void MainMenuUI::SetScrollLock(bool isLocked, int handlerId) { engine.Use<ScrollLocks>().Set(isLocked, handlerId); }
void MainMenuUI::ShowFloatingText(const std::string& text, Color) { kit::Say(engine, text); }

void MainMenuUI::OnMenuSceneActivated(bool) {
  GameMaster::Now()->playingTrainer = GameMaster::Now()->playingReplay = false;
}

void MainMenuUI::SetShown(bool shown) {
  rect.SetActive(shown);
  if (battleScreen) battleScreen->SetTableShown(shown);
  if (shown && AudioManager::instance) AudioManager::instance->PlayNewMusic(AudioManager::instance->mainMenuMusic);
}

void MainMenuUI::AskWhetherToClose() {
  InfoPopupUI::instance->ShowInfo({.info = Localised("Close_Application_Message"),
                                   .title = Localised("Close_Application_Title"),
                                   .primary = {Localised("No")},
                                   .secondary = {Localised("Yes"), [] { GameMaster::Now()->CloseApp(); }}});
}

// ---- What it shows

void MainMenuUI::RefreshUIs() {
  RefreshHeaderStats();
  RefreshPillState();
  if (deckBuilder) deckBuilder->RefreshUI(true);
  infoPanel->RefreshUI();
  if (battleScreen) battleScreen->RefreshUI();
}

void MainMenuUI::RefreshHeaderStats() {
  const Player& player = *PlayerModelCoordinator::Now()->player;
  const PlayerProgress& has = player.PlayerProgress;
  kit::Purse& purse = engine.Use<kit::Purse>();
  purse.Set(kit::Currency::Gold, has.Gold), purse.Set(kit::Currency::Gems, has.Gems);
  purse.Set(kit::Currency::Dust, has.CraftingDust);
  purse.Set(kit::Currency::RunePoints, player.Season.RunePoints + has.PermanentRunePoints);
  if (!menu) return;
  const kit::PlayerCard card = CardOf(player);
  kit::SetName(*menu->header->name, card.name);
  menu->header->level->SetText(std::to_string(card.level));
  menu->header->points->value = card.points;
}

void MainMenuUI::RefreshPillState() {
  const PlayerModelCoordinator& session = *PlayerModelCoordinator::Now();
  int upgrades = 0;
  for (const Card& card : session.player->PlayerProgress.Cards)
    upgrades += card.CanUpgrade(*GameMaster::Now()->metaRuleset);
  menu->footer->News(Tab::Decks).count = upgrades;
}

void MainMenuUI::AddHeaderStats(const HeaderStats& added, std::function<void()> ended) {
  constexpr double Flight = 1.1;  // until the last coin has landed
  const struct {
    kit::Currency currency;
    int amount;
    Vec3 from;
  } flights[] = {{kit::Currency::Gold, added.gold, added.goldOrigin},
                 {kit::Currency::Gems, added.gems, added.gemOrigin},
                 {kit::Currency::Dust, added.dust, added.dustOrigin},
                 {kit::Currency::RunePoints, added.runes, added.runeOrigin}};
  for (const auto& flight : flights)
    if (flight.amount > 0) kit::FlyToHeader(engine, {flight.from.x, flight.from.y}, {flight.currency, flight.amount});
  if (ended) Start(After(Flight, std::move(ended)));
}

Routine MainMenuUI::After(double seconds, std::function<void()> action) {
  co_await RealSeconds(seconds);
  action();
}

Ref<IGameUI> BuildMainMenu(Site scene) {
  auto canvas = scene.Add<Canvas>("Main menu", {}, Vec2{720, 1280});
  return canvas.AddComponent<MainMenuUI>();
}
