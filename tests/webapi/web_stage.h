// For tests of the web API: a session that records its events, and a server that records its requests.
#pragma once

#include "core/random.h"
#include "replies/battle_payloads.h"
#include "replies/player_payloads.h"
#include "replies/reward_payloads.h"
#include "replies/session_payloads.h"
#include "servers/http_server.h"
#include "session/session.h"
#include "shared_data/json.h"
#include "shared_data/rules/clan_message.h"
#include "tests/engine/stage.h"
#include "tests/temporary_folder.h"
#include "tests/wait_until.h"
#include "webapi/web_api_request.h"

using Events = std::vector<std::string>;

// Places are numbered from 0 and may carry a format: {0:F2} writes two decimals, as in the "0.26"
// of the login test.
template <class... Values>
std::string Line(std::string_view pattern, const Values&... values) {
  return Format(pattern, values...);
}

// A session without screens. Its events are recorded in `events`.
class RecordedSession final : public Session {
 public:
  // `events` is held by reference in the callbacks, so it must outlive the session.
  RecordedSession(Engine& engine, Preferences& store, std::string folder, Events& events)
      : Session(engine, store, std::move(folder)) {
    // Subscribes to an event of any signature: `inWords` takes the event's arguments and returns
    // the line to record. It is copied into the subscription, since the lambdas passed below are
    // temporary.
    const auto record = [&](auto& event, auto inWords) {
      subscriptions.push_back(
          event.Subscribe([&events, inWords](const auto&... what) { events.push_back(inWords(what...)); }));
    };
    sessionToken = "TOKEN";
    // The flag is read whenever the session asks, so a test can enter or leave a battle at any
    // time.
    isInABattle = [this] { return inABattle; };
    // Only recorded: the session carries on, and a test that wants a real restart calls `Begin`.
    restart = [&events] { events.push_back("restart"); };
    close = [&events](const std::string& address) { events.push_back("closes for " + address); };
    alert = [this, &events](const auto& title, const auto& text, const auto& button, std::function<void()> pressed,
                            const auto&...) {
      events.push_back("alert " + title + "|" + text + "|" + button);
      // Kept so that a test can press the button by calling `alertButton`. A later alert replaces
      // it, and before the first one it is empty and must not be called.
      alertButton = std::move(pressed);
    };
    record(changed, [this] { return player ? "now " + std::string(player->DisplayName) : std::string("now"); });
    record(gained, [](const Gain& gain) {
      return Line("gains {0} gold {1} gems {2} cards {3} chests", gain.gold, gain.gems, gain.cards.size(),
                  gain.chests.size());
    });
    record(opensChest, [](int chest) { return Line("opens chest {0}", chest); });
    // A null chest is a valid outcome and is recorded as a chest that stays shut.
    record(chestOpened, [](const OpenedChest* chest) {
      return chest ? Line("chest holds {0} gold", chest->reward.Gold) : std::string("chest stays shut");
    });
    record(cardUpgraded, [](int experience) { return Line("card upgraded, {0} xp", experience); });
    record(donated,
           [](const ProcessedAction& action) { return Line("donated for {0} gold", action.donationGoldReward); });
    record(achieved, [](const AchievementReportPayload&) { return std::string("achievement"); });
    record(messages, [](const std::string& text, const std::string& title) { return "message " + title + "|" + text; });
    record(notices, [](const std::string& text) { return "notice " + text; });
    record(lacksGems, [] { return std::string("not enough gems"); });
    record(clanChanged, [] { return std::string("another clan"); });
    record(clanMessageArrived, [](const ClanMessage&) { return std::string("clan message"); });
    record(runePointsDonated, [](int rune) { return Line("rune {0} has its points", rune); });
    record(cardOfTheDayChanged,
           [](const CardOfTheDayPayload& card) { return Line("new card {0}", card.CardOfTheDay); });
    record(cardOfTheDayRefreshed,
           [](const CardOfTheDayPayload& card) { return Line("same card {0}", card.CardOfTheDay); });
    record(cardOfTheDayDue, [](double seconds) { return Line("card of the day again in {0:F1}", seconds); });
    record(tutorialAction, [](TutorialAction action) { return Line("tutorial {0}", int(action)); });
    record(loggedIn, [](const Player& who) { return "login " + std::string(who.DisplayName); });
    // Not done through `record`, because progress is only wanted by tests that turn
    // `recordsProgress` on; others would have to list every step.
    subscriptions.push_back(loading.Subscribe([this, &events](float part, const std::string&) {
      if (recordsProgress) events.push_back(Line("{0:F2}", part));
    }));
    subscriptions.push_back(connectionIssue.Subscribe([this](bool shown) { issueShown = shown; }));
    // Goes up when the server becomes busy and down when it is done, so 0 after a test means that
    // the reports were balanced.
    subscriptions.push_back(serverBusy.Subscribe([this](bool busy) { outstanding += busy ? 1 : -1; }));
  }

