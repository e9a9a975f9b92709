/*
 * Carries a call to the server and decides what its reply, or silence, leads to. A request runs
 * from Begin through SendRequest and Transmit to Complete, where HandleResponse chooses between
 * handing the reply on, asking again and ending. After a lost reply, a call with a recover step
 * first fetches the player record, and Recover judges from it whether the call was carried out.
 * Queued requests share one line and travel one at a time. Each request remembers the session run
 * it began in, so a reply that arrives after a restart is not handled as current.
 */
#include "webapi/web_api_request.h"

#include <algorithm>

#include "core/log.h"
#include "core/texts.h"
#include "engine/object/engine.h"
#include "engine/time/clock.h"
#include "replies/reward_payloads.h"
#include "session/session.h"
#include "webapi/answers.h"
#include "webapi/ruleset_requests.h"

namespace {

constexpr int Unavailable = 503, ServerFault = 500;
constexpr double FirstPause = 1, LongestPause = 30, PauseForgotten = 60;

std::string apiOverride;
std::unique_ptr<ServerPaths> paths;
int alertedRun = -1;  // the session whose server alert is still open

// Consecutive restarts because of an unavailable server are delayed more and more.
double restartPause = 0, lastUnavailable = 0;
bool pauseDue = false;

// Transmissions are numbered from 1, so 0 means that no reply is being read. attemptOfRecord is
// the highest number whose record has been accepted.
int attemptsSent = 0, attemptBeingRead = 0, attemptOfRecord = 0;

// Marks the attempt for as long as its reply is being read. The destructor clears the mark even
// after an exception, so a record made on this device later is not taken for part of that reply.
struct Reading {
  explicit Reading(int attempt) { attemptBeingRead = attempt; }
  ~Reading() { attemptBeingRead = 0; }
};

void RestartWhileUnavailable() {
  const double now = SecondsSinceStart();
  // Failures in close succession give pauses of 1, 2, 4, 8, 16 and then 30 seconds. After more
  // than 60 seconds without one, the next starts at 1 again.
  restartPause =
      now - lastUnavailable > PauseForgotten ? FirstPause : std::clamp(2 * restartPause, FirstPause, LongestPause);
  lastUnavailable = now;
  pauseDue = true;
  Session::Now()->restart();
}

void RaiseLineIssue(bool issue) {
  if (Session* session = Session::Now()) session->connectionIssue.Raise(issue);
}

// The reason in a reply that holds nothing but a refusal. It may be empty.
std::optional<std::string> RefusalIn(const HttpReply& reply) {
  constexpr size_t LongestRefusal = 1000;  // spares records and pictures a second reading
  Json json;
  std::string problem;
  if (!reply.Good() || reply.body.size() > LongestRefusal || !Json::Read(reply.body, json, problem)) return {};
  // Exactly these two members make a bare refusal. A reply that also holds a player record has
  // three and goes to the call's own handler, which can apply the record.
  if (!json.Find("Succeeded") || !json.Find("ErrorMessage") || json.Count() != 2) return {};
  Read<GenericResultPayload> result(json);
  if (!result || result->Succeeded) return {};
  return std::string(result->ErrorMessage);
}

}  // namespace

// ---- Servers

ServerPaths& WebAPIRequest::Paths() {
  if (!paths) InitializeServerPaths();
  return *paths;
}

void WebAPIRequest::InitializeServerPaths() {
  paths = std::make_unique<ServerPaths>(ServerPaths{settings.APIUrl, settings.statusUrl, settings.newsUrl});
  if (!apiOverride.empty()) paths->APIUrl = apiOverride;
}

bool WebAPIRequest::OverrideServerPathAPI(std::string serverAPIPath) {
  if (!IsSafeServer(serverAPIPath)) {
    LogError("not a safe server: " + serverAPIPath);
    return false;
  }
  if (serverAPIPath.back() != '/') serverAPIPath += '/';
  // Kept apart from the paths, so that InitializeServerPaths applies the override again whenever
  // it rebuilds them.
  apiOverride = serverAPIPath;
  Paths().APIUrl = std::move(serverAPIPath);
  return true;
}

// ---- Sending

WebAPIRequest::WebAPIRequest(WebCall wanted) : call(std::move(wanted)), run(Session::Runs()) {
  if (call.priced && !call.recover)
    throw std::logic_error("after a lost reply, the player would pay twice: " + call.address.shown);
}

WebAPIRequest::UnderWay WebAPIRequest::Send(WebCall call) {
  return Begin(std::make_shared<WebAPIRequest>(std::move(call)));
}

