/*
 * Brings the client from its first frame to the menu, with or without a server. WhenCreated
 * settles which of the two it is and connects the session to the application; StartUp then runs as
 * a routine. Offline it loads the local rules and the player and goes to the menu. Online it sends
 * a request, waits for a flag that the reply handler sets, and goes on to the next: server status,
 * version, login. A handler that ends the start shows its own alert, so StartUp just returns.
 */
#include "app/game_master.h"

#include "app/local_player_model_coordinator.h"
#include "app/local_rules_loader.h"
#include "app/panels/connection_test.h"
#include "app/parts/alerts.h"
#include "app/social_manager.h"
#include "app/splash_loading_ui.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "engine/window/device.h"
#include "replies/game_version.h"
#include "replies/session_payloads.h"
#include "session/session.h"
#include "shared_data/player/device.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"
#include "webapi/device_facts.h"
#include "webapi/report_requests.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

namespace {

constexpr int MaxRedirects = 5;  // in one start

// Reaches the splash screen through the listener made in ServeSession, which uses the part and
// ignores the step. That is why ServeSession belongs in WhenCreated, before StartUp reports
// anything.
void Progress(float part, const char* step) { Session::Now()->loading.Raise(part, step); }

constexpr const char* VersionError = "Magic chest";  // shown in alerts about a missing or newer version

// Device details are sent with the first start.
void TellStart(Preferences& store) {
  if (store.GetInt("SentDeviceDetailMetric")) return SendDeviceEvent::Send("CLIENT_START");
  const Device device = Device::Facts();
  const bool handheld = GetPlatform() == "Android" || GetPlatform() == "iOS";
  UserData data;
  data.Device = DeviceDetails{.Type = handheld ? "Handheld" : "Desktop",
                              .Model = device.model,
                              .OS = device.system,
                              .SystemMem = device.memory,
                              .GraphicsMem = 0};
  SendDeviceEvent::Send("CLIENT_START", &data);
}

}  // namespace

GameMaster::GameMaster() : settings(engine.Use<ClientSettings>()) {}

void GameMaster::WhenCreated() {
  engine.clock.scale = 1;
  // Must come before the first call of Offline, which looks at the server address that this may
  // fill in or clear.
  settings.findServers();
  if (settings.Offline())
    object.AddComponent<LocalPlayerModelCoordinator>();
  else
    object.AddComponent<PlayerModelCoordinator>();
  Session::Now()->offlineMode = settings.Offline();
  ServeSession();
  settings.setQuality(settings.Store().GetInt("QualityLevel", 1));
  // Countdowns and rules share one clock, so both agree on when something ends. Without a session
  // they fall back to the device's UTC time.
  kit::Countdown::now =
      MetaRuleset::Now = [] { return Session::Now() ? Session::Now()->ClientTimeUTC() : DateTime::UtcNow(); };
  WebAPIRequest::settings = settings.servers;
  WebAPIRequest::InitializeServerPaths();
  LogInfo(std::string("********* Client Version: ") + GameVersion + " *********");
  if (!Session::Now()->offlineMode) TellStart(settings.Store());
}

// Functions that only the application can provide.
void GameMaster::ServeSession() {
  Session& session = *Session::Now();
  session.isInABattle = [this] { return IsInABattle(); };
  session.restart = [this] { TryARestart(); };
  session.close = [this](const std::string& addressToOpen) {
    settings.openAddress(addressToOpen);
    CloseApp();
  };
  session.alert = [this](const auto&... alert) { ShowNativeAlert(alert...); };
  session.testConnection = [] { OpenAlert(BuildConnectionTest); };
  Listen(session.loading, [](float part, const std::string&) { SplashLoadingUI::Now()->ShowInitialLoad(part); });
  Listen(session.connectionIssue,
         [](bool issue) { SplashLoadingUI::Now()->Say(issue ? Localised("ServerRests") : ""); });
  Listen(session.loggedIn, &GameMaster::PlayerLoggedIn);
  Listen(session.achieved,
         [](const AchievementReportPayload& report) { SocialManager::Now()->ReportAchievement(report); });
  Listen(session.tutorialFinished, [] { SocialManager::Now()->Initialize(); });
  Listen(session.serverBusy, [this](bool busy) { busy ? StartQueuedRequest() : EndQueuedRequest(); });
}