  bool inABattle = false, recordsProgress = false, issueShown = false;
  int outstanding = 0;
  std::function<void()> alertButton;

 private:
  // Destroyed before the base class, and thus before the events that these subscriptions belong
  // to.
  std::vector<Subscription> subscriptions;
};

// An engine, a server with replies set by the test, and a session that can be restarted.
struct WebStage : Stage {
  // These belong to the stage and not to the session, so they go on across `Begin`, and lines of
  // the former session stay in front of the new ones.
  Events events, requests;  // requests: "GET player/TOKEN/joinbattle/0"
  // Looked up again for each request, so a test can change it halfway. By default the reply is
  // empty, with status 200.
  std::function<HttpServer::Reply(const HttpServer::Request&)> answer = [](const auto&) { return HttpServer::Reply{}; };
  HttpServer server{engine, 0, [this](const HttpServer::Request& request) {
                      // `sizeof` counts the terminating zero, hence the - 1: five characters are
                      // cut, and "/api/ping" becomes "ping".
                      std::string line = request.method + " " + request.target.substr(sizeof "/api/" - 1);
                      for (const auto& [name, value] : request.form) line += " " + name + "=" + value;
                      // Recorded before the answer is chosen, because tests use the size of
                      // `requests`, with the current one included, to pick a reply.
                      requests.push_back(line);
                      return answer(request);
                    }};
  const TemporaryFolder folder;
  std::unique_ptr<Preferences> store = std::make_unique<Preferences>(folder.path + "settings.json");
  // Last of the stage's members and so destroyed first, while the store, the events and the engine
  // it refers to still exist.
  std::unique_ptr<RecordedSession> session;

  WebStage() {
    // The queue, like the settings and paths below, is static and outlives a test. Calls left over
    // from a failed one would refer to a stage that is gone.
    QueuedWebAPIRequest::queuedRequests.clear();
    WebAPIRequest::retryPause = 0.01;
    WebAPIRequest::settings = {.APIUrl = server.Address() + "api/",
                               .statusUrl = server.Address() + "api/status.json",
                               .newsUrl = server.Address() + "api/news.json"};
    WebAPIRequest::InitializeServerPaths();
    WebAPIRequest::OverrideServerPathAPI(WebAPIRequest::settings.APIUrl);  // an earlier test may have changed it
    Begin();
  }
  void Begin() {  // like a restart
    // Without this, the assignment would build the new session while the old one still exists.
    session.reset();
    session = std::make_unique<RecordedSession>(engine, *store, folder.path, events);
    session->SetServerTime(DateTime(2026, 5, 1, 12, 0, 0, DateTime::Zone::Utc));
  }

  // Client and server take turns, so a test has to keep stepping while it waits; merely sleeping
  // would leave both idle.
  void Step() { Frame(), server.Process(); }
  template <class Condition>
  bool WaitFor(Condition condition, double seconds = LongEnough) {
    return WaitUntil(condition, seconds, [this] { Step(); });
  }
  // Waits until no request is under way.
  bool Settle(double seconds = LongEnough) {
    Step();
    // Both parts are needed: between two queued requests nothing may be under way although the
    // queue still holds the next one.
    return WaitFor([this] { return engine.Use<Http>().UnderWay() == 0 && QueuedWebAPIRequest::queuedRequests.empty(); },
                   seconds);
  }
};
