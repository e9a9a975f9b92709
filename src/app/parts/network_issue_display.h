// Tells the player that the client waits for a server: a battle for its relay, a screen for an answer that is late. The
// menu's pages stay where they are meanwhile.
#pragma once

#include "app/parts/scroll_locks.h"
#include "core/only_one.h"
#include "engine/object/component.h"

class NetworkIssueDisplay final : public Component, public OnlyOne<NetworkIssueDisplay> {
 public:
  void ShowIssueDisplay() { Show(issue, true, ScrollLock::NetworkIssue); }
  void HideIssueDisplay() { Show(issue, false, ScrollLock::NetworkIssue); }
  void ShowWaitingDisplay() { Show(waiting, true, ScrollLock::NetworkWaiting); }
  void HideWaitingDisplay() { Show(waiting, false, ScrollLock::NetworkWaiting); }

 private:
  void WhenCreated() override;
  void Show(bool& what, bool shown, ScrollLock lock);
  void WhenDestroyed() override { HideIssueDisplay(), HideWaitingDisplay(); }
  bool issue = false, waiting = false;
};
