// Greets the player on arriving in the menu, after startup and after each battle: one thing at a time, each once
// everything before it has been seen and closed. The candidates are in a list, in order (greetings.cpp):
//
//   {[](const Arrival& a) { return !a.first && MayVoteForCardOfDay(); }, [this] { OpenPopup(engine, BuildVote); }},
#pragma once

#include <functional>
#include <vector>

#include "engine/object/component.h"
#include "engine/time/routine.h"
#include "session/latest_battle.h"

struct Arrival {
  bool first = false;                  // since the start
  BattleKind from = BattleKind::None;  // the battle that has just ended
  bool asksForNoVote = false;          // the search for an opponent was cancelled
};

class Arrivals final : public Component {
 public:
  struct Greeting {
    std::function<bool(const Arrival&)> due;  // checked when its turn has come
    std::function<void()> show;               // in a popup, or with the pages locked
  };
  std::vector<Greeting> greetings;
  bool finishedFirstLoadSequence = false;  // all greetings after the start have been shown
  bool AllSeen() const { return finishedFirstLoadSequence && !running.Running(); }

  void Begin(bool isFirstActivation);
  void Add(Greeting greeting);  // after AllSeen(): one more, which waits for its turn like the others
  bool NothingShows() const;

 private:
  Routine WaitAndSendMainMenuLoadEvents(Arrival arrival);
  Routine Greet(Greeting greeting, Arrival arrival);
  Routine AllElseSeen();
  RoutineHandle running;
};
