// Tells the player that the client is waiting for a server: a battle for its relay, or a screen for a late answer. The
// menu's pages are locked meanwhile. A battle that runs on this device alone is not interrupted.
#pragma once

#include "app/parts/scroll_locks.h"
#include "core/only_one.h"
#include "engine/object/component.h"

class NetworkIssueDisplay final : public Component, public OnlyOne<NetworkIssueDisplay> {
 public:
  void SetBattleStalled(bool stalled) { Set(battleStalled, stalled); }  // regardless of the web server's answers
  void ShowWaitingDisplay() { Set(waiting, true); }
  void HideWaitingDisplay() { Set(waiting, false); }

 private:
  void WhenCreated() override;
  void WhenDestroyed() override { issue = battleStalled = false, Set(waiting, false), Refresh(); }
  void Set(bool& what, bool now) {
    if (std::exchange(what, now) != now) Refresh();
  }
  void Refresh();
  bool issue = false, battleStalled = false, waiting = false, battleIsLocal = false;
};
