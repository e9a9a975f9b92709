// Pings, time in the background, alerts, and quitting.
#include <algorithm>
#include <limits>

#include "app/clan_connection.h"
#include "app/game_master.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/network_issue_display.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/splash_loading_ui.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "webapi/report_requests.h"
#include "webapi/ruleset_requests.h"
#include "webapi/session_requests.h"

namespace {
constexpr double PingInterval = 30, SlowAfter = 1, NotRespondingAfter = 3;      // seconds
constexpr double CatchUpPause = 3, PauseAfterFailure = 10, LongestPause = 120;  // seconds
constexpr TimeSpan LongestAbsence{5 * TimeSpan::Minute};
}  // namespace

void GameMaster::EachFrame() {
  WarnIfNothingIsSaved();
  if (outstandingQueuedRequests > 0 && Time().unscaled - startedQueuedRequests > NotRespondingAfter)
    SplashLoadingUI::Now()->Say(Localised("ServerRests"));
  if (lostFocus && settings.keyboardShown()) lostFocusAt = DateTime::UtcNow();  // the player is typing
  if (Session::Now()->offlineMode || isRestarting || Session::Now()->loginState != LoginState::LoggedIn) return;
  DoServerPing();
  CatchUp();
  DoQueuedRequestTiming();
  TellAttribution();
}

// Reports a disk that can't be written to: once each time it starts to fail, and when the player can read it.
void GameMaster::WarnIfNothingIsSaved() {
  const bool saves = settings.canSave() && !settings.Store().SaveFailed();
  if (saves) hasWarned = false;
  if (saves || hasWarned || !okToLoadBattle || InfoPopupUI::Now()->IsDisplayed()) return;
  hasWarned = true;
  Session::Now()->messages.Raise(Localised("NotKept", settings.dataFolder), "");
}

void GameMaster::DoServerPing() {
  if (lastServerPing != 0 && Time().Real() <= lastServerPing + PingInterval) return;
  lastServerPing = Time().Real();
  ServerPingWebRequest::Send();
}

// The record comes first, as it names the clan. A failure leaves the session behind, for the next attempt. If that is
// needed again and again, because an endpoint keeps failing, the pauses grow.
void GameMaster::CatchUp() {
  const double now = Time().Real();
  if (!Session::Now()->behind || IsInABattle() || now < nextCatchUp) return;
  Session::Now()->behind = false;
  catchUpPause = now < nextCatchUp + catchUpPause ? std::min(2 * catchUpPause, LongestPause) : CatchUpPause;
  nextCatchUp = std::numeric_limits<double>::infinity();
  CatchUpWebRequest::Send(WhileAlive([this](bool granted) {
    nextCatchUp = Time().Real() + std::max(catchUpPause, granted ? 0 : PauseAfterFailure);
    if (!granted) return;
    ClanConnection::Now()->GetUpdatedClan(0);
    CurrentChallengeRulesWebRequest::Send(nullptr, Asker{.quiet = true});
  }));
}

// ---- Queued requests

void GameMaster::StartQueuedRequest() {
  if (outstandingQueuedRequests++ == 0) startedQueuedRequests = Time().unscaled;
}
void GameMaster::EndQueuedRequest() {
  if (outstandingQueuedRequests > 0 && --outstandingQueuedRequests == 0) Tell(&NetworkIssueDisplay::HideWaitingDisplay);
}
void GameMaster::DoQueuedRequestTiming() {
  if (outstandingQueuedRequests > 0 && !IsInABattle() && Time().unscaled - startedQueuedRequests > SlowAfter)
    Tell(&NetworkIssueDisplay::ShowWaitingDisplay);
}

// Retried after a while if the server has not accepted it.
void GameMaster::TellAttribution() {
  if (!attributionData || isInBattle || Session::Now()->isReJoiningBattle || Time().Real() < nextAttributionUpdate)
    return;
  nextAttributionUpdate = Time().Real() + PingInterval;
  AttributionDataUpdateWebRequest::Send(*attributionData, WhileAlive([this, sent = attributionData] {
    if (attributionData == sent) attributionData.reset();  // unless another one has arrived since
  }));
}

// ---- Background and foreground

void GameMaster::WhenAppPaused(bool paused) { FocusChange(!paused); }
void GameMaster::WhenAppFocus(bool focused) { FocusChange(focused); }

void GameMaster::FocusChange(bool isFocused) {
  if (!isFocused) {
    settings.Store().Save();  // a phone may kill the app without notice
    SendDeviceEvent::timeIsUnknown = true;
    lostFocusAt = DateTime::UtcNow(), lostFocus = true;
  } else if (std::exchange(lostFocus, false) && !Session::Now()->offlineMode &&
             DateTime::UtcNow() - lostFocusAt > LongestAbsence) {
    TryARestart();
  }
}

void GameMaster::TryARestart() {
  if (std::exchange(isRestarting, true)) return;
  SendDeviceEvent::timeIsUnknown = true;
  engine.scenes.LoadAlone(scene::Boot);  // also destroys this object, which the other scenes need until then
}

void GameMaster::WhenDestroyed() { engine.Use<ScrollLocks>().Clear(); }

// ---- Quitting

void GameMaster::WhenAppQuits() {
  settings.Store().Save();
  if (!Session::Now()->offlineMode && !cleanQuitApp) ClearSessionTokenWebRequest::Send();
}

void GameMaster::CloseApp() { Start(CloseSoon({})); }
void GameMaster::CloseForUpdate() { Start(CloseSoon(versionLink)); }

Routine GameMaster::CloseSoon(std::string addressToOpen) {
  if (!Session::Now()->offlineMode) {
    ClearSessionTokenWebRequest::Send();
    co_await RealSeconds(1);
  }
  if (!addressToOpen.empty()) settings.openAddress(addressToOpen);
  LogInfo("Closing App");
  cleanQuitApp = true;
  settings.quit();
}

// ---- Alerts

void GameMaster::ShowNativeAlert(const std::string& title, const std::string& text, const std::string& buttonText,
                                 AlertAction buttonAction, const std::string& button2Text, AlertAction button2Action) {
  SplashLoadingUI& splash = *SplashLoadingUI::Now();
  if (splash.Shown() && splash.stoppedBy.empty()) splash.stoppedBy = "Woodlands tower";
  engine.Use<Services>().alerts->Show(
      {title, text, buttonText, button2Text},
      WhileAlive([buttonText, buttonAction, button2Action](const std::string& pressed) {
        SplashLoadingUI::Now()->stoppedBy = {};
        if (const AlertAction& action = pressed == buttonText ? buttonAction : button2Action) action();
      }));
}