void GameMaster::BeforeFirstFrame() { Start(StartUp()); }

// ---- The start

Routine GameMaster::StartUp() {
  Progress(0.01f, "Game master");
  // Clears what an earlier attempt may have left, such as VersionError.
  SplashLoadingUI::Now()->stoppedBy = {};
  const bool offline = Session::Now()->offlineMode;
  if (offline && !Guard("local rules", [this] { LoadLocalRules(); })) {
    SplashLoadingUI::Now()->stoppedBy = VersionError;
    ShowNativeAlert("Skarnfall",
                    LocalisedOr("RulesMissing", "Some files of the game are missing. Please install it again."),
                    LocalisedOr("Ok", "OK"), [this] { CloseApp(); });
    co_return;
  }
  // Only after the rules have loaded; if they could not be, the start has already ended above.
  if (offline) object.Find<LocalPlayerModelCoordinator>()->LoadPlayer();
  // StoreProblem is asked only if there is no other problem. It reports just once, so asking and
  // then showing something else would lose its message.
  std::string news = settings.problem.empty() ? settings.StoreProblem() : settings.problem;
  if (settings.atHome && offline) news = Localised("NoRealm", news);
  if (!news.empty()) {
    // Shared between the alert's button and the waiting routine, so the flag stays valid for
    // whichever of them lasts longer.
    const auto read = std::make_shared<bool>(false);
    ShowNativeAlert("Skarnfall", news, Localised("Ok"), [read] { *read = true; });
    const auto hasRead = [read] { return *read; };
    co_await Until(hasRead);
  }
  if (offline) {
    // There is no login to wait for offline, so the menu is allowed to finish before its loading
    // even starts.
    allowMenuLoadToFinish = hasAlreadyStartedUp = true;
    Start(StartLoadingMenuScene());
    co_return;
  }
  // Not awaited: the scene loads while the server is asked. Unlike the offline branch, this one
  // does not set allowMenuLoadToFinish.
  Start(StartLoadingMenuScene());
  Progress(0.05f, "Menu scene");
  Progress(0.10f, "Sending server status web request");
  ServerStatusWebRequest::Send(WhileAlive([this](const ServiceStatus& status) { HandleServerStatus(status); }));
  co_await Until([this] { return serverStatusChecked; });
  Progress(0.11f, "Got server status");
  // HandleServerStatus has already shown an alert whose button restarts.
  if (!serverIsUp) co_return;
  Progress(0.12f, "Sending do version check");
  co_await DoVersionCheck(loginKey);
  if (!versionOkay) co_return;
  Progress(0.21f, "VersionCheck complete");
  PlayerModelCoordinator::Now()->Login();
  hasAlreadyStartedUp = true;
}

void GameMaster::LoadLocalRules() {
  Session& session = *Session::Now();
  session.metaRuleset = LocalRulesLoader::LocalMetaRules();
  session.GotBattleRules(LocalRulesLoader::LocalBattleRules());
  session.GotCurrentChallengeRules(LocalRulesLoader::LocalChallengesPayload());
  session.currentHints = LocalRulesLoader::LocalHints();
}

Routine GameMaster::DoVersionCheck(std::string passCode) {
  // Reset before the request, so that an earlier result cannot end the wait. versionChecked ends
  // it, and versionOkay tells StartUp whether to log in. While an optional update is offered both
  // stay false, so the routine waits for the player's choice.
  versionChecked = versionOkay = false;
  CheckVersion(passCode);
  co_await Until([this] { return versionChecked; });
  Progress(0.19f, "VersionCheck complete in DoVersionCheck");
}

void GameMaster::CheckVersion(const std::string& passCode) {
  VersionCheckWebRequest::Send(passCode.empty() ? "fail" : passCode, GetPlatform(),
                               WhileAlive([this](const VersionCheckPayload& v) { HandleVersionResponse(v); }));
}

