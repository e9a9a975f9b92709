// The way from the menu into a battle and back. A battle's scene is loaded beside the menu's, and closed at its end.
#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/loading_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "app/splash_loading_ui.h"
#include "battle/session/battle_log.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/battle_requests.h"
#include "webapi/replay_requests.h"

std::string scene::Kingdom(int kingdomId) { return "Kingdom " + std::to_string(kingdomId); }

// ---- The menu's scene

Routine GameMaster::StartLoadingMenuScene() {
  const std::shared_ptr<SceneLoading> loading = engine.scenes.LoadAlone(scene::Menu);
  loading->held = !allowMenuLoadToFinish;
  SplashLoadingUI::instance->Watch(loading);
  if (loading->held) {
    co_await Until([this] { return allowMenuLoadToFinish; });
    loading->held = false;
  }
  const auto done = [loading] { return loading->done; };
  co_await Until(done);
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.45f, "Menu scene");
  menuScene = loading->scene;
  okToLoadBattle = true;
  PlayerModelCoordinator::Now()->BuildUI();
}

// ---- Into a battle

void GameMaster::PlayTrainer(int trainerIndex) {
  PlayerModelCoordinator* session = PlayerModelCoordinator::Now();
  IBattleSetup* setup = IBattleSetup::Now();
  if (loadInProgress || !okToLoadBattle || !setup || !metaRuleset || metaRuleset->TrainerProfiles.empty()) return;
  okToLoadBattle = false;
  playingTrainer = true;
  PlayerProfile profile = session->GetPlayerProfile();
  if (const int rune = session->selectedRuneId; rune > 0 && session->player->IsRuneUnlocked(rune))
    profile.ActiveDeck.RuneId = rune, profile.ActiveDeck.RuneLevel = session->player->GetRuneLevel(rune);
  setup->SetupTrainerFight(profile, std::min(trainerIndex, int(metaRuleset->TrainerProfiles.size()) - 1));
  LoadingUI::instance->DisplayOpponent(setup->PlayerProfiles(), 0);
  LoadGameCoordinatorScene(scene::TrainerBattle);
}

void GameMaster::PlayTutorial(int tutorialIndex) {
  IBattleSetup* setup = IBattleSetup::Now();
  if (loadInProgress || !okToLoadBattle || !setup || !metaRuleset || tutorialIndex < 0 ||
      tutorialIndex >= int(metaRuleset->TutorialProfiles.size()))
    return;
  okToLoadBattle = false;
  setup->SetupTutorialFight(PlayerModelCoordinator::Now()->GetPlayerProfile(), tutorialIndex);
  LoadingUI::instance->DisplayOpponent(setup->PlayerProfiles(), 0);
  LoadGameCoordinatorScene(scene::TrainerBattle);
}

void GameMaster::LoadBattleRelayScene(bool joinChallengeBattle, const BattleTokenPayload* token) {
  if (loadInProgress) return void(inFriendlyBattle = false);
  latestBattleRequestIsChallenge = joinChallengeBattle;
  PlayerModelCoordinator* session = PlayerModelCoordinator::Now();
  if (offlineMode) {  // against whoever sits at the same device, or else a trainer
    IGameCoordinator* battle = IGameCoordinator::Now();
    return battle ? battle->StartBattle() : session->PlayAppropriateTrainer();
  }
  IBattleSetup* setup = IBattleSetup::Now();
  if (!okToLoadBattle || !setup) return;
  okToLoadBattle = false;
  LoadingUI::instance->DisplayMyLoadingScreen();
  LoadGameCoordinatorScene(scene::RelayBattle);  // it waits for the token
  const GotRelayServerToken received = [](const BattleTokenPayload& got) {
    Tell(&IBattleSetup::RelayTokenReceived, got);
  };
  if (token)
    received(*token);
  else if (joinChallengeBattle)
    JoinChallengeBattleWebRequest::Send(received, session->selectedRuneId);
  else
    JoinBattleWebRequest::Send(received, session->selectedRuneId);
}

void GameMaster::PlayReplay(const std::string& matchGUID, int viewpointPlayerIndex) {
  FetchBattleLog::Send<battle::BattleLog>(matchGUID, WhileAlive([this, viewpointPlayerIndex](battle::BattleLog log) {
                                            OnReplayLogDownloaded(log, viewpointPlayerIndex);
                                          }));
}

