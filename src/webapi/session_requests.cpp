/*
 * Builds the requests that open, check and keep up the player's session, and handles their
 * replies. An accepted login fills the session, raises `loggedIn` and then passes its payload to
 * the first of the ruleset requests. Later pings set the server's time and start further requests
 * for whatever the reply flags. The handlers check a reply before they change the session, and
 * throw UnreadableReply if something they need is missing. Most calls wait in the queue; the ping
 * and the clearing of a token are sent directly.
 */
#include "webapi/session_requests.h"

#include "core/log.h"
#include "engine/window/device.h"
#include "replies/game_version.h"
#include "replies/ruleset_payloads.h"
#include "replies/session_payloads.h"
#include "webapi/answers.h"
#include "webapi/challenge_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/localized_message.h"
#include "webapi/ruleset_requests.h"
#include "webapi/store_requests.h"

namespace {

// Key in the device's store. GotLogin writes it, and the login and ClearSessionTokenWebRequest
// read it back, so it outlives a single session.
constexpr const char* LastToken = "lastKnownSessionToken";

// ---- The status document

ServiceStatus ReadStatus(const HttpReply& reply) {
  const Json document = ReadDocument(reply);
  const Json* status = document.Find("status");
  if (!status) throw UnreadableReply("no status");
  if (status->Text() == "up") {
    const Json* key = document.Find("key");
    return {key != nullptr, key ? key->Text() : "", ""};
  }
  ServiceStatus down;
  // A status other than "up" needs a message that can be shown; without one the document counts as
  // unreadable.
  if (!ExtractLocalizedMessage::Choose(document["message"], down.message)) throw UnreadableReply("unreadable messages");
  return down;
}

// ---- The login

void ShowAlert(const std::string& titleKey, const std::string& text, const std::string& buttonKey,
               std::function<void()> action) {
  TheSession().alert(Localised(titleKey), text, Localised(buttonKey), std::move(action), "", nullptr);
}

void TellElsewhere() {
  ShowAlert("AlreadyLoggedInTitle", Localised("AlreadyLoggedIn"), "TryAgain", [] {
    // The session is looked up when the button is pressed, since the one that raised the alert may
    // be gone by then.
    if (Session* session = Session::Now()) session->restart();
  });
}

void TellBanned(int days) {
  // A ban of -1 days is permanent and its text has no number; 3 days puts the 3 into the temporary
  // text.
  std::string text = days == -1 ? Localised("BanPermText") : Localised("BanTempText", days);
  if (const std::string address = SupportAddress(); !address.empty()) text += " " + Localised("BanQuestions", address);
  ShowAlert("BanTitle", text, "Ok", [] {
    if (Session* session = Session::Now()) session->close(SupportAddress());
  });
}

void GotLogin(const HttpReply& reply) {
  const auto login = std::make_shared<LoginPayload>(ReadGoodPayload<LoginPayload>(reply));
  Session& session = TheSession();
  // Both refusals arrive as readable replies and pass without a player record; any other result
  // must bring one with its progress.
  const bool elsewhere = login->LoginResult == "AlreadyLoggedIn", banned = login->LoginResult == "Banned";
  if (!elsewhere && !banned && (!login->Player || !login->Player->PlayerProgress.Given()))
    throw UnreadableReply("no player record");

  // Stored for refused logins too, whereas the session's own token is set only for an accepted
  // one.
  session.TheStore().Set(LastToken, login->sessionToken);
  session.currentEmoteSet = login->currentEmoteSet;
  session.loginState = elsewhere ? LoginState::LoggedInDifferentDevice
                       : banned  ? LoginState::Banned
                                 : LoginState::InLoginProcess;
  session.loading.Raise(0.26f, "Login request finished");
  if (elsewhere) {
    TellElsewhere();
  } else if (banned) {
    TellBanned(login->banDays);
  } else {
    // Without a clan in the reply, a clan left from earlier is cleared.
    session.playerClan = login->playerClan ? std::make_shared<Clan>(*login->playerClan) : nullptr;
    session.sessionToken = login->sessionToken;
    // Raised after the clan and token are set, so that listeners find both in place.
    session.loggedIn.Raise(*login->Player);
    CurrentMetaRulesetWebRequest::Send(login);
  }
}

void GotPing(const HttpReply& reply) {
  const auto ping = ReadGoodPayload<ServerPingPayload>(reply);
  // A default DateTime means that the reply brought no time; throwing here keeps it from becoming
  // the server time.
  if (ping.ServerDateTime == DateTime()) throw UnreadableReply("no server time");
  TheSession().SetServerTime(ping.ServerDateTime);
  // The clock is set even during a battle, but the flags of this reply are then dropped, not kept
  // for later.
  if (TheSession().isInABattle()) return;
  if (ping.CheckFreeChests) ProcessFreeChestsWebRequest::Send();
  if (ping.CheckChampionChests) ProcessChampionChestsWebRequest::Send();
  if (ping.CheckStoreContent) FetchStoreContentsWebRequest::Send();
  if (ping.CheckActionQueue) ProcessActionQueueWebRequest::Send(false, 0);
  if (ping.CheckChallengeRules) CurrentChallengeRulesWebRequest::Send(nullptr);
  if (ping.CheckChallenges) CheckChallengesWebRequest::Send();
  if (ping.CheckChallenges && TheSession().playerClan) TheSession().behind = true;  // a battle also fills its chest
}

}  // namespace

