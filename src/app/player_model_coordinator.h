// The session of the running client, and how it starts. The player's actions are sent to the server as requests
// (session/README.md); messages to the clan have a connection of their own (app/clan_connection.h).
#pragma once

#include "engine/object/object.h"
#include "engine/time/routine.h"
#include "session/session.h"
#include "webapi/session_requests.h"

class PlayerModelCoordinator : public Component, public OnlyOne<PlayerModelCoordinator>, protected Session {
 public:
  static PlayerModelCoordinator* Now() { return OnlyOne<PlayerModelCoordinator>::Now(); }
  PlayerModelCoordinator();

  void PlayAppropriateTrainer();  // the trainer for the player's tier
  bool IsGuided() const;          // by a tutorial

  void Login();
  void BuildUI();

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Routine WaitForSplashThenLoadThings();
  Routine StartUIFactory();
  void RetryCardOfTheDayInSeconds(double seconds);  // ignored while another retry is pending
  void WatchSeason();

  // Due as soon as one of the clocks says so. The real clock stops while the computer sleeps; the server's may be set
  // back.
  struct Due {
    double real;
    DateTime time;
  };
  std::optional<Due> nextCardOfTheDayRequest;
  double nextRulesRequest = 0;
};
