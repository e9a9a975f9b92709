#include "webapi/session_requests.h"

#include "core/log.h"
#include "engine/window/device.h"
#include "webapi/answers.h"
#include "webapi/challenge_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/localized_message.h"
#include "webapi/ruleset_payloads.h"
#include "webapi/ruleset_requests.h"
#include "webapi/session_payloads.h"
#include "webapi/store_requests.h"

namespace {

constexpr const char* LastToken = "lastKnownSessionToken";

// ---- The status document

struct ServiceStatus {
  bool up = false;
  std::string loginKey = {}, message = {};
};

ServiceStatus ReadStatus(const HttpReply& reply) {
  const Json document = ReadDocument(reply);
  const Json* status = document.Find("status");
  if (!status) throw UnreadableReply("it has no status");
  if (status->Text() == "up") {
    const Json* key = document.Find("key");
    return {key != nullptr, key ? key->Text() : "", ""};
  }
  ServiceStatus down;
  if (!ExtractLocalizedMessage::Choose(document["message"], down.message))
    throw UnreadableReply("its messages cannot be read");
  return down;
}

void Report(const ServiceStatus& status) {
  if (IGameMaster* root = IGameMaster::Now()) root->HandleServerStatus(status.up, status.loginKey, status.message);
}

// ---- The login

void Ask(const std::string& titleKey, const std::string& text, const std::string& buttonKey,
         std::function<void()> action) {
  IGameMaster::Now()->ShowNativeAlert(Localised(titleKey), text, Localised(buttonKey), std::move(action));
}

void TellElsewhere() {
  Ask("AlreadyLoggedInTitle", Localised("AlreadyLoggedIn"), "TryAgain", [] {
    if (IGameMaster::Now()) IGameMaster::Now()->TryARestart();
  });
}

void TellBanned(int days) {
  const std::string text =
      days == -1 ? Localised("BanPermText", SupportAddress()) : Localised("BanTempText", days, SupportAddress());
  Ask("BanTitle", text, "Ok", [] {
    if (auto* session = IPlayerModelCoordinator::Now()) session->QuitAppBanned();
  });
}

void GotLogin(const HttpReply& reply) {
  const auto login = std::make_shared<LoginPayload>(ReadGoodPayload<LoginPayload>(reply));
  IGameMaster& root = *IGameMaster::Now();
  IPlayerModelCoordinator& session = Session();
  const bool elsewhere = login->LoginResult == "AlreadyLoggedIn", banned = login->LoginResult == "Banned";
  if (!elsewhere && !banned && (!login->Player || !login->Player->PlayerProgress.Given()))
    throw UnreadableReply("no player record");

  root.TheStore().Set(LastToken, login->sessionToken);
  IGameMaster::CurrentEmoteSet = login->currentEmoteSet;
  session.loginState = elsewhere ? LoginState::LoggedInDifferentDevice
                       : banned  ? LoginState::Banned
                                 : LoginState::InLoginProcess;
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.26f, "Login request finished");
  if (elsewhere) {
    TellElsewhere();
  } else if (banned) {
    session.banDays = login->banDays;
    TellBanned(login->banDays);
  } else {
    session.playerClan = login->playerClan ? std::make_shared<Clan>(*login->playerClan) : nullptr;
    session.sessionToken = login->sessionToken;
    root.PlayerLoggedIn(*login->Player);
    CurrentMetaRulesetWebRequest::Send(login);
  }
}

void GotPing(const HttpReply& reply) {
  const auto ping = ReadGoodPayload<ServerPingPayload>(reply);
  if (ping.ServerDateTime == DateTime()) throw UnreadableReply("no server time");
  IGameMaster& root = *IGameMaster::Now();
  root.GotServerPing(ping);
  if (root.IsInABattle()) return;
  if (ping.CheckFreeChests) ProcessFreeChestsWebRequest::Send();
  if (ping.CheckChampionChests) ProcessChampionChestsWebRequest::Send();
  if (ping.CheckStoreContent) FetchStoreContentsWebRequest::Send();
  if (ping.CheckActionQueue) ProcessActionQueueWebRequest::Send(false, 0);
  if (ping.CheckChallengeRules) CurrentChallengeRulesWebRequest::Send(nullptr, false);
  if (ping.CheckChallenges) CheckChallengesWebRequest::Send();
}

}  // namespace