// An unreadable document is requested again; only if no readable one arrives is the error reported.
void ServerStatusWebRequest::Send(std::function<void(const ServiceStatus&)> answered) {
  // Shared, because the two handlers below are separate objects and must see the same flag.
  const auto unreadable = std::make_shared<bool>(false);
  QueuedWebAPIRequest::Send({.address = WebAddress(WebAPIRequest::Paths().statusUrl, ""),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRetry,
                             .retryLimit = 15,
                             .answered =
                                 [unreadable, answered](const HttpReply& reply) {
                                   try {
                                     answered(ReadStatus(reply));
                                   } catch (const UnreadableReply&) {
                                     *unreadable = true;
                                     // Noted first, then thrown on, so that the request still
                                     // treats the reply as failed and can try again.
                                     throw;
                                   }
                                 },
                             .unanswered =
                                 [unreadable, answered] {
                                   // Reports the service as down only if some document came and
                                   // could not be read. If nothing came at all, `answered` is not
                                   // called.
                                   if (*unreadable) answered({.message = Localised("DefaultServerUnavailable")});
                                 },
                             .persistent = true,
                             .waitSeconds = WebAPIRequest::PauseBeforeStart()});
}

void VersionCheckWebRequest::Send(const std::string& passcode, const std::string& platform,
                                  std::function<void(const VersionCheckPayload&)> answered) {
  QueuedWebAPIRequest::Send(
      {.address = ApiAddress("versioncheck3/{0}/{1}/{2}", GameVersion, platform, Secret{passcode}),
       .method = HttpMethod::Post,
       .form = {{"buildRegion", "global"}},
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [answered](const HttpReply& reply) { answered(ReadGoodPayload<VersionCheckPayload>(reply)); }});
}

void LoginWebRequest::Send(const std::string& deviceID, const std::string& platform, const std::string& build) {
  const Session* session = Session::Now();
  // The last token is read from the session's store, so without a session no login is sent.
  if (!session) return;
  const Device device = Device::Facts();
  WebCall call{.address = ApiAddress("authenticate"),
               .method = HttpMethod::Post,
               .form = {{"deviceID", deviceID},
                        {"platform", platform},
                        {"build", build},
                        {"osVersion", device.system},
                        {"deviceModel", device.model},
                        {"language", Texts::Instance().Language()},
                        {"lastKnownSessionToken", session->TheStore().GetText(LastToken)},
                        {"buildRegion", "global"}},
               .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
               .answered = GotLogin};
  // Both fields are sent together, and only if the settings hold a door key; otherwise the form
  // stays as built above.
  if (const ServerSettings& home = WebAPIRequest::settings; !home.doorKey.empty())
    call.form.insert(call.form.end(), {{"doorKey", home.doorKey}, {"seat", home.seat}});
  QueuedWebAPIRequest::Send(std::move(call));
}

void ServerPingWebRequest::Send() {
  const Session* session = Session::Now();
  if (!session) return;
  const auto& challenges = session->currentChallenges;
  const auto& hints = session->currentHints;
  // The hashes name the challenge rules and hints held now, and a null pointer stands for those
  // not loaded yet. During a battle the ping is sent as FireAndForget, outside one with
  // ErrorRestart.
  WebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/ping"),
       .method = HttpMethod::Post,
       .form = {{"buildRegion", "global"},
                {"challengesHash", HashOrNoCache(challenges ? &challenges->challengeRulesHash : nullptr)},
                {"hintsHash", HashOrNoCache(hints ? &hints->hintsHash : nullptr)}},
       .errorBehavior =
           session->isInABattle() ? WebRequestErrorHandling::FireAndForget : WebRequestErrorHandling::ErrorRestart,
       .answered = GotPing});
}

void CatchUpWebRequest::Send(std::function<void(bool granted)> answered) {
  QueuedWebAPIRequest::Send({.address = RecordAddress(),
                             .answered = TakesNewPlayer(),
                             .asker = Asker{.answered = std::move(answered), .quiet = true}});
}

void SessionCheckWebRequest::Send(std::function<void(bool isOpen)> completionAction) {
  // The action hears of both outcomes: a reply passes on whether it was good, and no reply counts
  // as not open.
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/refreshsession"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = [=](const HttpReply& reply) { completionAction(reply.Good()); },
                             .unanswered = [=] { completionAction(false); }});
}

void ClearSessionTokenWebRequest::Send() {
  const Session* session = Session::Now();
  // Taken from the store, not from the session's own token, so it also works before this run has
  // logged in. No session gives an empty token, which sends nothing.
  const std::string token = session ? session->TheStore().GetText(LastToken) : "";
  if (!token.empty()) WebAPIRequest::Send({.address = ApiAddress("clearsessiontoken/{0}", Secret{token})});
}

void SetPlayerNameWebRequest::Send(const std::string& newName, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/setnamev2"),
       .method = HttpMethod::Post,
       .form = {{"newName", newName}},
       .answered =
           [asker](const HttpReply& reply) {
             // Read before the status is tested, because a refusal carries its error code in the
             // same payload.
             const auto answer = ReadPayload<SetNamePayload>(reply);
             if (!reply.Good() || !answer.Succeeded) return Refuse(asker, answer.errorCode);
             // A success without a full player record is thrown as unreadable, so an incomplete
             // record never reaches TakePlayer.
             if (!answer.Player || !answer.Player->PlayerProgress.Given()) throw UnreadableReply("no player record");
             TakePlayer(answer.Player);
             return true;
           },
       .offline = ChangesPlayer([=](Player& player, const MetaRuleset&) { player.DisplayName = newName; }),
       .recover = [](const Player& before,
                     const std::shared_ptr<Player>& now) { return now->DisplayName != before.DisplayName; },
       .asker = asker});
}
