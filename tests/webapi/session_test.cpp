// From the first request to the player's record, with a server that knows the rules of the game.
#include "core/standing_clock.h"
#include "core/texts.h"
#include "replies/game_version.h"
#include "replies/ruleset_payloads.h"
#include "servers/days.h"
#include "servers/web_server.h"
#include "tests/webapi/web_stage.h"
#include "webapi/device_facts.h"
#include "webapi/localized_message.h"
#include "webapi/ruleset_requests.h"
#include "webapi/session_requests.h"

namespace {

// Uses the web API server of src/servers instead of prepared replies.
struct SessionStage : WebStage {
  // Members are built in this order, so the realm exists before the server that is given it, and
  // is destroyed after it.
  RealmState realm;
  WebServer api{engine, realm};
  // The base class has already set up its own server and begun a session with the token "TOKEN".
  // The paths are therefore turned to `api`, with an explicit override because an earlier one
  // would survive the initialisation, and the token is cleared so that the login starts without
  // one.
  SessionStage() {
    WebAPIRequest::settings = api.Settings();
    WebAPIRequest::InitializeServerPaths();
    WebAPIRequest::OverrideServerPathAPI(WebAPIRequest::settings.APIUrl);
    session->sessionToken.clear();
  }
  template <class Condition>
  bool Wait(Condition condition) {
    // `Step` only runs the stage's own server, so `api` is processed here, before each look at the
    // condition.
    return WaitFor([&] { return api.Process(), condition(); });
  }
  bool Rest() {
    // The step gives a request that was just sent a frame to start in; otherwise the count could
    // still be 0 and the wait would end at once. Unlike `Settle`, this doesn't look at the queue.
    return Step(), Wait([this] { return engine.Use<Http>().UnderWay() == 0; });
  }
  void Login() {
    LoginWebRequest::Send(DeviceIdentifier(), "Android", GameVersion);
    // A failed assertion only leaves this method, and the calling test goes on.
    ASSERT_TRUE(Rest());
  }
};

TEST(Login, FetchesTheRulesInOrderAndCachesThem) {
  SessionStage s;
  // Must be set before the login, because the session drops loading progress while the flag is
  // off.
  s.session->recordsProgress = true;
  // The emote set expected below depends on this date. The clock is global, so it is released
  // right after the login and doesn't stand still for later tests.
  core::standingClock = DateTime(2026, 10, 31);
  s.Login();
  core::standingClock.reset();
  EXPECT_EQ(s.session->currentEmoteSet, "HW") << "emotes wear costumes";
  // The progress values pin the order of the steps, with "login" before the rules are loaded.
  // "now" without a name means that the session reported a change while its `player` was still
  // null.
  const Events whole{"0.26", "login NewPlayer", "0.27", "0.28", "0.29", "0.30", "now", "0.31", "0.32", "0.33", "0.34",
                     "0.35"};
  EXPECT_EQ(s.events, whole);
  EXPECT_EQ(s.session->sessionToken, s.store->GetText("lastKnownSessionToken"));
  EXPECT_FALSE(s.session->currentHints->hints.Hints.empty());
  const std::string meta = s.store->GetText("CachedMetaRules");

  // In the next run, the server says that nothing has changed, and the cached rules are used.
  s.store->Save();
  // Reading the file again makes sure that the second login only finds what `Save` wrote. `Begin`
  // has to follow, because the present session was built with the old store.
  s.store = std::make_unique<Preferences>(s.folder.path + "settings.json");
  s.Begin();
  s.session->recordsProgress = true;
  s.events.clear();
  s.Login();
  EXPECT_EQ(s.events, whole);
  // The second login must leave the cached text as it was.
  EXPECT_EQ(s.store->GetText("CachedMetaRules"), meta);
  EXPECT_EQ(s.session->battleRuleset->Cards.size(), s.realm.battle.Cards.size());
}

TEST(Login, RequestsUnreadableRulesAgain) {
  // `kept` is the cache before the login, and `reply` replaces the server's first `times` answers.
  // With one bad answer, the repeated request gets the real rules and the login completes. With
  // two, the repetition fails as well, and the player sees an alert.
  const struct {
    const char* what;
    std::string kept;
    HttpServer::Reply reply;
    int times;
    bool good;
  } cases[] = {
      {"cached rules are broken", R"({"metaRulesJSON":"{","metaRulesHash":"x"})", {.body = "{}"}, 1, true},
      {"unchanged, but nothing was cached", "", {.body = "{}"}, 1, true},
      {"new rules are broken", "", {.body = R"({"metaRulesJSON":"no rules","metaRulesHash":"y"})"}, 1, true},
      {"the second reply is broken, too", "", {.body = "{}"}, 2, false},
  };
  for (const auto& c : cases) {
    SessionStage s;
    // An empty `kept` means that the store has no entry at all, not an empty one.
    if (!c.kept.empty()) s.store->Set("CachedMetaRules", c.kept);
    s.api.ReplaceAnswers("currentmetarules", c.reply, c.times);
    s.Login();
    EXPECT_EQ(s.session->player != nullptr, c.good) << c.what;
    EXPECT_EQ(s.events.back().starts_with("alert Server Status"), !c.good) << c.what;
    // After the failure nothing may be cached, or the next login would start from rules that can't
    // be read.
    EXPECT_EQ(s.store->Has("CachedMetaRules"), c.good) << c.what;
  }
}

TEST(Login, TellsPlayersWhyTheyAreRefused) {
  // Alerts are recorded as title, text and button with '|' between them. The ban cases check
  // everything up to the end of the text, the other device only the title. The address must be the
  // `supportEmail` set below.
  const std::string ask = " " + Localised("BanQuestions", "help@x") + "|";
  const struct {
    const char* what;
    int banDays;
    bool elsewhere;
    std::string events;
    LoginState state;
  } cases[] = {
      {"banned for a while", 3, false, "alert " + Localised("BanTitle") + "|" + Localised("BanTempText", 3) + ask,
       LoginState::Banned},
      {"banned for good", -1, false, "alert " + Localised("BanTitle") + "|" + Localised("BanPermText") + ask,
       LoginState::Banned},
      {"on another device", 0, true, "alert " + Localised("AlreadyLoggedInTitle") + "|",
       LoginState::LoggedInDifferentDevice},
  };
  for (const auto& c : cases) {
    SessionStage s;
    // Set after the stage is built, since its constructor replaces the settings.
    WebAPIRequest::settings.supportEmail = "help@x";
    Account& account = s.realm.AccountOf(DeviceIdentifier());
    account.player->banDays = c.banDays;
    // With another token and another device on record, the account counts as in use elsewhere.
    if (c.elsewhere) account.sessionToken = account.sessionDevice = "other";
    s.Login();
    // The alert is the only event, so there was no "login" and no change of the player.
    ASSERT_EQ(s.events.size(), 1u) << c.what;
    EXPECT_TRUE(s.events[0].starts_with(c.events)) << c.what << ": " << s.events[0];
    EXPECT_EQ(s.session->loginState, c.state);
    // The button's effect depends on the reason: a banned player's game closes with the support
    // address, while a login elsewhere leads to a restart.
    s.session->alertButton();
    EXPECT_EQ(s.events.back(), c.elsewhere ? "restart" : "closes for help@x");
  }
}

TEST(ServiceStatus, IsReadInThePlayersLanguage) {
  const auto messages = [](const std::string& texts) { return R"({"status":"down","message":[)" + texts + "]}"; };
  const std::string en = R"({"language":"en","text":"Sorry"})", de = R"({"language":"de","text":"Leider"})";
  // "up" only counts together with a key, so the second row is expected to be down. A message
  // without a text in the player's language gives an empty one, not the German one. JSON of the
  // wrong shape is treated like no JSON: 16 requests, then the default text.
  const struct {
    std::string document;
    Events events;
    size_t requests = 1, unreadable = 0;  // unreadable replies before the document
  } cases[] = {
      {R"({"status":"up","key":"K"})", {"up K"}},
      {R"({"status":"up"})", {"down "}},
      {messages(en + "," + de), {"down Sorry"}},
      {messages(de), {"down "}},
      // Unreadable documents are requested again, and reported after the last attempt.
      {"<html>", {"down " + Localised("DefaultServerUnavailable")}, 16},
      {R"({"status":"down","message":["x"]})", {"down " + Localised("DefaultServerUnavailable")}, 16},
      {R"({"status":"up","key":"K"})", {"up K"}, 2, 1},
  };
  for (const auto& c : cases) {
    WebStage s;
    s.answer = [&](const auto&) {
      // The current request is already counted. With `unreadable` at 1, the first request finds 1
      // > 1 false and gets "<", and the second gets the document, which makes two requests.
      return HttpServer::Reply{.body = s.requests.size() > c.unreadable ? c.document : "<"};
    };
    ServerStatusWebRequest::Send([&](const ServiceStatus& status) {
      s.events.push_back(status.up ? "up " + status.loginKey : "down " + status.message);
    });
    ASSERT_TRUE(s.Settle());
    EXPECT_EQ(s.events, c.events) << c.document;
    EXPECT_EQ(s.requests.size(), c.requests) << c.document;
  }
}

// Otherwise the client would restart in a loop.
TEST(ServiceStatus, IsRequestedAfterAPauseIfTheServerWasUnavailable) {
  WebStage s;
  s.answer = [](const auto&) { return HttpServer::Reply{.status = 503}; };
  ServerPingWebRequest::Send();
  ASSERT_TRUE(s.Settle());
  ASSERT_EQ(s.events, Events{"restart"});
  // The 503 belongs to the session that ends here, so the need for a pause has to be remembered
  // outside it.
  s.Begin();
  s.answer = [](const auto&) { return HttpServer::Reply{.body = R"({"status":"up","key":"K"})"}; };
  const double start = SecondsSinceStart();
  std::string key;
  ServerStatusWebRequest::Send([&](const ServiceStatus& status) { key = status.loginKey; });
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(key, "K");
  // The stage sets `retryPause` to 0.01, so a whole second can't come from an ordinary retry.
  EXPECT_GE(SecondsSinceStart() - start, 1);
}

TEST(Ping, SetsTheClockAndSendsTheRequestsItAsksFor) {
  // One year after the time that `Begin` sets, so the clock can only get there through the ping's
  // reply.
  const DateTime NextYear(2027, 5, 1, 12, 0, 0, DateTime::Zone::Utc);
  const std::string all =
      R"({"ServerDateTime":"2027-05-01T12:00:00Z","CheckStoreContent":true,"CheckFreeChests":true,)"
      R"("CheckChampionChests":true,"CheckActionQueue":true,"CheckChallenges":true,"CheckChallengeRules":true})";
  for (const bool inABattle : {false, true}) {
    WebStage s;
    s.session->inABattle = inABattle;
    s.answer = [&](const HttpServer::Request& r) {
      return HttpServer::Reply{.body = r.path.back() == "ping" ? all : ""};
    };
    ServerPingWebRequest::Send();
    ASSERT_TRUE(s.Settle());
    EXPECT_GE(s.session->ClientTimeUTC(), NextYear);
    // Removes the ping itself, which was the first request.
    s.requests.erase(s.requests.begin());
    // The order is the client's own and differs from that of the flags in the reply: the challenge
    // rules, for example, are requested before the challenges are checked.
    const Events wanted{"GET player/TOKEN/processfreechests",
                        "GET player/TOKEN/processchampionchests",
                        "GET fetchstorecontents/TOKEN",
                        "GET player/TOKEN/processactionqueue",
                        "POST currentchallengerules/nocache buildRegion=global",
                        "GET player/TOKEN/checkchallenges"};
    // In a battle the clock is still set, but none of the requests is sent.
    EXPECT_EQ(s.requests, inABattle ? Events{} : wanted);
  }
  WebStage s;  // an error reply never sets the clock
  s.session->inABattle = true;
  // The body is readable JSON, so it must be the status that keeps the reply from being used.
  s.answer = [](const auto&) { return HttpServer::Reply{.status = 500, .body = "{}"}; };
  ServerPingWebRequest::Send();
  ASSERT_TRUE(s.Settle());
  EXPECT_LT(s.session->ClientTimeUTC(), NextYear);
}

TEST(MetaRules, BringANewSeasonDuringASession) {
  SessionStage s;
  StartSeasons(s.realm, 28);
  s.Login();
  // The session's rules are copied, changed and put back as a whole, instead of being edited in
  // place.
  const auto rules = std::make_shared<MetaRuleset>(*s.session->metaRuleset);
  const int season = rules->SeasonRule.SeasonId;
  // Moving both dates back by 30 days has the effect of time passing. The server's calendar gets
  // the moved date too, so that both sides agree on when the season began.
  for (DateTime* date : {&rules->SeasonRule.ActiveSeasonEndDate, &rules->SeasonRule.PreviousSeasonEndDate})
    *date = *date - TimeSpan::Days(30);
  s.session->metaRuleset = rules;
  s.realm.calendar.seasonBegan = rules->SeasonRule.PreviousSeasonEndDate;
  CurrentMetaRulesetWebRequest::Send(nullptr);
  ASSERT_TRUE(s.Rest());
  EXPECT_EQ(s.session->metaRuleset->SeasonRule.SeasonId, season + 1);
  // The player's record has to follow the new rules into the next season, although the test itself
  // asks for nothing but the rules.
  EXPECT_EQ(s.session->player->Season.SeasonId, season + 1);
}

TEST(LocalizedMessage, ChoosesTheLastMatchingText) {
  const auto in = [](const std::string& variants) {
    return ExtractLocalizedMessage::Extract(R"({"message":[)" + variants + "]}");
  };
  // The French text is passed over, and the later English one replaces the first.
  EXPECT_EQ(in(R"({"language":"en","text":"a"},{"language":"fr","text":"b"},{"language":"en","text":"c"})"), "c");
  // Language codes are compared with their case.
  EXPECT_EQ(in(R"({"language":"EN","text":"a"})"), "");
  // An entry that isn't an object ends the search: "a" was found before it and stays, "c" is no
  // longer reached.
  EXPECT_EQ(in(R"({"language":"en","text":"a"},5,{"language":"en","text":"c"})"), "a");
  EXPECT_EQ(ExtractLocalizedMessage::Extract("plain words"), "");
}

TEST(DeviceFacts, StayTheSame) {
  WebStage s;
  const std::string id = DeviceIdentifier();
  EXPECT_EQ(id.size(), 36u);
  EXPECT_EQ(DeviceIdentifier(), id);
  // Asking for the number must not count as another run.
  EXPECT_EQ(GetAppRunNumber(), GetAppRunNumber());
  const auto places = GetLocationCodeStrings();
  EXPECT_EQ(places.size(), 253u);
  // The positions matter as well as the names, so a place inserted further up would break these
  // checks.
  EXPECT_EQ(places[0].first, "_International");
  EXPECT_EQ(places[7].first, "Country_AF");
}

}  // namespace