// A document that cannot be read is asked for again; the shell hears of the first one, and of the last.
void ServerStatusWebRequest::Send() {
  const auto unreadable = std::make_shared<bool>(false);
  QueuedWebAPIRequest::Send({.address = WebAddress(WebAPIRequest::Paths().statusUrl, ""),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRetry,
                             .retryLimit = 15,
                             .answered =
                                 [unreadable](const HttpReply& reply) {
                                   try {
                                     Report(ReadStatus(reply));
                                   } catch (const UnreadableReply&) {
                                     if (!std::exchange(*unreadable, true)) Report({});
                                     throw;
                                   }
                                 },
                             .unanswered =
                                 [unreadable] {
                                   if (*unreadable) Report({.message = Localised("DefaultServerUnavailable")});
                                 },
                             .insists = true,
                             .waitSeconds = WebAPIRequest::PauseBeforeStart()});
}

void VersionCheckWebRequest::Send(const std::string& passcode, const std::string& platform) {
  QueuedWebAPIRequest::Send(
      {.address = ApiAddress("versioncheck3/{0}/{1}/{2}", IGameMaster::GameVersion, platform, Secret{passcode}),
       .method = HttpMethod::Post,
       .form = {{"buildRegion", "global"}},
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [](const HttpReply& reply) {
         IGameMaster::Now()->HandleVersionResponse(ReadGoodPayload<VersionCheckPayload>(reply));
       }});
}

void UseChinaRouteWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = ApiAddress("usechinaroute"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               ReadGoodPayload<UseChinaRoutePayload>(reply);
                               WebAPIRequest::InitializeServerPaths();
                               IGameMaster::chinaChecked = true;
                             }});
}

void LoginWebRequest::Send(const std::string& deviceID, const std::string& platform, const std::string& build) {
  IGameMaster* root = IGameMaster::Now();
  if (!root) return;
  const Device device = Device::Facts();
  QueuedWebAPIRequest::Send({.address = ApiAddress("authenticate"),
                             .method = HttpMethod::Post,
                             .form = {{"deviceID", deviceID},
                                      {"platform", platform},
                                      {"build", build},
                                      {"osVersion", device.system},
                                      {"deviceModel", device.model},
                                      {"language", Texts::Instance().Language()},
                                      {"lastKnownSessionToken", root->TheStore().GetText(LastToken)},
                                      {"buildRegion", "global"}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = GotLogin});
}

void ServerPingWebRequest::Send() {
  IGameMaster* root = IGameMaster::Now();
  if (!root) return;
  const auto& challenges = root->currentChallenges;
  const auto& hints = root->currentHints;
  WebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/ping"),
       .method = HttpMethod::Post,
       .form = {{"buildRegion", "global"},
                {"challengesHash", HashOrNoCache(challenges ? &challenges->challengeRulesHash : nullptr)},
                {"hintsHash", HashOrNoCache(hints ? &hints->hintsHash : nullptr)}},
       .errorBehavior =
           root->IsInABattle() ? WebRequestErrorHandling::FireAndForget : WebRequestErrorHandling::ErrorRestart,
       .answered = GotPing});
}

void SessionCheckWebRequest::Send(std::function<void(bool good)> completionAction) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/refreshsession"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [completionAction](const HttpReply& reply) { completionAction(reply.Good()); },
                             .unanswered = [completionAction] { completionAction(false); }});
}

void ClearSessionTokenWebRequest::Send() {
  IGameMaster* root = IGameMaster::Now();
  const std::string token = root ? root->TheStore().GetText(LastToken) : "";
  if (!token.empty()) WebAPIRequest::Send({.address = ApiAddress("clearsessiontoken/{0}", Secret{token})});
}

void SetPlayerNameWebRequest::Send(const std::string& newName) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/setnamev2"),
                             .method = HttpMethod::Post,
                             .form = {{"newName", newName}},
                             .answered = [](const HttpReply& reply) {
                               const auto answer = ReadPayload<SetNamePayload>(reply);
                               IPlayerModelCoordinator& session = Session();
                               if (!reply.Good() || !answer.Succeeded)
                                 session.PlayerNameRejected(answer.errorCode);
                               else if (answer.Player && answer.Player->PlayerProgress.Given())
                                 session.PlayerNameUpdated(answer.Player, answer.Player->DisplayName);
                             }});
}
