// The root of the application: starts the client, leads into a battle and back, and quits.
//
//   GameMaster* root = GameMaster::Now();      // null before the start
//   root->PlayTrainer(2);
//
// It exists from the boot scene until the next restart, whatever other scenes come and go.
#pragma once

#include "app/battles.h"
#include "app/client_settings.h"
#include "core/datetime.h"
#include "core/event.h"
#include "core/only_one.h"
#include "engine/object/scenes.h"
#include "engine/time/routine.h"
#include "session/latest_battle.h"

class PlayerModelCoordinator;
struct AttributionData;
struct BattleTokenPayload;
struct Player;
struct ServiceStatus;
struct VersionCheckPayload;
namespace battle {
struct BattleLog;
}

class GameMaster final : public Component, public OnlyOne<GameMaster> {
 public:
  static inline bool hasAlreadyStartedUp = false;  // in this process; not repeated after a restart

  // ---- Between menu and battle. Calls are ignored while a scene is loading.
  bool loadInProgress = false;
  bool hideHealthBars = false;
  bool hideGameUI = false;  // for pictures without the interface
  Event<> menuSceneActivated, menuSceneDeactivated;
  Event<> freeToFight;  // the menu is shown, and a battle can be started
  bool ReadyToJoinBattle() const { return okToLoadBattle; }
  bool IsInABattle() const;  // being prepared, fought or settled

  void PlayTrainer(int trainerIndex);  // or the last one, if there are fewer
  void PlayTutorial(int tutorialIndex);
  void PlayReplay(const std::string& matchGUID, int viewpointPlayerIndex);
  void OnReplayLogDownloaded(const battle::BattleLog& log, int viewpointPlayerIndex);
  // With the token of a battle that is already waiting; otherwise the server is asked for one.
  void LoadBattleRelayScene(BattleKind kind, const BattleTokenPayload* token = nullptr);
  void GoBackToMenuScene();

  // ---- Restart and exit
  void TryARestart();  // restarts everything, beginning with the boot scene
  void CloseApp();     // after a moment, in which the server is informed

  bool WaitsForServer() const { return outstandingQueuedRequests > 0; }  // for a reply that changes the player's record

  using AlertAction = std::function<void()>;
  void ShowNativeAlert(const std::string& title, const std::string& text, const std::string& buttonText,
                       AlertAction buttonAction, const std::string& button2Text = {}, AlertAction button2Action = {});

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

  // game_master.cpp: starting up
  void ServeSession();
  Routine StartUp();
  Routine DoVersionCheck(std::string passCode);
  void CheckVersion(const std::string& passCode);
  void HandleServerStatus(const ServiceStatus& status);
  void HandleVersionResponse(const VersionCheckPayload& version);
  void PlayerLoggedIn(const Player& player);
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
  void WarnIfNothingIsSaved();
  void DoServerPing();
  void CatchUp();
  void StartQueuedRequest();
  void EndQueuedRequest();
  void DoQueuedRequestTiming();
  void TellAttribution();
  void FocusChange(bool isFocused);
  Routine CloseSoon(std::string addressToOpen);

  ClientSettings& settings;
  Ref<Object> menuScene;
  bool allowMenuLoadToFinish = false, okToLoadBattle = false, isInBattle = false;

  bool serverStatusChecked = false, serverIsUp = false, versionChecked = false, versionOkay = false;
  std::string loginKey, versionLink, latestGameVersion;
  int serversTried = 0;  // redirects during this start

  double lastServerPing = 0;  // of the real clock; 0: never
  double nextCatchUp = 0;     // the earliest time for it
  double catchUpPause = 0;    // between the last one and the next
  DateTime lostFocusAt;       // of the device's clock, which continues while the device sleeps
  bool hasWarned = false;
  bool lostFocus = false, isRestarting = false, cleanQuitApp = false;
  int outstandingQueuedRequests = 0;
  double startedQueuedRequests = 0;
  std::shared_ptr<const AttributionData> attributionData;  // until the server has received it
  double nextAttributionUpdate = 0;
};