WebAPIRequest::UnderWay WebAPIRequest::Begin(const std::shared_ptr<WebAPIRequest>& request) {
  const Session* session = Session::Now();
  // Without a session there is no engine to post to, so here the asker hears the failure before
  // Send returns.
  if (!session)
    request->GiveUp();
  else if (session->offlineMode || request->call.address.url.empty())
    // In the next frame, since callers may set up their waiting state only after sending.
    session->TheEngine().Post([request] { request->AnswerOffline(); });
  else if (request->call.priced && CurrentMetaRulesetWebRequest::RequestInProgress())
    session->TheEngine().Post([request] { request->TakeRefusal("SeasonIsTurning"); });
  else
    request->SendRequest();
  return request;
}

void WebAPIRequest::Transmit() {
  // Every transmission gets a new number, retries included, so the numbers follow the order of
  // sending.
  attempt = ++attemptsSent;
  // Once before is set, this fetches the player record with a plain GET instead of repeating the
  // call. The waiting time is used up by this one transmission, and the reply handler keeps the
  // request alive until the answer comes.
  Session::Now()->TheEngine().Use<Http>().Send(
      {.address = before ? RecordAddress().url : call.address.url,
       .method = before ? HttpMethod::Get : call.method,
       .form = before ? decltype(call.form)() : call.form,
       .totalSeconds = replyTimeout,
       .waitSeconds = std::exchange(call.waitSeconds, 0)},
      [self = shared_from_this()](const HttpReply& reply) { self->Complete(reply); });
}

bool WebAPIRequest::OfThisRun() const { return Session::Now() && Session::Runs() == run; }

// ---- Replies

void WebAPIRequest::Complete(const HttpReply& reply) {
  const Outcome outcome = HandleResponse(reply);
  if (outcome == Outcome::AskedAgain) return;
  if (outcome == Outcome::Over) return GiveUp();
  if (before) return Recover(reply);
  // A bare refusal ends here and never reaches the call's own handler.
  if (const auto reason = RefusalIn(reply)) return TakeRefusal(*reason);
  const bool readable = reply.answered && HandOn(reply);
  if (readable) return;
  if (call.persistent && call.retryLimit >= 1 && OfThisRun()) return void(Retry());
  if (call.persistent) RaiseLineIssue(false);
  if (reply.Good()) TellIfNobodyWaits();
  GiveUp(call.failureText);
}

// False if the reply is unreadable. Any other exception is a bug in this client, so a retry would not help.
bool WebAPIRequest::HandOn(const HttpReply& reply) {
  const Reading reading(attempt);
  try {
    TellAsker(call.answered(reply));
    return true;
  } catch (const UnreadableReply& problem) {
    LogError("Unreadable reply: " + call.address.shown + ": " + problem.what());
    return false;
  } catch (...) {
    LogCaught(call.address.shown);
    TellIfNobodyWaits();
    GiveUp(call.failureText);
    // True although the handler failed: GiveUp has already run, and Complete must neither retry
    // nor give up a second time.
    return true;
  }
}

bool WebAPIRequest::BringsNewestRecord() {
  if (attemptBeingRead == 0) return true;  // it was made on this device
  // If attempt 7 has brought a record and the reply to attempt 5 is read afterwards, the maximum
  // stays 7 and the older record is reported as outdated.
  attemptOfRecord = std::max(attemptOfRecord, attemptBeingRead);
  return attemptOfRecord == attemptBeingRead;
}

// False if the call does not need it, or has asked already.
bool WebAPIRequest::AskForRecord() {
  if (!call.recover || before || !Session::Now()->player) return false;
  // Setting this first turns the following SendRequest into a fetch of the record, and it puts a
  // queued request at the front of the line. It also prevents a second fetch from being started if
  // this one fails.
  before = Session::Now()->player;
  SendRequest();
  return true;
}

