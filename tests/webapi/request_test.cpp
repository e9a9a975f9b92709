// Requests when the server, the connection or the client fails.
#include "core/texts.h"
#include "tests/webapi/web_stage.h"
#include "webapi/answers.h"

namespace {

using Handling = WebRequestErrorHandling;
using Reply = HttpServer::Reply;
// The client treats this cut reply as no reply at all, so a call that receives it ends in
// `unanswered` and no status reaches its handler.
const Reply Silence{.body = "cut short", .manner = HttpServer::Manner::Half};

// A finished call leaves one line in the stage's events, "x 200" with the status or "x
// unanswered". The callbacks hold the stage by reference, so it must outlive the call; the name is
// copied.
WebCall Call(WebStage& s, const std::string& name, Handling handling = Handling::FireAndForget) {
  return {
      .address = WebAddress(WebAPIRequest::Paths().APIUrl, name),
      .errorBehavior = handling,
      .answered = [&s, name](const HttpReply& reply) { s.events.push_back(name + " " + std::to_string(reply.status)); },
      .unanswered = [&s, name] { s.events.push_back(name + " unanswered"); }};
}

// Cuts each event at its first '|', so "alert Server Status|text|button" counts as "alert Server
// Status" and the tables need not repeat texts and buttons. An event without '|' stays whole,
// because `substr` accepts `npos` as a length.
std::string Joined(const Events& events) {
  std::string all;
  for (const std::string& line : events) all += (all.empty() ? "" : ", ") + line.substr(0, line.find('|'));
  return all;
}

TEST(WebRequest, FailuresFollowThePolicy) {
  // The order inside these strings matters: the alert or restart is expected before the call
  // itself learns that it is unanswered.
  const std::string alert = "alert Server Status, x unanswered", none = "x unanswered", restart = "restart, " + none;
  const std::string refused = none + ", message " + Localised("GenericProblemHeader");
  // Each pair holds the number of requests the server must see and the joined events. Six attempts
  // are the first one and five retries, and only the final outcome is reported: TimeoutRetry on a
  // 500 means six requests but a single "x 500".
  const struct {
    Handling handling;
    struct {
      size_t attempts;
      std::string events;
    } on404, on500, on503, onSilence, on404InBattle, onSilenceInBattle;
  } cases[] = {
      {Handling::FireAndForget, {1, "x 404"}, {1, "x 500"}, {1, "x 503"}, {1, none}, {1, "x 404"}, {1, none}},
      {Handling::ErrorRestart, {1, alert}, {1, alert}, {1, restart}, {1, alert}, {1, "x 404"}, {1, none}},
      {Handling::TimeoutRetry, {1, "x 404"}, {6, "x 500"}, {1, "x 503"}, {6, none}, {1, "x 404"}, {1, none}},
      {Handling::TimeoutRetryErrorRestart, {1, alert}, {6, alert}, {1, restart}, {6, alert}, {1, "x 404"}, {1, none}},
      {Handling::ClanChatRetry, {1, "x 404"}, {6, "x 500"}, {1, "x 503"}, {1, none}, {1, "x 404"}, {1, none}},
      {Handling::TimeoutRetryErrorRetry, {6, alert}, {6, alert}, {6, restart}, {6, alert}, {6, "x 404"}, {1, none}},
  };
  for (const auto& c : cases) {
    // The outcomes are taken from the policy's row, except for the refusal: it is a proper reply
    // whose content says no, so whatever the policy, it is sent once, ends unanswered and shows a
    // message.
    const struct {
      const char* what;
      Reply reply;
      bool inABattle;
      size_t attempts;
      std::string events;
    } ways[] = {
        {"404", {.status = 404}, false, c.on404.attempts, c.on404.events},
        {"500", {.status = 500}, false, c.on500.attempts, c.on500.events},
        {"503", {.status = 503}, false, c.on503.attempts, c.on503.events},
        {"silence", Silence, false, c.onSilence.attempts, c.onSilence.events},
        {"a refusal", {.body = R"({"Succeeded":false,"ErrorMessage":"MessageIsGone"})"}, false, 1, refused},
        {"404 in a battle", {.status = 404}, true, c.on404InBattle.attempts, c.on404InBattle.events},
        {"silence in a battle", Silence, true, c.onSilenceInBattle.attempts, c.onSilenceInBattle.events},
    };
    for (const auto& way : ways) {
      WebStage s;
      s.session->inABattle = way.inABattle;
      s.answer = [&](const auto&) { return way.reply; };
      WebCall call = Call(s, "x", c.handling);
      call.form = {{"b", "2"}, {"a", "1"}};
      WebAPIRequest::Send(std::move(call));
      ASSERT_TRUE(s.Settle());
      // The parentheses matter, as they ask for `attempts` copies of the line. Every attempt must
      // carry the whole form again, with its fields in the order given and not sorted.
      EXPECT_EQ(s.requests, Events(way.attempts, "GET x b=2 a=1")) << way.what << ", policy " << int(c.handling);
      EXPECT_EQ(Joined(s.events), way.events) << way.what << ", policy " << int(c.handling);
      // A request that ends unanswered must leave the session marked as `behind`. The refusal is
      // exempt, since its events end with the message. `restart` is only recorded here, so the
      // same session is still there to be asked.
      EXPECT_TRUE(s.session->behind || !way.events.ends_with("unanswered")) << way.what;
      // Looks at the final state only: the connection issue may still be shown after six attempts,
      // but not after fewer.
      EXPECT_FALSE(s.session->issueShown && way.attempts < 6) << way.what;
    }
  }
}

// During a battle, requests without a reply give up silently, unless the battle needs them.
TEST(WebRequest, RetriesPersistentRequestsUntilTheReplyIsReadable) {
  WebStage s;
  s.session->inABattle = true;
  std::vector<Reply> replies{Silence, {.status = 404}, {.body = "no JSON"}, {.body = "good"}};
  // The stage records a request before it asks for the answer, so the first one sees a size of 1
  // and takes index 0. Past the end the last reply repeats: with one reply left and five requests
  // recorded, the index is min(5, 1) - 1 = 0.
  s.answer = [&](const auto&) { return replies[std::min(s.requests.size(), replies.size()) - 1]; };
  WebCall call = Call(s, "x", Handling::TimeoutRetryErrorRestart);
  call.persistent = true;
  call.answered = [&](const HttpReply& reply) {
    // "no JSON" arrives whole, so only this exception tells the client that the reply is of no
    // use. It counts as a failed attempt and leads to the fourth request.
    if (reply.body != "good") throw UnreadableReply("not good");
    s.events.push_back("good");
  };
  // Passed without a move, because the second half of the test sends the same call again.
  WebAPIRequest::Send(call);
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(s.requests.size(), 4u);
  EXPECT_EQ(s.events, Events{"good"});
  EXPECT_FALSE(s.session->issueShown);

  replies = {{.body = "never good"}};
  s.events.clear();
  // A limit ends even a persistent request: the handler keeps throwing, and the call finally
  // reports itself unanswered.
  call.retryLimit = 1;
  WebAPIRequest::Send(call);
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(s.events, Events{"x unanswered"});
}

TEST(WebQueue, SendsOneAtATimeAndRetriesAtTheEnd) {
  WebStage s;
  int failures = 1;
  s.answer = [&](const HttpServer::Request& request) {
    EXPECT_EQ(s.session->outstanding, 1);
    // `failures` is only counted down for "a", thanks to the short circuit. Its first request
    // finds 1 and gets silence, its second finds 0 and gets a reply.
    return request.path[1] == "a" && failures-- > 0 ? Silence : Reply{};
  };
  for (const char* name : {"a", "b", "c"}) QueuedWebAPIRequest::Send(Call(s, name, Handling::TimeoutRetry));
  ASSERT_TRUE(s.Settle());
  // The failed "a" goes behind "b" and "c" instead of holding them up, and its first failure isn't
  // reported as an event.
  EXPECT_EQ(s.requests, (Events{"GET a", "GET b", "GET c", "GET a"}));
  EXPECT_EQ(s.events, (Events{"b 200", "c 200", "a 200"}));
  EXPECT_EQ(s.session->outstanding, 0);
}

TEST(WebRequest, ASlowReplyDoesNotReplaceANewerRecord) {
  WebStage s;
  s.answer = [](const HttpServer::Request& request) {
    Player player;
    player.PlayerProgress = Empty, player.DisplayName = request.path[1];
    // Both requests are under way together, and the one sent first is answered 0.2 seconds late,
    // so its record arrives last.
    return Reply{.body = WriteJson(player), .afterSeconds = request.path[1] == "older" ? 0.2 : 0};
  };
  for (const char* name : {"older", "newer"})
    WebAPIRequest::Send({.address = ApiAddress(name), .answered = TakesPlayer()});
  ASSERT_TRUE(s.Settle());
  // `Settle` has waited for both replies, so the older record has arrived by now and was dropped.
  EXPECT_EQ(Mine().DisplayName, "newer");
}

// The queue outlives a session: its requests are still sent, but their replies don't reach the next session.
TEST(WebQueue, ContinuesAfterARestart) {
  // The restart comes either while "old" is still waiting for its reply, or after that reply has
  // arrived with no session there to take it.
  for (const bool answeredInBetween : {false, true}) {
    WebStage s;
    // The delay keeps "old" under way long enough for a restart between its request and its reply.
    s.answer = [](const auto&) { return Reply{.afterSeconds = 0.05}; };
    QueuedWebAPIRequest::Send(Call(s, "old"));
    QueuedWebAPIRequest::Send(Call(s, "waiting"));
    // Without this wait, the session could be replaced before "old" has reached the server.
    // "waiting" is still in the queue then, as one request is sent at a time.
    ASSERT_TRUE(s.WaitFor([&] { return !s.requests.empty(); }));
    if (answeredInBetween) {
      s.session.reset();
      ASSERT_TRUE(s.WaitFor([&] { return s.engine.Use<Http>().UnderWay() == 0; }));
    }
    s.Begin();
    QueuedWebAPIRequest::Send(Call(s, "new"));
    ASSERT_TRUE(s.Settle());
    EXPECT_EQ(s.requests, (Events{"GET old", "GET waiting", "GET new"}));
    // The server answered all three with 200, but the calls of the former session are told that
    // they went unanswered.
    EXPECT_EQ(s.events, (Events{"old unanswered", "waiting unanswered", "new 200"}));
    // Replies to the former session's requests must not upset the busy count of the new one.
    EXPECT_EQ(s.session->outstanding, 0);
  }
}

TEST(WebRequest, HandlesEachReplyOnce) {
  using Manner = HttpServer::Manner;
  const std::pair<Manner, std::string> cases[] = {{Manner::Whole, "x 200"},
                                                  {Manner::Twice, "x 200"},
                                                  {Manner::Half, "x unanswered"},
                                                  {Manner::Garbage, "x unanswered"}};
  for (const auto& [manner, events] : cases) {
    WebStage s;
    // The capture copies the structured binding, so the answer doesn't depend on the loop
    // variable.
    s.answer = [manner = manner](const auto&) { return Reply{.body = "some text", .manner = manner}; };
    WebAPIRequest::Send(Call(s, "x"));
    ASSERT_TRUE(s.Settle());
    EXPECT_EQ(s.events, Events{events}) << int(manner);
  }
}

TEST(WebRequest, IsNotSentOffline) {
  WebStage s;
  s.session->offlineMode = true;
  WebAPIRequest::Send(Call(s, "a"));
  QueuedWebAPIRequest::Send(Call(s, "b"));
  EXPECT_TRUE(s.events.empty());  // the caller may still be setting up its waiting state
  // The callbacks come only while frames run, for direct and queued requests alike.
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(s.events, (Events{"a unanswered", "b unanswered"}));
  EXPECT_TRUE(s.requests.empty());
}

// The constructor itself refuses a request that is marked as priced and nothing else, so it fails
// before it can be sent.
TEST(WebRequest, APurchaseMustBeRecoverable) { EXPECT_THROW(WebAPIRequest({.priced = true}), std::logic_error); }

TEST(WebRequest, ShowsOneServerAlertAtATime) {
  WebStage s;
  s.answer = [](const auto&) { return Reply{.status = 404}; };
  // Each of these would raise an alert if it were sent alone, as the ErrorRestart row above shows
  // for a 404.
  for (int i = 0; i < 3; ++i) WebAPIRequest::Send(Call(s, "x", Handling::ErrorRestart));
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(std::count_if(s.events.begin(), s.events.end(), [](const auto& line) { return line.starts_with("alert"); }),
            1);
  s.session->alertButton();
  EXPECT_EQ(s.events.back(), "restart");
}

TEST(WebAddress, KeepsEachArgumentInItsSegment) {
  const WebAddress address("https://example.org/api/", "player/{0}/link/{1}/{2}/{3}", Secret{"a/b"}, "../x?y#ü %", true,
                           -7);
  // Slash, question mark, hash, space and percent sign would end or split the segment, so they are
  // escaped; "ü" becomes its two UTF-8 bytes. The dots can stay because the segment holds more
  // than dots.
  EXPECT_EQ(address.url, "https://example.org/api/player/a%2Fb/link/..%2Fx%3Fy%23%C3%BC%20%25/True/-7");
  // The shown form hides the `Secret` argument and is otherwise equal to the address.
  EXPECT_EQ(address.shown, "https://example.org/api/player/***/link/..%2Fx%3Fy%23%C3%BC%20%25/True/-7");
  EXPECT_EQ(WebAddress::Escape("key:10.0.0.1:80"), "key:10.0.0.1:80");
  // A segment of just two dots would mean one level up in a path, so here the dots are escaped as
  // well.
  EXPECT_EQ(WebAddress::Escape(".."), "%2E%2E");
}

TEST(ServerPaths, RejectUnsafeServers) {
  WebStage s;
  const std::string before = WebAPIRequest::Paths().APIUrl;
  // The last two only start like the loopback address. In one it is the beginning of a longer host
  // name, in the other it is the user part before the @, and the host is example.org.
  for (const char* url : {"", "http://example.org/api/", "ftp://example.org", "http://127.0.0.1.example.org/",
                          "http://127.0.0.1@example.org/"}) {
    EXPECT_FALSE(WebAPIRequest::OverrideServerPathAPI(url)) << url;
    EXPECT_EQ(WebAPIRequest::Paths().APIUrl, before);
  }
  // The accepted address gets a final slash, since names are appended to it, and it survives
  // `InitializeServerPaths`. That is why `WebStage` overrides the path again for each test.
  EXPECT_TRUE(WebAPIRequest::OverrideServerPathAPI(before + "v2"));
  WebAPIRequest::InitializeServerPaths();
  EXPECT_EQ(WebAPIRequest::Paths().APIUrl, before + "v2/");
}

}  // namespace
