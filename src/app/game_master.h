// The application root: starts the client, holds its rules, keeps the server's clock, leads into a battle and back.
//
//   GameMaster* root = GameMaster::Now();      // null before the start
//   root->metaRuleset->GetCardRule(id);        // its plain state stands in webapi/shell.h
//   root->PlayTrainer(2);
//
// One lives from the boot scene to the next restart, whatever scenes come and go.
#pragma once

#include "app/battles.h"
#include "app/client_settings.h"
#include "core/event.h"
#include "engine/object/scenes.h"
#include "engine/time/routine.h"
#include "webapi/shell.h"

class PlayerModelCoordinator;
namespace battle {
struct BattleLog;
}

class GameMaster final : public Component, public IGameMaster {
 public:
  static GameMaster* Now() { return static_cast<GameMaster*>(IGameMaster::Now()); }
  static inline bool hasAlreadyStartedUp = false;  // in this process: a restart greets nobody anew

  // ---- Between menu and battle. What comes while a scene is on its way is ignored.
  bool loadInProgress = false;
  bool playingTrainer = false, playingReplay = false;  // the battle just left; the menu clears them when it has arrived
  bool hideHealthBars = false;
  bool hideGameUI = false;  // for pictures without the interface
  Event<> menuSceneActivated, menuSceneDeactivated;
  bool ReadyToJoinBattle() const override { return okToLoadBattle; }
  bool IsInABattle() const override;  // prepared, fought or settled

  void PlayTrainer(int trainerIndex);  // the last one if there are not so many
  void PlayTutorial(int tutorialIndex);
  void PlayReplay(const std::string& matchGUID, int viewpointPlayerIndex);
  void OnReplayLogDownloaded(const battle::BattleLog& log, int viewpointPlayerIndex);
  void LoadBattleRelayScene(bool joinChallengeBattle, const BattleTokenPayload* token) override;
  void GoBackToMenuScene();

  // Opens a place of the menu by its name in messages and offers: "SHOP:GOLD", "DECK". Others do nothing.
  void DoAppNavigation(std::string_view location);

  // ---- The server's clock, and the way out
  DateTime ClientTimeUTC() const override;
  void TryARestart() override;  // everything anew, from the boot scene on
  void CloseApp();              // in a moment: the server is told first

  using AlertAction = std::function<void()>;
  void ShowNativeAlert(const std::string& title, const std::string& text, const std::string& buttonText,
                       AlertAction buttonAction) override;
  void ShowNativeAlert(const std::string& title, const std::string& text, const std::string& buttonText,
                       AlertAction buttonAction, const std::string& button2Text, AlertAction button2Action);

  Engine& TheEngine() override { return engine; }
  Preferences& TheStore() override { return settings.Store(); }
  std::string DataFolder() override { return settings.dataFolder; }

  // ---- What the servers answer
  void StartQueuedRequest() override;
  void EndQueuedRequest() override;
  void HandleServerStatus(bool isServerUp, const std::string& login, const std::string& text) override;
  void HandleVersionResponse(const VersionCheckPayload& version) override;
  void PlayerLoggedIn(const Player& player) override;
  void GotMetaRules(std::unique_ptr<MetaRuleset> rules) override;
  void GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges) override;
  void GotBattleRules(std::unique_ptr<BattleRuleset> rules) override;
  void GotServerPing(const ServerPingPayload& ping) override;

  GameMaster();

 private:
  friend class PlayerModelCoordinator;
  void WhenCreated() override;
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void WhenAppFocus(bool focused) override;
  void WhenAppPaused(bool paused) override;
  void WhenAppQuits() override;
  void WhenDestroyed() override;

  // game_master.cpp: the start
  Routine StartUp();
  Routine DoVersionCheck(std::string passCode);
  void LoadLocalRules();
  void CloseForUpdate();
  void DeclineGameUpdate();

  // scene_flow.cpp
  Routine StartLoadingMenuScene();
  void FinishLoadingMenuScene() { allowMenuLoadToFinish = true; }
  void LoadGameCoordinatorScene(const char* sceneName);
  Routine WaitForBattleScene(std::shared_ptr<SceneLoading> loading);
  Routine UnloadScene(Ref<Object> battle);

  // server_clock.cpp
  void DoServerPing();
  void DoQueuedRequestTiming();
  void FocusChange(bool isFocused);
  Routine CloseSoon(std::string addressToOpen);

  ClientSettings& settings;
  Ref<Object> menuScene;
  bool allowMenuLoadToFinish = false, okToLoadBattle = false, isInBattle = false;

  bool serverStatusChecked = false, serverIsUp = false, versionChecked = false, versionOkay = false;
  std::string loginKey, versionLink, latestGameVersion;
  int serversTried = 0;  // that this start was sent on to

  DateTime lastServerTime;
  double lastServerPing = 0, lastServerPingResponseTime = 0;  // of the real clock; 0: never
  DateTime lostFocusAt;  // of the device's clock, which goes on while the device sleeps
  bool lostFocus = false, isRestarting = false, cleanQuitApp = false;
  int outstandingQueuedRequests = 0;
  double startedQueuedRequests = 0;
};
