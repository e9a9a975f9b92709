// The way from the menu into a battle and back. A battle's scene is loaded beside the menu's, and closed at its end.
#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/loading_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "app/splash_loading_ui.h"
#include "battle/session/battle_log.h"
#include "core/texts.h"
#include "shared_data/player/tutorial_provider.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/battle_requests.h"
#include "webapi/replay_requests.h"
#include "webapi/tutorial_requests.h"

std::string scene::Kingdom(int kingdomId) { return "Kingdom " + std::to_string(kingdomId); }

// ---- The menu's scene

Routine GameMaster::StartLoadingMenuScene() {
  // The load starts at once, but while held it cannot finish. If allowMenuLoadToFinish is already
  // set, the wait below is skipped entirely.
  const std::shared_ptr<SceneLoading> loading = engine.scenes.LoadAlone(scene::Menu);
  loading->held = !allowMenuLoadToFinish;
  if (loading->held) {
    co_await Until([this] { return allowMenuLoadToFinish; });
    loading->held = false;
  }
  const auto done = [loading] { return loading->done; };
  co_await Until(done);
  Session::Now()->loading.Raise(0.45f, "Menu scene");
  menuScene = loading->scene;
  // Battles can start only from here on. The flag falls again with each accepted start and returns
  // in UnloadScene.
  okToLoadBattle = true;
  PlayerModelCoordinator::Now()->BuildUI();
}

// ---- Into a battle

void GameMaster::PlayTrainer(int trainerIndex) {
  IBattleSetup* setup = IBattleSetup::Now();
  const auto& rules = Session::Now()->metaRuleset;
  // Refuses while another scene is on its way, or before the menu and the rules are there. Nothing
  // has been changed at this point, so a refused call leaves no trace.
  if (loadInProgress || !okToLoadBattle || !setup || !rules || rules->TrainerProfiles.empty()) return;
  okToLoadBattle = false;
  Session::Now()->battle.kind = BattleKind::Trainer;
  // This is a copy, so the chosen rune below counts for this fight only and the session's profile
  // keeps its own.
  PlayerProfile profile = Session::Now()->GetPlayerProfile();
  if (const int rune = Session::Now()->selectedRuneId; rune > 0 && Mine().IsRuneUnlocked(rune))
    profile.ActiveDeck.RuneId = rune, profile.ActiveDeck.RuneLevel = Mine().GetRuneLevel(rune);
  // An index past the end means the last trainer: with 5 profiles, 9 becomes 4.
  setup->SetupTrainerFight(profile, std::min(trainerIndex, int(rules->TrainerProfiles.size()) - 1));
  LoadingUI::Now()->DisplayOpponent(setup->PlayerProfiles(), 0);
  LoadGameCoordinatorScene(scene::TrainerBattle);
}

void GameMaster::PlayTutorial(int tutorialIndex) {
  IBattleSetup* setup = IBattleSetup::Now();
  const auto& rules = Session::Now()->metaRuleset;
  // Unlike PlayTrainer, an index out of range is refused here instead of being moved to the last
  // entry.
  if (loadInProgress || !okToLoadBattle || !setup || !rules || tutorialIndex < 0 ||
      tutorialIndex >= int(rules->TutorialProfiles.size()))
    return;
  const Session& session = *Session::Now();
  const Tutorial lesson = session.guide.active;
  // Checked before okToLoadBattle is taken, so that the early return doesn't leave battles
  // blocked.
  if (!TolvarkTutorialProvider::TutorialStateIsValid(*rules, Mine(), lesson, 0, session.ClientTimeUTC()))
    return FixTutorialWebRequest::Send(lesson, 0);  // ends in a restart
  okToLoadBattle = false;
  Session::Now()->battle.kind = BattleKind::Tutorial;
  setup->SetupTutorialFight(Session::Now()->GetPlayerProfile(), tutorialIndex);
  LoadingUI::Now()->DisplayOpponent(setup->PlayerProfiles(), 0);
  LoadGameCoordinatorScene(scene::TrainerBattle);
}

// Loads the scene and obtains the relay token side by side. A caller that already has a token
// passes it; with null, the kind decides which request fetches one.
void GameMaster::LoadBattleRelayScene(BattleKind kind, const BattleTokenPayload* token) {
  if (loadInProgress) return;
  if (Session::Now()->offlineMode) {  // against the second player on this device, or else a trainer
    IGameCoordinator* battle = IGameCoordinator::Now();
    return battle ? battle->StartBattle() : PlayerModelCoordinator::Now()->PlayAppropriateTrainer();
  }
  IBattleSetup* setup = IBattleSetup::Now();
  if (!okToLoadBattle || !setup) return;
  okToLoadBattle = false;
  Session::Now()->battle.kind = kind;
  LoadingUI::Now()->DisplayMyLoadingScreen();
  LoadGameCoordinatorScene(scene::RelayBattle);  // it waits for the token
  // Looks up the battle setup only when the token arrives, which may be long after this method has
  // returned. If the setup is gone by then, Tell skips the call.
  const GotRelayServerToken received = [](const BattleTokenPayload& got) {
    Tell(&IBattleSetup::RelayTokenReceived, got);
  };
  if (token)
    received(*token);
  else if (kind == BattleKind::Challenge)
    JoinChallengeBattleWebRequest::Send(received, Session::Now()->selectedRuneId);
  else
    JoinBattleWebRequest::Send(received, Session::Now()->selectedRuneId);
}

