// Tells the player that the client waits for a server: a battle for its relay, a screen for an answer that is late. The
// menu's pages stay where they are meanwhile. A battle that is fought on this device needs none, and is left in peace.
#pragma once

#include "app/parts/scroll_locks.h"
#include "core/only_one.h"
#include "engine/object/component.h"

class NetworkIssueDisplay final : public Component, public OnlyOne<NetworkIssueDisplay> {
 public:
  void SetBattleStands(bool stands) { Set(battleStands, stands); }  // whatever the web server answers meanwhile
  void ShowWaitingDisplay() { Set(waiting, true); }
  void HideWaitingDisplay() { Set(waiting, false); }

 private:
  void WhenCreated() override;
  void WhenDestroyed() override { issue = battleStands = false, Set(waiting, false), Refresh(); }
  void Set(bool& what, bool now) {
    if (std::exchange(what, now) != now) Refresh();
  }
  void Refresh();
  bool issue = false, battleStands = false, waiting = false, fightsHere = false;
};