void WebAPIRequest::Recover(const HttpReply& record) {
  std::optional<bool> carriedOut;  // unknown without a readable record
  if (record.Good())
    Guard(call.address.shown.c_str(), [&] {
      const Reading reading(attempt);
      const std::shared_ptr<Player> now = ReadPlayer(record);
      carriedOut = call.recover(*before, now);
      // Skipped if the recover step has already made this record the session's player.
      if (Session::Now()->player != now) TakePlayer(now);
    });
  if (carriedOut == true) return TellAsker(true);
  if (carriedOut.has_value()) {
    // Clearing before makes a retry send the call itself again, and lets it ask for the record
    // once more if that reply is lost too.
    const int season = std::exchange(before, nullptr)->Season.SeasonId;
    // A priced call is not repeated in another season: if the record moved from season 12 to 13,
    // the player gets a refusal instead.
    if (call.priced && Mine().Season.SeasonId != season) return TakeRefusal("SeasonIsTurning");
  }
  // If the record could not be judged, before is still set, so this retry fetches the record again
  // rather than repeating the call.
  if (record.Good() && ShouldRetryOnTimeout() && call.retryLimit >= 1) return void(Retry());
  if (record.Good() && EndsInAlert() && !Session::Now()->isInABattle()) return ShowServerErrorAlert(), GiveUp();
  GiveUp(call.failureText);
}

void WebAPIRequest::TakeRefusal(const std::string& reason) {
  // Taken out of the call, since GiveUp below would otherwise run it a second time.
  if (call.unanswered) Guard(call.address.shown.c_str(), std::exchange(call.unanswered, nullptr));
  if (OfThisRun() && (*call.failureText || !reason.empty()))
    Guard(call.address.shown.c_str(), [&] { Refuse(call.asker.value_or(Asker()), reason, call.refusalTitle); });
  GiveUp();
}

// If no caller waits for the result, the server alert tells the player that the request has failed.
void WebAPIRequest::TellIfNobodyWaits() {
  const bool awaited = call.unanswered || call.asker;
  if (!awaited && EndsInAlert() && OfThisRun() && !Session::Now()->isInABattle()) ShowServerErrorAlert();
}

void WebAPIRequest::AnswerOffline() {
  if (!call.offline) return GiveUp(*call.failureText && !call.address.url.empty() ? "NeedsServer" : call.failureText);
  bool granted = false;
  Guard(call.address.shown.c_str(), [&] { granted = call.offline(); });
  TellAsker(granted);
}

// If the text is empty, other code informs the player.
void WebAPIRequest::GiveUp(std::string_view failureText) {
  // The order matters to callers: first the unanswered handler, then the message, and last the
  // asker's answer of false. A message goes to the asker's own refused handler if there is one,
  // otherwise to the session's notices.
  if (OfThisRun()) Session::Now()->behind = true;
  if (call.unanswered) Guard(call.address.shown.c_str(), call.unanswered);
  if (call.asker && !failureText.empty() && !call.asker->quiet && OfThisRun())
    Guard(call.address.shown.c_str(), [&] {
      const std::string& why = Localised(failureText);
      call.asker->refused ? call.asker->refused(why) : Session::Now()->notices.Raise(why);
    });
  TellAsker(false);
}

void WebAPIRequest::TellAsker(bool granted) {
  if (!call.asker) return;
  // Emptied before the call, so the asker is answered at most once, whichever paths lead here.
  const auto answered = std::exchange(call.asker->answered, nullptr);
  if (answered) Guard(call.address.shown.c_str(), [&] { answered(granted); });
}

WebAPIRequest::Outcome WebAPIRequest::HandleResponse(const HttpReply& reply) {
  // This check comes first because the code after it uses the current session without testing for
  // null.
  if (!OfThisRun() || (call.replaced && call.replaced())) return Outcome::Over;
  return reply.answered ? HandleReply(reply) : HandleSilence();
}

bool WebAPIRequest::EndsInAlert() const {
  if (call.asker && call.asker->quiet) return false;
  return call.errorBehavior == WebRequestErrorHandling::ErrorRestart ||
         call.errorBehavior == WebRequestErrorHandling::TimeoutRetryErrorRestart || ShouldRetryOnError();
}

WebAPIRequest::Outcome WebAPIRequest::HandleReply(const HttpReply& reply) {
  RaiseLineIssue(false);
  if (reply.Good()) return Outcome::HandOn;
  // Status 500 follows the rule for timeouts, other failures the rule for errors.
  const bool mayAskAgain = reply.status == ServerFault ? ShouldRetryOnTimeout() : ShouldRetryOnError();
  if (reply.status == Unavailable) call.waitSeconds = retryPause;  // an immediate retry does not help
  // A call with a recover step looks at the record before it is repeated, so that one already
  // carried out is not carried out twice.
  if (mayAskAgain && call.retryLimit >= 1) return AskForRecord() ? Outcome::AskedAgain : Retry();

  LogError("(" + std::to_string(reply.status) + ") " + reply.message + " : " + call.address.shown);
  // No alert or restart interrupts a battle; the call's handler gets the failed reply instead.
  if (Session::Now()->isInABattle() || !EndsInAlert()) return Outcome::HandOn;
  if (reply.status == Unavailable)
    RestartWhileUnavailable();
  else
    ShowServerErrorAlert();
  return Outcome::Over;
}