// Only fetches the log. No flag is taken during the download, so the player can start something
// else meanwhile, and OnReplayLogDownloaded has to check everything again.
void GameMaster::PlayReplay(const std::string& matchGUID, int viewpointPlayerIndex) {
  const auto play = [this, viewpointPlayerIndex](const battle::BattleLog& log) {
    OnReplayLogDownloaded(log, viewpointPlayerIndex);
  };
  FetchBattleLog::Send<battle::BattleLog>(matchGUID, WhileAlive(play), {});
}

void GameMaster::OnReplayLogDownloaded(const battle::BattleLog& log, int viewpointPlayerIndex) {
  IBattleSetup* setup = IBattleSetup::Now();
  if (loadInProgress || !okToLoadBattle || !setup) return;
  // The player may have asked for a battle while the log was on its way.
  if (Session::Now()->waitingForFriendlyBattle || engine.Use<ScrollLocks>().Has(ScrollLock::BattleTransition)) return;
  // From here it goes like any other battle, except that the players come from the log's header
  // and the screen is shown from the chosen viewpoint.
  okToLoadBattle = false;
  Session::Now()->battle.kind = BattleKind::Replay;
  setup->SetupReplay(log, viewpointPlayerIndex);
  LoadingUI::Now()->DisplayOpponent(log.header.players, viewpointPlayerIndex);
  LoadGameCoordinatorScene(scene::Replay);
}

// The last step shared by all ways into a battle. Callers must have cleared okToLoadBattle and set
// the battle's kind first. It hides the menu, marks the battle as begun although nothing is loaded
// yet, and leaves the rest to WaitForBattleScene.
void GameMaster::LoadGameCoordinatorScene(const char* sceneName) {
  Tell(&IMainMenu::SetShown, false);
  menuSceneDeactivated.Raise();
  isInBattle = loadInProgress = true;
  LoadingUI::Now()->ShowLoadPercent(0);
  const std::shared_ptr<SceneLoading> loading = engine.scenes.Load(sceneName);
  // Held until WaitForBattleScene has let one frame pass.
  loading->held = true;
  LoadingUI::Now()->Watch(loading);
  Start(WaitForBattleScene(loading));
}

// The pointer is taken by value, because the routine goes on over many frames after its caller has
// returned.
Routine GameMaster::WaitForBattleScene(std::shared_ptr<SceneLoading> loading) {
  co_await NextFrame();  // draws the loading screen before the work begins
  loading->held = false;
  const auto done = [loading] { return loading->done; };
  co_await Until(done);
  engine.scenes.SetActive(*loading->scene);
  // Must come before GoBackToMenuScene, which does nothing while a load is in progress.
  loadInProgress = false;
  if (IGameCoordinator::Now()) co_return;
  GoBackToMenuScene();  // the scene failed to load, and the loading screen must not stay
  Session::Now()->notices.Raise(Localised("BattleUnreachable"));
}

// Online, the coordinator's state decides, so a battle counts as over once its results are
// handled, even if its scene is still open. Otherwise isInBattle decides, which stays true until
// the return to the menu. The comparison relies on the order of the values in CoordinatorState.
bool GameMaster::IsInABattle() const {
  const IGameCoordinator* battle = IGameCoordinator::Now();
  if (!battle || !Session::Now()->battle.Online()) return isInBattle;
  const CoordinatorState state = battle->State();
  return state >= CoordinatorState::PreparingForBattle && state <= CoordinatorState::HandlingBattleResults;
}

// ---- Back to the menu

void GameMaster::GoBackToMenuScene() {
  if (loadInProgress) return;
  // Marks the way back as a load too, so that no battle can start until UnloadScene has finished.
  isInBattle = false, loadInProgress = true;
  // Must be taken before the next line, after which the active scene is the menu's.
  const Ref<Object> battle(engine.scenes.Active());
  engine.scenes.SetActive(*menuScene);
  engine.clock.scale = 1;
  Tell(&AudioManager::ForgetBattle);
  Tell(&IGameplayUI::ResetUI);
  LoadingUI::Now()->CloseUI();
  if (IMainMenu* menu = IMainMenu::Now()) {
    menu->SetShown(true);
    menu->OnMenuSceneActivated(false);
  }
  menuSceneActivated.Raise();
  Start(UnloadScene(battle));
}

Routine GameMaster::UnloadScene(Ref<Object> battle) {
  // If the menu's scene was the active one, there is no battle scene to close, and the menu must
  // survive.
  if (!(battle == menuScene)) battle->Destroy();
  co_await NextFrame();
  loadInProgress = false, okToLoadBattle = true;
  // Raised after both flags are set, so that a listener can start the next battle at once.
  freeToFight.Raise();
}
