// The basis of every call to the web API. It sends the request and, when an answer arrives or fails to, follows the
// call's policy: pass the reply on, try again, or tell the player and restart. Each endpoint is a struct with a static
// Send that describes the call:
//
//   void UpgradeRuneWebRequest::Send(int runeId, Asker asker) {
//     const auto upgraded = [runeId](const Player& before, const std::shared_ptr<Player>& now) {
//       return now->GetRuneLevel(runeId) > before.GetRuneLevel(runeId);
//     };
//     QueuedWebAPIRequest::Send({.address = SessionAddress("upgraderune/{0}/{1}", runeId),
//                                .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
//                                .answered = TakesPlayer(),
//                                .recover = upgraded,  // or a lost reply would make the player pay twice
//                                .asker = std::move(asker),
//                                .priced = true});
//   }
//
// Everything that a button sends has an asker, which is told the outcome exactly once. Without a server nothing is
// sent: the device does what it can do itself, and otherwise tells the player that a server is needed.
//
// A reply that only says no, with a reason, is no failure: under every policy the player reads the reason, and the call
// ends. After such a refusal, and after any failure, the session is `behind` and catches up.
#pragma once

#include <concepts>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/web/http.h"
#include "session/gains.h"
#include "webapi/server_paths.h"
#include "webapi/web_address.h"

enum class WebRequestErrorHandling {
  FireAndForget,             // never repeated; bad replies are passed on
  ErrorRestart,              // anything but a good reply shows the server alert
  TimeoutRetry,              // repeated after silence and status 500; other bad replies are passed on
  TimeoutRetryErrorRestart,  // repeated after silence and status 500; anything else, or too many attempts, shows the
                             // alert
  ClanChatRetry,             // status 500 is retried; the rest is up to the owner of the connection
  TimeoutRetryErrorRetry,    // repeated after any failure; too many attempts show the alert
};

struct UnreadableReply : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The action of a reply. Returning false means that it has refused the request, and said why; an action that returns
// nothing grants it.
class ReplyAction {
 public:
  ReplyAction(std::nullptr_t = nullptr) {}
  template <std::invocable<const HttpReply&> Action>
  requires(!std::same_as<Action, ReplyAction>) ReplyAction(Action does)
      : action([does = std::move(does)](const HttpReply& reply) {
          if constexpr (std::is_void_v<std::invoke_result_t<const Action&, const HttpReply&>>)
            return does(reply), true;
          else
            return does(reply);
        }) {}
  bool operator()(const HttpReply& reply) const { return !action || action(reply); }

 private:
  std::function<bool(const HttpReply&)> action;
};

// The server may have carried out a call whose reply is lost. So before the call is repeated or given up, the player's
// record is fetched. If that shows its effect, this function does what the reply would have done and returns true.
using Recovery = std::function<bool(const Player& before, const std::shared_ptr<Player>& now)>;

struct WebCall {
  WebAddress address;  // empty: there is no server
  HttpMethod method = HttpMethod::Get;
  std::vector<std::pair<std::string, std::string>> form = {};
  WebRequestErrorHandling errorBehavior = WebRequestErrorHandling::FireAndForget;
  int retryLimit = 5;
  ReplyAction answered = nullptr;              // raises UnreadableReply if the reply is unusable
  std::function<void()> unanswered = nullptr;  // called instead after a failure or refusal: ends the waiting state
  std::function<bool()> offline = nullptr;     // does the same without a server; false: refused
  Recovery recover = nullptr;                  // for calls that must not be carried out twice
  std::optional<Asker> asker = {};             // for requests made by the player
  const char* failureText = "DefaultServerUnavailable";  // key of the text shown if no answer arrives
  const char* refusalTitle = "GenericProblemHeader";     // key of the title above the server's reason
  // Also repeated during a battle, where other requests give up silently, and after an unusable reply.
  bool persistent = false;
  std::function<bool()> replaced = nullptr;  // true: a later call has taken its place, so this one ends in silence
  double waitSeconds = 0;                    // before the first attempt
  // Its price is in the rules, so it is refused while new ones are on their way, and not repeated in a new season: the
  // player has seen the old price. Such a call must have `recover`.
  bool priced = false;
};

class WebAPIRequest : public std::enable_shared_from_this<WebAPIRequest> {
 public:
  using UnderWay = std::weak_ptr<const WebAPIRequest>;  // expires when the request is finished

  static UnderWay Send(WebCall call);
  explicit WebAPIRequest(WebCall call);
  virtual ~WebAPIRequest() = default;

  static inline ServerSettings settings;
  static inline double retryPause = 1;     // seconds, for persistent requests, and while a server is overloaded
  static inline double replyTimeout = 20;  // seconds
  static ServerPaths& Paths();
  static void InitializeServerPaths();
  static bool OverrideServerPathAPI(std::string serverAPIPath);  // for this process; false: not a safe address

  static void ShowServerErrorAlert();  // its button restarts the game; only one is shown at a time
  static bool HasAlerted();            // and the player has yet to press the button
  static bool ForgetAlert();           // when its popup is closed unanswered; returns false if there was none
  // After a restart because the server was unavailable: how long to wait before the first request.
  static double PauseBeforeStart();
  // For a player record in the reply being read. False if a request that was sent later has already brought one.
  static bool BringsNewestRecord();

 protected:
  enum class Outcome { HandOn, AskedAgain, Over };
  static UnderWay Begin(const std::shared_ptr<WebAPIRequest>& request);
  virtual void SendRequest() { Transmit(); }
  virtual Outcome HandleResponse(const HttpReply& reply);
  void Transmit();
  bool OfThisRun() const;

  WebCall call;
  std::shared_ptr<const Player> before;  // set while the record is fetched for `recover`

 private:
  Outcome HandleReply(const HttpReply& reply);
  Outcome HandleSilence();
  Outcome Retry();
  bool AskForRecord();
  void Recover(const HttpReply& record);
  void Complete(const HttpReply& reply);
  bool HandOn(const HttpReply& reply);
  void TakeRefusal(const std::string& reason);
  void TellIfNobodyWaits();
  void AnswerOffline();
  void GiveUp(std::string_view failureText = "");
  void TellAsker(bool granted);
  bool ShouldRetryOnTimeout() const { return call.errorBehavior >= WebRequestErrorHandling::TimeoutRetry; }
  bool ShouldRetryOnError() const { return call.errorBehavior == WebRequestErrorHandling::TimeoutRetryErrorRetry; }
  bool EndsInAlert() const;

  int attempt = 0;  // counted over all requests
  const int run;    // the session in which it was sent; its reply does not concern a later one
};

// Calls that change the player's state: one at a time, in the order in which they were sent.
class QueuedWebAPIRequest : public WebAPIRequest {
 public:
  using WebAPIRequest::WebAPIRequest;
  static UnderWay Send(WebCall call);

  static inline std::deque<std::shared_ptr<QueuedWebAPIRequest>> queuedRequests;  // outlives a restart

 protected:
  void SendRequest() override;
  Outcome HandleResponse(const HttpReply& reply) override;

 private:
  static void ProcessQueue();
  static inline UnderWay requestEnroute;
  int countedRun = 0;  // the session that counted it as open
};