void GameMaster::OnReplayLogDownloaded(const battle::BattleLog& log, int viewpointPlayerIndex) {
  IBattleSetup* setup = IBattleSetup::Now();
  if (loadInProgress || !okToLoadBattle || !setup) return;
  okToLoadBattle = false;
  playingReplay = true;
  setup->SetupReplay(log, viewpointPlayerIndex);
  LoadingUI::instance->DisplayOpponent(log.header.players, viewpointPlayerIndex);
  LoadGameCoordinatorScene(scene::Replay);
}

void GameMaster::LoadGameCoordinatorScene(const char* sceneName) {
  if (IMainMenu* menu = IMainMenu::Now()) menu->SetShown(false);
  menuSceneDeactivated.Raise();
  isInBattle = loadInProgress = true;
  LoadingUI::instance->ShowLoadPercent(0);
  const std::shared_ptr<SceneLoading> loading = engine.scenes.Load(sceneName);
  loading->held = true;
  LoadingUI::instance->Watch(loading);
  Start(WaitForBattleScene(loading));
}

Routine GameMaster::WaitForBattleScene(std::shared_ptr<SceneLoading> loading) {
  co_await NextFrame();  // the loading screen is seen before the work begins
  loading->held = false;
  const auto done = [loading] { return loading->done; };
  co_await Until(done);
  engine.scenes.SetActive(*loading->scene);
  loadInProgress = false;
}

bool GameMaster::IsInABattle() const {
  const IGameCoordinator* battle = IGameCoordinator::Now();
  if (!battle || battle->Kind() != BattleKind::Relay) return isInBattle;
  const CoordinatorState state = battle->State();
  return state >= CoordinatorState::PreparingForBattle && state <= CoordinatorState::HandlingBattleResults;
}

// ---- And back

void GameMaster::GoBackToMenuScene() {
  if (loadInProgress) return;
  isInBattle = false, loadInProgress = true;
  const Ref<Object> battle(engine.scenes.Active());
  engine.scenes.SetActive(*menuScene);
  engine.clock.scale = 1;
  if (AudioManager::instance) AudioManager::instance->ForgetBattle();
  Tell(&IGameplayUI::ResetUI);
  LoadingUI::instance->CloseUI();
  if (IMainMenu* menu = IMainMenu::Now()) {
    menu->SetShown(true);
    Tell(&IBattleScreenUI::Initialize);
    menu->OnMenuSceneActivated(false);
  }
  menuSceneActivated.Raise();
  if (ITutorialDirector* director = ITutorialDirector::Now()) director->Initialize();
  Start(UnloadScene(battle));
}

Routine GameMaster::UnloadScene(Ref<Object> battle) {
  if (!(battle == menuScene)) battle->Destroy();
  co_await NextFrame();
  loadInProgress = false, okToLoadBattle = true;
  if (ITutorialDirector* director = ITutorialDirector::Now()) director->CheckForTutorialFight();
}

// ---- Places in the menu

void GameMaster::DoAppNavigation(std::string_view location) {
  IMainMenu* menu = IMainMenu::Now();
  if (!menu) return;
  const size_t colon = location.find(':');
  const std::string_view page = location.substr(0, colon),
                         part = colon == location.npos ? std::string_view() : location.substr(colon + 1);
  if (page == "SHOP" && (part.empty() || part == "CARDS" || part == "CHESTS" || part == "GOLD")) {
    menu->scrollTo = part;
    menu->ScrollToPage(kit::Tab::Shop);
  } else if (location == "DECK") {
    menu->ScrollToPage(kit::Tab::Decks);
  } else if (location == "DECK:SPELLS:COMINGSOON" || location == "DECK:WARRIORS:COMINGSOON") {
    menu->ScrollToPage(kit::Tab::Decks);
    if (location == "DECK:WARRIORS:COMINGSOON") Tell(&IDeckBuildingUI::ShowUnitScreen, false);
    Tell(&IDeckBuildingUI::AdjustScrollToComingSoon);
  } else if (location == "LEADERBOARDS") {
    menu->ScrollToPage(kit::Tab::Battle);
    Tell(&IBattleScreenUI::OpenLeaderboard);
  } else if (location == "REPLAYS:FEATURED" || location == "REPLAYS:PLAYER") {
    menu->ScrollToPage(kit::Tab::Battle);
    Tell(&IReplayUI::Show, part == "FEATURED");
  } else if (location == "CLANS") {
    menu->ScrollToPage(kit::Tab::Clan);
  } else if (location == "CHALLENGES") {
    menu->ScrollToPage(kit::Tab::Challenges);
  }
}
