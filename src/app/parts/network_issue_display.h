// Tells the player that the client waits for a server: a battle for its relay, a screen for an answer that is late. The
// menu's pages stay where they are meanwhile.
#pragma once

#include "app/parts/scroll_locks.h"
#include "engine/object/component.h"
#include "webapi/shell.h"

class NetworkIssueDisplay final : public Component, public INetworkIssueDisplay {
 public:
  void ShowIssueDisplay() override { Show(issue, true, ScrollLock::NetworkIssue); }
  void HideIssueDisplay() override { Show(issue, false, ScrollLock::NetworkIssue); }
  void ShowWaitingDisplay() override { Show(waiting, true, ScrollLock::NetworkWaiting); }
  void HideWaitingDisplay() override { Show(waiting, false, ScrollLock::NetworkWaiting); }

 private:
  void Show(bool& what, bool shown, ScrollLock lock);
  void WhenDestroyed() override { HideIssueDisplay(), HideWaitingDisplay(); }
  bool issue = false, waiting = false;
};