WebAPIRequest::Outcome WebAPIRequest::HandleSilence() {
  // Asked for even during a battle, ahead of the check that would hand the silence on.
  if (AskForRecord()) return Outcome::AskedAgain;
  if (Session::Now()->isInABattle()) return Outcome::HandOn;
  LogWarning("Request Timed Out!  Web server not responsive: " + call.address.shown);
  if (call.errorBehavior == WebRequestErrorHandling::ClanChatRetry) return Outcome::Over;
  if (ShouldRetryOnTimeout()) {
    // Withdraws the issue raised by an earlier retry. Retry raises it anew, and with no retries
    // left it stays withdrawn.
    RaiseLineIssue(false);
    if (call.retryLimit >= 1) return Retry();
  }
  if (!EndsInAlert()) return Outcome::HandOn;
  ShowServerErrorAlert();
  return Outcome::Over;
}

WebAPIRequest::Outcome WebAPIRequest::Retry() {
  RaiseLineIssue(true);
  // Callers check for at least 1 beforehand, so a limit of 2 allows two further transmissions and
  // ends at 0.
  --call.retryLimit;
  if (call.persistent) call.waitSeconds = retryPause;
  SendRequest();
  return Outcome::AskedAgain;
}

bool WebAPIRequest::HasAlerted() { return alertedRun == Session::Runs(); }

void WebAPIRequest::ShowServerErrorAlert() {
  const Session* session = Session::Now();
  if (!session || HasAlerted()) return;
  // Set before the alert opens, so further failures in this run do not open a second one. Its
  // button clears the mark before restarting.
  alertedRun = Session::Runs();
  session->alert(
      LocalisedOr("ServerStatus", "Server Status"),
      LocalisedOr("DefaultServerUnavailable", "Cannot reach server.  Please try again later."),
      LocalisedOr("ServerStatusButton", "Try Again"),
      [] {
        alertedRun = -1;
        if (Session* session = Session::Now()) session->restart();
      },
      LocalisedOr("ConnectionTest", "Test connection"), session->testConnection);
}

// True only if this run's alert was open; the mark is then cleared, so a second call returns
// false.
bool WebAPIRequest::ForgetAlert() { return HasAlerted() && std::exchange(alertedRun, -1) >= 0; }

// Hands out the pause once per restart caused by an unavailable server; other starts get 0.
double WebAPIRequest::PauseBeforeStart() { return std::exchange(pauseDue, false) ? restartPause : 0; }

// ---- Queued requests

QueuedWebAPIRequest::UnderWay QueuedWebAPIRequest::Send(WebCall call) {
  return Begin(std::make_shared<QueuedWebAPIRequest>(std::move(call)));
}

void QueuedWebAPIRequest::SendRequest() {
  // The record for a recovery comes first, so that it shows the effect of no other call.
  queuedRequests.insert(before ? queuedRequests.begin() : queuedRequests.end(),
                        std::static_pointer_cast<QueuedWebAPIRequest>(shared_from_this()));
  ProcessQueue();
}

void QueuedWebAPIRequest::ProcessQueue() {
  Session* session = Session::Now();
  // The line is free once the last request sent is finished or no longer exists.
  if (!session || !requestEnroute.expired() || queuedRequests.empty()) return;
  const std::shared_ptr<QueuedWebAPIRequest> head = std::move(queuedRequests.front());
  queuedRequests.pop_front();
  requestEnroute = head;
  // Remembers the run in which serverBusy was raised, so that HandleResponse lowers it only in
  // that same run.
  head->countedRun = Session::Runs();
  head->Transmit();
  session->serverBusy.Raise(true);
}

QueuedWebAPIRequest::Outcome QueuedWebAPIRequest::HandleResponse(const HttpReply& reply) {
  if (Session::Now() && countedRun == Session::Runs()) Session::Now()->serverBusy.Raise(false);
  // Freed before the base class decides, because a retry started there goes through ProcessQueue
  // and would find the line occupied.
  requestEnroute.reset();
  const Outcome outcome = WebAPIRequest::HandleResponse(reply);
  // Sends the next waiting request before Complete hands this reply on. If a retry or record fetch
  // is already on its way, this does nothing.
  ProcessQueue();
  return outcome;
}