// ---- Server replies

void GameMaster::HandleServerStatus(const ServiceStatus& status) {
  // The key is kept in a member because it is needed twice: for the first version check and again
  // after each redirect.
  loginKey = status.loginKey, serverIsUp = status.up, serverStatusChecked = true;
  if (serverIsUp) return;
  const std::string text = status.message.empty() ? Localised("DefaultServerUnavailable") : status.message;
  ShowNativeAlert(LocalisedOr("ServerStatus", "Server Status"), text, LocalisedOr("ServerStatusButton", "Try Again"),
                  [this] { TryARestart(); });
}

void GameMaster::HandleVersionResponse(const VersionCheckPayload& version) {
  const auto accept = [this] { versionChecked = versionOkay = true; };
  using enum VersionCheckStatus;
  switch (version.status) {
    case OKAY:
      return accept();
    case CAN_UPDATE:
      // Only the exact version that was declined is passed over. After declining 1.4 the player is
      // not asked about 1.4 again, but is asked about 1.5.
      if (version.versionCanUpdateTo == settings.Store().GetText("DeclinedUpdateToVersion")) return accept();
      versionLink = version.updateURL, latestGameVersion = version.versionCanUpdateTo;
      SplashLoadingUI::Now()->stoppedBy = VersionError;
      return ShowNativeAlert(
          LocalisedOr("UpdateOptionalTitle", "Update Available!"),
          LocalisedOr("UpdateOptionalText",
                      "A newer version of Tolvark: Skarnfall is available.\n\nWould you like to download it now?"),
          LocalisedOr("UpdateRequiredButton", "Get New Version"), [this] { CloseForUpdate(); },
          LocalisedOr("NoThanks", "No Thanks"), [this] { DeclineGameUpdate(); });
    case MUST_UPDATE:
    case PASSCODE_FAIL:
      // versionOkay stays false, so the wait ends and StartUp returns before the login. The alert
      // offers no way to decline.
      versionChecked = true;
      versionLink = version.updateURL;
      SplashLoadingUI::Now()->stoppedBy = VersionError;
      return ShowNativeAlert(LocalisedOr("UpdateRequiredTitle", "Update Required!"),
                             LocalisedOr("UpdateRequiredText",
                                         "A newer version of Tolvark: Skarnfall is available.\n\n"
                                         "You must download the new version to continue playing!"),
                             LocalisedOr("UpdateRequiredButton", "Get New Version"), [this] { CloseForUpdate(); });
    case VERSION_AHEAD:
      // versionChecked is left alone here, so DoVersionCheck keeps waiting while the next server
      // is asked. The first five such replies may each lead to another server; the sixth falls
      // through to the error, which keeps servers that point at each other from going round
      // forever.
      if (++serversTried <= MaxRedirects && WebAPIRequest::OverrideServerPathAPI(version.updateURL))
        return CheckVersion(loginKey);
      [[fallthrough]];
    default:
      versionChecked = true;
      WebAPIRequest::ShowServerErrorAlert();
  }
}

void GameMaster::DeclineGameUpdate() {
  // latestGameVersion was set before the alert was shown. Setting the flags afterwards releases
  // DoVersionCheck, and the start goes on with the installed version.
  settings.Store().Set("DeclinedUpdateToVersion", latestGameVersion);
  versionChecked = versionOkay = true;
}

void GameMaster::PlayerLoggedIn(const Player& player) {
  UserData data;
  data.Player = PlayerDetails{player.PublicProfileID};
  SendDeviceEvent::Send("CLIENT_GOT_PLAYER", &data);
  // The result comes in a later call, so attributionData is not yet filled in when this method
  // returns.
  engine.Use<Services>().attribution->Begin(
      settings.servers.trackerKey, player.PublicProfileID, WhileAlive([this](const Attribution& a) {
        attributionData = std::make_shared<AttributionData>(
            AttributionData{a.adGroup, a.campaign, a.clickLabel, a.creative, a.network, a.trackerName, a.trackerToken});
      }));
}
