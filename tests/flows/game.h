// The real client and the real servers in one process, on one clock that the test moves. See README.md.
#pragma once

#include <gtest/gtest.h>

#include <future>

#include "core/texts.h"
#include "engine/window/driver.h"
#include "servers/realm.h"
#include "session/session.h"
#include "tests/sounds_heard.h"
#include "tests/standing_time.h"

struct GameSetup {
  bool teaches = false;            // the player is new, and begins with the tutorial
  bool seasonEndsTonight = false;  // at midnight
  TimeSpan timeOfDay = TimeSpan::Minutes(23 * 60 + 40);
  Vec2 screen{720, 1280};
  uint64_t seed = 1;
};

std::vector<std::string> SoundsOfFlow(const std::string& test);  // that must be heard in it: see sounds_test.cpp

enum class Ending { Victory, Defeat, Draw };

// The servers, and the line to their web API. Endpoints are named by a word of their path, such as "levelupcard".
class GameServers {
 public:
  explicit GameServers(const GameSetup& setup);

  StandingTime time;
  Engine serverEngine;
  Realm realm;

  // ---- People
  Account& Me() { return realm.state.AccountOf(Device); }  // follows the device if it moves to another player
  Player& Record() { return *Me().player; }                // the server's; the client's is Mine()
  void SetLevel(int displayLevel);
  Account& AddPerson(const std::string& name);  // logged in without a client, at the player's level
  // Founds "Testers" with the player in it. Ben leads it, or is a member if the player does; Cleo is a member.
  Clan& PutInClan(ClanRank rank = ClanRank::Member);
  Account& Person(const std::string& name);  // throws if there is none
  // Calls the web API as this person; "$" in the path stands for the session. With a form, the call is a POST.
  HttpServer::Reply Call(Account& person, const std::string& path, decltype(HttpServer::Request::form) form = {});

  // ---- The rules. The client fetches challenges at its next ping, but the others only at a start or a season's end.
  void ChangeRules(const std::function<void(MetaRuleset&)>& change);
  void ChangeBattleRules(const std::function<void(BattleRuleset&)>& change);
  void ChangeChallenges(const std::function<void(ChallengesRuleset&)>& change);
  std::function<void()> atMidnight;  // called once, just before the servers begin the new day or season

  // ---- The line. Each of these affects the next calls to the endpoint.
  void Delay(const std::string& endpoint, double seconds, int times = 1);   // the server acts at once, and replies late
  void Lose(const std::string& endpoint, int times = 1);                    // the server acts, but never replies
  void Drop(const std::string& endpoint, int times = 1);                    // the call never reaches the server
  void Fail(const std::string& endpoint, int status = 500, int times = 1);  // the server does not act
  void Reply(const std::string& endpoint, const std::string& body);         // once; the server is not asked
  void MendLine() { faults.clear(); }
  int Calls(const std::string& endpoint) const;  // that the client has made so far

  void RunServers(double seconds);  // while the client is stopped
  // Ends the player's running battle in its next turn, by fallen castles. The client's simulation knows nothing of it.
  void DecideBattle(Ending ending);

 protected:
  static constexpr const char* Device = "the test's device";
  void Serve(double seconds);
  void FellCastles(battle::GameSimulationContext& battle, Ending ending);
  std::optional<HttpServer> line;

 private:
  struct Fault {
    std::string endpoint;
    int times;
    bool acts;
    HttpServer::Reply reply;
  };
  HttpServer::Reply Answer(const HttpServer::Request& request);
  std::vector<Fault> faults;
  std::map<std::string, battle::Witness*> witnesses;  // by match; valid until it is decided
  std::vector<std::vector<std::string>> calls;
};

// Things on the screen are named by the name of their object, or by their whole text.
class Game : public GameServers, public Driver {
 public:
  explicit Game(const GameSetup& setup = {});
  ~Game();  // fails the test if errors were logged

  // ---- Starting. Until then the records can be edited freely.
  void Launch();    // returns once the menu or a battle is shown
  void Start();     // also closes all greetings
  void Restart();   // like Launch
  void CloseAll();  // with the back key and taps, until the home page is shown and nothing covers it
  void Sync();      // after editing the player's record: makes the client fetch it

  // ---- What the player does. These wait a few seconds for a thing to appear, scroll to it, and throw if it is
  // covered.
  void Tap(Vec2 at) { Driver::Tap(at); }
  void Tap(const std::string& thing, const std::string& within = "");    // then waits until animations have ended
  Vec2 Reach(const std::string& thing, const std::string& within = "");  // where to touch it
  void Back();

  // ---- Online battles, once the player has asked for one
  void CloseRuneNews();           // on the rune page that opens first: its help, and new ranks
  void WaitForBattle();           // until it runs
  void EndBattle(Ending ending);  // waits for it, ends it at once, and returns when "Continue" can be tapped

  // ---- What the player sees
  bool CanTap(const std::string& thing, const std::string& within = "");        // now, without scrolling
  bool Says(const std::string& part);                                           // now, in a text that is not covered
  testing::AssertionResult Shows(const std::string& part, double seconds = 5);  // waits until it says so
  bool Said(const std::string& part) const;  // at any time so far, also in a covered text
  // Whether a row, cell, line or sheet shows exactly this, pictures included, also beyond the edge of a list:
  // "[Swords] Wins 12".
  testing::AssertionResult ShowsRow(const std::string& row);
  SoundsHeard heard;     // at any time so far
  bool MenuIsFree();     // shown, uncovered, and its pages can be turned
  std::string Screen();  // everything that can be read or tapped, for messages

  // ---- Time. Run and WaitFor move all clocks, too.
  void Pass(double seconds);                                               // in long frames: for minutes
  bool PassUntil(const std::function<bool()>& condition, double seconds);  // likewise; false: it took too long
  void PassMidnight();                                                     // and one ping
  void Suspend(double seconds);                                            // the app is in the background, and stopped

  void Forgive(const std::string& part);  // logged errors that contain this are expected

 private:
  void AfterFrame();
  void RunRelayThread(bool thenRests);
  void WaitForStart();
  const Rect* Find(const std::string& thing, const std::string& within);
  bool ScrollTowards(const std::string& thing, const std::string& within);
  std::optional<std::promise<void>> relayThreadGoesOn;  // once this is destroyed
  std::set<std::string> said;
  Subscription hearing;
  std::vector<std::string> forgiven;
};
