/*
 * Shows the greetings of the menu in a routine, one at a time. After the first requests have been
 * answered, each greeting waits until nothing else shows, and the end of the list sets
 * finishedFirstLoadSequence. Begin and Add share one handle, so Add belongs after AllSeen().
 */
#include "ui/menu/arrivals.h"

#include "app/notification_manager.h"
#include "app/parts/scroll_locks.h"
#include "session/session.h"
#include "ui/kit/popup.h"
#include "ui/menu/header_stat_animation_ui.h"
#include "webapi/daily_requests.h"
#include "webapi/report_requests.h"

void Arrivals::Begin(bool isFirstActivation) {
  Session& session = *Session::Now();
  // Comes before the return, so that no greeting of an earlier arrival opens on the way back into
  // a battle.
  running.Stop();
  if (session.isReJoiningBattle) return;
  running = Start(WaitAndSendMainMenuLoadEvents(
      {isFirstActivation, session.battle.kind, std::exchange(session.disableCOTDVoteTrigger, false)}));
}

void Arrivals::Add(Greeting greeting) { running = Start(Greet(std::move(greeting), {})); }

bool Arrivals::NothingShows() const {
  const Session& session = *Session::Now();
  const HeaderStatAnimationUI* header = HeaderStatAnimationUI::Now();
  if (header && header->NumberFloats()) return false;  // it would hang over a popup
  return Active() && !engine.Use<ScrollLocks>().Any() && !kit::TopPopup(engine) && !session.battle.oneTimeReward &&
         !session.levelUpPending;
}

// When one popup closes, another may open in its place, so the next frame must be clear as well.
Routine Arrivals::AllElseSeen() {
  const auto seen = [this] { return NothingShows(); };
  do {
    co_await Until(seen);
    co_await NextFrame();
  } while (!seen());
}

Routine Arrivals::Greet(Greeting greeting, Arrival arrival) {
  co_await AllElseSeen();
  // Asked only after the wait, since what the player did meanwhile may change the answer.
  if (greeting.due(arrival)) greeting.show();
}

Routine Arrivals::WaitAndSendMainMenuLoadEvents(Arrival arrival) {
  const auto answered = [] {
    return !PushTokenUpdateWebRequest::RequestEnRoute() && !GetCardOfTheDayWebRequest::RequestInProgress();
  };
  NotificationManager::Now()->UpdatePushToken();
  co_await Until(answered);
  // An index stays valid if the vector grows during a wait; an iterator might not.
  for (size_t i = 0; i < greetings.size(); ++i) co_await Greet(greetings[i], arrival);
  co_await AllElseSeen();
  finishedFirstLoadSequence = true;
}
